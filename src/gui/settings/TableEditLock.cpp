/*
 * Claims a table on the server for as long as the lock object lives and gives it back in the
 * destructor. A till without a link, or without the hook, is granted the claim unasked.
 */
#include "gui/settings/TableEditLock.h"

#include "data/system/Role.h"
#include "gui/settings/SettingsMessages.h"

TableClaim DataTable_LockOnServer(uint8_t table) {
    if (!Till_Linked() || !ClaimTable.Call) return TableClaim::Granted;
    const std::optional<uint16_t> answer = ClaimTable(table);
    // Giving back ends here whatever the answer, so the destructor shows no message.
    if (table == NoTableHeld || answer == TableGranted) return TableClaim::Granted;
    if (!answer) {
        Tell(SettingsSay::ServerBusy);
        return TableClaim::ServerSilent;
    }
    Tell(SettingsSay::TableBusy, {Stringx(int{*answer})});
    return TableClaim::HeldElsewhere;
}

TableEditLock::TableEditLock(TableType table) : Table(table) { Renew(); }

bool TableEditLock::Renew() {
    if (Table != TableType::None) Claim = DataTable_LockOnServer(static_cast<uint8_t>(Table));
    return static_cast<bool>(*this);
}

TableEditLock::~TableEditLock() {
    if (Table != TableType::None) DataTable_LockOnServer(NoTableHeld);
}
