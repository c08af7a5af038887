// Numbers of French companies, and what the fiscal rules ask of documents and operators.
#pragma once

#include "core/Stringx.h"

struct CustomerRecord;
struct WaiterRecord;

bool Siret_IsValid(const Stringx&);                    // 14 digits; 14 zeros stand for a company without one
bool FrenchVat_IsValid(const Stringx&);                // 11 digits, without the country's letters
Stringx FrenchVat_WithoutCountry(const Stringx&);      // which companies write in front of it
const char* NF525_CertificateNumber();                 // of this kind of till, empty: it has none
bool Customer_CheckInvoiceData(const CustomerRecord&); // may he have an invoice?
bool NF525_DocumentNeedsCompany(uint16_t document, uint16_t customer); // false: it may not be issued to him
bool WaiterRights_Differ(const WaiterRecord&, const WaiterRecord&);    // the audit trail notes such a change
