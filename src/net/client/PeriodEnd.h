// What a client does when its server has closed a period, or counts the stock anew.
#pragma once

#include "data/items/StockLevel.h"
#include "data/system/SystemData.h"

// The number is the period's from now on; without one it is the next.
void PosClient_ResetReports(ReportPeriod, bool training, std::optional<uint32_t> number);

bool PosLink_EraseTracks(uint8_t kinds, uint16_t waiter); // one bit a kind; false: refused, or no answer

void Stock_TakeLevels(std::span<const StockEntry>);
bool PosLink_GetStockList();
