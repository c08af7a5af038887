// The servers far away: that of the support desk, and the back office.
#pragma once

#include "FakeFtp.h"
#include "data/records/FtpRecord.h"
#include "till/Technician.h"

inline FtpRecord AccountOn(const FakeFtp& server) { return {server.Port(), "127.0.0.1", "shop", "right", "", {1}, 0}; }

inline void AddFolders(FakeFtp& server, const std::string& path) {
    for (size_t end = 0; end != path.npos;) server.AddFolder(path.substr(0, end = path.find('/', end + 1)));
}

inline void Finishes(Till& till, const char* text) {
    WaitFor(till, text);
    till.Answer(true);
}
