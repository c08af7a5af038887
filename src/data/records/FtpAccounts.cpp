#include "data/records/FtpAccounts.h"

#include "core/store/TableRecord.h"

std::optional<FtpRecord> FtpAccount_Support() {
    FtpRecord account;
    if (!TableRec_Read(SupportAccountPage, 1, RoomOf(account))) return {};
    return account;
}
