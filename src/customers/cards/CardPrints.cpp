/*
 * Prints a prepaid card's receipt and its statement on the ticket printer. Both fill a Slip line
 * by line and print it at the end, so without a slip they stop before anything is composed.
 * CardReceipt_Print works from the figures in the receipt, CardStatement_Print from a balance and
 * a log, with an EntryBlock for each entry. HolderOf finds the cardholder for both.
 */
#include "customers/cards/CardPrints.h"
#include "customers/Slip.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/PrintMessages.h"

namespace {

constexpr SlipStyle High{DoubleHeight, FiscalStyle::Name};

Stringx CardWord(const char* text) { return Dict_Text({Diz_Card, text}); }

// Gives nullptr for an operation without a name here; EntryBlock then leaves out the amount line
// and still prints the balance.
const char* NameOf(CardOperation operation) {
    switch (operation) {
    case CardOperation::Reload: return "Reload";
    case CardOperation::Payment: return "Paid";
    case CardOperation::Setting: return "Amount variation";
    }
    return nullptr;
}

void AmountLine(Slip& slip, const char* label, int32_t amount, int width = 9, SlipStyle style = {}) {
    slip.Pair(CardWord(label), Money_Text(amount, width), style);
}

std::optional<CCustomerCursor> HolderOf(uint16_t number) {
    CCardCursor card;
    CCustomerCursor holder;
    return card.Read(number) && holder.Read(card.Record.Holder) ? std::optional(holder) : std::nullopt;
}

void CardLines(Slip& slip, uint16_t card) {
    const auto holder = HolderOf(card);
    // A fiscal slip gets card and holder on one line instead of the address block. Without a
    // holder, either kind gets just the number.
    if (holder && slip.IsFiscal()) return slip.Line("|11s |5# - |t", {CardWord("CARD"), card, holder->Name}, High);
    if (holder) {
        const auto [name, address, town, code] = CustomerBlock(*holder);
        slip.Line("|t", {name}, {DoubleWidth});
        slip.Line("|t", {address});
        slip.Line("|s", {town});
        slip.Line("|t |t", {Word("Vat Code 2:"), code});
        slip.Line("|t |t", {Word("Vat Code 1:"), holder->Record.VatCode2});
        slip.Line("");
    }
    slip.Line("|t |5#", {CardWord("CARD"), card}, High);
}

void EntryBlock(Slip& slip, const CardLogRecord& entry) {
    // Time is hours and minutes in one number: 1345 gives 13 and 45.
    slip.Line("|1D|37_|2I:|2#", "|1D|35_|2I:|2#", {+entry.Date, entry.Time / 100, entry.Time % 100});
    // An entry without a document gets blanks as wide as name and number together, 10 + 8 = 18 or
    // 11 + 8 = 19, so that the waiter's name stays in its column.
    Stringx document(slip.IsFiscal() ? "|18B" : "|19B", {});
    if (CDocumentCursor type; entry.DocumentNumber != 0) {
        type.Read(entry.Document);
        document.Format(slip.IsFiscal() ? "|10a|8L" : "|11a|8L", {type.Name, +entry.DocumentNumber});
    }
    slip.Line("|20s |15J POS |2#", "|18s |14J POS |2#", {document, entry.WaiterName, +entry.Terminal});
    if (const char* operation = NameOf(entry.Operation)) AmountLine(slip, operation, entry.Amount);
    AmountLine(slip, "Current residual", entry.Balance);
    slip.Rule();
}

} // namespace

bool CardReceipt_Print(const CardReceipt& receipt) {
    auto slip = Slip::On(Setup().TicketPrinter, {}, Slip::AnyFiscal);
    if (!slip) return Printer_TellFault(Setup().TicketPrinter), false;
    const bool isReload = receipt.Operation == CardOperation::Reload;
    slip->NowAndWaiter(receipt.Waiter);
    slip->Rule();
    slip->Line("|t |5#", {CardWord("CARD"), receipt.Card}, High);
    if (const auto holder = HolderOf(receipt.Card)) slip->Line("|t", {holder->Name});
    AmountLine(*slip, NameOf(receipt.Operation), receipt.Amount);
    slip->Pair(Dict_Text({Diz_Msg, "Previus state"}), Money_Text(receipt.Before, 9));
    // A reload adds to the earlier balance, otherwise the amount is itself the new balance: with
    // 500 before, reloading 2000 leaves 2500, setting 2000 leaves 2000.
    AmountLine(*slip, "Current residual", receipt.Amount + (isReload ? receipt.Before : 0), 9, High);
    slip->Rule();
    // The copy says COPY in place of the signatures, even when they are filled in.
    if (receipt.IsCopy)
        slip->Line("|t", {CardWord("COPY")});
    else if (receipt.Signatures)
        slip->Line("|t |t", {receipt.Signatures->Previous, receipt.Signatures->Own});
    return slip->PrintBooked(receipt.Amount);
}

bool CardStatement_Print(uint16_t card, const CardBalance& balance, std::span<const CardLogRecord> log) {
    auto slip = Slip::On(Setup().TicketPrinter, {.Spacing = 20, .Feed = 8});
    if (!slip) return false;
    CardLines(*slip, card);
    slip->Rule();
    slip->Line("|t |35_|7I", "|t |33_|7I", {CardWord("Transaction performed"), +balance.Payments});
    AmountLine(*slip, "Reload", balance.Credited, 12);
    AmountLine(*slip, "Paid", balance.Paid, 12);
    slip->Line("|22B|20C", nullptr, {'_'});
    AmountLine(*slip, "Current residual", balance.Amount, 9, High);
    slip->Rule();
    slip->Line(nullptr, "|40C", {'_'});
    // The log comes oldest first, so it is walked backwards to print the latest entry at the top.
    for (auto entry = log.rbegin(); entry != log.rend(); ++entry) EntryBlock(*slip, *entry);
    return slip->Print();
}
