// The till's account on the FTP server of the support desk.
#pragma once

#include "data/records/FtpRecord.h"

#include <optional>

constexpr uint16_t SupportAccountPage = 14; // its first record

std::optional<FtpRecord> FtpAccount_Support(); // nothing: none was entered
