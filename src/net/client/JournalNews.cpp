// Another till has changed a document that this one issued. The server has signed that; here the copy follows.
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "history/Cancellation.h"
#include "history/ChangedPayments.h"
#include "history/DocumentActions.h"
#include "journal/store/Maintenance.h"
#include "link/protocol/BookCommands.h"
#include "net/client/BillNews.h"
#include "net/client/LogOn.h"
#include "net/client/Pushes.h"
#include "reports/booking/Deposits.h"
#include "reports/stats/StatBatch.h"

#include <map>

namespace Net {
namespace {

using SaleOfDay = std::tuple<uint32_t, uint16_t, uint32_t>; // each year the numbers begin anew
// Lives in memory only. An entry leaves when its sale is booked and the cancellation then
// succeeds.
std::map<SaleOfDay, RelayedReference> CancelledUnheard;     // before this till has booked them

// The day counter keeps equal numbers apart: a cancellation kept under day 120 does not hit a sale
// with the same type and number on day 121.
SaleOfDay SaleOfToday(uint16_t type, uint32_t number) {
    return {SystemData_GetCounter32(ReportPeriod::Day), type, number};
}

// Cancels this till's copy in the journal and tells whether that worked. False leaves it to the
// caller to remember the cancellation for later.
bool FollowCancellation(const RelayedReference& of) {
    const Journal store = of.IsTraining ? Journal::Training : Journal::Main;
    const DocumentId id{of.Terminal, of.Type, of.Number};
    // Read before the cancellation is applied, so that the bill counted back below is the one from
    // before it. Empty when the sale is not the seller's to count, and then only the journal
    // changes.
    auto sold = of.IsSellersToCount ? Journal_FindDocument(store, id) : std::nullopt;
    const bool isDone = Journal_FindAndApply(store, id,
                                             {.Action = DocumentAction::Cancel,
                                              .Reason = of.IsMoved ? uint8_t{0} : of.Reason,
                                              .Moved = of.IsMoved != 0,
                                              .Terminal = of.Asker,
                                              .Cancel = {of.Operator, 0, of.PrinterAnswered != 0}})
                            .has_value();
    if (isDone && sold) Document_CountTakenBack(sold->Bill);
    return isDone;
}

void PosClient_OnCancelled(Request<DuplicateRelay>& push) {
    if (!push.Data) return;
    const RelayedReference& of = *push.Data;
    // A till that has just started no longer has the cancellation it asked for in hand, so it
    // follows its own one like any other. A moved document is followed even by the till that
    // asked.
    const bool doesItItself = of.Asker == Setup().PosNumber && !of.IsMoved && !PosLink_HasJustStarted();
    if (doesItItself) return; // and knows the number
    // The journal is tried first; what is kept is only a cancellation that failed there and is no
    // training. A second one for the same key replaces the first.
    if (!FollowCancellation(of) && !of.IsTraining) CancelledUnheard[SaleOfToday(of.Type, of.Number)] = of;
}

void PosClient_OnPaymentsChange(Request<PaymentsRelay>& push) {
    const auto& of = push.Question;
    const auto document = Journal_FindDocument(Journal_OfStore(of.Store), {of.Terminal, of.Type, of.Number});
    const auto change = PaymentChange::Parse(push.Data);
    // Both are needed: with an unknown document or unreadable data the push is dropped, and unlike
    // a cancellation it is not kept for later.
    if (document && change) Journal_ChangePayments(*document, *change);
}

void PosClient_OnPaidChange(Request<PaidRelay>& push) {
    const PaidMark& of = push.Question;
    // The push carries the state itself, not a switch to the other one.
    Journal_SetPaidMark(Journal_OfStore(of.Store), {of.Terminal, of.Type, of.Number}, of.IsPaid);
}

void PosClient_OnDeposits(Request<DepositsRelay>& push) {
    StatBatch batch;
    // Taken from the flag that stays set until a log-on has succeeded, so deposits heard during
    // that log-on still count as those of a day already closed.
    const bool isOfToday = !PosLink_MissedClosing(); // a till that was off has taken nothing since
    batch.HearDeposits({push.Question.Day, push.Question.Amount}, isOfToday);
    batch.Commit(CSetupList::Of(false), Setup().PosNumber);              // or at the next log-on
    if (PosLink_MissedShift()) Deposits_EndPeriod(ReportPeriod::Shifts); // it was in the drawer by then
}

constexpr PushHandler JournalNews[] = {OnPush<PosClient_OnCancelled>(), OnPush<PosClient_OnPaymentsChange>(),
                                       OnPush<PosClient_OnPaidChange>(), OnPush<PosClient_OnDeposits>()};

} // namespace
} // namespace Net

PushHandlers JournalPushes() { return Net::JournalNews; }

// The sale has to be in the journal before this is called, for the cancellation is looked up
// there.
void Client_CancelUnheard(const TrackRecord& sold) {
    const DocumentId id = DocumentId_Of(sold);
    const auto cancelled = Net::CancelledUnheard.find(Net::SaleOfToday(id.Type, id.Number));
    // Erased only after success; if the journal refuses, the entry stays for another call.
    if (cancelled != Net::CancelledUnheard.end() && Net::FollowCancellation(cancelled->second))
        Net::CancelledUnheard.erase(cancelled);
}
