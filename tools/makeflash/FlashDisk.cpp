/*
 * Keeps a list of files to be made and writes those whose source has changed since the last run.
 * Add and Copy store a path, a mark calculated from the source, and a function that makes the
 * bytes. Write compares the marks with those in host/flash.txt, makes the changed files on several
 * threads and saves the new marks last. Thus a run that fails leaves the old marks, and the next
 * one tries again.
 */
#include "FlashDisk.h"

#include "gui/draw/BitmapFile.h"
#include "pages/Page.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <thread>

namespace fs = std::filesystem;

static uint64_t Hash(std::string_view bytes, uint64_t mark = 0xCBF29CE484222325) {
    // This is the 64-bit FNV-1a hash. Starting from an earlier mark gives the same result as
    // hashing both texts joined. The cast matters where char is signed, as a negative byte would
    // also change the upper bits.
    for (const char byte : bytes) mark = (mark ^ static_cast<uint8_t>(byte)) * 0x100000001B3;
    return mark;
}

Buffer FileBytes(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) Complain({path.string(), 1}, "cannot be read");
    return {std::istreambuf_iterator<char>(file), {}};
}

static std::string_view TextOf(const Buffer& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string SourceText(const Statement& from) {
    std::string text = from.Kind;
    // Line breaks between the words keep "ab", "c" apart from "a", "bc", which would otherwise
    // have the same mark.
    for (const std::string& word : from.Words) text += '\n' + word;
    for (const auto& [name, value] : from.Settings) text += '\n' + name + '=' + value;
    return text + "\n\n";
}

std::string SourceText(const Page& page) {
    std::string text = SourceText(page.Head);
    for (const Element& element : page.Elements) {
        const Rect& place = element.Place;
        text += element.Name + SourceText(element);
        // The places are part of the source too, so an element that has moved makes the page's
        // files anew.
        for (const int side : {place.X0, place.Y0, place.X1, place.Y1}) text += std::to_string(side) + ',';
    }
    return text;
}

FlashDisk::FlashDisk(const fs::path& root, const std::vector<fs::path>& common, const std::string& language)
    : Root(root / "Flash Disk" / "Q7R"), Marks(root / "host" / "flash.txt"), Common(Hash(language)) {
    // Each file continues the mark of those before it, so the order of the list counts as well.
    for (const fs::path& path : common) Common = Hash(TextOf(FileBytes(path)), Common);
}

void FlashDisk::Add(const std::string& path, const std::string& source, std::function<Buffer()> make) {
    // The mark starts from the common one. A new language or a changed common file therefore
    // changes the mark of every file.
    Files.push_back({path, Hash(source, Common), std::move(make)});
}

void FlashDisk::Copy(const std::string& path, const fs::path& from) {
    // The bytes are read now, since the mark depends on them, and are shared so that copies of the
    // function don't copy them.
    const auto bytes = std::make_shared<Buffer>(FileBytes(from));
    Add(path, std::string(TextOf(*bytes)), [bytes] { return *bytes; });
}

void FlashDisk::AddFolder(std::string terminalPath) {
    std::ranges::replace(terminalPath, '\\', '/');
    Folders.push_back(std::move(terminalPath));
}

// The till writes its pictures from the top, this program from the bottom.
bool FlashDisk::IsPaintedByTill(const std::string& path) const {
    BmpHeader head;
    std::ifstream file(Root / path, std::ios::binary);
    // A file that is missing or shorter than the header can't be read, and the answer is no.
    return file.read(reinterpret_cast<char*>(&head), sizeof head) && head.Height < 0;
}

static std::map<std::string, uint64_t> ReadMarks(const fs::path& path) {
    std::map<std::string, uint64_t> marks;
    std::ifstream file(path);
    uint64_t mark = 0;
    // Each line is a hexadecimal mark and a path. getline takes the rest of the line, so paths may
    // hold spaces. Without a file there are no marks, and everything is made.
    for (std::string name; file >> std::hex >> mark && std::getline(file >> std::ws, name);) marks[name] = mark;
    return marks;
}

static bool WriteFile(const fs::path& path, std::string_view bytes) {
    std::error_code fault;
    fs::create_directories(path.parent_path(), fault);
    // The bytes go to a file beside the real one, which is replaced only when they are complete.
    // If writing fails, the old file still stands.
    const fs::path beside = path.string() + "~";
    std::ofstream file(beside, std::ios::binary);
    file << bytes;
    // Closed before the test, because the last bytes leave the buffer here and a full disk may
    // show only now.
    file.close();
    if (!file) return false;
    fs::rename(beside, path, fault);
    return !fault;
}

int FlashDisk::Write() {
    auto marks = ReadMarks(Marks);
    // These point into Files, so nothing may be added while Write runs.
    std::vector<const File*> changed;
    for (const File& file : Files) {
        const auto known = marks.find(file.Path);
        const fs::path path = Root / file.Path;
        const bool isThere = fs::exists(path) && !fs::is_empty(path); // a power cut may have left nothing in it
        if (known == marks.end() || known->second != file.Mark || !isThere) changed.push_back(&file);
    }

    std::atomic<size_t> next = 0;
    std::atomic<bool> refused = false;
    const auto work = [&] {
        // Each thread takes the next free index, so no file is made twice and no lock is needed.
        for (size_t i = next++; i < changed.size(); i = next++) {
            const Buffer bytes = changed[i]->Make();
            if (refused) return;
            if (Complaints()) continue; // nothing is written any more, but one run finds all faults
            if (!WriteFile(Root / changed[i]->Path, TextOf(bytes))) refused = true;
        }
    };
    {
        // The threads are joined at the end of this block, so all files are finished before the
        // results are judged below. The number of processors may be reported as 0, hence the max.
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::max(1U, std::thread::hardware_concurrency()); i++) threads.emplace_back(work);
    }
    for (const std::string& folder : Folders) {
        std::error_code fault;
        fs::create_directories(Root / folder, fault);
        if (fault) refused = true;
    }
    if (refused) return -1;
    // After a complaint no marks are saved, so files written before it are made again next time.
    if (Complaints() || changed.empty()) return 0;

    std::string text;
    // Marks of unchanged files are kept, as are those of paths that are no longer made.
    for (const File* file : changed) marks[file->Path] = file->Mark;
    for (const auto& [name, mark] : marks) {
        char line[24];
        snprintf(line, sizeof line, "%016llx ", static_cast<unsigned long long>(mark));
        text += line + name + '\n';
    }
    return WriteFile(Marks, text) ? static_cast<int>(changed.size()) : -1;
}
