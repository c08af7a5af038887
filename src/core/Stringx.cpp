#include "core/Stringx.h"

#include "core/Letters.h"

namespace {

std::string_view ViewOf(const char* text) { return text ? text : ""; }

bool IsHigh(char letter) { return static_cast<uint8_t>(letter) >= 128; }
bool IsLow(char letter) { return static_cast<uint8_t>(letter) <= 32; } // a blank or a control character
bool IsLowOrHigh(char letter) { return IsLow(letter) || IsHigh(letter); }

// An index, or Stringx::All for nowhere.
uint16_t Place(size_t found) { return found == std::string::npos ? Stringx::All : static_cast<uint16_t>(found); }

int Order(int difference) { return difference == 0 ? 1 : difference > 0 ? 2 : -1; }

// Takes the signs before a number off; each "-" turns it round.
bool TakeSigns(std::string_view& text) {
    const size_t end = std::min(text.find_first_not_of("+-"), text.size());
    const bool negative = std::count(text.begin(), text.begin() + end, '-') % 2;
    text.remove_prefix(end);
    return negative;
}

// Takes the digits off, and between them the letters to skip.
uint64_t TakeDigits(std::string_view& text, std::string_view skip = "") {
    uint64_t value = 0;
    for (; !text.empty(); text.remove_prefix(1)) {
        const char letter = text.front();
        if (IsDecimalDigit(letter))
            value = value * 10 + (letter - '0');
        else if (skip.find(letter) == std::string_view::npos)
            break;
    }
    return value;
}

int64_t Signed(uint64_t value, bool negative) { return static_cast<int64_t>(negative ? 0 - value : value); }

template<class Unwanted> void DropBefore(std::string& text, Unwanted unwanted) {
    text.erase(text.begin(), std::find_if_not(text.begin(), text.end(), unwanted));
}
template<class Unwanted> void DropBehind(std::string& text, Unwanted unwanted) {
    text.erase(std::find_if_not(text.rbegin(), text.rend(), unwanted).base(), text.end());
}

} // namespace

Stringx::Stringx(std::string_view text) { Assign(std::string(text)); }

Stringx::Stringx(int count, const char* text) {
    std::string all;
    for (; count > 0 && all.size() < All; count--) all += ViewOf(text);
    Assign(all);
}

Stringx::Stringx(int number) { Assign(std::to_string(number)); }
Stringx::Stringx(long number) { Assign(std::to_string(number)); }
Stringx::Stringx(char letter) { Assign(std::string(1, letter)); }
Stringx::Stringx(const char* form, Args args) { Format(form, args); }

void Stringx::Format(const char* form, Args args) {
    char expansion[TemplateRoom];
    Assign(std::string(expansion, Template_Expand(expansion, form, args)));
}

void Stringx::Assign(std::string text) {
    if (text.size() > All) text.resize(All);
    Text = std::move(text);
    Cleared = true;
}

void Stringx::AssignUnsigned(uint32_t number) { Assign(std::to_string(number)); }
void Stringx::AssignLong(int32_t number) { Assign(std::to_string(number)); }
void Stringx::AssignULong(uint32_t number) { Assign(std::to_string(number)); }

// True when the text was cut, or all of it was asked for.
bool Stringx::AssignLeft(const char* text, uint16_t most) {
    const std::string_view all = ViewOf(text);
    const bool cut = most == All || all.size() > most;
    Assign(std::string(all.substr(0, most)));
    return cut;
}

void Stringx::Clear() { Assign({}); }

Stringx& Stringx::Append(std::string_view text) {
    if (text.empty()) return *this;
    Text.append(text.substr(0, All - Text.size()));
    Cleared = true;
    return *this;
}

Stringx& Stringx::AppendChar(char letter) { return Append({&letter, 1}); }
Stringx& Stringx::AppendUnsigned(uint32_t number) { return Append(std::to_string(number)); }

Stringx& Stringx::AppendU16(uint16_t value) {
    return AppendChar(static_cast<char>(value)).AppendChar(static_cast<char>(value >> 8));
}

Stringx& Stringx::AppendU32(uint32_t value) {
    return AppendU16(static_cast<uint16_t>(value)).AppendU16(static_cast<uint16_t>(value >> 16));
}

int Stringx::Compare(std::string_view other) const { return Order(Text.compare(other)); }

int Stringx::CompareNoCase(std::string_view other) const {
    Stringx a = *this, b = other;
    a.MakeUpper();
    b.MakeUpper();
    return a.Compare(b.View());
}

