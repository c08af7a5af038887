/*
 * Builds a drawer movement that carries the waiter's name and the label's text beside their
 * numbers, so it stays readable when either changes later.
 */
#include "data/records/CashMovement.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

CashMovementRecord CashMovement_Make(uint16_t waiter, int32_t amount, uint8_t label) {
    CashMovementRecord record{};
    record.Terminal = Setup().PosNumber;
    record.Waiter = waiter;
    CWaiterCursor name;
    // When the waiter can't be read, the name stays zero-filled.
    if (name.Read(waiter)) name.Name.CopyToBuffer(record.WaiterName, sizeof record.WaiterName - 1, '\0');
    record.Date = Date_TodayYYMMDD();
    record.Time = static_cast<uint32_t>(Time_NowHHMMSS());
    record.Amount = amount;
    record.Label = label;
    DrawerTextLabel_Get(label).CopyToBuffer(record.Text, sizeof record.Text - 1, '\0');
    // Comes last because it is computed from the finished record.
    record.Crc = Record_Crc(record);
    return record;
}
