// What a document says about a bill, gathered before the first line is written. Every form of paper is made from it.
#pragma once

#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "print/documents/PrintDocument.h"

#include <array>

enum class PaperKind : char { Ticket = 'T', Invoice = 'F', PreBill = 'N' };

struct PrintedRow {
    const TrackRow* Source;
    Stringx Text{};
    int32_t Amount = 0; // as it counts, with its sign
    bool ShowsAmount = false;
    Stringx VatMark{}; // the letter of its rate, or the rate's number
    uint16_t Note = 0;
};

struct PrintedPayment {
    Stringx Name{};
    int32_t Amount = 0;
    PaymentKind Kind = PaymentKind::Other;
    bool IsCash = false;    // one line for all of these
    int32_t CardCredit = 0; // left on the card that paid
};

struct PrintedVat {
    Stringx Mark;
    uint16_t Rate = 0; // hundredths of a percent
    int32_t Net = 0, Tax = 0;
};

// With a form for the name of its kind and the number, which is whole: a long name ends where the room does.
Stringx Place_Text(const TrackHeader&, const char* form, int room);

struct PrintModel {
    PrintModel(const TrackRecord&, DocumentCode);

    const TrackRecord& Bill;
    const DocumentCode Code;
    const uint8_t Till; // whose number it bears: another one may have stored the bill last
    CDocumentCursor Document;
    PaperKind Kind;
    Stringx Title;
    Stringx Date, Time;             // dd-mm-20yy, hh:mm:ss
    CWaiterCursor Operator, Seller; // who closed the bill, and whose it is

    std::vector<PrintedRow> Rows;
    std::vector<PrintedPayment> Payments;
    std::array<PrintedVat, 8> Vat;
    int32_t Total, Untaxed, Change, Tips;
    CCustomerCursor Customer; // number 0: none

    void TakeFromJournal(); // a document of the past: its date, and the change without tips
    bool IsPractice() const { return Document.Record.TrainingDocument || Bill.Training; }
    Stringx Place(int room) const { return Place_Text(Bill, "|t |t", room); } // or that it was sold at the counter
};

uint8_t Document_RecordOf(const TrackHeader&, DocumentCode);
