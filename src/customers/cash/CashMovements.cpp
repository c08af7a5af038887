#include "customers/cash/CashMovements.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "journal/store/Maintenance.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatLog.h"

#include <algorithm>

namespace {

// The server's own till has told its server first, which shares its drawer and its journal.
bool IsCountedWithTheShops(StatSite site) { return site == StatSite::Till && Till_IsServer(); }

bool CommitWithMovement(StatBatch& batch, const CashMovementRecord& movement, StatSite site) {
    batch.AddCashLog(site, BytesOf(movement));
    const uint8_t terminal = site == StatSite::Shop ? movement.Terminal : 0; // whose groups count it, too
    return batch.Commit(CSetupList::Of(false, site), terminal);
}

// Money on its way into the books, and how they stood before it: so the next start sees which of them have it.
struct [[gnu::packed]] MoneyNote {
    StatSite Site;
    CashMovementRecord Movement;
    uint32_t Alike;       // movements in the list that can't be told from it
    uint32_t Transaction; // the journal's next one
    uint16_t Card;        // 0: cash
    CardOperation Operation;
    int32_t Credited; // to the card; payments leave that as it is
    uint16_t Crc;
};

Lock OneMovement;

Path MoneyNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Money.bin"; }

uint32_t CountAlike(const CashMovementRecord& movement, StatSite site) {
    const auto isAlike = [&](const CashMovementRecord& listed) {
        return std::ranges::equal(BytesOf(listed), BytesOf(movement));
    };
    return static_cast<uint32_t>(std::ranges::count_if(CashMovements_Read(site), isAlike));
}

MoneyNote MoneyNote_Of(const CashMovementRecord& movement, StatSite site) {
    MoneyNote note{};
    note.Site = site;
    note.Movement = movement;
    note.Alike = CountAlike(movement, site);
    note.Transaction = Journal_NextNumber(Held(JournalLock), Journal::Main).value_or(0);
    return note;
}

void DropMoneyNote() {
    if (File_Delete(MoneyNoteFile())) TheDisk().FlushFolder(DataFolder(DataFolders::Tracks).View());
}

bool IsListed(const MoneyNote& note) { return CountAlike(note.Movement, note.Site) > note.Alike; }

bool IsJournalled(const MoneyNote& note) {
    const JournalEvent event = note.Card ? JournalEvent::CardCharge : JournalEvent::CashMovement;
    bool found = false;
    Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
        const auto closing = As<JournalClosing>(records.back());
        if (closing.Number < note.Transaction) return Walk::Stop;
        found = closing.Event == static_cast<uint8_t>(event);
        return found ? Walk::Stop : Walk::Go;
    });
    return found;
}

void JournalCash(const CashMovementRecord& movement) {
    Giornale_WriteCashRecord({.Terminal = movement.Terminal,
                              .Code = movement.Waiter,
                              .Date = movement.Date,
                              .Time = movement.Time,
                              .Amount = movement.Amount,
                              .Type = movement.Label},
                             Journal::Main);
}

// Each step can be done again.
void FollowCard(const MoneyNote& note, const CardBalance& balance) {
    const CashMovementRecord& money = note.Movement;
    const bool isReload = note.Operation == CardOperation::Reload;
    if (Setup().JournalKind != JournalType::None && !IsJournalled(note))
        Giornale_WriteCardCharge(
            {note.Card, isReload, money.Waiter, money.Amount, static_cast<uint32_t>(balance.Amount)}, Journal::Main);
    if (isReload && !IsListed(note)) CashMovement_BookCardCharge(money, note.Site);
}

} // namespace

CashMovementRecord CashMovement_Make(uint16_t waiter, int32_t amount, uint8_t label) {
    CashMovementRecord record{};
    record.Terminal = Setup().PosNumber;
    record.Waiter = waiter;
    CWaiterCursor name;
    if (name.Read(waiter)) name.Name.CopyToBuffer(record.WaiterName, sizeof record.WaiterName - 1, '\0');
    record.Date = Date_TodayYYMMDD();
    record.Time = static_cast<uint32_t>(Time_NowHHMMSS());
    record.Amount = amount;
    record.Label = label;
    DrawerTextLabel_Get(label).CopyToBuffer(record.Text, sizeof record.Text - 1, '\0');
    record.Crc = Record_Crc(record);
    return record;
}

bool CashMovement_Book(const CashMovementRecord& movement, StatSite site) {
    StatBatch batch;
    if (site == StatSite::Till) batch.AddDrawer(movement.Amount);
    batch.Add(StatOf(movement.Waiter, WaiterItem::CashMovements), 1, movement.Amount);
    if (movement.Label == GameRefundLabel) {
        const int32_t won = std::abs(movement.Amount); // the server hears of it without its sign
        batch.Add(StatOf(movement.Waiter, WaiterItem::GameRefunds), 1, won);
        if (site == StatSite::Shop) batch.Add(StatOf(StatKind::Gift, movement.Payment), 1, won);
    } else if (movement.Label != 0) {
        batch.Add(StatOf(StatKind::WaiterDrawer, movement.Waiter, movement.Label - 1), 1, movement.Amount);
    }
    if (IsCountedWithTheShops(site)) return CommitWithMovement(batch, movement, site);

    const Held held(OneMovement);
    MoneyNote note = MoneyNote_Of(movement, site);
    Record_Save(MoneyNoteFile(), note); // or without it: the server may have the movement already
    const bool isBooked = CommitWithMovement(batch, movement, site);
    if (isBooked) JournalCash(movement);
    DropMoneyNote();
    return isBooked;
}

bool CashMovement_BookOnCard(uint16_t card, const CardBooking& booking, StatSite site) {
    CashMovementRecord money = CashMovement_Make(booking.Waiter, booking.Amount, CardChargeLabel);
    money.Terminal = static_cast<uint8_t>(booking.Terminal);
    money.Crc = Record_Crc(money);

    const Held held(OneMovement);
    const auto before = Card_Balance(card);
    if (!before) return false;
    MoneyNote note = MoneyNote_Of(money, site);
    note.Card = card;
    note.Operation = booking.Operation;
    note.Credited = before->Credited;
    Record_Save(MoneyNoteFile(), note); // or without it: the receipt is printed or signed already
    const auto balance = Card_Book(card, booking);
    if (balance) FollowCard(note, *balance);
    DropMoneyNote();
    return balance.has_value();
}

// What has not reached its first book has not happened.
void CashMovement_Finish() {
    const Held held(OneMovement);
    MoneyNote note;
    if (!Record_Load(MoneyNoteFile(), note)) return;
    if (note.Card == 0) {
        if (IsListed(note) && !IsJournalled(note)) JournalCash(note.Movement);
    } else if (const auto balance = Card_Balance(note.Card); balance && balance->Credited != note.Credited) {
        FollowCard(note, *balance);
    }
    DropMoneyNote();
}

bool CashMovement_BookCardCharge(const CashMovementRecord& movement, StatSite site) {
    StatBatch batch;
    if (!IsCountedWithTheShops(site)) {
        batch.AddDrawer(movement.Amount);
        batch.Add(StatOf(StatKind::CardCharge, 1), 1, movement.Amount);
    }
    return CommitWithMovement(batch, movement, site);
}

std::vector<CashMovementRecord> CashMovements_Read(StatSite site) {
    const Held held(StatLock);
    const auto content = File_Read(CashMovements_File(site));
    std::vector<CashMovementRecord> movements(content ? content->size() / sizeof(CashMovementRecord) : 0);
    if (!movements.empty())
        std::copy_n(content->begin(), movements.size() * sizeof movements[0], RoomOf(movements[0]).data());
    return movements;
}
