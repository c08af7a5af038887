// Cash that goes into the drawer or out of it without a sale.
#pragma once

#include "customers/cash/MoneyRequest.h"
#include "data/cards/CardBalances.h"
#include "data/records/CashMovement.h"
#include "fiscal/store/FiscalStore.h"
#include "reports/stats/StatBatch.h"

// List of movements, drawer and statistics as one step, then the journal; the server signs it. False: nothing was
// booked.
bool CashMovement_Book(const CashMovementRecord&, StatSite = StatSite::Till, const MoneyRequest& = {},
                       const StatBatch& counts = {}); // what else it changes in the statistics
// The card's balance, then the journal, then the money of a reload. Only the server signs it. Nothing: it isn't booked.
std::optional<ShortSignatures> CashMovement_BookOnCard(uint16_t card, const CardBooking&, StatSite, MoneyRequest = {});
// Only the money that went onto a card. The journal has it as the card's operation.
bool CashMovement_BookCardCharge(const CashMovementRecord&, StatSite = StatSite::Till);
bool CashMovement_Finish(); // see Money_Finish

std::vector<CashMovementRecord> CashMovements_Read(StatSite); // since the day was closed
