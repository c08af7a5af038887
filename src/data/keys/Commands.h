// What a key of the sales keyboard, a macro step or a posted event asks for.
#pragma once

#include "core/Stringx.h"

enum class Command : uint8_t {
    None = 0,
    Item = 1,
    Department,
    Operator,
    Payment,
    Modifier,
    Customer,
    Document,
    CookingInstruction,
    Macro,
    Quit,
    BillRows,
    Promotion,
    Reservations = 48,
    Condiment,
    Digit,
    DecimalPoint,
    Clear,
    Quantity,
    Done,
    Price,
    Subtotal,
    PercentDiscount,
    FixedDiscount,
    PercentSurcharge,
    FixedSurcharge,
    Drawer,
    Track,
    GroupPage,
    MealVoucher,
    Flag,
    Store,
    Covers,
    Equalizer,
    PriceList,
    NamedReceipt,
    HoldAndFire,
    LinkPage,
    CourseLevel,
    DayMenu,
    Barcode,
    Card,
    InfoLine,
    KitchenReprint,
    MenuSet,
    ViewTrack,
    ItemInfo,
    Guest,
    Bills,
    Offer,
    Refund,
    CashInOut,
    Seat,
    Hotel,
    Tips,
    Email = 90,
    PostedRequest = 204,
    CapturedText = 205,
    RowTouched = 215,
    Refused = 255,
};
static_assert(static_cast<int>(Command::Subtotal) == 56 && static_cast<int>(Command::CourseLevel) == 73 &&
              static_cast<int>(Command::Tips) == 89);

// As key layouts and macros store it.
struct [[gnu::packed]] CommandRecord {
    Command Code;
    uint32_t Parameter; // the low half is the number of the item, payment, document ...
};
static_assert(sizeof(CommandRecord) == 5 && alignof(CommandRecord) == 1);

Stringx Command_Name(Command); // empty for a command without a name
