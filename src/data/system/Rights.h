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
    LastBillRecovery,
    Reports,
    Manager,
};

bool May(const WaiterRecord&, Right); // the waiter's own right, or a manager

// For a refusal: his name and, so that he knows what to ask for, what he lacks in the settings of waiters.
Stringx Waiter_Lacking(const CWaiterCursor&, std::optional<Right>); // only if he does
Stringx Waiter_Lacking(const CWaiterCursor&, const char* setting);
