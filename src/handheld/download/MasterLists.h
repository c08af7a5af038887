// All that a terminal knows of the shop.
#pragma once

#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "handheld/download/DownloadList.h"

HxuDownloadLists HxuDownload_BuildLists();

bool IsForHandhelds(const CWaiterCursor&);
bool IsForHandhelds(const CPaymentCursor&);
bool IsForHandhelds(const CDocumentCursor&);

// What terminals and access points both know of a waiter, each in its own form.
template<class R> void PutWaiter(R& sent, const WaiterRecord& waiter) {
    PutName(sent.Password, Text(waiter.HandheldPassword));
    sent.AllTables = waiter.AllTables;
    sent.VoidRefund = waiter.VoidRefund;
    sent.ChangePriceList = waiter.ChangePriceList;
    sent.Finalize = waiter.Finalize;
    sent.ChangePrice = waiter.ChangePrice;
    sent.Manager = waiter.Manager;
}
