// The fiscal core: every document and every audited operation is signed, each signature covers the one before.
#pragma once

#include "data/system/SystemData.h"

// Day, month and year, as archives and audit rows name them.
constexpr char ReportPeriod_Letter(ReportPeriod period) { return "JMA"[static_cast<int>(period)]; }

constexpr char SoftwareRelease[] = "4.03.33.01.109NF";

enum class NfFolder { Live, NextArchive, ArchiveStore }; // the files in use; what the next archive takes along
Path Nf525_Path(NfFolder, std::string_view file);

enum class FileCheck : uint8_t { Sound = 0, NotOpened = 1, Broken = 3, BadSignature = 7 };
