// What the till remembers of the current period beside the signed files.
#pragma once

#include "data/system/SystemData.h"
#include "fiscal/FiscalRecords.h"

#include <optional>

void NfGenericData_Load(); // into what the reminders of due reports read
NfGenericData NfGenericData_Get();
bool NfGenericData_Change(const std::function<void(NfGenericData&)>&); // written only when it differs

bool NfGenericData_StampDocument(); // the first since the last daily closing, and the newest
bool NfGenericData_ClearDate();
bool NfGenericData_SetMonth(uint8_t month); // it is settled
bool NfGenericData_AddHotelCharges(int count, int32_t amount);

// The kind of the last closing, as long as no document has followed it.
std::optional<ReportPeriod> NF525_ReadOutOfWork();
bool NF525_WriteOutOfWork(std::optional<ReportPeriod>);
bool NF525_MayChangeVat();  // until the next document; only on the till that signs
bool NF525_MayReplaceVat(); // with all settings: a client takes its server's at any time, a new till its shop's
