#include "data/table/RecordField.h"

#include "core/AddressText.h"
#include "core/DateTime.h"
#include "data/table/Table.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int SignedBits = 32;

bool IsSigned(const RecordField& field) {
    return (field.Kind == FieldKind::Amount || field.Min < 0) && std::popcount(field.Place.Mask) == SignedBits;
}

int64_t ValueOf(Bytes record, const RecordField& field) {
    const uint32_t bits = field.Place.Get(record);
    return IsSigned(field) ? static_cast<int32_t>(bits) : int64_t{bits};
}

// "12", "12,5" and "12,50", with either sign for the decimals
std::optional<int64_t> ParseAmount(const Stringx& typed, size_t decimals) {
    std::string digits(typed.View());
    const size_t point = std::min(digits.find_first_of(",."), digits.size());
    if (point < digits.size()) digits.erase(point, 1);
    if (digits.size() > point + decimals) return {};
    digits.resize(point + decimals, '0');
    const Stringx number(digits);
    return number.IsInteger() ? std::optional(number.ToInt64()) : std::nullopt;
}

std::optional<int64_t> Parse(const RecordField& field, const Stringx& typed) {
    if (field.Kind == FieldKind::Amount || field.Kind == FieldKind::Percent) return ParseAmount(typed, 2);
    if (field.Kind == FieldKind::Thousandths) return ParseAmount(typed, 3);
    return typed.IsInteger() ? std::optional(typed.ToInt64()) : std::nullopt;
}

// What is no address stands for none.
bool TakeAddress(Room record, const BitField& place, const Stringx& text) {
    const auto parts = Ip_ParseDotted(text.View()).value_or(std::array<uint8_t, 4>{});
    if (place.Offset + parts.size() > record.size()) return false;
    std::ranges::copy(parts, record.begin() + place.Offset);
    return true;
}

bool TakeText(Room record, const BitField& place, const Stringx& text) {
    if (text.Length() > place.Size || place.Offset + size_t(place.Size) > record.size()) return false;
    text.CopyToBuffer(reinterpret_cast<char*>(record.data() + place.Offset), place.Size, '\0');
    return true;
}

bool IsText(const RecordField& field) { return field.Kind == FieldKind::Text || field.Kind == FieldKind::Secret; }

} // namespace

Stringx Field_Text(Bytes record, const RecordField& field) {
    if (IsText(field)) {
        Stringx text(Record_Text(record, field.Place.Offset, field.Place.Size));
        text.Trim();
        return field.Kind == FieldKind::Secret && !text.IsEmpty() ? Stringx("***") : text;
    }
    if (field.Kind == FieldKind::Address) {
        const auto part = [&](int i) { return Field_Element({field.Place.Offset, 1, 0, 0xFF}, i).Get(record); };
        return {"|i.|i.|i.|i", {part(0), part(1), part(2), part(3)}};
    }
    const int64_t value = ValueOf(record, field);
    switch (field.Kind) {
    case FieldKind::Amount:
    case FieldKind::Percent: return {"|E", {static_cast<int32_t>(value)}};
    case FieldKind::Time: return {"|O", {static_cast<int32_t>(value)}};
    case FieldKind::Thousandths: return {"|F", {static_cast<int32_t>(value)}};
    case FieldKind::Date: return value ? Stringx("|1D", {static_cast<int32_t>(value)}) : Stringx("");
    default: return std::to_string(value);
    }
}

bool Field_Take(Room record, const RecordField& field, const Stringx& typed) {
    if (IsText(field)) return TakeText(record, field.Place, typed);
    if (field.Kind == FieldKind::Address) return TakeAddress(record, field.Place, typed);
    const auto value = Parse(field, typed);
    return value && Field_TakeNumber(record, field, *value);
}

bool Field_TakeNumber(Room record, const RecordField& field, int64_t value) {
    const bool isLimited = field.Min != 0 || field.Max != 0;
    if (isLimited && (value < field.Min || value > field.Max)) return false;
    if (field.Kind == FieldKind::Time && (value < 0 || value / 100 >= 24 || value % 100 >= 60)) return false;
    if (field.Kind == FieldKind::Flag && value != 0 && value != 1) return false;
    if (field.Kind == FieldKind::Date) value = value % 100 * 10000 + value / 100 % 100 * 100 + value / 10000;
    const auto bits = static_cast<uint32_t>(value);
    const bool isSame = IsSigned(field) ? static_cast<int32_t>(bits) == value : bits == value;
    return isSame && field.Place.Set(record, bits);
}

bool Fields_Differ(Bytes a, Bytes b, std::span<const RecordField> fields, uint32_t marks) {
    return std::ranges::any_of(fields, [&](const RecordField& field) {
        if (!(field.Marks & marks)) return false;
        if (!IsText(field)) return field.Place.Get(a) != field.Place.Get(b);
        const BitField& place = field.Place;
        return Record_Text(a, place.Offset, place.Size) != Record_Text(b, place.Offset, place.Size);
    });
}

BitField Field_Place(Bytes record, bool isText) {
    const auto isSet = [](uint8_t byte) { return byte != 0; };
    const auto first = std::ranges::find_if(record, isSet);
    const auto end = std::find_if_not(first, record.end(), isSet);
    const auto offset = static_cast<uint16_t>(first - record.begin());
    const auto size = static_cast<uint8_t>(end - first);
    if (isText) return {offset, size, 0, 0};
    const BitField whole{offset, size, 0, ~0u};
    const uint32_t bits = whole.Get(record);
    const auto shift = static_cast<uint8_t>(std::countr_zero(bits));
    return {offset, size, shift, bits >> shift};
}
