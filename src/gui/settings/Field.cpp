/*
 * Describes one settings row and moves its value between record bytes, displayed text and typed
 * answers. A static builder makes the field and the chained setters refine it. Reading and writing
 * go through the stored place, in the given record or in the room that In has set. Ask runs the
 * keyboard: Question builds what it shows, Take checks and stores the answer, and a refused answer
 * opens it again.
 */
#include "gui/settings/Field.h"

#include "core/board/Buzzer.h"
#include "gui/screen/Messages.h"

namespace {

// The lower limit decides whether a number or an amount may have a sign: an amount with a Min of
// -500 is asked for as SignedAmount, with 0 as Amount.
KeyMode ModeOf(const RecordField& field) {
    switch (field.Kind) {
    case FieldKind::Amount: return field.Min < 0 ? KeyMode::SignedAmount : KeyMode::Amount;
    case FieldKind::Percent: return KeyMode::Hundredths;
    case FieldKind::Thousandths: return KeyMode::Thousandths;
    case FieldKind::Date: return KeyMode::Date;
    case FieldKind::Address: return KeyMode::Address;
    default: return field.Min < 0 ? KeyMode::Signed : KeyMode::Number;
    }
}

bool IsText(FieldKind kind) { return kind == FieldKind::Text || kind == FieldKind::Secret; }

bool MayBeEmpty(FieldKind kind) { return IsText(kind) || kind == FieldKind::Date || kind == FieldKind::Address; }

constexpr Msg EraseText{39, "|t will be delete!_Continue ?"};

bool MayErase(const Stringx& text) {
    // A text that is empty or all blanks loses nothing, so it goes without a question.
    return text.View().find_first_not_of(' ') == std::string_view::npos || Confirm(EraseText, {text});
}

} // namespace

Field Field::Text(const Label& label, BitField at, TextFill fill) {
    Field field(label, at, FieldKind::Text);
    field.Fill = fill;
    return field;
}

Field Field::Secret(const Label& label, BitField at) {
    Field field(label, at, FieldKind::Secret);
    field.Fill = TextFill::Zeros;
    field.TextMode = KeyMode::Hidden;
    return field;
}

Field Field::Letter(const Label& label, BitField at) {
    Field field = Text(label, at, TextFill::Blanks);
    field.TextMode = KeyMode::OneLetter;
    return field;
}

Field Field::ShortText(const Label& label, BitField at) {
    Field field = Text(label, at, TextFill::Blanks);
    field.TextMode = KeyMode::ShortText;
    return field;
}

Field Field::Choice(const Label& label, BitField at, OptionList options) {
    Field field(label, at, FieldKind::Number);
    field.Options = std::move(options);
    return field;
}

Field Field::Shown(const Label& label, std::function<Stringx()> text) {
    Field field(label, {}, FieldKind::Number);
    field.Show = std::move(text);
    field.State = FieldState::Plain;
    return field;
}

Field& Field::Limits(int32_t min, int32_t max) {
    Stored.Min = min;
    Stored.Max = max;
    return *this;
}

Field& Field::EditedBy(std::function<void()> edit) {
    Edit = std::move(edit);
    // Only a Plain field, such as one made by Shown, becomes touchable; one that was locked or
    // hidden before stays so.
    if (State == FieldState::Plain) State = FieldState::Editable;
    return *this;
}

// clang-format off
Field& Field::In(Room other)                                        { Elsewhere = other; return *this; }
Field& Field::Id(uint16_t id)                                       { Group = id; return *this; }
Field& Field::Numbered(uint16_t number)                             { ShownNumber = number; return *this; }
Field& Field::ValueAt(int x)                                        { X = x; return *this; }
Field& Field::Locked()                                              { State = FieldState::Locked; return *this; }
Field& Field::Hidden()                                              { State = FieldState::Hidden; return *this; }
Field& Field::EditableIf(Test test)                                 { IsEditable = std::move(test); return *this; }
Field& Field::Counts()                                              { IsCounter = true; return *this; }
Field& Field::ShownIf(Test test)                                    { IsShown = std::move(test); return *this; }
Field& Field::Accepts(std::function<bool(const TypedAnswer&)> test) { Check = std::move(test); return *this; }
Field& Field::Converts(std::function<int32_t(int32_t)> convert)     { Convert = std::move(convert); return *this; }
Field& Field::OnChange(std::function<void()> changed)               { Changed = std::move(changed); return *this; }
// clang-format on

