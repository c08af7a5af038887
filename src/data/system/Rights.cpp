#include "data/system/Rights.h"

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
    }
    return false;
}

bool May(const WaiterRecord& waiter, Right right) { return waiter.Manager || HasOwn(waiter, right); }
