// The fiscal files of a new beginning. Only the audit trail goes on.
#pragma once

#include "fiscal/files/FiscalLog.h"

bool NF525_HasFiscalCsvFiles();
bool NF525_CreationWasInterrupted();

bool NF525_CreateFileSet(const Stringx& user, FiscalLog&); // around the shop's identity, which must be there

// The till is to serve another shop: the next start asks for its identity.
enum class Refurbishing : uint8_t { Failed = 0, Done = 1, NeedsDailyZ = 169, NeedsPurge = 172 };
Refurbishing NF525_MayRefurbish(); // Done: it may
Refurbishing NF525_RefurbishTerminal(const Stringx& user, FiscalLog&);

// At each start. Files of an older release are made anew, as long as nothing in them would be lost.
enum class Alignment : uint8_t { NothingToDo, Failed, Done, NeedsDowngrade, Undone };
Alignment NF525_AlignFileSet();
