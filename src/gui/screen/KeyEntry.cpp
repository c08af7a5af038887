#include "gui/screen/KeyEntry.h"

#include "core/DateTime.h"

namespace {

struct ModeTraits {
    int Most = 99;
    bool IsNumber = false;
    int Decimals = 0;
    bool WholeUnits = false; // a number without a separator counts units, not the smallest part
    const char* Mask = nullptr;
    bool DotsAreLetters = false;
};
constexpr ModeTraits Modes[] = {
    {.DotsAreLetters = true},                                          // Text
    {.Most = 10, .IsNumber = true, .Decimals = 2},                     // Amount
    {.Most = 10, .IsNumber = true},                                    // Signed
    {.DotsAreLetters = true},                                          // PlainText
    {.Most = 1, .DotsAreLetters = true},                               // OneLetter
    {.Most = 10, .IsNumber = true},                                    // Number
    {.Most = 10, .IsNumber = true, .Decimals = 2, .WholeUnits = true}, // Hundredths
    {.Most = 10, .IsNumber = true, .Decimals = 3, .WholeUnits = true}, // Thousandths
    {.Most = 6, .Mask = "  /  /  "},                                   // Date
    {.DotsAreLetters = true},                                          // Hidden
    {.Most = 15, .DotsAreLetters = true},                              // Address
    {.Most = 12, .DotsAreLetters = true},                              // ShortText
    {.Most = 4, .Mask = "  :  "},                                      // Time
    {.Most = 4, .Mask = "  /  "},                                      // DayMonth
    {.Most = 10, .IsNumber = true, .Decimals = 2},                     // SignedAmount
};
const ModeTraits& TraitsOf(KeyMode mode) { return Modes[static_cast<int>(mode)]; }

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool IsSeparator(char letter) { return letter == ',' || letter == '.'; }

int TwoDigits(const std::string& digits, size_t at) { return (digits[at] - '0') * 10 + digits[at + 1] - '0'; }

// Can these first digits become a date?
bool BeginsDate(const std::string& digits) {
    constexpr int leapYear = 2000;
    const size_t count = digits.size();
    if (count >= 1 && digits[0] > '3') return false;
    const int day = count >= 2 ? TwoDigits(digits, 0) : 1;
    if (day < 1 || day > 31) return false;
    if (count >= 3 && digits[2] > '1') return false;
    if (count < 4) return true;
    const int month = TwoDigits(digits, 2);
    const int year = count < 6 ? leapYear : 2000 + TwoDigits(digits, 4);
    return month >= 1 && month <= 12 && day <= Date_DaysInMonth(month, year);
}

bool BeginsTime(const std::string& digits) {
    const size_t count = digits.size();
    return (count < 1 || digits[0] <= '2') && (count < 2 || TwoDigits(digits, 0) <= 23) &&
           (count < 3 || digits[2] <= '5');
}

} // namespace

KeyEntry::KeyEntry(KeyMode mode, const KeyRules& rules, std::string_view start) : Mode(mode), Rules(rules) {
    if (Rules.Most == 0) Rules.Most = TraitsOf(mode).Most;
    Replace(start);
}

void KeyEntry::Replace(std::string_view text) { Typed = text.substr(0, Rules.Most); }

void KeyEntry::Allow(uint8_t lowest, uint8_t highest) {
    Rules.LowestLetter = lowest;
    Rules.HighestLetter = highest;
}

bool KeyEntry::HasRoom() const { return Typed.size() < static_cast<size_t>(Rules.Most); }

bool KeyEntry::TakesLetters() const { return !TraitsOf(Mode).IsNumber && !TraitsOf(Mode).Mask; }

KeyEntry::Result KeyEntry::Press(uint8_t key) {
    switch (key) {
    case Key::None: return GoesOn;
    case Key::Enter: return Enter();
    case Key::Escape: return Cancelled;
    case Key::Clear: Typed.clear(); return GoesOn;
    case Key::Backspace:
        if (!Typed.empty()) Typed.pop_back();
        if (Typed == "-") Typed.clear();
        return GoesOn;
    case Key::TwoZeros: TakeLetter('0'); return TakeLetter('0');
    case ',':
    case '.': TakeSeparator(static_cast<char>(key)); return GoesOn;
    case '-': TakeDash(); return GoesOn;
    default: return TakeLetter(static_cast<char>(key));
    }
}

