// Rows of a bill, and what its order log says was taken back, as the journal keeps them.
#pragma once

#include "journal/store/BillRecords.h"

// What the journal tells of an item beside its row.
struct RowOrigin {
    uint16_t Waiter = 0;
    uint8_t RefundReason = 0;
    uint8_t VoidReason = 0;
    int32_t AmountBefore = 0; // a promotion gave it another price
    bool Ordered = false;
    bool TakenBack = false; // before the bill was closed
};

uint16_t WaiterOfRow(const TrackRecord&, const TrackRow&); // 0: nobody

void Journal_BuildRow(JournalTransaction&, const TrackRecord&, const TrackRow&, const RowOrigin&, BillMarks&);
void Journal_BuildFreeText(JournalTransaction&, const TrackRow&, uint8_t textStore);
void Journal_BuildRound(JournalTransaction&, uint16_t waiter, uint32_t time, bool provisional);
void Journal_BuildTakenBack(JournalTransaction&, const TrackRecord&, const OrderEvent&, uint16_t waiter, BillMarks&);
void Journal_BuildRefund(JournalTransaction&, const TrackRecord&, const OrderEvent&, uint16_t waiter, BillMarks&);

// The payment alone. In lists of payments its name ends with a NUL.
void Journal_BuildPayment(JournalTransaction&, uint16_t payment, uint32_t quantity, int32_t amount,
                          bool inList = false);
std::optional<JournalForeignMoney> Journal_ForeignMoney(const TrackRow& payment); // stands behind it, if it was that
