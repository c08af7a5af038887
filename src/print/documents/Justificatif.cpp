/*
 * Writes a slip that states a number of covers and their amounts by VAT code, marked as not valid
 * for payment. The shop's identity is read once, before printing starts, and serves both the head
 * and the software lines at the end; without one both are left out, but the shop's own text block
 * can still come. The amounts arrive with their tax in them, and net and tax are worked out while
 * the table is written.
 */
#include "print/documents/Justificatif.h"

#include "core/Money.h"
#include "data/records/Currencies.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/Hooks.h"
#include "print/documents/TicketLines.h"

namespace {

// Leaves no blank line for an empty text; one wider than the paper gets no indent.
void CentredLine(ReportOut& out, const Stringx& text, const LineStyle& style = PlainLine) {
    const Stringx line("|t", {text});
    const int room = out.Width() - line.Length();
    if (!line.IsEmpty()) out.Line(std::string(std::max(room / 2, 0), ' ').append(line.View()), style);
}

void JustificatifHead(ReportOut& out, const std::optional<ShopIdentity>& shop, uint8_t block) {
    if (shop) {
        for (const Stringx& line :
             {shop->Company, shop->Address, Stringx("|t |t |t", {shop->PostalCode, shop->City, shop->Country}),
              Stringx("|t |t", {shop->Siret, shop->NafCode}), shop->VatNumber})
            CentredLine(out, line);
    }
    TextRowsRecord text{};
    // Blocks count from 0, their records from 1.
    if (!Table_Read(block + 1, text)) return;
    // Bit i switches line i on: 5 shows the first and the third.
    for (size_t i = 0; i < std::size(text.Lines); i++)
        if (text.EnabledLines >> i & 1) CentredLine(out, Text(text.Lines[i]));
}

void JustificatifAmounts(ReportOut& out, std::span<const int32_t> amounts) {
    Ticket_Pair(out, "%TVA", Stringx("|8S|8S|8S", {"HT", "TVA", "TTC"}));
    // Stops before the last amount, which bears no tax and gets its own line below.
    for (size_t code = 0; code + 1 < amounts.size(); code++) {
        if (amounts[code] == 0) continue;
        const uint16_t rate = Setup().VatRates[code];
        const char letter = Setup().VatIndexChars[code];
        // The tax is what remains beside the net, so that both add up to the gross: 1100 with 10 %
        // in it gives 1000 and 100.
        const auto net = static_cast<int32_t>(Amount_WithoutVat(amounts[code], rate));
        Ticket_Pair(out, Stringx("(|C) |E%", {letter ? letter : '1' + static_cast<int>(code), rate}),
                    Stringx("|8E|8E|8E", {net, amounts[code] - net, amounts[code]}));
    }
    if (amounts.back() != 0) Ticket_Pair(out, Word("No Tax"), Stringx("|E", {amounts.back()}));
    Ticket_Pair(out, Stringx("|t |t", {Word("Total "), Currency_Text()}),
                Stringx("|E", {std::accumulate(amounts.begin(), amounts.end(), 0)}), StrongLine);
}

} // namespace

bool Print_Justificatif(const Justificatif& proof, uint16_t printer) {
    const std::optional<ShopIdentity> shop = Identity();
    return Ticket_Print(printer, [&](ReportOut& out) {
        JustificatifHead(out, shop, proof.TextBlock);
        Ticket_DateLine(out);
        out.Line(Stringx("JUSTIFICATIF Num: |i", {proof.Number}).View(), HighLine);
        out.Line(Stringx("Du |s", {proof.Date}).View());
        out.Line(proof.Reference.View());
        out.Line(Stringx("Couverts: |i", {proof.Parts}).View());
        out.Rule();
        JustificatifAmounts(out, proof.Amounts);
        out.Rule();
        Ticket_OperatorLine(out, proof.Operator);
        out.Line("JUSTIFICATIF NON VALABLE POUR ENCAISSEMENT", {Emphasised});
        if (!shop) return;
        out.Line(Stringx("|16J|7J|6J", {"Logiciel", "Categ.", "Cert."}).View(), {SmallPrint});
        out.Line(Stringx("|16J|7J|6J", {shop->Software, shop->Category, shop->Certificate}).View(), {SmallPrint});
    });
}
