// What a client does when its server has closed a period, or counts the stock anew.
#pragma once

#include "data/items/StockLevel.h"
#include "data/system/SystemData.h"

// The number is the period's from now on; without one it is the next.
void PosClient_ResetReports(ReportPeriod, bool training, std::optional<uint32_t> number);

// All open bills of these kinds, one bit each, on the server or here. False: refused, or some are still there.
bool OpenBills_EraseKinds(uint8_t kinds, uint16_t waiter);

void Stock_TakeLevels(std::span<const StockEntry>);
bool PosLink_GetStockList();
