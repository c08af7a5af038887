// The till's accounts on FTP servers, as they are stored and as a client logs in with them.
#pragma once

#include "core/net/FtpClient.h"
#include "data/records/FtpRecord.h"

#include <optional>

constexpr uint16_t SupportAccountPage = 14; // its first record

std::optional<FtpRecord> FtpAccount_Support(); // nothing: none was entered

FtpAccount FtpAccount_Of(const FtpRecord&, int connectMs = FtpAccount().ConnectMs);
