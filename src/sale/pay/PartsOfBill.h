// A bill while it is paid in parts. Its rows stay as they are; its VAT totals tell what is left to be paid.
#pragma once

#include "data/bill/TrackRecord.h"
#include "sale/pay/PaymentSplit.h"

void Parts_Begin(TrackRecord&); // nothing when a part is paid already

// What is left, with a first part of that amount (0: an equal one) and equal parts of the rest.
PaymentSplit Parts_Divide(const TrackRecord&, int32_t first = 0);

// What its guest pays more is sold as well, in the VAT codes of his share.
void Parts_Raise(TrackRecord& part, int32_t amount);
VatAmounts Parts_RaiseVat(TrackHeader& part, int32_t amount); // what a row of its own has raised; gives it with VAT

void Parts_TakeOff(TrackRecord&, const TrackHeader& closedPart);

// The same on the stored bill, unless that has been done.
bool Parts_TakeOffStored(TrackRecord& stored, const TrackHeader& closedPart);