FieldState Field::StateNow() const {
    if (IsShown && !IsShown()) return FieldState::Hidden;
    // The test can lock an editable field but can't open one that is Locked or Plain.
    return State == FieldState::Editable && IsEditable && !IsEditable() ? FieldState::Locked : State;
}

uint32_t Field::Value(Bytes record) const { return Stored.Place.Get(Elsewhere.empty() ? record : Bytes(Elsewhere)); }

bool Field::Set(Room record, uint32_t value) const {
    return Stored.Place.Set(Elsewhere.empty() ? record : Elsewhere, value);
}

void Field::CopyChanged(Room to, Bytes before, Bytes now) const {
    const BitField& at = Stored.Place;
    if (!Elsewhere.empty()) return;
    if (at.Mask != 0) {
        // A counter is carried over even if unchanged here: with 5 before, 5 now and 7 in the
        // target it becomes 5, where another field would keep the 7.
        if (IsCounter || at.Get(before) != at.Get(now)) at.Set(to, at.Get(now));
        return;
    }
    // A mask of 0 marks a run of bytes. One changed letter brings the whole run along, so that two
    // versions of a text don't mix.
    const Bytes text = now.subspan(at.Offset, at.Size);
    if (!std::ranges::equal(before.subspan(at.Offset, at.Size), text)) std::ranges::copy(text, to.begin() + at.Offset);
}

Stringx Field::ValueText(Bytes record) const {
    if (Show) return Show();
    // Value finds the field's own room by itself, so the record is exchanged only after this line.
    if (Options) return Options->NameOf(Value(record));
    if (!Elsewhere.empty()) record = Elsewhere;
    if (Stored.Kind != FieldKind::Secret) return Field_Text(record, Stored);
    // One star for each letter, counted by reading the secret as plain text.
    return std::string(Field_Text(record, {Stored.Place, FieldKind::Text}).Length(), '*');
}

KeyboardQuestion Field::Question(Bytes record) const {
    KeyboardQuestion question{.Title = {"|t: |t", {Name(), ValueText(record)}}};
    if (IsText(Stored.Kind)) {
        question.Mode = TextMode;
        if (TextMode == KeyMode::ShortText)
            question.Page = KeyboardPage::ShortText;
        else if (TextMode != KeyMode::Hidden) // there nobody would see that small letters have become capitals
            question.Page = KeyboardPage::Capitals;
        // One byte is kept for the closing NUL unless the field is filled with blanks: 20 bytes
        // take 19 letters, or else 20.
        question.Rules.Most = LongestText();
    } else {
        question.Mode = ModeOf(Stored);
        question.Page = KeyboardPage::AmountWithDot;
    }
    return question;
}

bool Field::Take(Room record, const TypedAnswer& typed) const {
    // The check sees the answer as typed, before Convert and before a byte is written.
    if (Check && !Check(typed)) return false;
    if (!Elsewhere.empty()) record = Elsewhere;
    if (Stored.Kind == FieldKind::Address) return Field_Take(record, Stored, typed.Text);
    if (!IsText(Stored.Kind)) return Field_TakeNumber(record, Stored, Convert ? Convert(typed.Value) : typed.Value);
    TakeText(record, typed.Text);
    return true;
}

// Whoever opens a value only to look at it may well leave with Enter: that is not 0, and no empty text unasked.
bool Field::Ask(Room record) const {
    while (const auto typed = Keyboard_Ask(Question(record))) {
        // An answer with the text "0" is not empty, so a zero can still be entered on purpose.
        const bool isEmpty = typed->Text.IsEmpty() && !typed->Value;
        // Leaves without a beep or a change. Erasing is asked about only for kinds that may be
        // empty.
        if (isEmpty && !(MayBeEmpty(Stored.Kind) && MayErase(ValueText(record)))) return false;
        if (Take(record, *typed)) return true;
        Buzzer_BeepLong();
    }
    return false;
}

void Field::TakeText(Room record, const Stringx& text) const {
    const Room place = record.subspan(Stored.Place.Offset, Stored.Place.Size);
    // Filling comes first, so that nothing of a longer old text remains. "AB" in 5 bytes becomes
    // AB and three NULs with Zeros, AB and three blanks with Blanks, and AB, two blanks and a NUL
    // with BlanksAndEnd.
    std::ranges::fill(place, Fill == TextFill::Zeros ? '\0' : ' ');
    if (Fill != TextFill::Blanks) place.back() = '\0';
    std::ranges::copy(text.View().substr(0, LongestText()), place.begin());
}
