// What the screens of the sale say.
#pragma once

#include "gui/screen/Messages.h"

namespace SaleSays {
using Says::Failure;
using Says::NotAllowed;
using Says::NotNow;
// Being inline, these are one object each for the whole program, so a message added here needs no
// definition elsewhere.
inline constexpr Msg WrongValue{16, "Wrong Value !!"};
// The |t is filled with a text, so whoever tells this one hands over what was not found.
inline constexpr Msg NotFound{26, "Not found_|t."};
inline constexpr Msg BillFull{32, "List is full_impossible further adding !"};
using Says::CannotFind;
inline constexpr Msg ValueRefused{42, "Wrong value.._operation is failure"};
inline constexpr Msg WrongSequence{43, "Wrong Key-sequence"};
inline constexpr Msg PriceTooHigh{54, "Overflow on price"};
inline constexpr Msg NoDayMenu{57, "Not Found any enabled_daily Menu'!"};
inline constexpr Msg NoPrice{144, "Warning!!_Last Item has a null price..", 19};
inline constexpr Msg LimitExceeded{226, "this customer has exceeded_his max spending limit!"};
} // namespace SaleSays
