// Many sales and whole days without a finger, which would take hours. On the start page, on the till's own thread.
#pragma once

#include "core/DateTime.h"
#include "data/records/Documents.h"
#include "data/system/SetupEdit.h"
#include "journal/reader/Lookup.h"
#include "journal/store/BillRecords.h"
#include "reports/closing/ZClosing.h"
#include "sale/close/Finalise.h"
#include "sale/order/LineKeys.h"
#include "sale/pay/PaymentCheck.h"
#include "till/Till.h"

inline void SellAtCounter(uint16_t item, int documents) {
    constexpr uint16_t waiter = 1, receipt = 1;
    CDocumentCursor form;
    ASSERT_TRUE(form.Read(receipt));
    const DocumentRecord usual = form.Record;
    form.Record.OpenDrawer = 0; // it takes a fifth of a second
    form.Write();
    EventRecord event;
    TrackRecord bill{};
    RegEntry entry{};
    Sale keys{event, bill, entry};
    bill.CurrentOperator = waiter;
    Track_New(bill, entry);
    for (int i = 0; i < documents; i++) {
        entry.Record = item;
        entry.Quantity = 1;
        entry.RowType = static_cast<uint8_t>(RowType::Item);
        Order_AddLineChecked(keys, LineKind::Item);
        Reg_ResetEntry(entry);
        ASSERT_EQ(Bill_CheckPayments(keys, receipt), PaymentCheck::Ready);
        ASSERT_EQ(Bill_Finalise(keys, receipt), Finalised::Yes);
    }
    form.Record = usual;
    form.Write();
}

// Copies of the last sale with the numbers that follow: for what only the journal's length matters to.
inline void LengthenJournal(int documents) {
    TrackRecord bill = JournalList_Fill(Journal::Main, 1).at(0).Bill;
    for (int i = 0; i < documents; i++) {
        bill.CloseStamp++;
        ASSERT_TRUE(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, 0));
    }
}

inline void CloseBooksOf(ReportPeriod period) {
    ZClosing closing({.Operator = 1, .Period = period});
    ASSERT_EQ(closing.Print(), ZResult::Done);
    ASSERT_EQ(closing.Close(), ZResult::Done);
}

// Goes on to the next noon, and closes the month that has ended.
inline void NextDay() {
    const PackedClock today = Clock_ReadPacked();
    const bool isLast = static_cast<int>(today.Day) ==
                        Date_DaysInMonth(static_cast<int>(today.Month), 2000 + static_cast<int>(today.Year));
    if (isLast) CloseBooksOf(ReportPeriod::Month);
    PackedClock next = today;
    next.Hour = 12;
    next.Minute = next.Second = 0;
    next.Day = isLast ? 1 : today.Day + 1;
    if (isLast) next.Month = today.Month % 12 + 1;
    if (isLast && today.Month == 12) next.Year = today.Year + 1;
    ASSERT_TRUE(Clock_SetPacked(next));
}

// Else the next start asks for it.
inline void TrustClock() {
    SetupEdit settings;
    settings->ClockReferenceDate = Date_TodayYYMMDD();
    settings->ClockReferenceTime = 0;
}
