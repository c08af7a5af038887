// The bistro with a waiter who sells and closes bills.
#pragma once

#include "bill/TrackStore.h"
#include "fiscal/FiscalStarts.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "journal/store/JournalFile.h"
#include "print/documents/PaperShop.h"
#include "print/ports/Printing.h"
#include "reports/stats/StatBatch.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Finalise.h"
#include "sale/order/LineKeys.h"
#include "sale/pay/PaymentCheck.h"

// A test may change Bill and Entry directly, because Keys works on these same fields. Construction
// opens the books and destruction closes them, so one shop at a time can be in use.
struct ClosingShop : PaperShop {
    static constexpr uint16_t Anna = 1;

    ClosingShop() {
        // Each message is answered with yes and its number kept in Said. The answer holds on to
        // this shop, so the destructor has to take it away.
        AnswerMessage = [this](const Msg& message, const Stringx&) {
            Said.push_back(message.Number);
            return true;
        };
        OpenBooks();
        Bill.CurrentOperator = Anna;
        Track_New(Bill, Entry);
    }
    ~ClosingShop() {
        AnswerMessage = nullptr;
        CloseBooks();
    }

    // Also used to open the books again after a kill. It does not start the document queue; a test
    // that wants it running starts it itself.
    static void OpenBooks() {
        DocCounters_Load();
        TrackIndex_Startup();
        NF525_Start();
        Statistics_Start();
        // Journal_LookAnew asks for the held lock.
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
    }
    // No thread is left then: a child process would wait for them in vain.
    static void CloseBooks() {
        // Tests may close the books before the destructor does so again, so each of these must
        // bear a second call.
        TrackQueue_Stop();
        Statistics_Stop();
        Printers_Stop();
    }

    void Sell(uint16_t item, uint16_t quantity = 1) {
        Entry.Record = item;
        Entry.Quantity = quantity;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        Order_AddLineChecked(Keys, LineKind::Item);
        // Otherwise quantity and item would still be there for the next key.
        Reg_ResetEntry(Entry);
    }
    // As the key of the document does.
    Finalised Close(uint16_t document = Receipt) {
        // No has more than one meaning: the payments were not ready, or Bill_Finalise did not
        // finish.
        return Bill_CheckPayments(Keys, document) == PaymentCheck::Ready ? Bill_Finalise(Keys, document)
                                                                         : Finalised::No;
    }

    TrackRecord Bill{};
    RegEntry Entry{};
    EventRecord Event;
    Sale Keys{Event, Bill, Entry};
    std::vector<int> Said;
};
