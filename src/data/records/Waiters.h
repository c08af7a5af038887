// Waiters, and the nine profiles that give their rights to a waiter (name and rights only).
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] WaiterRecord {
    char KeyCode[15]; // id of the waiter's key, or the code typed to log in
    char Name[20];
    char City[20];
    char Address[20];
    char Telephone[12];
    char Mobile[14];

    uint8_t SystemAccess : 2; // programming: 0 full, 1 extended, 2 simplified, 3 none
    uint8_t ZReportOnlyDaily : 1;
    uint8_t LastBillView : 1;
    uint8_t TrackPreview : 1;
    uint8_t ChangeTableOwner : 1;
    uint8_t : 2;

    uint16_t Commission; // hundredths of a percent

    uint8_t DrawerMode : 3;     // 0 none, 1 drawer 1 on finalize, 2 drawer 1, 3 drawer 2 on finalize, 4 drawer 2
    uint8_t DrawerTerminal : 5; // 0 any

    uint8_t Disabled : 1; // no waiter key, no menu set of their own
    uint8_t AllTables : 1;
    uint8_t Manager : 1; // has every right
    uint8_t Training : 1;
    uint8_t VoidRefund : 1;
    uint8_t AllowTraining : 1;
    uint8_t ChangePriceList : 1;
    uint8_t Finalize : 1;

    uint8_t CashInOut : 1;
    uint8_t Reservation : 1;
    uint8_t DiscountSurcharge : 1;
    uint8_t PercentOnSale : 1;
    uint8_t Photo : 1;
    uint8_t XZReportMode : 2; // 0 none, 1 own waiter report, 2 X, 3 Z
    uint8_t DrawerDeclaration : 1;

    uint8_t CreateCustomer : 1;
    uint8_t ChangePrice : 1;
    uint8_t ExcludeFromRqm : 1;
    uint8_t SendToHandhelds : 1;
    uint8_t SelfConsume : 1;
    uint8_t Offer : 1;
    uint8_t Refund : 1;
    uint8_t CompleteMenu : 1;

    uint64_t ReportMask;       // two bits a report section: 0 free, 1 locked off, 2 locked on
    uint32_t MenuSlots;        // eight of four bits: 0 none, 1-8 menu
    uint32_t FirstTracks : 24; // three bits a menu slot: 0 none, 1-7
    uint8_t TrackKinds : 7;    // kinds that the waiter may open
    uint8_t : 1;
    uint8_t Unnamed124[4];

    uint8_t MaxWorkingHours : 5;
    uint8_t StockEditing : 1;
    uint8_t LockedOnBill : 1;
    uint8_t LastBillRecovery : 1;

    uint32_t PrinterMask;
    char HandheldPassword[15];
    uint8_t Profile : 4; // 0 none
    uint8_t : 4;
    uint8_t Unnamed149[19];
    uint16_t Crc;
};
static_assert(sizeof(WaiterRecord) == 170 && alignof(WaiterRecord) == 1);
static_assert(offsetof(WaiterRecord, Commission) == 102 && offsetof(WaiterRecord, ReportMask) == 108);
static_assert(offsetof(WaiterRecord, Unnamed124) == 124 && offsetof(WaiterRecord, PrinterMask) == 129);

struct [[gnu::packed]] WaiterProfile : WaiterRecord {};

class CWaiterCursor : public TableCursor<WaiterRecord> {
public:
    static constexpr uint16_t NoKey = 0xFFFF; // as an answer of FindByCode: there is no key on the reader

    using TableCursor::TableCursor;

    Stringx Code() const; // of the key, or typed
    uint16_t FindByCode(const Stringx& code);
    uint16_t LoadCacheAndRewrite(); // names then begin with a capital and go on in small letters
};

Path Waiter_PhotoFile(uint16_t n);

void WaiterRecord_MakeDefault(WaiterRecord&, uint16_t n);
// Without a menu he could sell nothing, without a kind open no table, and without a drawer give no change.
void WaiterRecord_MayServe(WaiterRecord&);
void WaiterRecord_MakeFirst(WaiterRecord&); // of a new shop: he may do everything
void WaiterProfile_MakeDefault(WaiterProfile&, uint16_t n);

constexpr uint16_t FreeWaiter = 1;                      // works at a till that asks nobody
bool Waiter_IsEverybody(uint16_t n);                    // so he may work at several tills at once
bool Waiter_CanManage(uint16_t n, const WaiterRecord&); // a manager with a way to log in
bool Waiter_IsShutOut(uint16_t n, const WaiterRecord&); // disabled, and not the only one who could manage
bool Waiters_HaveManager();                             // one of them can manage

// The next menu set from first on that the waiter has and that is enabled, plus 1; 0: none.
uint8_t Waiter_NextMenuSet(const WaiterRecord&, uint8_t first);
