/*
 * Decides whether a waiter may do something and words the refusal if he may not. May lets a
 * manager do everything and asks HasOwn for the others. Waiter_Lacking uses May to choose between
 * the bare name and a text with the lacking setting, which NameOf supplies. Both switches go over
 * Right, so a new value needs a case in each.
 */
#include "data/system/Rights.h"

#include "data/system/Dictionary.h"

static bool HasOwn(const WaiterRecord& waiter, Right right) {
    switch (right) {
    case Right::LastBillView: return waiter.LastBillView;
    case Right::ChangeTableOwner: return waiter.ChangeTableOwner;
    case Right::AllTables: return waiter.AllTables;
    case Right::VoidRefund: return waiter.VoidRefund;
    case Right::AllowTraining: return waiter.AllowTraining;
    case Right::ChangePriceList: return waiter.ChangePriceList;
    case Right::Finalize: return waiter.Finalize;
    case Right::CashInOut: return waiter.CashInOut;
    case Right::Reservation: return waiter.Reservation;
    case Right::DiscountSurcharge: return waiter.DiscountSurcharge;
    case Right::CreateCustomer: return waiter.CreateCustomer;
    case Right::ChangePrice: return waiter.ChangePrice;
    case Right::SelfConsume: return waiter.SelfConsume;
    case Right::Offer: return waiter.Offer;
    case Right::Refund: return waiter.Refund;
    case Right::CompleteMenu: return waiter.CompleteMenu;
    case Right::StockEditing: return waiter.StockEditing;
    case Right::LastBillRecovery: return waiter.LastBillRecovery;
    // Either setting is enough: a report mode other than 0, or the drawer declaration alone.
    case Right::Reports: return waiter.XZReportMode != 0 || waiter.DrawerDeclaration;
    case Right::Manager: return waiter.Manager;
    }
    // Only a value without a case gets here, and it is refused; through May a manager still has
    // it.
    return false;
}

static const char* NameOf(Right right) {
    switch (right) {
    case Right::LastBillView: return "Last Bill View";
    case Right::ChangeTableOwner: return "Change Table Owner";
    case Right::AllTables: return "All Tables";
    case Right::VoidRefund: return "VOID/Refund";
    case Right::AllowTraining: // no page gives it
    case Right::Manager: return "Manager";
    case Right::ChangePriceList: return "Change PriceList";
    case Right::Finalize: return "Finalize";
    case Right::CashInOut: return "Cash In/Cash Out";
    case Right::Reservation: return "Reservation";
    case Right::DiscountSurcharge: return "Discount/Surcharge";
    case Right::CreateCustomer: return "Create Customer";
    case Right::ChangePrice: return "Change Price";
    case Right::SelfConsume: return "Self-Consume";
    case Right::Offer: return "Offer";
    case Right::Refund: return "Refund";
    case Right::CompleteMenu: return "Equal parts, meal notes";
    case Right::StockEditing: return "Stock Editing";
    case Right::LastBillRecovery: return "LastBill Recovery";
    case Right::Reports: return "XZ Report Mode";
    }
    // A value without a case has an empty name, so the refusal would end without a setting.
    return "";
}

bool May(const WaiterRecord& waiter, Right right) { return waiter.Manager || HasOwn(waiter, right); }

Stringx Waiter_Lacking(const CWaiterCursor& waiter, std::optional<Right> right) {
    // Without a right, or with one that he has, only the name comes back. NameOf gives a const
    // char*, so this calls the other overload and not itself.
    return !right || May(waiter.Record, *right) ? waiter.Name : Waiter_Lacking(waiter, NameOf(*right));
}

Stringx Waiter_Lacking(const CWaiterCursor& waiter, const char* setting) {
    return {"|t (|t: |t)", {waiter.Name, Word("needs"), Word(setting)}};
}
