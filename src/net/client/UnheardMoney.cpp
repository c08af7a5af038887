/*
 * Brings the till's own books up to what its server was asked to book before an answer got lost.
 * One path takes the remembered question, tries it against six commands and books it through the
 * BookOwn overload of the one that fits. The other compares the last document number it is given
 * with the till's counter and journal, and fetches that document if it is lacking. Both may find
 * nothing to do, and both test for an earlier booking first, since money must not count twice.
 */
#include "net/client/UnheardMoney.h"

#include "customers/accounts/Payments.h"
#include "customers/cash/CashMovements.h"
#include "customers/staff/Rebooking.h"
#include "data/bill/TrackRecord.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "gui/screen/StatusBar.h"
#include "history/ChangedPayments.h"
#include "history/ListedDocuments.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/BookCommands.h"
#include "net/client/Away.h"
#include "net/client/BillNews.h"
#include "reports/form/Lines.h"
#include "reports/stats/StatBatch.h"

namespace Net {
namespace {

int32_t BookOwn(const Request<CashMovement>& asked) {
    const CashMovementRecord& told = asked.Data;
    const bool isWon = told.Label == GameRefundLabel; // the server hears of it without its sign
    // A refund told as 500 is booked as -500, while the returned 500 is what the status bar shows.
    // Other movements are booked as they were told.
    CashMovement_Book(isWon ? CashMovement_Make(told.Waiter, -told.Amount, GameRefundLabel) : told);
    return told.Amount;
}

int32_t BookOwn(const Request<CardCharge>& asked) {
    const auto [card, waiter, amount, operation] = asked.Question;
    // Only a reload leaves a cash movement here; for other operations the amount is just returned
    // for the message.
    if (operation == static_cast<uint8_t>(CardOperation::Reload))
        CashMovement_BookCardCharge(CashMovement_Make(waiter, static_cast<int32_t>(amount), CardChargeLabel));
    return static_cast<int32_t>(amount);
}

int32_t BookOwnPosting(const AccountPosting& posting) {
    PostToAccount(posting, Setup().PosNumber);
    return posting.Amount;
}

int32_t BookOwn(const Request<AccountPayment>& asked) {
    const auto& [paid, settles] = asked.Data;
    // Sort 1 is a deposit, and every other value counts as a payment.
    const MovementKind kind = paid.Sort == 1 ? MovementKind::Deposit : MovementKind::Payment;
    return BookOwnPosting({kind, paid.Customer, paid.Operator, paid.Payment, paid.Amount, 0, settles});
}

int32_t BookOwn(const Request<PostAccountMovement>& asked) {
    const auto& [moved, account] = asked.Data;
    return BookOwnPosting(
        {MovementKind::PaymentCancelled, account.Customer, moved.Operator, moved.Payment, moved.Amount, moved.Type});
}

int32_t BookOwn(const Request<WaiterPayments>& asked) {
    const WaiterPayments::Question how = asked.Question;
    std::vector<PaymentAmountEntry> changes;
    int32_t moved = 0;
    for (const ReportRow& row : asked.Data) {
        changes.push_back({row.Key, row.Quantity, row.Amount});
        // Only gains are summed: 500 shifted from one payment to another comes as -500 and +500,
        // and the message then says 500 instead of 0.
        moved += std::max(+row.Amount, 0);
    }
    Rebooking_Apply(changes, how.Waiter, how.Operator, how.Terminal);
    return moved;
}

// A change that stands there already does not fit a second time.
int32_t BookOwn(const Request<ChangePayments>& asked) {
    const TrackRecord& bill = asked.Data.First;
    const auto own = Journal_FindDocument(Journal_OfStore(static_cast<uint8_t>(asked.Question.Store)),
                                          {bill.EntryTerminal, bill.DocumentType, bill.CloseStamp});
    const auto change = PaymentChange::Parse(asked.Data.Rest);
    // Without the document in that journal, or with a change that does not parse, nothing is
    // altered. The total is returned for the message all the same.
    if (own && change) Journal_ChangePayments(*own, *change);
    return bill.RunningTotal;
}

// True ends the chain of alternatives in PosLink_BookUnheard. The command code is compared first,
// so a frame is taken apart only as the command that it carries.
template<class C> bool BookAs(const LinkFrame& asked) {
    const auto request = asked.Head.Command == C::Code ? RequestOf<C>(asked) : std::nullopt;
    if (!request) return false;
    const Stringx amount = Money_Text(BookOwn(*request));
    StatusBar.AddMessage(UnheardMoney, Stringx("|t |t", {Dict_Text({Diz_Msg, "Booked already :"}), amount}));
    return true;
}

} // namespace
} // namespace Net

void PosLink_BookUnheard() {
    using namespace Net;
    const auto asked = AskedOnce_Unheard();
    if (!asked) return;
    // Where the statistics already have money under the question's mark, booking it here would
    // double it.
    if (!Statistics_HaveMoney(AskedOnce_Mark()))
        BookAs<CashMovement>(*asked) || BookAs<CardCharge>(*asked) || BookAs<AccountPayment>(*asked) ||
            BookAs<PostAccountMovement>(*asked) || BookAs<WaiterPayments>(*asked) || BookAs<ChangePayments>(*asked);
    // Reached whether the money was booked or skipped. It stands after the booking, so that a stop
    // in between leaves the question open and the mark decides at the next log-on.
    AskedOnce_Booked();
}

void PosLink_BookLostSale(const Net::LastDocument& signedOne) {
    const auto [till, type, last] = signedOne;
    if (last < Away_NextNumber(type)) return; // it was alone since, and its journal has begun anew
    // The number alone is not enough, as another till or another document type can have used the
    // same one.
    const auto isKnown = [&](uint32_t number) {
        return std::ranges::any_of(JournalList_WithNumber(Journal::Main, number), [&](const JournalDocEntry& document) {
            return document.Bill.EntryTerminal == till && document.Bill.DocumentType == type;
        });
    };
    if (!Client_FinishOwnCopies()) return; // it may be one of those; the next log-on tells
    const uint32_t next = DocCounters_Get(type);
    // With 42 as the last number, a counter at 42 or 43 passes, while 41 or 44 ends here without
    // asking the server.
    const bool hasGivenIt = next == last || next == last + 1; // else it has only taken the place of another till
    if (isKnown(last) || !hasGivenIt) return;
    if (const auto lost = Document_AtServer({till, type, last})) Client_BookOwnCopy(*lost);
}
