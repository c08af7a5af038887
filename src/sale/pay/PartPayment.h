// A bill is settled in parts, one after the other. Each is a bill of its own, with its customer, payments and document.
#pragma once

#include "data/records/Customers.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/PartsOfBill.h"

class PartPayment {
public:
    static constexpr int MostParts = 15, MostCount = 99, PaymentRoom = 6;
    static constexpr int TextCount = 4; // that a VAT line can have

    PartPayment(const TrackRecord&, int parts); // 0: as many as the bill has left

    const SplitPart& Current() const { return Split.Parts.front(); }
    int Number() const { return Bill.PartCount - Bill.PartsOpen + 1; }
    bool HasClosedParts() const { return Bill.PartsClosed > 1; }
    bool IsPaid() const { return Bill.PartsOpen == 0; }
    int32_t OthersDue() const;    // what the parts behind this one come to for its guest
    bool PaysOthersAlike() const; // what was keyed can be so for each of them
    void LeaveOthersDue();        // of a payment that is enough for them, too

    void SetParts(int open);
    void SetCustomer(uint16_t number); // 0, or one that can't be read: none

    enum class Share { Fine, AboveAll, Wrong };
    Share CheckShare(int32_t amount) const;
    void SetShare(int32_t amount); // of the current part

    void TakePayments(); // after some were entered into Part
    bool TakesPayments() const;
    bool IsDeposit(int line) const; // stored with the bill before its guests began to pay
    void RemovePayment(int line);
    void DropPayments();

    // The part as its document has it, with a line for each VAT code in place of the items; the caller sees to it that
    // it is paid.
    TrackRecord Completed(uint16_t document, size_t part = 0) const;
    void GoOn(const TrackHeader& closed, bool paidAlike); // paid alike: by the same customer, in the same way

    static Stringx LineText(int index); // made when it is missing
    Stringx VatLine(int code) const;

    TrackRecord Bill;
    TrackRecord Part{};
    CCustomerCursor Customer;
    int Covers, Meals; // the number of meals stands in front of each VAT line

private:
    void Divide(int32_t first = 0);
    void ApplyCustomer();
    void Rebuild(std::span<const TrackRow> payments);
    void LowerPayments(int32_t tooMuch);
    void Withdraw(const TrackRow& payment) const;

    PaymentSplit Split;
    uint16_t Host;       // the customer of the table, which has his discount already
    int32_t Settles = 0; // of the bill; the guest may give more
    int32_t SettledVat = 0;
};
