#include "data/records/FtpAccounts.h"

#include "core/store/TableRecord.h"
#include "data/table/Table.h"

std::optional<FtpRecord> FtpAccount_Support() {
    FtpRecord account;
    if (!TableRec_Read(SupportAccountPage, 1, RoomOf(account))) return {};
    return account;
}

// A blank at the end of a password may be meant.
FtpAccount FtpAccount_Of(const FtpRecord& record, int connectMs) {
    return {.Host = Text(record.Host).CStr(),
            .Port = record.Port,
            .User = Text(record.User).CStr(),
            .Password = std::string(Record_Text(BytesOf(record.Password), 0, sizeof record.Password)),
            .ConnectMs = connectMs};
}
