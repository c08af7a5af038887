/*
 * Checks how members of a record are described, filled from typed text, shown and compared. FIELD
 * gives a member's place in the bytes, and a RecordField adds its kind, limits and marks.
 * Field_Take writes a typed text into the record's bytes through such a field, Field_Text reads it
 * back, and Fields_Differ compares two records by the fields whose marks are asked for.
 */
#include "data/table/RecordField.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Waiters.h"

#include <gtest/gtest.h>

namespace {

template<class R> std::string Shown(const R& record, const RecordField& field) {
    return std::string(Field_Text(BytesOf(record), field).View());
}

TEST(RecordField, KnowsThePlaceOfEveryMember) {
    const auto place = [](const BitField& f) { return std::tuple(+f.Offset, +f.Size, +f.Shift, +f.Mask); };
    EXPECT_EQ(place(FIELD(GroupRecord, Name)), std::tuple(0, 20, 0, 0u));
    EXPECT_EQ(place(FIELD(GroupRecord, MaxPrice)), std::tuple(20, 4, 0, ~0u));
    // The mask applies after the shift: TaxIndex is three bits from bit 4 of byte 24, so its mask
    // is 7 and not 0x70.
    EXPECT_EQ(place(FIELD(GroupRecord, TaxIndex)), std::tuple(24, 1, 4, 7u));
    EXPECT_EQ(place(FIELD(GroupRecord, Grids[3])), std::tuple(77, 2, 0, 0xFFFFu));
    EXPECT_EQ(place(FIELD(DiscountChargeRecord, Value)), std::tuple(20, 4, 3, 0x1FFFFFFFu));
    EXPECT_EQ(place(FIELD(WaiterRecord, SystemAccess)), std::tuple(101, 1, 0, 3u));
}

TEST(RecordField, TakesWhatFits) {
    const RecordField name{FIELD(GroupRecord, Name), FieldKind::Text};
    // Limits are in hundredths. "12,5" becomes 1250 and is shown as "12,50", while "1000" would be
    // 100000 and is above the limit.
    const RecordField price{.Place = FIELD(GroupRecord, MaxPrice), .Kind = FieldKind::Amount, .Min = 0, .Max = 99999};
    // No limits are given here, so the width decides: three bits take 7 but not 8.
    const RecordField vat{FIELD(GroupRecord, TaxIndex), FieldKind::Number};
    const RecordField sorted{FIELD(GroupRecord, NameSort), FieldKind::Flag};
    const struct {
        const RecordField& Field;
        const char *Typed, *Shown; // null: refused
    } cases[] = {
        {name, "Drinks", "Drinks"}, {name, "a name of 21 letters!", nullptr},
        {price, "12", "12,00"},     {price, "12,5", "12,50"},
        {price, "0,05", "0,05"},    {price, "12,505", nullptr},
        {price, "1000", nullptr},   {price, "-1", nullptr},
        {price, "x", nullptr},      {vat, "7", "7"},
        {vat, "8", nullptr},        {vat, "", nullptr},
        {sorted, "1", "1"},         {sorted, "2", nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Typed);
        GroupRecord group{};
        EXPECT_EQ(Field_Take(RoomOf(group), c.Field, c.Typed), c.Shown != nullptr);
        if (c.Shown) {
            EXPECT_EQ(Shown(group, c.Field), c.Shown);
        } else {
            // A refused text must leave the whole record as it was, not half filled.
            EXPECT_TRUE(std::ranges::equal(BytesOf(group), BytesOf(GroupRecord{})));
        }
    }
}

TEST(RecordField, TellsWhichChangesMatter) {
    const RecordField fields[] = {{.Place = FIELD(WaiterRecord, Name), .Kind = FieldKind::Text, .Marks = 1},
                                  {.Place = FIELD(WaiterRecord, KeyCode), .Kind = FieldKind::Secret, .Marks = 2}};
    WaiterRecord before{}, after{};
    Stringx("4711").CopyTo(after.KeyCode, '\0');
    // Marks are bits. Only KeyCode differs, and it has mark 2, so asking for 1 finds nothing and
    // asking for 3 finds it.
    EXPECT_FALSE(Fields_Differ(BytesOf(before), BytesOf(after), fields, 1));
    EXPECT_TRUE(Fields_Differ(BytesOf(before), BytesOf(after), fields, 3));
    // Three stars for four digits: a secret shows that it is set but not how long it is.
    EXPECT_EQ(Shown(after, fields[1]), "***");
    EXPECT_EQ(Shown(before, fields[1]), "");
}

} // namespace
