// Fields of records as data, for whatever treats many of them alike: editors, imports, lists of changes.
//
//     const RecordField fields[] = {{FIELD(GroupRecord, Name), FieldKind::Text, {Diz_Gruppi, "DESCRIPTION"}},
//                                   {FIELD(GroupRecord, MaxPrice), FieldKind::Amount, {Diz_Gruppi, "PRICE MAX"}}};
#pragma once

#include "core/BitField.h"
#include "core/Stringx.h"
#include "data/system/Dictionary.h"

enum class FieldKind : uint8_t { Flag, Number, Amount, Percent, Time, Text, Secret };

struct RecordField {
    BitField Place; // of a text: where it stands, and its length
    FieldKind Kind = FieldKind::Number;
    TextId Label{};
    int32_t Min = 0, Max = 0; // both 0: whatever the place holds
    uint32_t Marks = 0;       // what a change of it asks for
};

Stringx Field_Text(Bytes record, const RecordField&);                   // of a secret: only whether there is one
bool Field_Take(Room record, const RecordField&, const Stringx& typed); // false: refused, nothing is changed
bool Fields_Differ(Bytes a, Bytes b, std::span<const RecordField>, uint32_t marks); // in a field with one of the marks

BitField Field_Place(Bytes recordWithItsBitsSet, bool isText);

// The place of a member, also of one that has no address.
#define FIELD(R, Member)                                                                                               \
    [] {                                                                                                               \
        R record{};                                                                                                    \
        const auto set = [](auto& r, uint32_t bits) {                                                                  \
            using Value = std::remove_cvref_t<decltype(r.Member)>;                                                     \
            if constexpr (std::is_array_v<Value>)                                                                      \
                std::fill(std::begin(r.Member), std::end(r.Member), static_cast<char>(bits));                          \
            else                                                                                                       \
                r.Member = static_cast<Value>(bits);                                                                   \
            return std::is_array_v<Value>;                                                                             \
        };                                                                                                             \
        const bool isText = set(record, ~0u);                                                                          \
        return Field_Place(BytesOf(record), isText);                                                                   \
    }()
