// Z reports as XML files for up to two FTP servers. A file waits on the till until each of them has it.
#pragma once

#include "data/system/SystemData.h"

bool Report_XmlExportEnabled();
bool Report_WriteXmlFile(uint16_t waiter, uint32_t zNumber, ReportPeriod); // before the figures are cleared
bool Report_XmlFilesWait();
void Report_SendXmlFiles();
