/*
 * Turns a card into a CSV line or an XML element. Both take the fields from the cursor's record;
 * the XML also asks for the stored balance and shows money or points, depending on the type.
 */
#include "data/cards/CardText.h"
#include "core/file/Csv.h"
#include "data/cards/CardBalances.h"

Stringx Card_FormatCsvLine(const CCardCursor& card) {
    const CardRecord& record = card.Record;
    CsvLine line;
    line.Add("|i", card.Number).Add("|i", record.Type).Add("|s", record.Code).Add("|s", record.SecondText);
    line.Add("|i", record.Holder).Add("|i", +record.Disabled).Add("|i", record.Function);
    return line.Text;
}

Stringx Card_FormatXml(const CCardCursor& card) {
    constexpr const char* types[] = {"Function", "CashLess", "Order", "Fidelity", "Waiter"};
    // As an index it is checked against the table: a type beyond its end gives an empty attribute.
    const auto type = static_cast<size_t>(card.Record.Type);
    Stringx xml("<qnd:Card qnd:Type=\"|s\">|N", {type < std::size(types) ? types[type] : ""});
    const auto add = [&](const char* form, Arg value) { xml += Stringx(form, {value}).View(); };
    add("\t<qnd:UniqueId>|i</qnd:UniqueId>|N", card.Number);
    add("\t<qnd:UniqueCode>|@</qnd:UniqueCode>|N", card.Record.Code);
    if (card.Record.Holder) add("\t<qnd:CustomerIndex>|i</qnd:CustomerIndex>|N", card.Record.Holder);
    // Without a balance the element has neither amount nor points.
    const auto balance = Card_Balance(card.Number);
    if (balance && card.Record.Type == CardType::CashLess)
        add("\t<qnd:CardAmount>|E</qnd:CardAmount>|N", balance->Amount);
    if (balance && card.Record.Type == CardType::Fidelity) add("\t<qnd:Points>|i</qnd:Points>|N", balance->Points);
    return xml + "</qnd:Card>\n";
}
