#include "journal/Journal.h"

bool Giornale_WriteTrack(TrackRecord&, JournalMode, Journal, uint8_t) { return true; }
bool Giornale_WriteAccountOperation(const AccountEvent&, Journal) { return true; }
bool Giornale_WriteCardCharge(const CardEvent&, Journal) { return true; }
bool Giornale_WriteOperatorEvent(const AttendanceEvent&, Journal) { return true; }
bool Giornale_WriteCashRecord(const CashEvent&, Journal) { return true; }
bool Giornale_WritePaymentList(std::span<const PaymentSum>, uint32_t, uint16_t, Journal) { return true; }
OpenBillSums Giornale_WriteOpenBills(uint16_t, uint32_t, uint32_t, uint8_t, Journal) { return {}; }
