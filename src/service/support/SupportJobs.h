// What the support commands do, apart from their codes and from what is said of their results.
#pragma once

#include "service/support/Commands.h"

bool Support_Upgrade(const Stringx& argument);

bool Clone_ImportFromFtp();
bool Clone_ExportToFtp();
bool Clone_ExportToUsb();
bool SdBackup_ZipToFtp(const Path& folder); // of the storage card

// The logs are gone afterwards.
bool SupportLogs_CopyToUsb();
bool SupportLogs_SendByFtp();
bool SupportLogs_DeleteAll();

bool JournalXml_ResendAll();
bool JournalXml_ResendPending();
void MasterData_ExportCsvToFtp(); // and to the back office; tells of each failure
SupportResult MasterData_ImportCsvFromFtp();

bool ReleaseExport_Import(const Path& folder); // false: the till has what it had

bool DeptCheck_Repair(); // false: all was right
bool WaiterImages_Import(const Path& folder);
bool OpenBills_Reassign();                               // each gets a pre-bill in the manager's name
bool Support_ConnectAssistance(const Stringx& argument); // "192.168.1.5.5500": address and port, or the usual ones
void SupportNotice_Show();
