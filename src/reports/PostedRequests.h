// Requests that others have left for the till that shows its screens: alarms, and reports that a server orders.
#pragma once

#include "data/system/SystemData.h"

#include <optional>

struct EventRecord;

void Report_HandlePostedRequest(EventRecord&);

std::optional<ReportPeriod> Report_DueClosing(); // none while guests pay their shares

// The Z reports that are overdue, made while nobody works at the till. The next report on the screen tells of it.
void Report_CloseWhenDue();

// When it is due. Else tells which closing is missing, if somebody is there to hear it.
void Report_ChangeFiscalYear(bool tells);

// The server has closed the day: open bills of the kind are gone, and what the till counts of them begins anew.
bool Report_ResetAfterServerZ(uint8_t kind, uint16_t waiter); // false: some bills could not be purged
