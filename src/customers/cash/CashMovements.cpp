/*
 * Books cash movements and card operations so that an interruption leaves a note from which the
 * rest can be done. A cash movement goes to the statistics and the list in one batch, then to the
 * journal, and at the server it is signed last. A card operation is signed first at the server,
 * then changes the card, then reaches the journal, and a reload is counted last. A MoneyInWork
 * holds the note through these steps, and HasFollowed decides whether it stays. Money_Finish must
 * succeed before a new note is made, because there is room for only one.
 */
#include "customers/cash/CashMovements.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "customers/cards/CardOperations.h"
#include "customers/cash/MoneyNote.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "journal/Journal.h"
#include "link/protocol/AskOnce.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatLog.h"

#include <algorithm>

namespace {

// The server's own till has told its server first, which shares its drawer and its journal.
bool IsCountedWithTheShops(StatSite site) { return site == StatSite::Till && Till_IsServer(); }

bool CommitWithMovement(StatBatch& batch, const CashMovementRecord& movement, StatSite site) {
    batch.AddCashLog(site, BytesOf(movement));
    const uint8_t terminal = site == StatSite::Shop ? movement.Terminal : 0; // whose groups count it, too
    return batch.CommitNews(CSetupList::Of(false, site), terminal);
}

// The batch comes by value, so the caller's counts stay as they were. The mark is committed with
// the figures, and Statistics_HaveMoney can tell by it later whether this movement was counted.
bool CountMovement(const CashMovementRecord& movement, StatSite site, uint32_t mark, StatBatch batch) {
    batch.MarkMoney(mark);
    if (site == StatSite::Till) batch.AddDrawer(movement.Amount);
    batch.Add(StatOf(movement.Waiter, WaiterItem::CashMovements), 1, movement.Amount);
    if (movement.Label == GameRefundLabel) {
        // A refund takes cash out, so its sign is turned: a movement of -500 counts as 500 won.
        const int32_t won = -movement.Amount;
        batch.Add(StatOf(movement.Waiter, WaiterItem::GameRefunds), 1, won);
        if (site == StatSite::Shop) batch.Add(StatOf(StatKind::Gift, movement.Payment), 1, won);
    } else if (movement.Label != 0) {
        // Labels begin at 1 and these counters at 0, so label 3 goes to place 2. Label 0 has no
        // counter of its own.
        batch.Add(StatOf(StatKind::WaiterDrawer, movement.Waiter, movement.Label - 1), 1, movement.Amount);
    }
    return CommitWithMovement(batch, movement, site);
}

bool CountCardCharge(const CashMovementRecord& movement, StatSite site, uint32_t mark) {
    StatBatch batch;
    batch.MarkMoney(mark);
    // On the server's own till only the mark and the list entry are written, as the money is
    // counted already.
    if (!IsCountedWithTheShops(site)) {
        if (movement.Terminal == Setup().PosNumber) batch.AddDrawer(movement.Amount);
        batch.Add(StatOf(StatKind::CardCharge, 1), 1, movement.Amount);
    }
    return CommitWithMovement(batch, movement, site);
}

std::optional<ShortSignatures> SignMoney(const MoneyNote& note) {
    const CashMovementRecord& money = note.Movement;
    const bool isCard = note.For == MoneyFor::Card;
    return NF525_SignDocument({.Stamp = isCard ? Stringx() : Stringx("|6#|6#", {+money.Date, +money.Time}),
                               .Operator = money.Waiter,
                               .Number = money.Label,
                               .Description = Text(money.Text),
                               .Total = money.Amount,
                               .RowAmount = money.Amount,
                               .Terminal = money.Terminal});
}

// What follows the first book. Each step looks whether it was done before the power went.
bool FollowMovement(const MoneyNote& note) {
    const CashMovementRecord& movement = note.Movement;
    const CashEvent event{.Terminal = movement.Terminal,
                          .Code = movement.Waiter,
                          .Date = movement.Date,
                          .Time = movement.Time,
                          .Amount = movement.Amount,
                          .Type = movement.Label};
    // IsJournalled looks for an entry since the note was made, so a repeated call doesn't write a
    // second one. A failure here leaves the signature for the next try, too.
    if (!note.IsJournalled() && !Journal_WriteCashRecord(event, Journal::Main)) return false;
    return note.Site != StatSite::Shop || note.IsSigned() || SignMoney(note);
}

bool FollowCard(const MoneyNote& note, const CardBalance& balance) {
    const CashMovementRecord& money = note.Movement;
    const bool isReload = note.Operation == static_cast<char>(CardOperation::Reload);
    const CardEvent event{note.Owner, isReload, money.Waiter, money.Amount, static_cast<uint32_t>(balance.Amount)};
    if (Setup().JournalKind != JournalType::None && !note.IsJournalled() &&
        !Journal_WriteCardCharge(event, Journal::Main))
        return false;
    return !isReload || note.IsCounted() || CountCardCharge(money, note.Site, note.Mark);
}

CardBooking BookingOf(const MoneyNote& note) {
    return {static_cast<CardOperation>(note.Operation), note.Movement.Amount, note.Movement.Waiter,
            note.Movement.Terminal};
}

bool FinishCard() {
    MoneyInWork money(MoneyFor::Card);
    const MoneyNote& note = money.Note;
    if (note.For == MoneyFor::Nothing) return true;
    auto balance = Card_Balance(note.Owner);
    // Credited still equal to Before means that the card was not changed. With 2000 in both, a
    // signed note of the shop is booked on the card now; with another Credited only the journal
    // and the count are left.
    const bool isOffCard = balance && balance->Credited == note.Before;
    if (isOffCard && note.Site == StatSite::Shop && note.IsSigned()) {
        balance = Card_Book(note.Owner, BookingOf(note));
        if (!balance) return money.HasFollowed = false;
    }
    // What never reached the card, and wasn't signed by the server, is dropped: HasFollowed is
    // still true, so the note goes.
    if (!balance || balance->Credited == note.Before) return true;
    money.IsBooked = true;
    return money.HasFollowed = FollowCard(note, *balance);
}

} // namespace

