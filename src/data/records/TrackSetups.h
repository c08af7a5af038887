// How the kinds of bills behave: counter, tables, take-away and so on. Record n belongs to track kind n - 1.
#pragma once

#include "data/table/Table.h"

#include <cstddef>

enum class BillColumn : uint8_t {
    None,
    Number,
    Waiter,
    Customer,
    Telephone,
    Opened,
    Changed,
    Covers,
    Total,
    CourseLevel,
    Date,
    Guest
};

struct [[gnu::packed]] QuickButton {
    uint8_t On : 1;
    uint8_t Track : 3; // 0 this one, 1-7
    uint8_t Menu : 4;  // 0 this one, 1-8
    uint8_t Goto : 2;  // 0 key pages, 1 list, 2 plan, 3 reservations
    uint8_t : 6;
};

struct [[gnu::packed]] NumberRange {
    uint16_t From, To;
    bool Holds(int number) const { return number >= From && number <= To; }
};

struct [[gnu::packed]] TrackSetupRecord {
    char Name[20];
    char ShortName[7];
    uint16_t StartMacro; // when a bill is opened
    uint8_t AutoTrackId : 1;
    uint8_t TrackRange : 1;
    uint8_t PriceList : 3; // 0 as is, 1-6
    uint8_t CoversAlways : 1;
    uint8_t GuestRequest : 1;
    uint8_t ViewBillReport : 1;
    uint16_t CoverCharge;       // discount record, 0: none
    uint16_t DiscountSurcharge; // discount record, 0: none
    uint16_t EndMacro;
    uint16_t TrackIdValue;
    BillColumn InfoColumns[7]; // of the bill lists
    uint8_t AscendingSort : 1;
    uint8_t SortMode : 6; // 0 number, 1 opened, 2 changed, 3 customer, 4 guest
    uint8_t PriceListByRange : 1;

    // The kitchen's tickets
    uint8_t KpLogo : 1;
    uint8_t KpPlu2H : 1;
    uint8_t KpPlu2W : 1;
    uint8_t KpCondiment2W : 1;
    uint8_t KpTrackDouble : 1;
    uint8_t KpCounterDouble : 1;
    uint8_t KpDateTime2H : 1;
    uint8_t KpOperatorDouble : 1;
    uint8_t Unnamed47;
    uint8_t KpPrices : 1;
    uint8_t KpNoOrderId : 1;
    uint8_t KpCutOnLevel : 1;
    uint8_t KpPrinterName : 1;
    uint8_t KpCover : 1;
    uint8_t KpCustomer : 1;
    uint8_t KpBarcode : 2; // 1 on top, 2 at the bottom
    uint8_t KpGuest : 1;
    uint8_t KpNoMenuRow : 1;
    uint8_t AutoCompacting : 1; // the order is split when it is saved
    uint8_t LockZReport : 1;    // an open bill of the kind locks the Z report
    uint8_t KpSortByPlu : 1;
    uint8_t KpBeepMode : 2; // 1: 10 s, 2: 1 s
    uint8_t KpDoubleTableId : 1;
    uint32_t DisabledPrinters; // a set bit: nothing is printed there
    uint8_t KpCondiment2H : 1;
    uint8_t KpCoverDouble : 1;
    uint8_t KpBigFullOrder : 1;
    uint8_t : 5;

    uint8_t AutoMenu;         // 0: none
    uint8_t TrackIdReset : 2; // 1: by the Z report
    uint8_t DangerTime : 4;   // 0 off, n: 5 n minutes until the mark; then the kind keeps a chronology
    uint8_t NoMoveTicket : 1;
    uint8_t ShowCovers : 1;
    uint8_t Rooms[8]; // 0: none, 1-24: room name
    QuickButton QuickButtons[5];
    NumberRange TableRanges[6];
    uint32_t CompleteOrderPrinters;
    uint8_t Unnamed103[23];
    uint16_t Crc;
};
static_assert(sizeof(TrackSetupRecord) == 128 && alignof(TrackSetupRecord) == 1);
static_assert(offsetof(TrackSetupRecord, DisabledPrinters) == 50 && offsetof(TrackSetupRecord, Rooms) == 57);
static_assert(offsetof(TrackSetupRecord, TableRanges) == 75 && offsetof(TrackSetupRecord, CompleteOrderPrinters) == 99);

class CTrackSetupCursor : public TableCursor<TrackSetupRecord> {
public:
    using TableCursor::TableCursor;

    Stringx ShortName() const;
    Stringx RoomName(int room) const; // 0 to 7; empty: the kind has no such room
};

inline CTrackSetupCursor TrackSetup_Of(int kind) { // as bills count them; a blank one when it is missing
    CTrackSetupCursor setup;
    setup.Read(static_cast<uint16_t>(kind + 1));
    return setup;
}

void TrackSetups_CreateMissing();

uint16_t CoverCharge_OfKind(int kind); // 0: it has none, or its record means something else by now
