// The program's text: one byte a character (code page 1252, the euro sign at 0x80), 65,535 characters at most.
#pragma once

#include "core/Template.h"
#include "core/Types.h"

#include <string>
#include <string_view>
#include <vector>

class _CFile;
enum class LineRead { Failed, Line, End }; // End: the text is what stood behind the last line feed

class Stringx {
public:
    static constexpr uint16_t All = 0xFFFF; // as a count: everything; as a place: nowhere

    Stringx() = default; // has no length, but prints as one blank
    Stringx(const char* text) : Stringx(std::string_view(text ? text : "")) {}
    Stringx(std::string_view text);
    Stringx(const std::string& text) : Stringx(std::string_view(text)) {}
    Stringx(int count, const char* text); // the text, count times
    explicit Stringx(int number);
    explicit Stringx(long number);
    explicit Stringx(char letter);
    Stringx(const char* form, Args args); // expands a print template

    void Format(const char* form, Args args = {});
    void AssignUnsigned(uint32_t number);
    void AssignLong(int32_t number);
    void AssignULong(uint32_t number);
    bool AssignLeft(const char* text, uint16_t most);
    void Clear();
    LineRead ReadLine(_CFile&); // with its carriage return; the rest of a line that finds no room is the next one

    const char* CStr() const { return Text.empty() && !Cleared ? " " : Text.c_str(); }
    std::string_view View() const { return Text; }
    uint16_t Length() const { return static_cast<uint16_t>(Text.size()); }
    bool IsEmpty() const { return Text.empty(); }
    char operator[](size_t at) const { return at < Text.size() ? Text[at] : '\0'; }

    Stringx& Append(std::string_view text);
    Stringx& AppendChar(char letter);
    Stringx& AppendUnsigned(uint32_t number);
    Stringx& AppendU16(uint16_t value); // raw bytes, low byte first
    Stringx& AppendU32(uint32_t value);
    Stringx& operator+=(std::string_view text) { return Append(text); }
    friend Stringx operator+(Stringx a, std::string_view b) { return a.Append(b); }

    // 1 equal, 2 this text is greater, -1 it is less
    int Compare(std::string_view other) const;
    int CompareNoCase(std::string_view other) const;
    bool IsSame(std::string_view other) const { return CompareNoCase(other) == 1; } // but for capitals
    int CompareAt(uint16_t at, const char* text) const;
    friend bool operator==(const Stringx& a, const Stringx& b) { return a.Text == b.Text; }
    friend bool operator==(const Stringx& a, std::string_view b) { return a.Text == b; }
    friend bool operator==(const Stringx& a, const char* b) { return a.Text == (b ? b : ""); }
    friend bool operator<(const Stringx& a, const Stringx& b) { return a.Text < b.Text; }

    uint16_t Find(const char* text, uint16_t start = 0) const;
    uint16_t FindLast(const char* text, uint16_t start = All) const;
    uint16_t Count(const char* text, uint16_t start = 0) const;
    bool Replace(const char* old, const char* next, uint16_t most = All);
    bool ReplaceChar(char old, char next, uint16_t most = All);
    void RemoveAll(const char* text);
    void DropLast();
    void MakeUpper(uint16_t at = All);
    void MakeLower(uint16_t at = All);
    void TrimLeft();
    void TrimRight();
    void Trim(bool alsoHigh = false);
    void CollapseBlanks(bool alsoHigh = false);

    Stringx Left(uint16_t count) const;
    Stringx Right(uint16_t count) const;
    Stringx Mid(uint16_t at, uint16_t count = All) const;
    Stringx CutRight(uint16_t count) const;
    bool SplitAt(char separator, Stringx& left, Stringx& right) const;
    std::vector<Stringx> Split(char separator, bool keepTail) const;
    std::vector<Stringx> SplitAny(const char* separators, uint16_t most = All) const;

    // Paths: only a "." behind the last backslash begins an extension.
    Stringx FileName() const;
    Stringx FileTitle() const;
    Stringx FolderPart() const;
    Stringx Extension() const;
    bool ChangeExtension(const char* extension);
    bool MatchWildcard(const char* pattern) const;

    // Into a field of a record: padded with fill (1: not padded); gives the number of characters copied.
    uint16_t CopyToBuffer(char* to, uint16_t room, char fill = ' ', bool terminate = false) const;
    template<size_t K> void CopyTo(char (&field)[K], char fill = ' ') const { CopyToBuffer(field, K, fill); }

    int32_t ToLong(uint16_t start = 0, uint8_t* used = nullptr, int mode = 0) const;
    int64_t ToInt64(uint16_t start = 0, uint16_t most = All) const;
    bool IsInteger() const;
    int64_t TrailingNumber() const;
    int64_t ToAmount() const;

private:
    std::string Text;
    bool Cleared = false; // a cleared text prints nothing, a new one a blank

    void Assign(std::string text);
    void Change(uint16_t at, char (*change)(char));
    size_t NameStart() const;
    size_t ExtensionStart() const;
};

inline Arg::Arg(const Stringx& text) : Arg(std::string_view(text.CStr())) {}

struct StringxPair {
    Stringx Key, Value;
};

inline Stringx InCapitals(Stringx text) {
    text.MakeUpper();
    return text;
}