bool CashMovement_Book(const CashMovementRecord& movement, StatSite site, const MoneyRequest& request,
                       const StatBatch& counts) {
    if (IsCountedWithTheShops(site)) return CountMovement(movement, site, AskedOnce_Mark(), counts);
    if (!Money_Finish()) return false;
    // The destructor saves the outcome. If counting fails, HasFollowed is still true and the note
    // goes; if only the later books fail, the result is true all the same and the note stays for
    // Money_Finish.
    MoneyInWork money({.For = MoneyFor::Drawer, .Site = site, .Movement = movement, .Request = request});
    money.IsBooked = CountMovement(movement, site, money.Note.Mark, counts);
    if (money.IsBooked) money.HasFollowed = FollowMovement(money.Note);
    return money.IsBooked;
}

// The server signs first: a till prints what signing has given. What a full disk keeps off the card then follows.
std::optional<ShortSignatures> CashMovement_BookOnCard(uint16_t card, const CardBooking& booking, StatSite site,
                                                       MoneyRequest request) {
    const auto before = Money_Finish() ? Card_Balance(card) : std::nullopt;
    if (!before) return {};
    CashMovementRecord movement = CashMovement_Make(booking.Waiter, booking.Amount, CardChargeLabel);
    movement.Terminal = static_cast<uint8_t>(booking.Terminal);
    movement.Crc = Record_Crc(movement);

    MoneyInWork money({.For = MoneyFor::Card,
                       .Site = site,
                       .Movement = movement,
                       .Owner = card,
                       .Operation = static_cast<char>(booking.Operation),
                       .Request = request,
                       .Before = before->Credited});
    // A till gets empty signatures, which still count as present, so the checks below stop only
    // where signing has failed.
    const auto signatures = site == StatSite::Shop ? SignMoney(money.Note) : ShortSignatures();
    const auto balance = signatures ? Card_Book(card, booking) : std::nullopt;
    // Returning here drops the note. At the server a signed operation goes on even without a
    // balance: HasFollowed becomes false, and FinishCard books the card later.
    if (!signatures || (!balance && site != StatSite::Shop)) return {};
    money.HasFollowed = balance && FollowCard(money.Note, *balance);
    // The destructor remembers the request once IsBooked is set, so a till that asks again can get
    // the same signatures.
    money.Note.Request.Answer[0] = ShortSignature_Pack(signatures->Previous);
    money.Note.Request.Answer[1] = ShortSignature_Pack(signatures->Own);
    money.IsBooked = true;
    return signatures;
}

// What has not reached its first book has not happened.
bool CashMovement_Finish() { return Money_FinishCounted(MoneyFor::Drawer, FollowMovement) && FinishCard(); }

bool CashMovement_BookCardCharge(const CashMovementRecord& movement, StatSite site) {
    return CountCardCharge(movement, site, AskedOnce_Mark());
}

std::vector<CashMovementRecord> CashMovements_Read(StatSite site) {
    const Held held(StatLock);
    const auto content = File_Read(CashMovements_File(site));
    // Only whole records count: two and a half give two. A file that can't be read gives an empty
    // list, and then movements[0] must not be touched.
    std::vector<CashMovementRecord> movements(content ? content->size() / sizeof(CashMovementRecord) : 0);
    if (!movements.empty())
        std::copy_n(content->begin(), movements.size() * sizeof movements[0], RoomOf(movements[0]).data());
    return movements;
}
