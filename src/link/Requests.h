// What a linked till asks of its server beside bills. Without an answer each gives false or nothing.
#pragma once

#include "link/protocol/BookCommands.h"

class Stringx;

// The link
bool PosLink_SetLogonGate(bool open);    // closing it also sends all other tills away
void PosLink_SendTillsAway();            // they fetch new settings when they come back, whoever is signed on there
bool PosLink_SetZReportState(bool runs); // waits for sales that are being closed; false: one of them takes too long
bool PosLink_SetSessionValue(Net::SessionValue, uint16_t value);
bool PosLink_EmailWorker(bool runs);
bool PosLink_ReloadCycle();

// Claims
std::optional<uint32_t> PosLink_ClaimDataTable(uint16_t table); // see Net::ClaimDataTable
bool PosLink_Claim(uint16_t type, uint8_t terminal, uint32_t number);
bool PosLink_ReleaseClaim();
bool PosLink_ClaimNumber(uint8_t number);
bool PosLink_StopCourseTimer(uint8_t kind, uint16_t number);
uint16_t PosLink_NextCounter();
uint16_t PosLink_SetWaiterCode(uint16_t waiter, bool onlyIfFree, const Stringx& code); // see Net::WaiterCode

// Statistics
void PosLink_WaiterOffer(const Net::OfferedAmount&);
uint16_t PosLink_WaiterClock(Net::ClockStep, uint16_t waiter); // see Net::WaiterClock
bool PosLink_CashMovement(const CashMovementRecord&);
bool PosLink_GetJustificatif(JustificatifRecord&, uint16_t type, uint32_t number, uint16_t terminal);
bool PosLink_PutJustificatif(const JustificatifRecord&, int32_t count, int32_t amount);
bool PosLink_WaiterPayments(std::span<const Net::ReportRow>, uint16_t by, uint16_t waiter);
bool PosLink_GetReportSummary(TrueReportSummary&, uint8_t selector);
uint8_t PosLink_ClearAfterZ(uint16_t zNumber, uint8_t period, bool training); // 0 done, 255 no answer, else a till

// Accounts
bool PosLink_AccountPayment(const Net::AccountPaymentData&, std::span<const uint32_t> settles = {});
bool PosLink_AccountMovement(const AccountRecord&, uint16_t type, uint16_t by, uint16_t payment, int32_t amount);
bool PosLink_AccountSettle(uint16_t customer, uint16_t reference, std::span<const uint32_t> offsets);
bool PosLink_AccountCompact(uint16_t by, uint16_t customer);
bool PosLink_FetchListRecord(AccountRecord&, uint16_t customer); // zeros: he has no account
bool PosLink_AccountPay(uint16_t by, uint16_t customer, int32_t amount, std::span<const uint32_t> offsets);
bool PosLink_AccountStatement(const Net::AccountStatement::Question&, std::span<const uint32_t> offsets);
bool PosLink_AccountDelete(uint16_t customer, uint32_t movements);
uint32_t PosLink_EInvoiceCheck(uint16_t customer, uint16_t type); // no answer reads as 11: no number is to be had
std::optional<uint32_t> PosLink_HotelCharge(const TrackRecord&);  // see Net::HotelCharge

// Cards and meal vouchers
std::optional<Net::CardCharge::Answer> PosLink_CardCharge(const Net::CardCharge::Question&, const CardBalance& after);
std::optional<bool> PosLink_CardCodeInUse(const Stringx& code);
bool PosLink_CardRequest(CardBalance&, uint16_t card, const Stringx& code);
uint8_t PosLink_MealVoucher(char operation, Bytes codeOrKey, bool onlyChecks); // see Net::MealVoucher

// Stock and reservations
bool PosLink_SendStockMove(const StockLevel&, std::optional<int> more);
std::optional<uint16_t> PosLink_Reservation(Net::ReservationStep, Bytes); // nothing also when it is refused
void PosLink_SendReservations(); // the changes that the server has not confirmed yet