KeyEntry::Result KeyEntry::Enter() {
    const ModeTraits& traits = TraitsOf(Mode);
    if (traits.Mask && !Typed.empty() && Typed.size() < static_cast<size_t>(traits.Most)) return GoesOn;
    if (!traits.IsNumber || (Value() >= Rules.Least && Value() <= Rules.Greatest)) return Accepted;
    Typed.clear();
    return GoesOn;
}

KeyEntry::Result KeyEntry::TakeLetter(char letter) {
    const ModeTraits& traits = TraitsOf(Mode);
    const auto code = static_cast<uint8_t>(letter);
    if (!HasRoom() || code < Rules.LowestLetter || code > Rules.HighestLetter) return GoesOn;
    if ((traits.IsNumber || traits.Mask) && !IsDigit(letter)) return GoesOn;
    if (traits.Mask) {
        TakeDateDigit(letter);
        return GoesOn;
    }
    if (Rules.MayBeScanned && Typed.empty() && letter == '$') return GoesOn;
    Typed += letter;
    if (traits.IsNumber && !Number()) Typed.pop_back();
    return Mode == KeyMode::OneLetter ? Accepted : GoesOn;
}

void KeyEntry::TakeDateDigit(char digit) {
    constexpr size_t monthTens = 3; // digits once they are typed
    Typed += digit;
    if (Mode == KeyMode::Time ? BeginsTime(Typed) : BeginsDate(Typed)) return;
    Typed.pop_back();
    if (Mode != KeyMode::Time && Typed.size() == monthTens) Typed.pop_back(); // "31/0": the month is typed again
}

void KeyEntry::TakeSeparator(char sign) {
    const ModeTraits& traits = TraitsOf(Mode);
    const bool isFirst = std::ranges::none_of(Typed, IsSeparator);
    if (!HasRoom() || !(traits.DotsAreLetters || (traits.Decimals && isFirst))) return;
    Typed += sign;
    if (traits.IsNumber && !Number()) Typed.pop_back();
}

void KeyEntry::TakeDash() {
    const bool isLetter = Mode == KeyMode::Text || Mode == KeyMode::PlainText || Mode == KeyMode::Hidden;
    if (isLetter && HasRoom()) Typed += '-';
    if (Mode != KeyMode::Signed && Mode != KeyMode::SignedAmount) return;
    if (Typed.starts_with('-'))
        Typed.erase(0, 1);
    else
        Typed.insert(0, 1, '-');
}

std::optional<int32_t> KeyEntry::Number() const {
    const ModeTraits& traits = TraitsOf(Mode);
    int64_t value = 0;
    int decimals = -1; // no separator yet
    for (const char letter : Typed) {
        if (IsSeparator(letter)) decimals = 0;
        if (!IsDigit(letter)) continue;
        value = value * 10 + (letter - '0');
        if (decimals >= 0) decimals++;
    }
    if (decimals > traits.Decimals) return {};
    if (decimals >= 0 || traits.WholeUnits)
        for (int i = std::max(decimals, 0); i < traits.Decimals; i++) value *= 10;
    if (value > INT32_MAX) return {};
    return static_cast<int32_t>(Typed.starts_with('-') ? -value : value);
}

int32_t KeyEntry::Value() const {
    if (Typed.empty()) return Rules.Default;
    return Number().value_or(0);
}

Stringx KeyEntry::Text() const {
    const char* mask = TraitsOf(Mode).Mask;
    if (!mask) return Typed;
    std::string text;
    size_t taken = 0;
    for (const char* sign = mask; *sign && (taken < Typed.size() || *sign != ' '); sign++) {
        if (Typed.empty()) break;
        text += *sign == ' ' ? Typed[taken++] : *sign;
    }
    return text;
}

// A value with decimals is shown as Enter would take it: nobody need know which keyboards count cents.
Stringx KeyEntry::Shown() const {
    const ModeTraits& traits = TraitsOf(Mode);
    if (Mode == KeyMode::Hidden) return std::string(Typed.size(), '*');
    if (!traits.IsNumber) return Text();
    const char* sign = Typed.starts_with('-') && Value() == 0 ? "-" : "";
    if (traits.Decimals) return Stringx(traits.Decimals == 3 ? "|t|F" : "|t|E", {sign, Value()});
    return Typed.empty() ? Stringx("|-l", {Rules.Default}) : Text();
}
