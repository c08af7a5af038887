// What the operator has keyed so far: the number being typed, quantity and price taken from it, and what the last
// lines left behind for the next one. The screens of the sale share one entry, so a typed number survives a change
// of screen.
#pragma once

#include "core/Types.h"
#include "data/bill/RowUpkeep.h"

struct EventRecord;
class CEditField;

enum class Decimals : uint8_t { None = 0, PointTyped = 1, One = 2, Two = 3 };

struct [[gnu::packed]] RegEntry {
    static constexpr uint32_t NoPrice = 0xFFFFFFFF; // the line has no amount; 0 takes the item's own price

    // What was keyed last, and in the keys before it. The key sequence allows or refuses commands by these bits.
    union [[gnu::packed]] {
        uint8_t LastKey;
        struct [[gnu::packed]] {
            uint8_t DigitsTyped : 1;
            uint8_t PointLast : 1;
            uint8_t QuantityTaken : 1;
            uint8_t PriceLast : 1;
            uint8_t : 3;
            uint8_t Idle : 1;
        };
    };
    union [[gnu::packed]] {
        uint8_t KeysBefore;
        struct [[gnu::packed]] {
            uint8_t : 3;
            uint8_t SubtotalShown : 1;
            uint8_t PointTyped : 1;
            uint8_t PlainEcho : 1; // digits are echoed one by one
            uint8_t PriceTaken : 1;
            uint8_t OnSubtotal : 1; // a fixed discount goes on the subtotal
        };
    };

    uint8_t DecimalState : 2; // Decimals
    uint8_t : 3;
    uint8_t CashPayment : 1;
    uint8_t Attached : 1; // the item belongs to the line before it
    uint8_t HasLists : 1; // Lists holds the choices of the selection screen

    uint8_t WholeLine : 1;     // a percent discount takes the last line as it stands
    uint8_t KeepsQuantity : 1; // a combo menu stays one row, whatever its quantity
    uint8_t MealVoucher : 1;   // the next payment books the voucher that waits in the voucher list
    uint8_t ItemInquiry : 1;   // the next item key only asks for information
    uint8_t : 2;
    uint8_t GiftPayment : 1;
    uint8_t : 1;

    uint8_t Unnamed4;
    uint8_t ComponentType; // while a menu is being composed its item lines carry no amount: 0 none, else a row type
    uint16_t OpenedAs;     // 1 new table, 2 recalled one
    uint16_t Group;        // of the last item line
    uint16_t Lists[2];
    uint8_t Unnamed14[16];
    uint8_t InUse; // a payment step left the entry in use; on the payment screen the number of parts

    uint32_t Number; // typed, at most 2,147,483,647
    uint16_t Record; // number of the item, group, payment, discount ... of the key
    uint16_t Quantity;
    uint32_t Price;
    uint16_t Modifier;

    uint16_t LastQuantity; // of the last item line
    uint32_t LastAmount;
    uint32_t PaymentExtra;
    uint8_t RowType;   // that an item line gets
    uint8_t TrackKind; // of the last track key
    uint8_t LinkGroup;
    uint8_t MenuPosition;
    uint8_t MenuCourse;
    uint8_t VatCode; // of the last item line
};
static_assert(sizeof(RegEntry) == 61 && alignof(RegEntry) == 1);
static_assert(offsetof(RegEntry, ComponentType) == 5 && offsetof(RegEntry, InUse) == 30);
static_assert(offsetof(RegEntry, Number) == 31 && offsetof(RegEntry, LastAmount) == 47);
static_assert(offsetof(RegEntry, RowType) == 55 && offsetof(RegEntry, VatCode) == 60);

extern CEditField RegNumberField; // the typed number, on the screens of the sale

void Reg_ResetEntry(RegEntry&);                            // number, key and price cleared, quantity 1
void Reg_ResetEntry(EventRecord&, RegEntry&);              // and the number field of the screen
void Reg_EnterDigit(EventRecord&, RegEntry&, CEditField&); // the digit is the event's key
bool Reg_TakePrice(EventRecord&, RegEntry&, CEditField&);  // false: above 9,999,999, the entry is reset

int64_t Reg_TypedAmount(const RegEntry&); // the number in cents, however many decimals were typed

void Track_New(TrackRecord&, RegEntry&);
void Track_NewKeepEntry(TrackRecord&, RegEntry&); // keeps the key sequence and the last group
void Reg_LeaveTable(EventRecord&, TrackRecord&, RegEntry&);
void TrackSetup_PostScreen(EventRecord&); // goes to the screen that follows a bill
