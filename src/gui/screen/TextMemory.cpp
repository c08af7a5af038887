/*
 * Loads remembered texts from a file when the object is made and writes them back when it is
 * destroyed, if they have changed. In between, the list runs from the oldest to the last used, and
 * completions are picked from it by their beginning.
 */
#include "gui/screen/TextMemory.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "platform/TakeLine.h"

namespace {

constexpr size_t MostTexts = 100, LongestRemembered = 98, MostCompletions = 5;

} // namespace

TextMemory::TextMemory(const Path& file) : File(file) {
    const auto bytes = File_Read(file);
    if (!bytes) return;
    std::string_view rest = BytesText(*bytes);
    while (!rest.empty()) {
        std::string_view line = TakeLine(rest);
        // Compared unsigned, because letters above 127 would be negative in a signed char and pass
        // for control signs.
        const auto isSign = [](char letter) { return static_cast<uint8_t>(letter) < ' '; };
        line = line.substr(0, std::ranges::find_if(line, isSign) - line.begin());
        if (!line.empty()) Texts.emplace_back(line.substr(0, LongestRemembered));
    }
}

TextMemory::~TextMemory() {
    if (!Changed) return;
    Buffer lines;
    // Skips the oldest: with 130 texts the loop starts at 30, with 40 at 0.
    for (size_t i = Texts.size() - std::min(Texts.size(), MostTexts); i < Texts.size(); i++) {
        lines.insert(lines.end(), Texts[i].View().begin(), Texts[i].View().end());
        lines.push_back('\n');
    }
    Folder_CreatePath(File.FolderPart());
    File_Replace(File, lines);
}

void TextMemory::Add(const Stringx& text) {
    if (text.IsEmpty()) return;
    // The old copy goes first, so a text typed again moves to the newest end.
    std::erase(Texts, text);
    Texts.push_back(text);
    Changed = true;
}

void TextMemory::Remove(const Stringx& text) { Changed |= std::erase(Texts, text) > 0; }

std::vector<Stringx> TextMemory::Completions(const Stringx& begun) const {
    std::vector<Stringx> found;
    if (begun.IsEmpty()) return found;
    std::ranges::copy_if(Texts, std::back_inserter(found), [&](const Stringx& text) {
        return text.Length() > begun.Length() && text.View().starts_with(begun.View());
    });
    std::sort(found.begin(), found.end());
    // Cut only after sorting, so these are the first five by name, not the oldest five.
    if (found.size() > MostCompletions) found.resize(MostCompletions);
    return found;
}
