// What single keys of the sales screen say.
#pragma once

#include "gui/screen/StatusText.h"
#include "sale/screen/Sale.h"
#include "sale/screen/SaleMessages.h"

namespace KeySays {
inline constexpr Msg Quit{3, "Do you want QUIT now ?"};
inline constexpr Msg ServerBusy{7, "Server is busy_Try again", 7};
inline constexpr Msg NotFinalised{14, "Not possible to finalize_this order !!", 24};
using Says::EraseAll;
inline constexpr Msg NoMemory{28, "Memory overflow in |t_Failure !!", 28, true};
inline constexpr const Msg& PrintingError = Says::PrintError;
inline constexpr Msg TableInUse{34, "|t is using from_|t", 34};
inline constexpr Msg NothingEntered{37, "Necessary insert_\"\" function", 37};
inline constexpr Msg ChangeOwner{39, "Confirm Table owner changing ?"};
inline constexpr Msg NotStored{40, "Table must be memorized", 40};
inline constexpr Msg NoWaiter{53, "Waiter not Found !!", 53};
inline constexpr Msg CompleteOrder{78, "Not Possible to finalize!_Complete this order", 78};
inline constexpr Msg NoCard{100, "Not found any Card_having this code!", 83};
inline constexpr Msg NeedsPrice{90, "Need a price for_|t", 90};
inline constexpr Msg TimeRuns{14, "|t is still running_Touch its line, then Send"};
inline constexpr Msg RemoveKey{107, "You must remove the Dallas-Key_to log off!!"};
inline constexpr Msg MenuRefused{120, "Impossible to change Menu'", 120};
inline constexpr Msg VoucherExpired{14, "Ticket Restaurant_no more valid!", 125};
inline constexpr Msg VoucherUsed{14, "Ticket Restaurant_used already today!!", 126};
inline constexpr Msg KindRefused{14, "Check not allowed_to |t", 130};
inline constexpr Msg PaidAlready{14, "Not necessary enter_any others payments", 132};
inline constexpr Msg NotInStock{14, "Quantity not enough_|t", 134};
inline constexpr Msg OutOfRange{152, "Table Out of range", 152};
inline constexpr Msg NeedsUnitPrice{103, "Need to set the unary price", 156};
inline constexpr Msg NoData{164, "Not found any data", 164};
inline constexpr Msg CustomerIncomplete{168, "Incomplete Customer data", 168};
inline constexpr Msg NeedsDailyZ{169, "Need Daily ZReport", 169};
inline constexpr Msg NeedsMonthlyZ{169, "Need Monthly ZReport", 173};
inline constexpr Msg SubtotalInTheWay{187, "Need to remove subtotal", 187};
inline constexpr Msg EarnsNothing{14, "Nothing on this bill_earns |t"};
inline constexpr Msg NoMenu{14, "No active Menus_for this operator", 196};
inline constexpr Msg OpenCombo{205, "Not possible now_Need to complete this order", 205};
inline constexpr Msg TareRefused{103, "Impossible to insert_a PLU with a tare", 207};
} // namespace KeySays

// What was typed is forgotten, and the reason said, in a message or in short on the status line. Always false: so ends
// a key that can't do its job.
bool Refuse(Sale&, const Msg&, Args = {});
bool Refuse(Sale&, StatusText);
bool RefusePayment(Sale&); // the guest has paid, or bought nothing yet: he may bring back cups and have no thirst
bool RefuseMarked(Sale&, const Msg&, Args = {}); // and the rows are marked no more

const Msg& WhyUnpriced(const TrackRow&); // nobody has typed its price, or its time still runs

enum class ItemResult : uint8_t;
bool TellItem(Sale&, ItemResult); // why an item was not sold; true: it was
