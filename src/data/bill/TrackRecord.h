// A bill. Every till, handheld and file of a shop exchanges this very record, so each bit has its place.
// Numbers are stored low byte first; dates are yymmdd, times hhmmss or hhmm, amounts the smallest unit of the currency.
#pragma once

#include "core/Types.h"

enum class RowType : uint8_t {
    None = 0,
    Subtotal = 1,
    PercentDiscount = 2,
    FixedDiscount = 3,
    PercentSurcharge = 4,
    FixedSurcharge = 5,
    Item = 6,
    Department = 7,
    Payment = 8,
    Addition = 9,   // condiment added to the item before it
    Deduction = 10, // condiment left out of the item before it
    Covers = 11,
    Info = 12, // free text, in the bill's table of texts
    Instruction = 14,
    Document = 15,
    Course = 16,     // heads the rows of one course
    Menu = 17,       // sold as one row
    PairItem = 18,   // two items at one price
    TripleItem = 19, // three items at one price
    ComboMenu = 20,  // its parts are the item rows of the same link group
    DayMenu = 21,
    ItemSurcharge = 22,
    ItemDiscount = 23,
    PercentOff = 24, // modifier that lowers the item's price by a percentage
    PercentOn = 25,  // modifier that raises it
    OpenCombo = 26,  // a combo menu whose parts are still to be chosen
    FixedText = 27,  // text with an amount, in place of the items of a part payment
    Promotion = 28,
};

// What a promotion row does to the bill; other letters change no total.
enum class PromoKind : uint8_t {
    None = 0,
    Extra = '+',
    Conversion = 'C',
    Replaced = 'M', // the item before it got another price
    Points = 'P',
    Saving = 'S',
    Total = 'T',
};

// What of a bill is given away, and so counts into its second total.
enum class BillOffer : uint32_t {
    None = 0,
    Rows = 1,
    Whole = 2,
    Self = 3, // own consumption of the staff
};

enum class BillState : uint32_t {
    New = 0,      // never stored
    Opened = 1,   // its first order is being taken
    Recalled = 2, // it was stored before, or joined with one that was: the kitchen hears of what is taken back
    Reopened = 4, // from the journal
};

namespace BillItem { // numbers in a row's Item that stand for the whole bill, not for a record
constexpr uint16_t First = 0xF000;
constexpr uint16_t Discount = 0xFFFC;
constexpr uint16_t RecordSurcharge = 0xFFFD; // of the discount record that the row's quantity names
constexpr uint16_t RecordDiscount = 0xFFFE;
constexpr uint16_t PercentDiscount = 0xFFFF;
} // namespace BillItem

namespace RowMark { // in Extra: discounts and surcharges that the program added by itself
constexpr int32_t Customer = 4096;
constexpr int32_t Surcharge = 4097; // of a charge record
constexpr int32_t Discount = 4098;
} // namespace RowMark

constexpr uint16_t CardPayment = 0xFFF0;      // quantity of a payment row whose item is a card
constexpr uint32_t CourseFired = 0x0FFFFFFF;  // amount of a course row: to be printed in the kitchen now
constexpr uint32_t CourseCalled = 0x0FFFFFFE; // the kitchen has it
constexpr uint32_t MostAmount = 0x0FFFFFFF;   // what a row can hold
constexpr uint8_t NoVat = 15;                 // as a VAT code

constexpr uint16_t HeadOfGroup = 0xFFFF; // as the owner of a bill: other tables were pushed to it

constexpr int RowRoom = 210;
constexpr int JoinedRows = 200; // joins, course rows and menus stop here, so that payments still find room
constexpr int TextRoom = 10;
constexpr int EventRoom = 25;
constexpr int VoidRoom = 20;
constexpr int WaiterRoom = 7;

