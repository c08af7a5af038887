// The screens of inspectors and technicians, and the history of a bill.
#pragma once

#include <cstdint>

struct EventRecord;

void Nf525Access_Screen(EventRecord&);
void SupportAccess_Screen(EventRecord&);
void Nf525Info_Screen(EventRecord&);
void RestaurantIdentity_Screen(EventRecord&);
void FiscalFiles_Screen(EventRecord&);
void ArchiveViewer_Screen(EventRecord&);
void SasSettings_Screen(EventRecord&);
void CompanyData_Screen(EventRecord&); // of a till that has no fiscal files; it ends the program

void ChronologyViewer_Screen(EventRecord&); // of TrackKind and TrackNumber; with a Value, of that document

void NF525_ExportArchiveToUsb(uint16_t user); // and off the till; it asks first, and tells how it went
