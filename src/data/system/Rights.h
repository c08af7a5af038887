// What a waiter may do.
#pragma once

#include "data/records/Waiters.h"

enum class Right {
    LastBillView,
    ChangeTableOwner,
    AllTables,
    VoidRefund,
    AllowTraining,
    ChangePriceList,
    Finalize,
    CashInOut,
    Reservation,
    DiscountSurcharge,
    CreateCustomer,
    ChangePrice,
    SelfConsume,
    Offer,
    Refund,
    CompleteMenu,
    StockEditing,
};

bool May(const WaiterRecord&, Right); // the waiter's own right, or a manager
