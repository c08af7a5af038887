#include "net/exchange/FieldCodec.h"

#include "data/table/Table.h"

namespace {

bool LiesIn(const CsvField& field, size_t length) { return field.FirstBit + field.Bits <= 8 * length; }

void PutFieldBits(const CsvField& field, Room record, auto bit) {
    if (!LiesIn(field, record.size())) return;
    for (size_t i = 0, at = field.FirstBit; i < field.Bits; i++, at++)
        record[at / 8] = static_cast<uint8_t>((record[at / 8] & ~(1 << at % 8)) | bit(i) << at % 8);
}

// With either sign before its decimals. Nothing: it has more of them than the currency.
std::optional<int64_t> AmountOfColumn(const Stringx& text) {
    const auto decimalsOf = [](const Stringx& amount) {
        const size_t sign = amount.View().find_first_of(",.");
        return std::string(sign == std::string::npos ? "" : amount.View().substr(sign + 1));
    };
    const size_t places = decimalsOf(Stringx("|E", {1})).size();
    std::string decimals = decimalsOf(text);
    if (decimals.find_first_not_of('0', places) != decimals.npos || text.Length() > 15) return {};
    decimals.resize(places, '0');
    int64_t amount = std::abs(text.ToInt64());
    for (const char digit : decimals) {
        if (!isdigit(static_cast<uint8_t>(digit))) return {};
        amount = 10 * amount + (digit - '0');
    }
    return text[0] == '-' ? -amount : amount;
}

std::optional<int64_t> NumberOfColumn(const CsvField& field, Stringx text) {
    text.Trim(true);
    if (text.IsEmpty()) text = field.Default;
    if (field.Kind == CsvField::Amount) return AmountOfColumn(text);
    return text.Length() > 15 ? std::nullopt : std::optional(text.ToInt64());
}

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
    return field.Kind == CsvField::Amount ? int64_t{static_cast<int32_t>(value)} : int64_t{value};
}

Stringx CsvField_Text(const CsvField& field, Bytes record) {
    if (field.IsExtra) return field.Default;
    if (field.Kind == CsvField::Nothing || !LiesIn(field, record.size())) return "";
    const int64_t number = CsvField_Number(field, record);
    Stringx text(std::to_string(number));
    if (field.Kind == CsvField::Text) text = Stringx(Record_Text(record, field.FirstBit / 8, field.Bits / 8));
    if (field.Kind == CsvField::Amount) text = Stringx("|E", {static_cast<int32_t>(number)});
    for (const char end : {';', '\r', '\n'}) text.ReplaceChar(end, ' ');
    text.Trim();
    return text;
}

bool CsvField_Accepts(const CsvField& field, const Stringx& text) {
    if (field.Kind == CsvField::Text || field.Kind == CsvField::Nothing) return true;
    const auto value = NumberOfColumn(field, text);
    if (!value) return false;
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

void CsvField_Mark(const CsvField& field, Room mask) {
    PutFieldBits(field, mask, [](size_t) { return 1; });
}
