// What the screens of customers, cards and cash say.
#pragma once

#include "gui/screen/Messages.h"

namespace CustomerSays {

using Says::CannotFind, Says::Failure, Says::NotAllowed, Says::NotNow;

// Stands in the box that is open while a customer is being stored.
inline constexpr Msg Wait{7, " "};
inline constexpr Msg ServerBusy{9, "Server is busy_Try again", 7};
// Told when the draft refuses what was typed; the field keeps its former content.
inline constexpr Msg WrongValue{14, "Wrong Value !!", 16};
inline constexpr Msg Executing{19, "Executing |t_wait please.."};
inline constexpr Msg NoReply{39, "No reply from |t_|t"};
// The marks are filled in the order in which the caller gives the values: a text, an amount, a
// text.
inline constexpr Msg Booked{30, "|t |E_|t"};
inline constexpr Msg InUse{100, "|t is using from_|t", 34};
inline constexpr Msg Sure{39, "Confirm ?"};
inline constexpr Msg SureOfAmount{39, "|t |E_|t"};
inline constexpr Msg NoCustomer{100, "Not found any Customer..", 45};
inline constexpr Msg TableFull{28, "Memory overflow in |t_Failure !!", 28};
inline constexpr Msg DeleteAccount{98, "Customer data will be delete!!_|t"};
inline constexpr Msg Compact{39, "Do you want to compact_this customer's data ?"};
// The mark takes the name of the customer who already has the VAT number.
inline constexpr Msg CodeTaken{14, "Code already assigned to_'|t'", 114};

} // namespace CustomerSays
