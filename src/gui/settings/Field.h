// A row of a settings screen: its label, where its value lies, and how that is shown and changed.
//
//     Field::Text("DESCRIPTION", FIELD(PaymentRecord, Name)),
//     Field::Flag("CASH", FIELD(PaymentRecord, IsCash)).OnChange([this] { Edited.Company = 0; }),
//     Field::Choice("Currency", FIELD(PaymentRecord, Currency), OptionList::Records<CurrencyRecord>())
//         .EditableIf([this] { return Edited.IsCash; }),
#pragma once

#include "data/table/RecordField.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/settings/OptionList.h"

enum class FieldState : uint8_t {
    Locked, // grey
    Editable,
    Hidden,
    Plain // in the usual colour, but it can't be touched
};

// What stands behind a text that is shorter than its field
enum class TextFill : uint8_t {
    BlanksAndEnd, // blanks; the last byte is a NUL
    Zeros,        // NULs, one at least
    Blanks
};

constexpr BitField WholeByte{0, 1, 0, 0xFF}; // of a variable that is no record

class Field {
public:
    using Test = std::function<bool()>;

    static Field Flag(const Label& label, BitField at) { return {label, at, FieldKind::Flag}; }
    static Field Number(const Label& label, BitField at) { return {label, at, FieldKind::Number}; }
    static Field Amount(const Label& label, BitField at) { return {label, at, FieldKind::Amount}; }   // 12 is 0,12
    static Field Percent(const Label& label, BitField at) { return {label, at, FieldKind::Percent}; } // 12 is 12,00
    static Field Thousandths(const Label& label, BitField at) { return {label, at, FieldKind::Thousandths}; }
    static Field Time(const Label& label, BitField at) { return {label, at, FieldKind::Time}; }
    static Field Date(const Label& label, BitField at) { return {label, at, FieldKind::Date}; }
    static Field Address(const Label& label, BitField at) { return {label, at, FieldKind::Address}; }
    static Field Text(const Label&, BitField, TextFill = TextFill::BlanksAndEnd);
    static Field Secret(const Label&, BitField);
    static Field Letter(const Label&, BitField);
    static Field ShortText(const Label&, BitField); // an address of letters and digits, on a keyboard of its own
    static Field Choice(const Label&, BitField, OptionList);
    static Field Shown(const Label&, std::function<Stringx()> text); // has no place in the record

    Field& Limits(int32_t min, int32_t max); // a least value below 0 gives a number of 32 bits a sign
    Field& In(Room other);                   // the place is one in this object, not in the record
    Field& Id(uint16_t);                     // several fields may share one
    Field& Numbered(uint16_t);               // in the number column, in place of its position
    Field& ValueAt(int x);                   // other than the panel's column
    Field& Locked();
    Field& Hidden();
    Field& EditableIf(Test); // else grey
    Field& ShownIf(Test);
    Field& Accepts(std::function<bool(const TypedAnswer&)>); // else a beep, and the keyboard opens again
    Field& Converts(std::function<int32_t(int32_t typed)>);  // what is stored for a typed number
    Field& Counts();                                         // its value lies elsewhere, and the record's is old
    Field& EditedBy(std::function<void()>);                  // in place of keyboard or list
    Field& OnChange(std::function<void()>);                  // after a value was stored

    void Translate(DictionarySection section) { Caption = Caption.In(section); }
    Stringx Name() const { return Caption.In(Dizionario); }
    FieldState StateNow() const;
    uint32_t Value(Bytes record) const;
    Stringx ValueText(Bytes record) const;
    KeyboardQuestion Question(Bytes record) const;
    bool Take(Room record, const TypedAnswer&) const; // false: refused, nothing is changed
    bool Ask(Room record) const;                      // on the keyboard, until it is taken. False: cancelled
    bool Set(Room record, uint32_t value) const;
    void CopyChanged(Room to, Bytes before, Bytes now) const; // all of it, or nothing

private:
    friend class CFieldPanel;
    Field(const Label& label, BitField at, FieldKind kind) : Caption(label), Stored{at, kind} {}
    void TakeText(Room record, const Stringx&) const;
    int LongestText() const { return Stored.Place.Size - (Fill == TextFill::Blanks ? 0 : 1); }

    Label Caption;
    RecordField Stored;
    Room Elsewhere;
    bool IsCounter = false;
    TextFill Fill = TextFill::BlanksAndEnd;
    KeyMode TextMode = KeyMode::Text;
    std::optional<OptionList> Options;
    FieldState State = FieldState::Editable;
    uint16_t Group = 0, ShownNumber = 0;
    int X = 0;
    Test IsEditable, IsShown;
    std::function<Stringx()> Show;
    std::function<bool(const TypedAnswer&)> Check;
    std::function<int32_t(int32_t)> Convert;
    std::function<void()> Edit, Changed;
};
