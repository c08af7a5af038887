// What the shop's own coupons are, among them the slips that guests get for the rest of a voucher.
#pragma once

#include "data/system/SetupRecord.h"

enum class CouponUse : uint8_t { None, Discount, Payment }; // SetupRecord::BonusTicket

inline bool Coupons_AreDiscounts() { return CouponUse{Setup().BonusTicket} == CouponUse::Discount; }
inline bool Coupons_ArePayments() { return CouponUse{Setup().BonusTicket} == CouponUse::Payment; }
