// Ways to pay.
#pragma once

#include "core/Types.h"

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
};
static_assert(sizeof(PaymentRecord) == 30 && alignof(PaymentRecord) == 1);
