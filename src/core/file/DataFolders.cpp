#include "core/file/DataFolders.h"

#include "core/file/File.h"
#include "platform/Paths.h"

namespace {

constexpr const char* Names[] = {"Dati\\Interna",
                                 "Dati\\Import",
                                 "Dati\\Export",
                                 "Dati\\EJ",
                                 nullptr,
                                 "Fonts",
                                 "Img",
                                 "Menu",
                                 "Layer",
                                 "Icone",
                                 "PLU",
                                 "Waiter",
                                 "Doc",
                                 "Style",
                                 nullptr,
                                 "LANGUAGE",
                                 "Dati\\Networking",
                                 "HXU",
                                 "Report",
                                 "Dati\\Tracks",
                                 "Paym",
                                 "Dati\\Riepiloga"};
static_assert(std::size(Names) == static_cast<size_t>(DataFolders::Count));

ConfigRecord Config;

template<size_t K> std::string_view TextOf(const char (&field)[K]) { return {field, strnlen(field, K)}; }

} // namespace

bool Config_Load(const Path& root, const Stringx& folder, const Stringx& file) {
    const auto bytes = File_Read(root + "\\" + folder.View() + "\\" + file.View());
    if (!bytes || bytes->size() != sizeof Config) return false;
    std::ranges::copy(*bytes, RoomOf(Config).begin());
    return true;
}

void Config_Use(const ConfigRecord& config) { Config = config; }

Path DataRoot() { return TextOf(Config.Root); }
Path DataFolder(DataFolders folder) { return TextOf(Config.Folders[static_cast<int>(folder)]); }

std::optional<DataFolders> DataFolders_Index(std::string_view name) {
    for (int i = 0; i < static_cast<int>(DataFolders::Count); i++) {
        if (!Names[i]) continue;
        const bool exact = i == static_cast<int>(DataFolders::Items);
        if (exact ? name == Names[i] : Name_Folded(name) == Name_Folded(Names[i])) return static_cast<DataFolders>(i);
    }
    return {};
}

Path DataFolders_Path(std::string_view name) {
    const auto folder = DataFolders_Index(name);
    return folder && *folder != DataFolders::Database ? DataFolder(*folder) : Path("");
}
