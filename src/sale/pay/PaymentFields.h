// The texts of the payment screen. It has no layout of its own: they stand on the keys of its page that are kept for
// them.
#pragma once

#include "data/keys/KeypadLayout.h"
#include "data/records/Customers.h"
#include "gui/widgets/TextField.h"
#include "sale/pay/PaymentSplit.h"

class PaymentFields {
public:
    static constexpr int PaymentLines = 6; // more payments are taken, but not shown

    explicit PaymentFields(KeypadLayoutRecord& page);

    // The part that is paid next, with the discount and the VAT of its customer, if there is one.
    void ShowPart(PaymentSplit&, const CCustomerCursor& customer, const std::array<Stringx, VatCodes>& vatTexts);

    // What was paid on the bill already goes into the part that closes it.
    void TakePayments(const TrackRecord& bill, TrackRecord& part);

    CTextField Number, PartOf, Covers;

private:
    void ShowCustomer(const CCustomerCursor&);
    void ShowVat(const SplitPart&, const std::array<Stringx, VatCodes>& vatTexts);
    void ShowDue(const TrackRecord& part);
    void EnablePayments(bool on);

    struct VatLine {
        CTextField Text, Amount, Rate;
    };
    KeypadLayoutRecord& Page;
    CTextField Total, Discount, Due;
    std::array<CTextField, 4> Customer;
    std::array<VatLine, VatCodes> Vat;
    std::array<CTextField, PaymentLines> Payments;
};
