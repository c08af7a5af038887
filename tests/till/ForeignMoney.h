// A shop that takes the notes of another country.
#pragma once

#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "till/Serving.h"

inline void ForeignMoney_ForCards(uint32_t rate) { // the key of cards takes it from now on
    TableCursor<CurrencyRecord> money;
    money.Record.Rate = rate;
    CPaymentCursor payment;
    payment.Read(Serving::Card);
    payment.Record.Currency = payment.Record.IsCash = 1;
    EXPECT_TRUE(money.Write(1) && payment.Write());
}