struct [[gnu::packed]] TrackRow {
    RowType Type;
    uint16_t Item;          // record number of what was sold, paid with or taken off
    uint16_t Quantity;      // percentages in hundredths; a row of quantity 0 counts nowhere
    uint16_t RoundQuantity; // goes out with the next order round; after a change the quantity before it
    union [[gnu::packed]] {
        uint32_t PrinterMask;   // kitchen printers that need not print the row (any more)
        uint32_t VoucherSerial; // of a payment with a meal voucher
    };
    uint8_t Sent : 1; // every kitchen printer has it
    uint8_t Marked : 1;
    uint8_t Seat : 6;
    uint8_t WorkIndex;    // scratch of whoever orders or joins rows
    uint32_t Amount : 28; // never negative: the type says whether it adds or subtracts
    uint32_t OnHold : 1;  // not ordered yet; in payments: not part of the turnover
    uint32_t Highlighted : 1;
    uint32_t Locked : 1;   // used by a promotion
    uint32_t Attached : 1; // belongs to the row before it
    uint8_t OnPreBill : 1;
    uint8_t CreditMode : 2; // dispenser: 1 refund, 2 credit
    uint8_t LastCourse : 1;
    uint8_t OfferReason : 2; // offered or lost, not sold: bears no VAT
    uint8_t StockBooked : 1;
    uint8_t PortionPaid : 1;
    uint8_t Fresh : 1;       // for the length of one operation: the row it made or moved
    uint8_t InPromoHour : 1; // a promotion of its hour wanted it: it may yet take the place of a piece that goes back
    uint8_t Unnamed18 : 2;
    uint8_t VatCode : 4;
    uint8_t SecondTotal : 1; // counts into SecondTotal, not into RunningTotal
    uint8_t KeepsQuantity : 1;
    uint8_t OnScale : 1;
    uint8_t Saved : 1;
    uint8_t Weighed : 1;
    uint8_t PriceMissing : 1;
    uint8_t NoZeroPrice : 1; // in payments: settled with a booked voucher
    uint8_t StockTracked : 1;
    uint8_t LinkGroup;    // rows of one combo menu, 0 none
    uint8_t MenuPosition; // 1 to 5 in its combo menu
    union [[gnu::packed]] {
        uint32_t Sequence; // payments: order of entry
        uint32_t Parts;    // combo menus and their items: one bit a part; bit 31: taken out of a menu
        struct [[gnu::packed]] {
            uint16_t StartTime; // of an item that is charged by time
            uint16_t : 15, TimerRuns : 1;
        };
    };
    union [[gnu::packed]] {
        PromoKind Promo;
        uint8_t UsedByGroup; // items: the promotion that used them
    };
    uint8_t Step : 4;
    uint8_t Commission : 1;
    uint8_t WaiterSlot : 3;
    uint8_t ExtraSelection; // row of the undivided bill that this is a share of, plus 1
    uint8_t Transferred : 1;
    uint8_t Shared : 1;    // sold in portions
    uint8_t CallState : 2; // 2: its course was called
    uint8_t Course : 4;
    uint8_t Timed : 1;
    uint8_t StartDay : 7; // of a timer that runs: 1 to 127 in turn, 0: not known, but less than a day ago
    union [[gnu::packed]] {
        // Payment taken before the bill was closed: whose drawer has it, 0: that of the till that closes it
        uint8_t Till;
        uint8_t NewPieces; // of a line on a pre-bill: ordered since
    };

    uint8_t MoreShares;     // that guests of a divided table pay together with this one
    union [[gnu::packed]] { // which of them holds depends on the type of the row
        int32_t Extra;
        int32_t UnitPrice;
        int32_t OfferedAmount; // what an offered row would have cost
        int32_t CardCredit;    // left on the card
        int32_t AmountBefore;  // promotion: the price that it replaced
        int32_t Measure;       // weight and the like, in thousandths
        int32_t ForeignAmount; // payment: as counted in its currency
        uint32_t Percentage;   // of a modifier, in hundredths, as it was when it was keyed; 0: not known
        uint16_t Points;
        uint16_t Component; // of a menu sold as one row: the item for the dispenser
        uint16_t CallTime;
        uint8_t PromoGroup; // rows of promotions that save, add or lower the total
        struct [[gnu::packed]] {
            uint16_t PortionsUnused;
            uint8_t PortionsTaken, Portions; // of a shared item
        };
    };
};
static_assert(sizeof(TrackRow) == 37 && alignof(TrackRow) == 1);

struct [[gnu::packed]] ExtraRecord {
    char Text[16];
};

// One entry heads each order round, one follows for every row that was ordered in it.
struct [[gnu::packed]] OrderEvent {
    uint8_t IsRound : 1;
    uint8_t ForDispenser : 1; // not sent there yet
    uint8_t OnScale : 1;      // in a round's head: the bill was provisional
    uint8_t RefundReason : 5; // 0: taken back, not refunded
    union [[gnu::packed]] {
        uint32_t RoundTime;
        struct [[gnu::packed]] {
            uint32_t Type : 6, Amount : 24, KitchenKnows : 1, MovesStock : 1;
        };
    };
    union [[gnu::packed]] {
        uint16_t Operator; // of the round
        uint16_t Quantity;
    };
    union [[gnu::packed]] {
        uint32_t PrintersTold; // of a round, while others lack their slips
        struct [[gnu::packed]] {
            uint16_t Item;
            uint16_t Component;
        };
    };
    union [[gnu::packed]] {
        uint8_t HasMoved; // of a round: a printer that has one of its dishes doesn't print that any more
        struct [[gnu::packed]] {
            uint8_t VatCode : 4;
            uint8_t Course : 4;
        };
    };
    uint8_t Reason : 5;
    uint8_t Measured : 1; // its amount is a measure
    uint8_t Registered : 1;
    uint8_t StockBooked : 1;
};
static_assert(sizeof(OrderEvent) == 13 && alignof(OrderEvent) == 1);

