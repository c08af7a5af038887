// The servers far away: that of the support desk, and the back office.
#pragma once

#include "FakeFtp.h"
#include "core/store/TableRecord.h"
#include "data/records/FtpAccounts.h"
#include "till/Technician.h"

inline void GiveAccount(Till& till, const FakeFtp& server, FtpAccountPage page, uint16_t n = 1) {
    FtpRecord account{server.Port(), "127.0.0.1", "shop", "right", "", {1}, 0};
    till.Do([&] { ASSERT_TRUE(TableRec_Write(page, n, RoomOf(account))); });
}

inline void AddFolders(FakeFtp& server, const std::string& path) {
    for (size_t end = 0; end != path.npos;) server.AddFolder(path.substr(0, end = path.find('/', end + 1)));
}

inline void Finishes(Till& till, const char* text) {
    WaitFor(till, text);
    till.Answer(true);
}
