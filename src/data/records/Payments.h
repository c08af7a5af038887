// Ways to pay.
#pragma once

#include "data/table/Table.h"

// Payments that the program counts on. Those it makes itself for meal vouchers start at 20.
enum PaymentNumber : uint16_t { PaymentCash = 1, PaymentAccount = 2, PaymentCard = 3, PaymentCoupon = 4 };

struct [[gnu::packed]] PaymentRecord {
    char Name[17];
    uint32_t IsCash : 1; // gives change
    uint32_t NotOnHandhelds : 1;
    uint32_t Price : 30;        // face value of a voucher
    uint8_t Company;            // of a meal voucher, 0 none
    uint8_t Currency;           // 0 own
    uint8_t AccountPayment : 1; // not on the payment keys
    uint8_t CompleteMenu : 1;
    uint8_t OpenDrawer : 1;
    uint8_t Gift : 1; // left out of the bill
    uint8_t : 4;
    uint8_t Unnamed24[4];
    uint16_t Crc;

    // How many vouchers come to this amount. What has no value of its own is one payment.
    int PiecesIn(int64_t amount) const {
        constexpr int64_t most = 9999;
        return Price ? static_cast<int>(std::clamp<int64_t>(amount / Price, 1, most)) : 1;
    }
};
static_assert(sizeof(PaymentRecord) == 30 && alignof(PaymentRecord) == 1);

enum class PaymentKind : uint8_t { Cash = 1, Account, MealVoucher, Other };

class CPaymentCursor : public TableCursor<PaymentRecord> {
public:
    using TableCursor::TableCursor;

    PaymentKind GetKind() const;
};

// The payment for a company's vouchers of one value, 0: none. Without a value: what is common to all its vouchers.
uint16_t Payment_FindVoucher(const Held&, uint8_t company, uint32_t value);

// Meal vouchers carry the name of their company.
void Record_OwnName(const PaymentRecord&, Stringx& name);
