// What follows when a bill was closed: the guest sees what was paid, the waiter the next bill.
#pragma once

#include "sale/screen/Sale.h"

struct DocumentRecord;
class CDocumentCursor;

void Closed_Show(EventRecord&, const TrackRecord&, const DocumentRecord&); // on the till and to the customer
void Refund_Show(const TrackRecord&);                                      // how much the guest gets back
void Void_Show(const TrackRecord&, int32_t voided, int32_t left);          // to the customer
void Closed_GoOn(Sale&, const CDocumentCursor&, bool newBill);

void Bill_ShowLastTotals(int32_t amount); // what a guest pays who was served in two bills
int32_t Bill_LastTotals();
