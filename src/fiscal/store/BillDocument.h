// A bill as a fiscal document.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/records/Payments.h"
#include "fiscal/FiscalRecords.h"
#include "fiscal/store/DocumentStore.h"

// Without what the store adds
FiscalRow FiscalRow_OfBill(const TrackRecord&, FiscalKind, const NfRestaurantData&);
std::vector<FiscalRow> FiscalRows_OfBill(const TrackRecord&, FiscalKind, const Stringx& stamp);
std::vector<FiscalRow> FiscalRows_Taxes(const TrackRecord&); // they must follow the other rows

void FiscalDocument_AddPayment(FiscalDocument&, uint16_t payment,
                               int64_t amount); // where there is no bill's row for it

std::optional<Stringx> MealVoucher_FiscalText(const PaymentRecord&); // nothing: it is none

void FiscalRow_SetRestaurant(FiscalRow&, const NfRestaurantData&);
void FiscalRow_SetCustomer(FiscalRow&, uint16_t customer);
void FiscalRow_SetOperator(FiscalRow&, uint16_t waiter);
