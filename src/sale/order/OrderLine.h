// One line of a sale: what was keyed becomes a row of the bill, with its amount, place and links.
// A refused line leaves the bill as it was.
#pragma once

#include "core/Types.h"

struct LineOrder;
struct RegEntry;
struct TrackRecord;

// Most kinds are the command that asks for them.
enum class LineKind : uint16_t {
    Item = 1,
    Group = 2,
    Payment = 4,
    Modifier = 5,
    CookingInstruction = 8,
    Promotion = 12,
    Condiment = 49,
    Subtotal = 56,
    PercentDiscount = 57,
    FixedDiscount = 58,
    PercentSurcharge = 59,
    FixedSurcharge = 60,
    MealVoucher = 64,
    Covers = 67,
    TotalAdjustment = 68,
    CourseLevel = 73,
    DayMenu = 74,
    InfoLine = 77,
    Menu = 79,
    DefaultPayment = 0xF000,
    Empty = 0xFFFE,
    AttachedAmount = 0xFFFF,
};

enum class LineResult : uint8_t {
    Done = 0,
    ItemRefused = 1,
    DiscountTooHigh = 2,
    BillFull = 3,
    GroupNotFound = 4,
    ValueRefused = 5,
    PriceTooHigh = 6,
    NothingToDiscount = 11,
    PaymentRefused = 16,
    GiftRefused = 17,      // it would cost the house more, and the waiter may not give anything away
    DoneWithoutPrice = 19, // the price level chosen has no price for the item
};
constexpr bool LineAdded(LineResult result) {
    return result == LineResult::Done || result == LineResult::DoneWithoutPrice;
}

struct LineRequest {
    static constexpr uint16_t AtEnd = 0xFFFF;

    LineKind Kind;
    uint16_t Row = AtEnd;     // or the row to replace
    bool PlaceCourse = false; // an item goes to the course of its department
    uint8_t PriceLevel = 0;
    uint8_t WaiterSlot = 0;
    uint8_t VatCode = 15; // of a promotion
    bool KeepRoom = true; // leaves the last ten rows to payments, and to what comes with them
};

// The entry keeps what the next line needs to know of this one. Lines that nobody keys begin from nothing.
// newRow receives the place of the new row, which is not always the last one; 0xFFFF when there is none.
LineResult Order_AddLine(TrackRecord&, RegEntry&, const LineRequest&, uint16_t* newRow = nullptr);
LineResult Order_AddLine(TrackRecord&, const LineOrder&, const LineRequest&, uint16_t* newRow = nullptr);

bool Group_IsTooDear(uint16_t group, int64_t amount, uint16_t quantity); // each piece costs more than its group allows

// Gives an item of the bill the price and VAT that it has in this price list.
LineResult Item_SellAtLevel(TrackRecord&, int row, int level);

// The amount to which a discount applies: that of the line that ends at the row.
int32_t Track_LastLineAmount(const TrackRecord&, int row);
