/*
 * Answers the payment, customer and discount calls with fixed values and leaves the bill as it is:
 * Bill_AddPayment gives Nothing, Reg_AssignCustomer gives Cancelled, Promo_Apply and
 * Bill_PayEnteredAmount give true.
 */
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"

PaymentResult Bill_AddPayment(Sale&) { return PaymentResult::Nothing; }
bool Bill_PayEnteredAmount(Sale&) { return true; }
bool Bill_ComputeChange(Sale&) { return false; }
bool Bill_AddChangeRows(Sale&) { return true; }
PaymentCheck Bill_CheckPayments(Sale&, uint16_t) { return {true}; }
void Bill_TellPayments(const PaymentCheck&) {}
bool Track_SettleDrinkCards(TrackRecord&) { return false; }
bool Promo_Apply(Sale&) { return true; }

Assigned Reg_AssignCustomer(Sale&) { return Assigned::Cancelled; }
void Customer_RemoveFromBill(Sale&) {}
void Bill_DetachCustomer(TrackRecord&) {}
bool Fidelity_OfferDiscount(Sale&) { return true; }
