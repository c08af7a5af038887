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
