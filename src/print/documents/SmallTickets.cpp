/*
 * Writes two small papers from a finished PrintModel: a ticket with the articles of a bill, and a
 * slip for change that can be used later. Both start the paper, mark practice, write their lines
 * and end with the same feed. The helpers that change the print mode set it back to normal, so the
 * lines after them need not care.
 */
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/DocumentText.h"

namespace {

constexpr int TicketFeed = 5;
constexpr int MostOfCoupon = 99999; // its barcode has five digits for the amount

void DateLine(PaperText& paper, const PrintModel& model) { paper.Pair(model.Date.View(), model.Time.View()); }

void OperatorLine(PaperText& paper, const PrintModel& model) {
    paper.Mode(DoubleHeight);
    paper.Pair(Stringx("|3# |t", {model.Operator.Number, model.Operator.Name}).View(),
               Stringx("Pos #|2#", {Setup().PosNumber}).View());
    paper.Mode(NormalPrint);
}

void Large(PaperText& paper, const Stringx& text) {
    paper.Mode(DoubleSize);
    paper.Centred(text.View());
    paper.Mode(NormalPrint);
}

} // namespace

void CounterTicket_Print(PaperText& paper, const PrintModel& model) {
    paper.Start();
    Print_Practice(paper, model.IsPractice());
    DateLine(paper, model);
    Large(paper, Stringx("|l", {model.Bill.CloseStamp}));
    paper.Rule();
    for (const PrintedRow& row : model.Rows) {
        // Articles carry their quantity, condiments and modifiers stand indented without one, and
        // rows of other types are left out.
        const bool isArticle = LineRows(*row.Source);
        if (isArticle) paper.Line("|4I x |t", {row.Source->Quantity, row.Text});
        if (!isArticle && (CondimentRows + ModifierRows)(*row.Source)) paper.Line("|7B|t", {row.Text});
    }
    paper.End(TicketFeed, true);
}

void ChangeSlip_Print(PaperText& paper, const PrintModel& model) {
    const int32_t change = model.Bill.SlipChange;
    paper.Start();
    Print_Practice(paper, model.IsPractice());
    Large(paper, Word("Bonus Ticket"));
    DateLine(paper, model);
    OperatorLine(paper, model);
    paper.Rule();
    Large(paper, Stringx("|t |E", {Currency_Text(), change}));
    paper.Rule();
    paper.Line("|2#/|l", {model.Till, model.Bill.CloseStamp});
    if (!model.IsPractice()) { // else the slip is worth nothing
        const char* use = Coupons_AreDiscounts() ? "valid as discount" : "valid as payment";
        paper.Centred(Dict_Text({Dizionario, use}).View());
        // Seven fixed digits and five for the amount make the twelve that precede an EAN-13 check
        // digit: a change of 350 gives 190000000350. Above 99999 the slip is printed without a
        // barcode.
        if (change <= MostOfCoupon) paper.Ean13(Stringx("1900000|5#", {change}).View());
    }
    paper.End(TicketFeed, true);
}
