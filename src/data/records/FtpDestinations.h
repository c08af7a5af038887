// The FTP servers that the till sends its books to, each with a switch of its own.
#pragma once

#include "data/records/FtpRecord.h"

#include <optional>

enum class FtpUse : uint8_t {
    FiscalArchives,
    Reports,
    SecondReports,
    BackOffice // journals, and master data both ways
};

FtpRecord FtpDestination_Read(FtpUse); // zeros: it was never set
bool FtpDestination_Write(FtpUse, FtpRecord&);
std::optional<FtpRecord> FtpDestination_IfEnabled(FtpUse);

inline bool FtpDestination_IsEnabled(const FtpRecord& record) { return record.Unnamed202[0] & 1; }
inline void FtpDestination_Enable(FtpRecord& record, bool on) {
    record.Unnamed202[0] = static_cast<uint8_t>((record.Unnamed202[0] & ~1) | on);
}
