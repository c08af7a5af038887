// The screens of inspectors and technicians, and two that tell more of a closed bill.
#pragma once

#include <cstdint>

struct EventRecord;
struct Sale;
struct TrackRecord;

void Nf525Access_Screen(EventRecord&);
void SupportAccess_Screen(EventRecord&);
void Nf525Info_Screen(EventRecord&);
void RestaurantIdentity_Screen(EventRecord&);
void FiscalFiles_Screen(EventRecord&);
void ArchiveViewer_Screen(EventRecord&);
void SasSettings_Screen(EventRecord&);
void CompanyData_Screen(EventRecord&); // of a till that has no fiscal files; it ends the program

void ChronologyViewer_Screen(EventRecord&);        // of TrackKind and TrackNumber; with a Value, of that document
void Justificatif_Screen(Sale&);                   // of the closed bill that the sale holds
bool Justificatif_IsAvailable(const TrackRecord&); // something of it is left to be handed out

void NF525_ExportArchiveToUsb(uint16_t user); // and off the till; it asks first, and tells how it went
