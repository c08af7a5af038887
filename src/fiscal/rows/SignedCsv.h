// The text files of the fiscal core: a header, then rows that are only appended. Every field ends with ";", every line
// with CR LF. What counts is signed, and each signature covers the one before it.
#pragma once

#include "core/Stringx.h"
#include "core/file/File.h"

#include <array>

// The fields of a line that was read, by the names of an enum. They are parts of that line.
template<class Column, size_t N> class CsvFields {
public:
    bool Parse(std::string_view line); // only the last field may hold ";"; false: fields are missing
    std::string_view operator[](Column column) const {
        const size_t at = static_cast<size_t>(column), begin = at == 0 ? 0 : Ends[at - 1] + size_t{1};
        return Line.substr(begin, Ends[at] - begin);
    }
    CsvFields In(std::string_view line) const { // the same line, which has moved
        CsvFields moved = *this;
        moved.Line = line;
        return moved;
    }

private:
    std::string_view Line;
    std::array<uint16_t, N> Ends;
};
int64_t Csv_Number(std::string_view field); // 0 for anything else
int64_t Csv_Amount(std::string_view field); // smallest units, whichever sign stands before the decimals

// N fields to be written.
template<class Column, size_t N> class CsvRow {
public:
    Stringx& operator[](Column column) { return Fields[static_cast<size_t>(column)]; }
    const Stringx& operator[](Column column) const { return Fields[static_cast<size_t>(column)]; }

    std::string Line() const;          // only the last field may hold ";"
    bool Parse(std::string_view line); // false: fields are missing

private:
    std::array<Stringx, N> Fields;
};

// Lines of a file, without their ends.
class CsvLines {
public:
    enum Result { Line, End, Broken }; // broken: unreadable, or a last line without its end

    explicit CsvLines(const Path&);
    bool IsOpen() const { return File.IsOpen(); }
    Result Next(std::string& line);

private:
    bool Fill();

    _CFile File;
    std::string Text;
    size_t At = 0;
};

std::optional<std::string> Csv_LastLine(const Path&);
bool Csv_CutTornLine(const Path&); // what a power cut left of the last one
bool Csv_CutAt(const Path&, uint64_t size);

// At the start of a chain there is no signature to cover.
inline const Stringx NoSignature(57, " ");
inline char Chain_Flag(const Stringx& previous) { return previous[0] == ' ' ? 'O' : 'N'; }

// The row's own text; the flag and the signature before it are added. Empty: not signed.
Stringx Chain_Sign(std::string text, const Stringx& previous);
bool Chain_Verify(std::string text, const Stringx& previous, const Stringx& signature);

std::string Csv_Plain(std::string_view field, bool isLast);

template<class Column, size_t N> std::string CsvRow<Column, N>::Line() const {
    std::string line;
    for (size_t i = 0; i < N; i++) line += Csv_Plain(Fields[i].View(), i + 1 == N) + ';';
    return line + "\r\n";
}

template<class Column, size_t N> bool CsvFields<Column, N>::Parse(std::string_view line) {
    Line = line;
    Ends.fill(0);
    if (!line.ends_with(';') || line.size() > UINT16_MAX) return false;
    size_t field = 0;
    for (size_t at = 0; field + 1 < N && at < line.size(); ++at) {
        if (line[at] == ';') Ends[field++] = static_cast<uint16_t>(at);
    }
    if (field + 1 < N || Ends[N - 2] + size_t{1} == line.size()) return false;
    Ends[N - 1] = static_cast<uint16_t>(line.size() - 1);
    return true;
}

template<class Column, size_t N> bool CsvRow<Column, N>::Parse(std::string_view line) {
    CsvFields<Column, N> fields;
    if (!fields.Parse(line)) return false;
    for (size_t i = 0; i < N; i++) Fields[i] = fields[static_cast<Column>(i)];
    return true;
}
