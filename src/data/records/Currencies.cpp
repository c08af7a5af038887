/*
 * Converts amounts between the shop's own currency and a foreign one by the rate in the currency's
 * record, and gives the letters of the own one.
 */
#include "data/records/Currencies.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"

namespace {

// Half a unit counts up, whatever the sign. More than there is room for isn't turned into a debt.
int32_t Scale(int32_t amount, int64_t by, int64_t over) {
    const int64_t half = amount < 0 ? -(over / 2) : over / 2;
    using Limits = std::numeric_limits<int32_t>;
    // 250 at a rate of 1085 gives (271250 + 500) / 1000 = 271. The product of a 32-bit amount and
    // a 32-bit rate fits 64 bits.
    return static_cast<int32_t>(std::clamp<int64_t>((amount * by + half) / over, Limits::min(), Limits::max()));
}

} // namespace

int32_t Currency_Convert(int32_t amount, uint16_t currency) {
    CurrencyRecord record;
    return Table_Read(currency, record) && record.Rate != 0 ? Scale(amount, record.Rate, 1000) : amount;
}

int32_t Currency_ConvertBack(int32_t amount, uint16_t currency) {
    CurrencyRecord record;
    // Rate is the divisor here, so the test also prevents a division by zero. 271 at 1085 gives
    // (271000 + 542) / 1085 = 250.
    return Table_Read(currency, record) && record.Rate != 0 ? Scale(amount, 1000, record.Rate) : amount;
}

Stringx Currency_Text() {
    const Region country = Setup().Country;
    const char* letters = country == Region::England ? "GBP" : country == Region::Australia ? "AUD" : "EUR";
    return Dict_Text({Diz_Currency, letters});
}
