#include "core/Money.h"

#include <cstdlib>
#include <numeric>

constexpr int64_t HundredPercent = 10000;

int64_t Amount_DivRound(int64_t amount, int64_t divisor) {
    if (divisor == 0) return 0;
    const bool negative = (amount < 0) != (divisor < 0);
    const uint64_t size = amount < 0 ? -static_cast<uint64_t>(amount) : amount;
    const uint64_t by = divisor < 0 ? -static_cast<uint64_t>(divisor) : divisor;
    const uint64_t rest = size % by;
    const uint64_t rounded = size / by + (rest >= by - rest);
    return static_cast<int64_t>(negative ? -rounded : rounded);
}

int64_t Amount_Percent(int64_t amount, int64_t hundredths) {
    return Amount_DivRound(amount * hundredths, HundredPercent);
}
int64_t Amount_WithoutVat(int64_t gross, int64_t rate) {
    return Amount_DivRound(gross * HundredPercent, HundredPercent + rate);
}

std::vector<int32_t> Spread(int64_t total, std::span<const int32_t> shares, size_t restAt) {
    const int64_t whole = std::accumulate(shares.begin(), shares.end(), int64_t{0});
    std::vector<int32_t> parts(shares.size());
    int64_t rest = total;
    for (size_t i = 0; i < shares.size(); ++i) {
        if (i == restAt) continue;
        parts[i] = Amount_DivRound(total * shares[i], whole);
        rest -= parts[i];
    }
    if (restAt < parts.size()) parts[restAt] = static_cast<int32_t>(rest);
    return parts;
}

std::vector<int32_t> SplitAmount(int32_t amount, int parts, int32_t step) {
    if (parts < 1) return {};
    const int32_t steps = amount / step;
    int32_t share = Amount_DivRound(steps, parts);
    if (std::abs(int64_t{share} * (parts - 1)) > std::abs(int64_t{steps})) share = steps / parts;
    share *= step;
    std::vector<int32_t> shares(parts, share);
    shares.back() = amount - share * (parts - 1);
    return shares;
}

int32_t Amount_RoundingStep(uint8_t unit) {
    constexpr int32_t steps[] = {1, 5, 10, 20, 50, 100, 200, 500, 1000};
    return unit < std::size(steps) ? steps[unit] : 1;
}

int32_t Amount_RoundingRemainder(int32_t amount, uint8_t unit) { return amount % Amount_RoundingStep(unit); }
