// What the till says when a bill is closed, or can't be.
#pragma once

#include "gui/screen/Messages.h"

namespace CloseSays {
using Says::NotNow;
inline constexpr Msg CustomerNeeded{1, "Necessary to select_a Customer.."};
using Says::Executing;
using Says::NotAllowed;
// The |t is filled with a text by whoever tells it.
inline constexpr Msg NotStored{28, "Memory overflow in |t_Failure !!", 28, true};
using Says::PrintError;
// Books_AreReady adds the word for the missing book, such as "EJ File", before anything is
// printed.
inline constexpr Msg NotFound = Says::CannotFind;
inline constexpr Msg ClosureDue{47, "Necessario effettuare_la chiusura giornaliera"};
inline constexpr Msg NoStock{113, "Stock Quantity_Overflow !"};
inline constexpr Msg NoDocument{14, "Not selected any Document..", 140};
inline constexpr Msg DataIncomplete{168, "Incomplete Customer data"};
// Has the same first number, 14, as NoDocument: that number alone doesn't tell the two apart.
inline constexpr Msg StillOpen{14, "This order is not paid_Void it instead"};
} // namespace CloseSays