int Stringx::CompareAt(uint16_t at, const char* text) const {
    const std::string_view other = ViewOf(text);
    if (other.empty()) return 2;
    const size_t end = std::min(Text.size(), other.size());
    return at < end ? Order(View().substr(at, end - at).compare(other.substr(at, end - at))) : 1;
}

uint16_t Stringx::Find(const char* text, uint16_t start) const { return Place(Text.find(ViewOf(text), start)); }

uint16_t Stringx::FindLast(const char* text, uint16_t start) const { return Place(Text.rfind(ViewOf(text), start)); }

uint16_t Stringx::Count(const char* text, uint16_t start) const {
    const std::string_view wanted = ViewOf(text);
    if (wanted.empty()) return 0;
    uint16_t count = 0;
    for (size_t at = start; (at = Text.find(wanted, at)) != std::string::npos; at += wanted.size()) count++;
    return count;
}

// False, and nothing changed, when the result would be too long or there is nothing to look for.
bool Stringx::Replace(const char* old, const char* next, uint16_t most) {
    const std::string_view wanted = ViewOf(old), replacement = ViewOf(next);
    if (wanted.empty()) return false;
    std::string result;
    size_t done = 0;
    for (size_t at; most && (at = Text.find(wanted, done)) != std::string::npos; done = at + wanted.size()) {
        result.append(Text, done, at - done).append(replacement);
        if (most != All) most--;
    }
    result.append(Text, done);
    if (result.size() >= All) return false;
    if (done) Assign(std::move(result));
    return true;
}

bool Stringx::ReplaceChar(char old, char next, uint16_t most) {
    bool replaced = false;
    for (char& letter : Text) {
        if (letter != old || most == 0) continue;
        letter = next;
        replaced = true;
        if (most != All) most--;
    }
    return replaced;
}

void Stringx::RemoveAll(const char* text) { Replace(text, ""); }

void Stringx::DropLast() {
    if (!Text.empty()) Text.pop_back();
}

void Stringx::MakeUpper(uint16_t at) { Change(at, AsCapital); }
void Stringx::MakeLower(uint16_t at) { Change(at, AsSmallLetter); }

void Stringx::Change(uint16_t at, char (*change)(char)) {
    if (at == All)
        std::transform(Text.begin(), Text.end(), Text.begin(), change);
    else if (at < Text.size())
        Text[at] = change(Text[at]);
}

void Stringx::TrimLeft() { DropBefore(Text, IsLowOrHigh); }
void Stringx::TrimRight() { DropBehind(Text, IsLowOrHigh); }

void Stringx::Trim(bool alsoHigh) {
    DropBefore(Text, alsoHigh ? IsLowOrHigh : IsLow);
    DropBehind(Text, alsoHigh ? IsLowOrHigh : IsLow);
}

// Single blanks between words, none around them, no control characters.
void Stringx::CollapseBlanks(bool alsoHigh) {
    std::string result;
    for (const char letter : Text) {
        const bool isBlank = letter == ' ' || letter == '\t';
        const bool isVisible = !IsLow(letter) && !(alsoHigh && static_cast<uint8_t>(letter) > 128);
        if (isVisible)
            result += letter;
        else if (isBlank && !result.empty() && result.back() != ' ')
            result += ' ';
    }
    if (!result.empty() && result.back() == ' ') result.pop_back();
    if (result != Text) Assign(std::move(result));
}

Stringx Stringx::Left(uint16_t count) const {
    return count == 0 || count > Text.size() ? Stringx() : Stringx(View().substr(0, count));
}

// Nothing when the whole text is asked for, or more.
Stringx Stringx::Right(uint16_t count) const {
    return count >= Text.size() ? Stringx() : Stringx(View().substr(Text.size() - count));
}

Stringx Stringx::Mid(uint16_t at, uint16_t count) const {
    return count == 0 || at >= Text.size() ? Stringx() : Stringx(View().substr(at, count == All ? Text.npos : count));
}

Stringx Stringx::CutRight(uint16_t count) const {
    return count >= Text.size() ? Stringx() : Stringx(View().substr(0, Text.size() - count));
}

bool Stringx::SplitAt(char separator, Stringx& left, Stringx& right) const {
    const std::string text = Text; // left or right may be this very text
    const size_t at = text.find(separator);
    left = std::string_view(text).substr(0, at);
    right = at == text.npos ? std::string_view() : std::string_view(text).substr(at + 1);
    return at != text.npos;
}

// The text behind the last separator counts only when the tail is kept and not empty.
std::vector<Stringx> Stringx::Split(char separator, bool keepTail) const {
    std::vector<Stringx> pieces;
    std::string_view rest = View();
    for (size_t at; (at = rest.find(separator)) != rest.npos; rest.remove_prefix(at + 1))
        pieces.emplace_back(rest.substr(0, at));
    if (keepTail && !rest.empty()) pieces.emplace_back(rest);
    return pieces;
}

