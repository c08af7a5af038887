#include "data/records/FtpAccounts.h"

#include "core/store/TableRecord.h"

static std::optional<FtpRecord> StoredAccount(FtpAccountPage page, uint16_t n, bool hasSwitch) {
    FtpRecord account;
    if (!TableRec_Read(page, n, RoomOf(account)) || (hasSwitch && !(account.Unnamed202[0] & 1))) return {};
    return account;
}

std::optional<FtpRecord> FtpAccount_Support() { return StoredAccount(SupportAccountPage, 1, false); }
std::optional<FtpRecord> FtpAccount_Cloud() { return StoredAccount(CloudAccountPage, 1, true); }
std::optional<FtpRecord> FtpAccount_Mobile() { return StoredAccount(SupportAccountPage, 2, false); }
std::optional<FtpRecord> FtpAccount_SecondMobile() { return StoredAccount(SecondMobilePage, 1, true); }
