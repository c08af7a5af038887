/*
 * Prints a whole journal as one text. JournalDump_Text walks from transaction to transaction, has
 * each turned back into a bill by Journal_ReadRecords, and TextOf chooses the form by the event.
 * Transactions that are no documents are passed over and get no number.
 */
#include "journal/export/TextDump.h"

#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "journal/reader/BillReader.h"
#include "journal/store/JournalFile.h"
#include "print/documents/PrintDocument.h"

namespace {

// Names the exceptions, so an event that isn't among them is printed as a document.
bool IsDocument(JournalEvent event) {
    using enum JournalEvent;
    constexpr JournalEvent others[] = {DownloadMark, JournalEvent{10}, CardCharge,  Attendance,
                                       PaymentList,  OpenBills,        CashMovement};
    return std::ranges::find(others, event) == std::end(others);
}

std::string Print(const char* form, Args args) { return std::string(Stringx(form, args).View()); }

std::string Banner(const char* title) { return Print("|42C|n|42J|n|42C|n", {'*', Word(title), '*'}); }

std::string AccountDocument(const TrackRecord& bill) {
    CWaiterCursor waiter;
    CCustomerCursor customer;
    CPaymentCursor payment;
    waiter.Read(bill.CurrentOperator);
    // Without a customer the record is emptied, so that the lines below print blanks.
    if (!customer.Read(bill.Customer)) customer.Record = {};
    payment.Read(bill.Row[0].Item);
    const CustomerRecord& record = customer.Record;
    // The numbers are taken apart by division: 261231 prints as 31/12/26, and 235900 becomes 2359
    // and then 23:59.
    const uint32_t date = bill.OpenDate, time = bill.OpenTime / 100;
    return Print("|2#/|2#/|2# |26J |2#:|2#|n",
                 {date % 100, date / 100 % 100, date / 10000, waiter.Name, time / 100, time % 100}) +
           Print("(|i) |t|n|t |t|n", {+bill.Customer, customer.Name, record.Address, record.City}) +
           Print("|t |t|n|t |t|n", {Word("Vat Code 2:"), record.VatCode1, Word("Vat Code 1:"), record.VatCode2}) +
           Print("|42C|n|20A |s |E|n|42C|n", {'_', payment.Name, Currency_Text(), +bill.Row[0].Amount, '_'});
}

std::string TextOf(JournalDocEntry& entry) {
    TrackRecord& bill = entry.Bill;
    const bool takesBack = entry.Event == JournalEvent::Cancellation || entry.Event == JournalEvent::FollowUp;
    const auto code = takesBack ? Document_TakingBack(bill) : static_cast<DocumentCode>(bill.DocumentType);
    // A function, so that the text is made just where a case needs it and, in the default case,
    // after DocumentPrinted has been cleared.
    const auto document = [&] { return Document_Text(bill, PrinterType::File, code); };
    const std::string takenBack = bill.EventCount ? TakenBack_Text(bill) : "";
    switch (entry.Event) {
    case JournalEvent::CancelledBill: return Banner("Canceled") + document();
    case JournalEvent::SettledCopy: return Banner("Transf. to Fix Menu'") + document();
    case JournalEvent::SpecialBill: return takenBack;
    case JournalEvent::AccountOperation: return AccountDocument(bill);
    default: bill.DocumentPrinted = 0; return document() + takenBack;
    }
}

} // namespace

std::string JournalDump_Text(const Path& journal) {
    JournalView view(journal);
    std::string text;
    uint32_t number = 1;
    for (uint32_t first = 1;;) {
        const std::vector<JournalRecord> transaction = view.TransactionFrom(first);
        if (transaction.empty()) return text;
        // OrderLog::Events makes the reader collect what was taken back among the bill's events,
        // from which TextOf gets its second part.
        JournalDocEntry entry = Journal_ReadRecords(transaction, first, OrderLog::Events);
        if (IsDocument(entry.Event)) text += Print("|t #|l|n", {Word("Ticket"), number++}) + TextOf(entry);
        // The next transaction begins right behind this one: five records from 1 lead to 6.
        first += static_cast<uint32_t>(transaction.size());
    }
}
