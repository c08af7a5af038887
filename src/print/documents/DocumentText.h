// Receipts, invoices, pre-bills and what belongs to them, as text for a printer.
#pragma once

#include "print/Hooks.h"
#include "print/documents/PaperText.h"
#include "print/documents/PrintModel.h"

// The whole document, from the logo to the cut. signature: of a device that signs it, empty: none.
void Document_Print(PaperText&, const PrintModel&, std::string_view signature = {});
void Document_PrintHead(PaperText&, const PrintModel&); // up to the rows, and the fixed lines at the foot
void Document_PrintBody(PaperText&, const PrintModel&); // rows, total, payments and VAT

// What a document and its duplicate have in common
Stringx Vat_Heading(); // of the column with the taxes
void Print_VatBlock(PaperText&, std::span<const PrintedVat>, int32_t untaxed);
void Print_TaxIdentifier(PaperText&, const Stringx&); // of a named receipt
void Print_Practice(PaperText&, bool isPractice);     // a word for those who take it for a real one
void Print_SoftwareLines(PaperText&, const ShopIdentity&, const Stringx& previous, const Stringx& own, int prints);

void CounterTicket_Print(PaperText&, const PrintModel&);
void ChangeSlip_Print(PaperText&, const PrintModel&);
