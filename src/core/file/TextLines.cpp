#include "core/file/TextLines.h"

namespace {

enum class Stop { Failure, LineFeed, End, Full };

// Reads ahead, and goes back to where the line ended.
Stop ReadAtMost(_CFile& file, size_t most, Stringx& line) {
    line.Clear();
    while (line.Length() < most) {
        char block[256];
        uint32_t count = 0;
        if (!file.Read(RoomOf(block).first(std::min(sizeof block, most - line.Length())), count)) return Stop::Failure;
        if (count == 0) return Stop::End;
        const std::string_view read(block, count);
        const size_t end = read.find('\n');
        line += read.substr(0, end);
        if (end != read.npos)
            return file.Seek(static_cast<int64_t>(end + 1) - count, 1) ? Stop::LineFeed : Stop::Failure;
    }
    return Stop::Full;
}

} // namespace

LineRead Stringx::ReadLine(_CFile& file) {
    const Stop stop = ReadAtMost(file, All, *this);
    return stop == Stop::Failure ? LineRead::Failed : stop == Stop::End ? LineRead::End : LineRead::Line;
}

bool File_ReadLine255(_CFile& file, Stringx& line) { return ReadAtMost(file, 255, line) == Stop::LineFeed; }

std::vector<Stringx> File_ReadLines(const Path& path) {
    std::vector<Stringx> lines;
    _CFile file;
    LineRead read = file.Open(path, ReadOnly | ShareAll) ? LineRead::Line : LineRead::Failed;
    while (read == LineRead::Line) {
        Stringx line;
        read = line.ReadLine(file);
        line.RemoveAll("\r");
        if (read == LineRead::Line || !line.IsEmpty()) lines.push_back(line);
    }
    return lines;
}
