#include "customers/cash/CashMovements.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "journal/Journal.h"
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
    if (!CommitWithMovement(batch, movement, site)) return false;
    if (!IsCountedWithTheShops(site))
        Giornale_WriteCashRecord({.Terminal = movement.Terminal,
                                  .Code = movement.Waiter,
                                  .Date = movement.Date,
                                  .Time = movement.Time,
                                  .Amount = movement.Amount,
                                  .Type = movement.Label},
                                 Journal::Main);
    return true;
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
