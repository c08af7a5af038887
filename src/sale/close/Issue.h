// What makes a bill a document: its number, its signature and the paper.
#pragma once

#include "fiscal/store/FiscalStore.h"
#include "print/ports/Printing.h"

#include <functional>

struct DocumentRecord;
struct TrackRecord;

void PrepareCopy(TrackRecord&, const DocumentRecord&);  // the rows as the document prints them
void PreparePaper(TrackRecord&, const DocumentRecord&); // and as its printer counts them

// With both, the VAT, and the rounding of what the guest will pay
TrackRecord Document_OnPaper(const TrackRecord&, const DocumentRecord&);

FiscalKind Document_Kind(const TrackRecord&);
bool Document_PreBillsAreOn();

// Gives the bill its number, unless it has one, and signs it. Before that, keep puts the numbered bill where a power
// cut can't take it. False: neither number nor signature is used.
bool Document_Sign(TrackRecord&, const std::function<bool()>& keep);
bool Document_Register(TrackRecord&); // signs one that another till has numbered
// A printer that is off now should not cost a number and a signature. Only those that need it are asked.
PrintOutcome Document_Probe(const DocumentRecord&, bool training = false);
bool Document_PrintsTraining(const DocumentRecord&); // false: its printer would count it as a sale
PrintOutcome Document_Print(const TrackRecord&);
bool Document_Cancel(TrackRecord&); // signs that it does not count; false: it still does

// When the bill gives change as a slip. What fails names the amount, which the guest must get all the same.
PrintOutcome PrintChangeSlip(TrackRecord&, const DocumentRecord&);