struct [[gnu::packed]] VoidEntry {
    RowType Type;
    uint16_t Quantity;
    uint16_t Item;
    int32_t Amount; // with its sign
    uint8_t VatCode;
};
static_assert(sizeof(VoidEntry) == 10 && alignof(VoidEntry) == 1);

struct [[gnu::packed]] TrackHeader {
    uint16_t Number; // table or bill of its kind; a part of a split bill has its part number in the top four bits
    uint16_t Waiter;
    uint8_t RowCount;
    uint8_t MarkedCount;
    int32_t RunningTotal;
    uint32_t PartsTotal; // paid by parts: what is divided; a part: what it settles, before its discount
    uint32_t PreBillSavings;
    uint32_t PrintFailMask; // kitchen printers that did not print
    uint32_t OpenDate : 20;
    uint32_t ExtraRecordCount : 4;
    uint32_t TimerStopped : 1;
    BillOffer ServiceMode : 2;
    uint32_t PrintFault : 5; // why the last of them didn't: a PrinterState
    int32_t SlipChange;      // given back as a slip, not as money
    uint32_t OpenTime : 18;
    uint32_t Ordered : 1; // a taken-back ticket waits for its printer
    uint32_t PartMoved : 1;
    uint32_t ReasonIndex : 5;    // why the bill was refunded
    uint32_t MarksDiscounts : 1; // those that stood on its pre-bill; older versions didn't
    uint32_t AskEmployee : 1;
    uint32_t AccountCharge : 1;
    BillState State : 4;
    uint8_t Covers;
    uint8_t Paid : 1;
    uint8_t OnServer : 1; // in use there or on another till
    uint8_t Training : 1;
    uint8_t KeepBill : 1; // its pre-bill is printed: stays open after closing
    uint8_t Kind : 4;
    uint16_t LinkedTrack;
    uint16_t CoursesSent : 4;
    uint16_t CoursesEnded : 4;
    uint16_t CourseCount : 4; // the highest course with a course row
    uint16_t HoldFrom : 4;    // courses from this one on wait until they are called
    uint16_t DocumentNumber;
    int32_t AddedVat; // on top of prices without VAT
    Any<int32_t> VatAmount[8];
    Any<int32_t> VatBase[8];
    uint32_t PrintFailed : 1; // on a cancellation: on no printer that counts sales
    uint32_t NoChronology : 1;
    uint32_t EndOfMeal : 1;    // holds an item that ends a meal
    uint32_t SplitCounter : 6; // bills taken from this one by seat
    uint32_t VatOverride : 4;  // in place of the rows' own codes, NoVat: none
    uint32_t HasCardPayment : 1;
    uint32_t StampTime : 18;
    uint8_t EventCount;
    uint8_t ViewTop; // first row on the screen
    int32_t PaidTotal;
    uint16_t Customer;
    uint16_t DocumentType;
    uint8_t PartsClosed : 7;
    uint8_t PaysByParts : 1;
    uint8_t PartCount : 4;
    uint8_t PartsOpen : 4;
    uint32_t CloseStamp; // number of the closed document
    uint8_t NextLinkGroup;
    uint8_t SavingSlot;     // the server's slot of the till that saved it last
    uint16_t CalledCourses; // bit c - 1: course c
    uint32_t StampDate : 20;
    uint32_t LastCourseCall : 12;
    uint16_t CardIndex;
    uint8_t Terminal; // that saved it last
    uint8_t HasStockItems : 1;
    uint8_t CreditMode : 2;
    uint8_t SecondTotalSlot : 3; // waiter of a bill that is offered
    uint8_t OrderDue : 1;        // changed since the kitchen was told
    uint8_t StartsNewBill : 1;
    uint8_t DocumentPrinted : 1;
    uint8_t SplitParts : 4; // equal parts it was split into, 0: not split
    uint8_t Provisional : 1;
    uint8_t ClosedOnce : 1;
    uint8_t GiftBill : 1;
    uint8_t SeatFilter : 6; // seat whose bill is being taken
    uint8_t Unnamed143 : 2;
    uint8_t EntryTerminal; // that opened it
    uint16_t Owner;        // head of the joined tables it belongs to, or HeadOfGroup
    uint32_t PrintedMask;  // printers that have an order of this bill
    char TaxIdentifier[16];
    Any<uint16_t> WaiterSlots[WaiterRoom]; // who entered rows; ends with the first 0
    Any<uint16_t> VoidQuantities[WaiterRoom];
    Any<int32_t> VoidAmounts[WaiterRoom];
    uint16_t Operator; // who opened it
    char GuestName[31];
    uint8_t VoidCount;
    char ShortSignature[5];
    char PreviousSignature[5];
    char DocumentLetter; // 'F' invoice, 'T' ticket
    char RoomText[21];
    uint32_t HotelOrderNumber;
    int32_t VoucherExcess;
    uint8_t Unnamed297;
    int32_t SecondTotal;
    int32_t Change;
    uint16_t SplitId;
    int32_t AccountBalance;
    int32_t ExcludedPayments;
    char EmployeeName[21];
    char EmployeeInfo[21];
    uint16_t PromotionCard;
    uint16_t Points;
    uint16_t CardPoints; // that the promotion card held when it was shown
};
static_assert(sizeof(TrackHeader) == 364 && alignof(TrackHeader) == 1);

