#include "core/file/TextLines.h"

namespace {

enum class Stop { Failure, LineFeed, End, Full };

Stop ReadAtMost(_CFile& file, size_t most, Stringx& line) {
    std::string text;
    Stop stop = Stop::Full;
    while (stop == Stop::Full && text.size() < most) {
        uint8_t byte = 0;
        uint32_t count = 0;
        if (!file.Read({&byte, 1}, count))
            stop = Stop::Failure;
        else if (count == 0)
            stop = Stop::End;
        else if (byte == '\n')
            stop = Stop::LineFeed;
        else
            text += static_cast<char>(byte);
    }
    line = text;
    return stop;
}

} // namespace

LineRead Stringx_ReadLine(Stringx& line, _CFile& file) {
    const Stop stop = ReadAtMost(file, Stringx::All, line);
    return stop == Stop::Failure ? LineRead::Failed : stop == Stop::End ? LineRead::End : LineRead::Line;
}

bool File_ReadLine255(_CFile& file, Stringx& line) { return ReadAtMost(file, 255, line) == Stop::LineFeed; }

std::vector<Stringx> File_ReadLines(const Path& path) {
    std::vector<Stringx> lines;
    _CFile file;
    LineRead read = file.Open(path, ReadOnly | ShareAll) ? LineRead::Line : LineRead::Failed;
    while (read == LineRead::Line) {
        Stringx line;
        read = Stringx_ReadLine(line, file);
        line.RemoveAll("\r");
        if (read == LineRead::Line || !line.IsEmpty()) lines.push_back(line);
    }
    return lines;
}
