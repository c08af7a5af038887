// The screens on which this till itself is set up.
#pragma once

struct EventRecord;

void BtAccessPoint_Screen(EventRecord&);
void DevicePage_Screen(EventRecord&);
void DocRange_Screen(EventRecord&);
void EcrReset_Screen(EventRecord&);
void Email_Screen(EventRecord&);
void Language_Screen(EventRecord&);
void NetAddress_Screen(EventRecord&);
void PeriodCounters_Screen(EventRecord&);
void PosRole_Screen(EventRecord&);
bool PosRole_ChangeWhileWaiting(); // for the server: a manager may end that. True: the till has to start anew
void Clone_Screen(EventRecord&);
void Printers_Screen(EventRecord&); // those of the kitchen, or of documents, by its screen's number
void RemoteAssist_Screen(EventRecord&);
void SpecialPrinters_Screen(EventRecord&);
void SystemSettings_Screen(EventRecord&);
void UpgradeServer_Screen(EventRecord&);
