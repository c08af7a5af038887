// What is done to a closed document, here or at the server. False: nothing has changed.
#pragma once

#include "core/Hook.h"
#include "data/bill/PaymentChange.h"
#include "history/ListedDocuments.h"
#include "print/ports/Printing.h"

bool Document_SetPaid(ListedDocument&, bool paid);
bool Document_ChangePayments(ListedDocument&, const PaymentChange&);

// A sale that a device signs or counts stands as long as that can't hear of its cancellation.
PrintOutcome Document_ProbeTakingBack(const ListedDocument&);
// What became of the cancellation's paper; see Cancellation_Of. Nothing: nothing has changed.
std::optional<PrintOutcome> Document_TakeBack(const ListedDocument&, uint16_t waiter);
inline Hook<void, const TrackRecord&> CancellationIsOnPaper; // else the next log-on would miss its number
// Another till has taken back a sale of this one, and none of its printers adds up sales. False: nor did that of this
// one, which the status bar tells until somebody looks at the document.
bool Document_CountTakenBack(TrackRecord& sold);
void Document_Seen(const TrackRecord&);
// Another till's sale was taken back here, but the link or the power went before this drawer was booked. At a log-on.
void Document_FinishPayBack();
