// Where the till keeps its files: "config.cfg" names the root folder and the data folders.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>

enum class DataFolders {
    Database = 0, // Dati\Interna
    Import,
    Export,
    Journal, // Dati\EJ
    Fonts = 5,
    Images,
    Menu,
    Layer,
    Icons,
    Items, // PLU
    Waiters,
    Documents, // Doc
    Style,
    Language = 15,
    Networking,
    Handhelds, // HXU
    Reports,
    Tracks,
    Payments,
    Summaries, // Dati\Riepiloga
    Count
};

struct [[gnu::packed]] ConfigRecord {
    char Root[522];
    char Folders[static_cast<int>(DataFolders::Count)][521];
    uint8_t Kept11984[372];
};
static_assert(sizeof(ConfigRecord) == 12356);

bool Config_Load(const Path& root, const Stringx& folder, const Stringx& file);
void Config_Use(const ConfigRecord&);

Path DataRoot();
Path DataFolder(DataFolders); // empty: the till has no such folder

// By its place below the root, such as "Dati\Import"; nothing for an unknown name.
std::optional<DataFolders> DataFolders_Index(std::string_view name);
Path DataFolders_Path(std::string_view name); // packages may not name the database folder: empty
