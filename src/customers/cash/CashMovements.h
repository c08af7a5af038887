// Cash that goes into the drawer or out of it without a sale.
#pragma once

#include "core/Stringx.h"
#include "customers/cash/MoneyRequest.h"
#include "data/cards/CardBalances.h"
#include "data/records/DrawerLabels.h"
#include "fiscal/store/FiscalStore.h"
#include "reports/stats/SetupList.h"

struct [[gnu::packed]] CashMovementRecord {
    uint8_t Terminal;
    uint16_t Payment; // of a game refund, for the server
    uint16_t Waiter;
    char WaiterName[20];
    uint32_t Date, Time; // yymmdd, hhmmss
    int32_t Amount;      // negative: out of the drawer
    uint8_t Label;
    char Text[41]; // the label's text at that time
    uint16_t Crc;
};
static_assert(sizeof(CashMovementRecord) == 81 && alignof(CashMovementRecord) == 1);

CashMovementRecord CashMovement_Make(uint16_t waiter, int32_t amount, uint8_t label); // here and now

// List of movements, drawer and statistics as one step, then the journal; the server signs it. False: nothing was
// booked.
bool CashMovement_Book(const CashMovementRecord&, StatSite = StatSite::Till, const MoneyRequest& = {});
// The card's balance, then the journal, then the money of a reload. Only the server signs it. Nothing: it isn't booked.
std::optional<ShortSignatures> CashMovement_BookOnCard(uint16_t card, const CardBooking&, StatSite, MoneyRequest = {});
// Only the money that went onto a card. The journal has it as the card's operation.
bool CashMovement_BookCardCharge(const CashMovementRecord&, StatSite = StatSite::Till);
void CashMovement_Finish(); // at start, when the books are open: what a power cut left in some of them

std::vector<CashMovementRecord> CashMovements_Read(StatSite); // since the day was closed
