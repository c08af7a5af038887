#include "journal/Journal.h"

bool Giornale_WriteTrack(TrackRecord&, JournalMode, JournalStore, uint8_t) { return true; }
bool Giornale_WriteAccountOperation(const AccountEvent&, JournalStore) { return true; }
bool Giornale_WriteCardCharge(const CardEvent&, JournalStore) { return true; }
bool Giornale_WriteOperatorEvent(const AttendanceEvent&, JournalStore) { return true; }
bool Giornale_WriteCashRecord(const CashEvent&, JournalStore) { return true; }
bool Giornale_WritePaymentList(std::span<const PaymentSum>, uint32_t, uint16_t, JournalStore) { return true; }
OpenBillSums Giornale_WriteOpenBills(uint16_t, uint32_t, uint32_t, uint8_t, JournalStore) { return {}; }
