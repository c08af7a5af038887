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

    // With what the others come to that are paid alike.
    void ShowPart(const SplitPart&, const CCustomerCursor&, const std::array<Stringx, VatCodes>& vatTexts,
                  int32_t others = 0);
    void ShowPayments(const TrackRecord& part, int selectedLine, int32_t others = 0); // and what Change tells

    // Below 0: still to be given, for all of them.
    static int32_t Change(const TrackRecord& part, int32_t others);
    static int CodeOnLine(const SplitPart&, int line); // its VAT code, -1: the line is empty

    CTextField Number, PartOf, Covers;

private:
    void ShowCustomer(const CCustomerCursor&);
    void ShowVat(const SplitPart&, const std::array<Stringx, VatCodes>& vatTexts);

    struct VatLine {
        CTextField Text, Amount, Rate;
    };
    KeypadLayoutRecord& Page;
    CTextField Total, Discount, Due;
    std::array<CTextField, 4> Customer;
    std::array<VatLine, VatCodes> Vat;
    std::array<CTextField, PaymentLines> Payments;
};
