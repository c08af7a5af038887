#include "customers/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/system/SetupRecord.h"
#include "journal/store/JournalFile.h"
#include "reports/booking/BookBill.h"
#include "sale/bill/VatTotals.h"
#include "sale/close/BooksToCome.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/Commissions.h"
#include "sale/stock/StockControl.h"

namespace {

Lock OneBill; // at a time: whatever the power does, at most one is in some books and not in others

std::optional<Journal> JournalFor(const TrackRecord& bill) {
    if (bill.Training) return Setup().TrainingJournal ? std::optional(Journal::Training) : std::nullopt;
    return Setup().JournalKind != JournalType::None ? std::optional(Journal::Main) : std::nullopt;
}

bool WriteJournal(TrackRecord& bill, const Booking& booking) {
    const auto journal = JournalFor(bill);
    if (!journal || (booking.MayBeBookedYet && Giornale_HasTrack(bill, *journal))) return true;
    return Giornale_WriteTrack(bill, booking.Mode, *journal, 0);
}

bool WriteStatistics(TrackRecord& bill, const Booking& booking) {
    if (bill.Training && !Setup().TrainingStatistics) return true;
    return Statistics_BookBill(bill, {.Settled = booking.Settled,
                                      .CountsItems = booking.CountsItems,
                                      .Difference = booking.Difference,
                                      .MayBeBookedYet = booking.MayBeBookedYet});
}

bool ChargeCards(const TrackRecord& bill) { return bill.Training || !bill.CardIndex || CardLog_DebitBill(bill); }

bool ChargeAccount(const TrackRecord& bill) {
    return bill.Training || !bill.AccountCharge || CustomerAccount_ChargeTrack(bill);
}

bool JournalIsReady(Journal journal) {
    const Held held(JournalLock);
    return Journal_NextNumber(held, journal).has_value();
}

} // namespace

bool BookBill(TrackRecord& bill, Booking booking) {
    const Held held(OneBill);
    Track_StoreVatTotals(bill);
    Bill_ComputeCommissions(bill);
    return WriteJournal(bill, booking) && WriteStatistics(bill, booking) && ChargeAccount(bill) && ChargeCards(bill);
}

bool Books_AreReady(const TrackRecord& bill) {
    const auto journal = JournalFor(bill);
    if (!journal || JournalIsReady(*journal)) return true;
    Tell(CloseSays::NotFound, {bill.Training ? "EJ Training File" : "EJ File"});
    return false;
}
