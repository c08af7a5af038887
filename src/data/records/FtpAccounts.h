// The FTP accounts that the main store holds. Nothing: none was entered.
#pragma once

#include "data/records/FtpRecord.h"

#include <optional>

std::optional<FtpRecord> FtpAccount_Support();
std::optional<FtpRecord> FtpAccount_Cloud();        // of the back office, while the exchange with it is switched on
std::optional<FtpRecord> FtpAccount_Mobile();       // for the owner's phone
std::optional<FtpRecord> FtpAccount_SecondMobile(); // on the same server, while it is switched on

enum FtpAccountPage : uint16_t { SupportAccountPage = 14, CloudAccountPage = 20, SecondMobilePage = 30 };
