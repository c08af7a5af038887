// The files of a terminal's flash disk: made side by side, and only where their source has changed.
#pragma once

#include "core/Types.h"
#include "pages/Source.h"

#include <functional>
#include <string_view>

struct Page;

class FlashDisk {
public:
    // All files depend on the common ones (the program itself, the theme, the captions) and on the language.
    FlashDisk(const std::filesystem::path& root, const std::vector<std::filesystem::path>& common,
              const std::string& language);

    // "Img/Start.bmp" below the till's own folder. The source tells when the file must be made anew.
    void Add(const std::string& path, const std::string& source, std::function<Buffer()> make);
    void Copy(const std::string& path, const std::filesystem::path& from);

    void AddFolder(std::string terminalPath); // "Dati\Interna", empty at first

    bool IsPaintedByTill(const std::string& path) const; // a picture that somebody has changed there

    int Write(); // how many files were made; -1 when a disk refuses one

private:
    struct File {
        std::string Path;
        uint64_t Mark;
        std::function<Buffer()> Make;
    };
    std::filesystem::path Root, Marks;
    uint64_t Common;
    std::vector<File> Files;
    std::vector<std::string> Folders;
};

std::string SourceText(const Statement&);
std::string SourceText(const Page&);
Buffer FileBytes(const std::filesystem::path&);
