#include "gui/screen/Ask.h"

#include "data/system/SetupRecord.h"
#include "gui/screen/OnScreenKeyboard.h"

namespace {

std::optional<TypedAnswer> Ask(const KeyboardQuestion& question) {
    if (!TypeAnswer) return Keyboard_Ask(question);
    const auto typed = TypeAnswer(question.Title.CStr());
    if (!typed) return {};
    KeyEntry entry(question.Mode, question.Rules);
    for (const char letter : typed->View()) entry.Press(static_cast<uint8_t>(letter));
    if (entry.Press(Key::Enter) != KeyEntry::Accepted) return {};
    return TypedAnswer{entry.Text(), entry.Value()};
}

} // namespace

std::optional<Stringx> AskText(const char* title, const Stringx& start, int most) {
    const auto answer = Ask({.Title = title, .Rules = {.Most = most}, .Start = start});
    return answer ? std::optional(answer->Text) : std::nullopt;
}

std::optional<Stringx> AskCode(const char* title, int most) {
    const auto answer = Ask({.Title = title, .Rules = {.Most = most, .MayBeScanned = true}});
    return answer ? std::optional(answer->Text) : std::nullopt;
}

std::optional<int32_t> AskNumber(const char* title, int32_t min, int32_t max, int decimals, int32_t present) {
    constexpr KeyMode modes[] = {KeyMode::Number, KeyMode::Number, KeyMode::Amount, KeyMode::Thousandths};
    const KeyMode withSign = decimals ? KeyMode::SignedAmount : KeyMode::Signed;
    const KeyMode mode = min < 0 ? withSign : modes[std::clamp(decimals, 0, 3)];
    const KeyboardPage page = mode == KeyMode::Number ? KeyboardPage::Digits : KeyboardPage::Amount;
    const auto answer =
        Ask({.Title = title, .Mode = mode, .Page = page, .Rules = {.Default = present, .Least = min, .Greatest = max}});
    return answer ? std::optional(answer->Value) : std::nullopt;
}

std::optional<int32_t> AskAmount(const char* title, int32_t max) {
    const bool wholeUnits = Setup().AutoCents;
    const auto answer = Ask({.Title = title,
                             .Mode = wholeUnits ? KeyMode::Hundredths : KeyMode::Amount,
                             .Page = wholeUnits ? KeyboardPage::AmountWithDot : KeyboardPage::Amount,
                             .Rules = {.Least = 0, .Greatest = max}});
    return answer ? std::optional(answer->Value) : std::nullopt;
}