// What a track file holds.
struct [[gnu::packed]] StoredTrack : TrackHeader {
    TrackRow Row[RowRoom]; // the first RowCount are in use; see Rows.h
    ExtraRecord Texts[TextRoom];
    OrderEvent Events[EventRoom];
    VoidEntry Voids[VoidRoom];
};
static_assert(sizeof(StoredTrack) == 8819 && alignof(StoredTrack) == 1);

// The bill in memory and between tills: behind the stored part stands what the till that works on it needs.
struct [[gnu::packed]] TrackRecord : StoredTrack {
    uint8_t SavedRowCount; // rows from here on are not stored yet
    uint8_t CurrentWaiterSlot;
    Any<int32_t> WaiterShares[WaiterRoom]; // commissions by the waiters' own rates
    Any<int32_t> ItemShares[WaiterRoom];   // and by those of the items they sold
    uint16_t CurrentOperator;
    uint8_t Changed : 1; // since it was loaded or stored
    uint8_t HasPartVat : 1;
    uint8_t NewCourse : 1;   // every course was called: what comes now starts without one
    uint8_t KeepsPlaces : 1; // a part of a table: each WorkIndex stays, whatever orders the rows
    uint8_t ToLastCourse : 1;
    uint8_t SendAmountOnly : 1; // to the hotel
    uint8_t Reopened : 1;       // from the journal
    uint8_t Voided : 1;         // as a whole
    uint8_t RoundHeader;        // place in Events behind the round's head, 0: none yet
    Any<int32_t> PartGross[8];  // of the part that is being paid, by VAT code
    Any<int32_t> PartNet[8];
    uint8_t CurrentCourse; // of the next item
    uint16_t SplitCovers;
    uint8_t ChosenLink; // the combo menu being changed on the screen: its group, place, course and parts
    uint8_t ChosenPosition;
    uint8_t ChosenCourse;
    uint32_t ChosenParts;
    uint32_t JournalPosition;
    uint32_t ClosingRecord;
    uint8_t LastPaymentSequence;
    uint16_t Currency; // 0: the home currency
    uint8_t ShownSeat;
    uint16_t LastSeat : 1;
    uint16_t RoundReason : 5;
    uint16_t VoidReason : 5;
    uint16_t Unnamed8968 : 5;
    uint8_t JoinedKind; // where the bill came from, plus 1
    uint16_t JoinedNumber;
};
static_assert(sizeof(TrackRecord) == 8972 && alignof(TrackRecord) == 1);

// A stored bill in lists and on the map of tables.
struct [[gnu::packed]] TrackSummary {
    uint16_t Number;
    uint16_t Waiter;
    uint32_t OpenDate : 20;
    uint32_t Kind : 8;
    uint32_t Unnamed7 : 4;
    uint32_t OpenTime : 18;
    uint32_t Covers : 7;
    uint32_t Unnamed11 : 7;
    uint32_t Date;
    uint32_t Time;
    int32_t RunningTotal;
    int32_t SecondTotal;
    uint16_t Owner;
};
static_assert(sizeof(TrackSummary) == 30 && alignof(TrackSummary) == 1);
