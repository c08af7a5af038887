/*
 * Answers the card functions with constants and touches no file: the bool ones return true,
 * balances, bookings and logs come back empty, the discount is 0.
 */
#include "data/cards/CardLog.h"

bool CardBalances_Start() { return true; }
std::optional<CardBalance> Card_Balance(uint16_t) { return {}; }
std::optional<CardBalance> Card_Book(uint16_t, const CardBooking&) { return {}; }
std::optional<CardBalance> Card_AddPoints(uint16_t, int) { return {}; }
bool Card_Forget(uint16_t) { return true; }
bool CardLog_DebitBill(const TrackRecord&) { return true; }
int32_t Fidelity_Discount(uint16_t, const CardBalance&, int32_t) { return 0; }
std::vector<CardLogRecord> CardLog_Load(uint16_t) { return {}; }
