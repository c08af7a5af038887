// Fields of records as data, for whatever treats many of them alike: editors, imports, lists of changes.
//
//     const RecordField fields[] = {{FIELD(GroupRecord, Name), FieldKind::Text, {Diz_Group, "DESCRIPTION"}},
//                                   {FIELD(GroupRecord, MaxPrice), FieldKind::Amount, {Diz_Group, "PRICE MAX"}}};
#pragma once

#include "core/BitField.h"
#include "core/Stringx.h"
#include "data/system/Dictionary.h"

enum class FieldKind : uint8_t {
    Flag,
    Number, // with a sign when its least value is below 0
    Amount,
    Percent,
    Time,
    Text,
    Secret,
    Thousandths,
    Date,    // yymmdd, 0: none; typed as ddmmyy
    Address, // of the network: four bytes
};

struct RecordField {
    BitField Place; // of a text: where it stands, and its length
    FieldKind Kind = FieldKind::Number;
    TextId Label{};
    int32_t Min = 0, Max = 0; // both 0: whatever the place holds
    uint32_t Marks = 0;       // what a change of it asks for
};

Stringx Field_Text(Bytes record, const RecordField&);                   // of a secret: only whether there is one
bool Field_Take(Room record, const RecordField&, const Stringx& typed); // false: refused, nothing is changed
bool Field_TakeNumber(Room record, const RecordField&, int64_t typed);
bool Fields_Differ(Bytes a, Bytes b, std::span<const RecordField>, uint32_t marks); // in a field with one of the marks

BitField Field_Place(Bytes recordWithItsBitsSet, bool isText);

// In an array of numbers or texts that begins at this place
constexpr BitField Field_Element(BitField first, int index) {
    first.Offset = static_cast<uint16_t>(first.Offset + index * first.Size);
    return first;
}
// In a number that holds a flag, or a few bits, for each of several things
constexpr BitField Field_Bits(BitField all, int index, int width = 1) {
    return {all.Offset, all.Size, static_cast<uint8_t>(all.Shift + index * width), (1u << width) - 1};
}

// The place of a member, also of one that has no address. FIELD_AT, inside a function, may name its variables:
// FIELD_AT(GroupRecord, Grids[menu]).
#define FIELD(R, Member) FIELD_SEEING(, R, Member)
#define FIELD_AT(R, Member) FIELD_SEEING(&, R, Member)
#define FIELD_SEEING(variables, R, Member)                                                                             \
    [variables] {                                                                                                      \
        R blank{};                                                                                                     \
        const auto set = [&](auto& r, uint32_t bits) {                                                                 \
            using Value = std::remove_cvref_t<decltype(r.Member)>;                                                     \
            if constexpr (std::is_array_v<Value>)                                                                      \
                std::fill(std::begin(r.Member), std::end(r.Member), static_cast<char>(bits));                          \
            else                                                                                                       \
                r.Member = static_cast<Value>(bits);                                                                   \
            return std::is_array_v<Value>;                                                                             \
        };                                                                                                             \
        const bool isText = set(blank, ~0u);                                                                           \
        return Field_Place(BytesOf(blank), isText);                                                                    \
    }()
