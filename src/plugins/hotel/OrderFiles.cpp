#include "plugins/hotel/OrderFiles.h"

#include "core/Money.h"
#include "core/Stringx.h"

namespace {

using Fields = std::vector<std::string>;

class HotelPairList {
public:
    explicit HotelPairList(std::string_view record) {
        for (size_t end; (end = record.find('\n')) != record.npos; record.remove_prefix(end + 1)) {
            const size_t equals = record.substr(0, end).find('=');
            if (equals == record.npos) continue;
            Stringx key = record.substr(0, equals);
            key.MakeUpper();
            Pairs[key.CStr()] = record.substr(equals + 1, end - equals - 1);
        }
    }
    bool Has(const std::string& key) const { return Pairs.contains(key); }
    std::string Text(const std::string& key, const std::string& absent = " ") const {
        return Has(key) ? Pairs.at(key) : absent;
    }
    int64_t Number(const std::string& key, int32_t absent = 0) const {
        return Has(key) ? static_cast<int32_t>(std::strtoll(Pairs.at(key).c_str(), nullptr, 10)) : absent;
    }
    std::string Formatted(const char* form, const std::string& key) const {
        return Has(key) ? Stringx(form, {static_cast<int32_t>(Number(key))}).CStr() : " ";
    }

private:
    std::map<std::string, std::string> Pairs;
};

std::string Hotel_FormatAmount(int64_t amount) {
    const NumberStyle style('.', 2);
    return Stringx("|E", {static_cast<int32_t>(amount)}).CStr();
}

std::string LineOf(Fields fields, const Fields& more) {
    fields.insert(fields.end(), more.begin(), more.end());
    std::string line;
    for (const std::string& field : fields) line += field + '\t';
    line.back() = '\n';
    return line + '\r';
}

Fields TicketFields(const HotelPairList& pairs, int sign) {
    constexpr size_t fourGroups = 2 + 4 * 4;
    Fields fields{"", Hotel_FormatAmount(sign * pairs.Number("TOT"))};
    for (char group = '1'; group <= '9' && fields.size() < fourGroups; group++) {
        const auto of = [&](const char* key) { return pairs.Number(std::string(key) + group); };
        const int64_t net = sign * of("IMPONIBILE"), tax = sign * of("IMPOSTA");
        if (net == 0) continue;
        for (const int64_t amount : {net, of("TAX%"), tax, net + tax}) fields.push_back(Hotel_FormatAmount(amount));
    }
    fields.resize(fourGroups, "0.00");
    fields.emplace_back();
    return fields;
}

// What a row doesn't say is as in the row before.
struct Article {
    std::string Waiter = " ", Name = " ", Code = " ";
    int32_t Kind = 0, Quantity = 1;

    void Read(const HotelPairList& pairs, const std::string& row) {
        constexpr int covers = 11, promotion = 28;
        Waiter = pairs.Text(row + "WNAME", Waiter);
        Name = pairs.Text(row + "DESC", Name);
        Kind = static_cast<int32_t>(pairs.Number(row + "TYPE", Kind));
        Quantity = static_cast<int32_t>(pairs.Number(row + "QNT", Quantity));
        const bool isAdjustment = (Kind >= 2 && Kind <= 5) || Kind == promotion;
        if (pairs.Has(row + "PLU")) Code = isAdjustment ? "99999" : Kind == covers ? "99998" : pairs.Text(row + "PLU");
    }

    Fields Line(const HotelPairList& pairs, const std::string& row, int64_t sign) const {
        const auto amount = [&](const std::string& key) { return Hotel_FormatAmount(sign * pairs.Number(key)); };
        const int64_t vat = pairs.Number(row + "TAX");
        const int64_t rate = vat >= 0 && vat < 8 ? pairs.Number("TAX%" + std::to_string(vat + 1)) : 0;
        const int64_t whole = pairs.Number(row + "IMPORTO") + pairs.Number(row + "IMPORTO9");
        const std::string unit = Hotel_FormatAmount(sign * Amount_DivRound(whole, std::abs(int64_t{Quantity})));
        return {Code,
                Name,
                unit,
                std::to_string(sign * Quantity),
                amount("TOT"),
                amount(row + "IMPONIBILE"),
                Hotel_FormatAmount(rate),
                amount(row + "IMPOSTA"),
                amount(row + "IMPORTO"),
                "0.00",
                "0.00",
                "0.00",
                "0.00",
                Waiter};
    }
};

} // namespace

HotelOrderLines Hotel_OrderLines(std::string_view order, std::string_view room, std::string_view record, bool refund) {
    const HotelPairList pairs(record);
    const int sign = refund ? -1 : 1;
    Stringx till = pairs.Text("POS");
    till.Trim();
    const Fields head{std::string(order), pairs.Formatted("|4D", "YYMMDD"), pairs.Formatted("|2O", "HHMMSS"),
                      std::string(room), till.IsEmpty() ? " " : till.CStr()};
    HotelOrderLines lines{LineOf(head, TicketFields(pairs, sign)), ""};
    Article article;
    for (int i = 0; i < std::min<int64_t>(pairs.Number("QROWS"), 1000); i++) {
        const std::string row = Stringx("|3#", {i}).CStr();
        article.Read(pairs, row);
        lines.Articles += LineOf(head, article.Line(pairs, row, sign));
        if (pairs.Number(row + "OFFERT") == 1) lines.Articles += LineOf(head, article.Line(pairs, row, -sign));
    }
    return lines;
}
