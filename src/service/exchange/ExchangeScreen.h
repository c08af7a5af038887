// Master data as sheets, as a person asks for them.
#pragma once

#include "gui/screen/EventRecord.h"

void Screen_CsvExchange(EventRecord&); // with a USB disk

bool BackOffice_TakesData();   // from this till
void BackOffice_SendChanges(); // the master data, if they have changed since the last closing; tells how it went
bool BackOffice_OfferImport(); // when master data wait there; true: some were asked for

void MasterData_Imported(); // what is made from the tables follows them