// The last piece is all the rest, separators included.
std::vector<Stringx> Stringx::SplitAny(const char* separators, uint16_t most) const {
    std::vector<Stringx> pieces;
    if (most == 0) return pieces;
    std::string_view rest = View();
    for (size_t at; pieces.size() + 1 < most && (at = rest.find_first_of(ViewOf(separators))) != rest.npos;
         rest.remove_prefix(at + 1))
        pieces.emplace_back(rest.substr(0, at));
    pieces.emplace_back(rest);
    return pieces;
}

size_t Stringx::NameStart() const { return Text.rfind('\\') + 1; } // nowhere is -1

size_t Stringx::ExtensionStart() const {
    const size_t dot = Text.rfind('.');
    return dot == Text.npos || dot < NameStart() ? Text.size() : dot;
}

Stringx Stringx::FileName() const { return View().substr(NameStart()); }
Stringx Stringx::FileTitle() const { return View().substr(NameStart(), ExtensionStart() - NameStart()); }
Stringx Stringx::FolderPart() const { return View().substr(0, std::max<size_t>(NameStart(), 1) - 1); }

Stringx Stringx::Extension() const {
    std::string extension = Text.substr(ExtensionStart());
    DropBehind(extension, [](char letter) { return letter == ' '; });
    return extension.empty() ? Stringx() : Stringx(extension);
}

bool Stringx::ChangeExtension(const char* extension) {
    if (Text.empty() || ViewOf(extension).empty()) return false;
    Assign(Text.substr(0, ExtensionStart()) + extension);
    return true;
}

// "*" stands for any letters, "?" for one. After a difference the last "*" takes one letter more.
bool Stringx::MatchWildcard(const char* pattern) const {
    const std::string_view wanted = ViewOf(pattern);
    if (wanted.empty()) return false;
    size_t at = 0, in = 0, star = wanted.npos, starAt = 0;
    while (at < Text.size()) {
        if (in < wanted.size() && wanted[in] == '*') {
            star = in++;
            starAt = at;
        } else if (in < wanted.size() && (wanted[in] == '?' || wanted[in] == Text[at])) {
            in++;
            at++;
        } else if (star != wanted.npos) {
            in = star + 1;
            at = ++starAt;
        } else {
            return false;
        }
    }
    return wanted.find_first_not_of('*', in) == wanted.npos;
}

uint16_t Stringx::CopyToBuffer(char* to, uint16_t room, char fill, bool terminate) const {
    const size_t length = std::min<size_t>(Text.size(), room);
    std::copy_n(Text.begin(), length, to);
    if (fill != 1) std::fill(to + length, to + room, fill);
    if (terminate) to[length] = '\0';
    return static_cast<uint16_t>(length);
}

// Mode 1 skips "," and "." inside the number.
int32_t Stringx::ToLong(uint16_t start, uint8_t* used, int mode) const {
    if (start >= Text.size()) return 0;
    std::string_view rest = View().substr(start);
    const size_t length = rest.size();
    const bool negative = TakeSigns(rest);
    const uint64_t value = TakeDigits(rest, mode == 1 ? ",." : "");
    if (used) *used = static_cast<uint8_t>(length - rest.size());
    return static_cast<int32_t>(Signed(value, negative));
}

int64_t Stringx::ToInt64(uint16_t start, uint16_t most) const {
    if (start >= Text.size()) return 0;
    std::string_view rest = View().substr(start, most);
    const bool negative = TakeSigns(rest);
    return Signed(TakeDigits(rest), negative);
}

bool Stringx::IsInteger() const {
    std::string_view rest = View().substr(std::min(Text.find_first_not_of(' '), Text.size()));
    TakeSigns(rest);
    return !rest.empty() && std::all_of(rest.begin(), rest.end(), IsDecimalDigit);
}

int64_t Stringx::TrailingNumber() const {
    const size_t last = Text.find_last_of("0123456789");
    if (last == Text.npos) return 0;
    const size_t before = Text.find_last_not_of("0123456789+-", last); // nowhere is -1
    return ToInt64(static_cast<uint16_t>(before + 1), 255);
}

// "12,50" is 1250; anything but digits and one "," makes it 0.
int64_t Stringx::ToAmount() const {
    std::string_view rest = View();
    const bool negative = TakeSigns(rest);
    if (std::count(rest.begin(), rest.end(), ',') > 1) return 0;
    const uint64_t value = TakeDigits(rest, ",");
    return rest.empty() ? Signed(value, negative) : 0;
}
