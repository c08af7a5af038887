/*
 * Translates between the bits of a record and the text of a CSV column, guided by a field's first
 * bit, width and kind. Bits count from the lowest one up and may cross byte borders. For an
 * import, CsvField_Accepts has to come before CsvField_Put: both read numbers through
 * NumberOfColumn, but Put stores 0 for what cannot be read and drops bits beyond the width. A
 * field that does not fit into the record reads as 0 or empty and is not written.
 */
#include "net/exchange/FieldCodec.h"

#include "core/Letters.h"
#include "data/table/Table.h"

namespace {

bool LiesIn(const CsvField& field, size_t length) { return field.FirstBit + field.Bits <= 8 * length; }

// Leaves the neighbouring bits alone. Value 5 in a field of 3 bits from bit 10 sets bits 2 and 4
// of byte 1 and clears bit 3 there.
void PutFieldBits(const CsvField& field, Room record, auto bit) {
    if (!LiesIn(field, record.size())) return;
    for (size_t i = 0, at = field.FirstBit; i < field.Bits; i++, at++)
        record[at / 8] = static_cast<uint8_t>((record[at / 8] & ~(1 << at % 8)) | bit(i) << at % 8);
}

std::string DecimalsOf(std::string_view number) { // with either sign before them
    const size_t sign = number.find_first_of(",.");
    return std::string(sign == number.npos ? "" : number.substr(sign + 1));
}

// Nothing: it has more decimals than the field, or a spreadsheet has put something else there, as "#N/A" or a date.
std::optional<int64_t> NumberOfColumn(const CsvField& field, Stringx text) {
    text.Trim(true);
    text.RemoveAll("\xA0"); // stands between thousands
    // An empty column takes the field's default, and 0 if there is none.
    if (text.IsEmpty()) text = field.Default;
    if (text.IsEmpty()) return 0;
    std::string_view number = text.View();
    if (number[0] == '-' || number[0] == '+') number.remove_prefix(1);
    // Formats the amount 1 to learn how many decimals are in use: "0,01" means two.
    const size_t places = field.Kind == CsvField::Amount ? DecimalsOf(Stringx("|E", {1}).View()).size() : 0;
    std::string decimals = DecimalsOf(number);
    // Zeros beyond the last place do no harm: with two places 12,500 passes and 12,505 does not.
    if (decimals.find_first_not_of('0', places) != decimals.npos) return {};
    // Filled up to full places, so that whole part and decimals join to the smallest unit: 12,5
    // becomes 1250.
    decimals.resize(places, '0');
    const std::string digits = std::string(number.substr(0, number.find_first_of(",."))) + decimals;
    // Fifteen digits fit easily into 64 bits, so the conversion cannot overflow.
    if (digits.size() > 15 || !std::ranges::all_of(digits, IsDecimalDigit)) return {};
    const int64_t value = Stringx(digits).ToInt64();
    // The sign is taken from the text, as "-0,50" has a whole part of zero and must still give
    // -50.
    return text[0] == '-' ? -value : value;
}

// The '=' checks are alternatives: the first match accepts at once, and if there are some but none
// matches, the value fails. The others must all hold, where '[' sets the highest and ']' the
// lowest value allowed. With =1 and =2, 2 passes and 3 does not.
bool Passes(const std::vector<CsvCheck>& checks, int64_t value) {
    bool missesChoice = false;
    for (const auto [comparison, limit] : checks) {
        if (comparison == '=' && value == limit) return true;
        missesChoice |= comparison == '=';
        if ((comparison == '!' && value == limit) || (comparison == '<' && value >= limit) ||
            (comparison == '>' && value <= limit) || (comparison == '[' && value > limit) ||
            (comparison == ']' && value < limit))
            return false;
    }
    return !missesChoice;
}

} // namespace

int64_t CsvField_Number(const CsvField& field, Bytes record) {
    if (!LiesIn(field, record.size()) || field.Bits > 32) return 0;
    uint32_t value = 0;
    for (size_t i = 0, at = field.FirstBit; i < field.Bits; i++, at++) value |= (record[at / 8] >> at % 8 & 1u) << i;
    // An amount is signed, so 32 set bits mean -1; in other kinds they mean 4294967295.
    return field.Kind == CsvField::Amount ? int64_t{static_cast<int32_t>(value)} : int64_t{value};
}

Stringx CsvField_Text(const CsvField& field, Bytes record) {
    if (field.IsExtra) return field.Default;
    if (field.Kind == CsvField::Nothing || !LiesIn(field, record.size())) return "";
    const int64_t number = CsvField_Number(field, record);
    Stringx text(std::to_string(number));
    // Text is fetched by whole bytes, so such a field has to begin and end on a byte border.
    if (field.Kind == CsvField::Text) text = Stringx(Record_Text(record, field.FirstBit / 8, field.Bits / 8));
    if (field.Kind == CsvField::Amount) text = Stringx("|E", {static_cast<int32_t>(number)});
    // These would end the column or the line within the sheet.
    for (const char end : {';', '\r', '\n'}) text.ReplaceChar(end, ' ');
    text.Trim();
    return text;
}

bool CsvField_Accepts(const CsvField& field, const Stringx& text) {
    if (field.Kind == CsvField::Text || field.Kind == CsvField::Nothing) return true;
    const auto value = NumberOfColumn(field, text);
    if (!value) return false;
    // Only fields of full 32 bits take negative numbers; one of 8 bits takes 0 to 255.
    const int64_t least = field.Bits == 32 ? INT32_MIN : 0;
    const int64_t most =
        field.Kind == CsvField::Amount && field.Bits == 32 ? INT32_MAX : (int64_t{1} << field.Bits) - 1;
    const int64_t checked = field.Kind == CsvField::Amount ? text.ToLong() : *value; // checks name whole units
    return *value >= least && *value <= most && Passes(field.Checks, checked);
}

void CsvField_Put(const CsvField& field, const Stringx& text, Room record) {
    if (field.Kind == CsvField::Text)
        return PutFieldBits(field, record, [&](size_t i) { return static_cast<uint8_t>(text[i / 8]) >> i % 8 & 1; });
    const int64_t value = NumberOfColumn(field, text).value_or(0);
    PutFieldBits(field, record, [&](size_t i) { return value >> i & 1; });
}

// Goes the same way as CsvField_Put, so the mask shows exactly the bits that a put would write.
void CsvField_Mark(const CsvField& field, Room mask) {
    PutFieldBits(field, mask, [](size_t) { return 1; });
}
