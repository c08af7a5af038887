// What the operator has keyed so far: the number being typed, quantity and price taken from it, and what the last
// lines left behind for the next one. The screens of the sale share one entry, so a typed number survives a change
// of screen.
#pragma once

#include "core/Types.h"
#include "data/bill/RowUpkeep.h"

struct EventRecord;
class CEditField;

enum class Decimals : uint8_t { None = 0, PointTyped = 1, One = 2, Two = 3 };

constexpr uint16_t MostQuantity = 99;       // of one line
constexpr uint32_t MostPayment = 9'999'999; // that can be typed

// The number that is being typed, and the keys around it. The key sequence allows or refuses commands by their bits.
struct TypedNumber {
    union {
        uint8_t LastKey = 0;
        struct {
            uint8_t DigitsTyped : 1;
            uint8_t PointLast : 1;
            uint8_t QuantityTaken : 1;
            uint8_t PriceLast : 1;
            uint8_t : 3;
            uint8_t Idle : 1;
        };
    };
    union {
        uint8_t KeysBefore = 0;
        struct {
            uint8_t : 3;
            uint8_t SubtotalShown : 1;
            uint8_t PointTyped : 1;
            uint8_t PlainEcho : 1; // digits are echoed one by one
            uint8_t PriceTaken : 1;
            uint8_t OnSubtotal : 1; // a fixed discount goes on the subtotal
        };
    };
    Decimals DecimalState = Decimals::None;
    uint32_t Number = 0; // at most 2,147,483,647
};

// What the next line is to be.
struct LineOrder {
    static constexpr uint32_t NoPrice = 0xFFFFFFFF;   // the line has no amount; 0 takes the item's own price
    static constexpr uint16_t WeightInPrice = 0xFFFE; // as the modifier: a label has brought the weight
    static constexpr uint16_t PriceOnLabel = 0xFFFD;  // or its price

    uint16_t Record = 0; // number of the item, group, payment, discount ... of the key
    uint16_t Quantity = 0;
    uint32_t Price = 0;
    uint16_t Modifier = 0;
    uint8_t RowType = 0;       // that an item line gets
    uint8_t ComponentType = 0; // while a menu is composed its items carry no amount: 0 none, else a row type
    uint8_t LinkGroup = 0, MenuPosition = 0, MenuCourse = 0;
    bool Attached = false;      // the item belongs to the line before it
    bool KeepsQuantity = false; // a combo menu stays one row, whatever its quantity
    bool WholeLine = false;     // a percent discount takes the last line as it stands

    bool CashPayment = false, GiftPayment = false;
    bool MealVoucher = false; // the payment books the voucher that waits in the voucher list
    uint32_t PaymentExtra = 0;
};

// What the last item left behind for its modifiers and condiments.
struct LastLine {
    uint16_t Group = 0;
    uint16_t LastQuantity = 0;
    uint32_t LastAmount = 0;
    uint8_t VatCode = 0;
};

struct RegEntry : TypedNumber, LineOrder, LastLine {
    bool ItemInquiry = false; // the next item key only asks for information
    uint8_t TrackKind = 0;    // of the last track key
    static constexpr uint16_t NewTable = 1, StoredTable = 2;
    uint16_t OpenedAs = 0; // one of these, or no table
    bool HasLists = false; // Lists holds the choices of the selection screen
    uint16_t Lists[2] = {};
    uint8_t InUse = 0;        // number of parts, for the payment screen
    int ExtendedLine = 0;     // the touched line that the last key has added to, counted from 1
    bool LineTouched = false; // since an item was sold: what is typed now is for that line
    struct {
        uint16_t Card;
        int32_t Total;
    } KeepsPoints{}; // the guest has said so with his payment
};

extern CEditField RegNumberField; // the typed number, on the screens of the sale

void Reg_ResetEntry(RegEntry&);                            // number, key and price cleared, quantity 1
void Reg_ResetEntry(EventRecord&, RegEntry&);              // and the number field of the screen
void Reg_EnterDigit(EventRecord&, RegEntry&, CEditField&); // the digit is the event's key
uint64_t Reg_TypedPieces(const RegEntry&);                 // what a quick key types is for each of those before it
void Reg_TakePieces(RegEntry&);                            // the number; a price typed before was for one piece
bool Reg_TakePrice(EventRecord&, RegEntry&, CEditField&);  // false: above 9,999,999, the entry is reset

int64_t Reg_TypedAmount(const TypedNumber&); // the number in cents, however many decimals were typed
int32_t Reg_UnitPrice(const LineOrder&);     // that was keyed for the next item, 0 none

void Track_New(TrackRecord&, RegEntry&);
void Track_NewKeepEntry(TrackRecord&, RegEntry&); // keeps the key sequence and the last group
void Reg_LeaveTable(EventRecord&, TrackRecord&, RegEntry&);
void TrackSetup_PostScreen(EventRecord&); // goes to the screen that follows a bill
