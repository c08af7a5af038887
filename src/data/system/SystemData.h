// What the till counts and remembers from one start to the next, and what goes on while it runs.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"
#include "core/Types.h"

#include <functional>

// One till kind's counters stand side by side: 0 to 6.
constexpr int TrackKinds = 7;
constexpr int HotelKind = 6; // its numbers carry the till's number in front

enum class DataState : uint8_t { UpToDate, Changed, DownloadDue }; // of the other tills and handhelds
enum class ZNotice : uint8_t { None, Day, Month };                 // an automatic Z that a report is still to show
enum class ReportPeriod : uint8_t { Day, Month, Year, Shifts };
enum class FiscalFault : uint8_t { None, AuditTrail, Documents, GrandTotals, Archive, TaxCounters };

// Key pages that are to be made anew.
enum KeyPageMarks : uint8_t { SalesPages = 1, WaiterKeys = 2, RoomPages = 4, AllPages = 255 };

struct [[gnu::packed]] SystemDataRecord {
    uint8_t Kept0[2];
    int32_t DrawerCashTotal;
    uint32_t HotelOrderNumber; // day of the year x 100,000 + running count
    uint8_t Kept10;
    uint8_t StatusBits; // KeyPageMarks
    uint16_t SlotMapHead;

    DataState State : 2;
    uint8_t FastStream : 1;  // its base file exists
    uint8_t HistoryFlag : 1; // bill history in place of the journal browser
    uint8_t : 1;
    ZNotice AutoZNotice : 2;
    uint8_t DayClosed : 1;

    uint8_t DataVersion; // carried by the frames of the handhelds
    uint8_t ActiveMenu;  // from 0; 255: none
    uint8_t VatLineTexts[8];
    Any<uint32_t> ReportCounters[4]; // by ReportPeriod: the last Z
    Any<uint16_t> BillCounters[TrackKinds];
    Any<uint32_t> OrderCounters[TrackKinds];
    uint16_t DocumentCounter;
    uint8_t DataCycle; // 1 to 255
    uint16_t SplitSerial;
    uint8_t Kept88[11];

    uint8_t DatabaseModified : 1; // since the last good backup
    uint8_t OpenTracksHome : 1;   // after a bill comes the list of open ones
    uint8_t ActivePriceList : 3;  // after a start
    uint8_t SaleRegistered : 1;   // since the last day closing
    uint8_t JustificatifText : 2;

    uint8_t Sequence; // 1 to 255
    Any<uint16_t> PrinterCounters[32];
    FiscalFault Nf525State;
    uint8_t CountsAsServer : 1; // a client, its ReportCounters
    uint8_t Kept166 : 7;
    uint8_t Kept167[343];
    uint16_t Crc;
};
static_assert(sizeof(SystemDataRecord) == 512 && alignof(SystemDataRecord) == 1);

// Missing or damaged data begin from zero; the slot map's head then comes from the settings.
bool SystemData_Load(const Path& file);
SystemDataRecord SystemData_Get(); // a copy

// The one way to change it: memory follows only when the file was written. False: nothing has changed.
bool SystemData_Change(const std::function<void(SystemDataRecord&)>& change);

bool SystemData_SetStatusBits(uint8_t marks); // adds them; 0 clears all
uint8_t SystemData_GetStatusBits();           // the marks
bool SystemData_SetDataState(DataState);
bool SystemData_SetCode(uint16_t slotMapHead);
uint16_t SystemData_GetCode();
bool SystemData_SetDbModified(bool);
bool SystemData_MixTotal(uint8_t value); // another data version, by what has changed
uint8_t SystemData_NextCycle();
uint8_t SystemData_GetCycle();
uint8_t SystemData_NextSequence();

uint32_t SystemData_GetCounter32(ReportPeriod);
bool SystemData_SetCounter32(uint32_t value, ReportPeriod);
bool SystemData_StepCounter32(ReportPeriod);

// The number of a track kind's last bill.
uint16_t SystemData_GetNumber(int kind);
bool SystemData_NextNumber(int kind);
bool SystemData_SetNumber(int kind, uint16_t number);
uint32_t SystemData_GetOrderCounter(int kind);
uint16_t SystemData_GetDocumentNumber();
bool SystemData_NextDocumentNumber();

bool SystemData_AddDrawerCash(int32_t amount);
bool SystemData_ClearDayFields(); // after a day closing
bool SystemData_SetHotelOrderNumber(uint32_t number);
bool SystemData_SetStateAndSave(FiscalFault);

bool SystemData_SetHistoryFlag(bool);
bool SystemData_IsSaleRegistered(); // since the day was closed
bool SystemData_IsOpenTracksHome();
bool SystemData_SetOpenTracksHome(bool);
bool PriceList_SetActive(uint8_t index); // from 0, until another one is chosen; false: items have no such price
enum class PriceListFor : uint8_t { Table, Hour, Customer };
bool PriceList_Lend(uint8_t index, PriceListFor); // only for the bill that is open, or while the hour lasts
bool PriceList_IsLent();
bool PriceList_IsLentTo(PriceListFor);
bool PriceList_TakeBack();                // the one before comes back; false: none was lent
bool PriceList_TakeFromTable();           // if a table has it
bool PriceList_SetDefault(uint8_t index); // the one after a start

// The master data now differ from what the other tills and the handhelds have.
inline Hook<void> DataStateChanged;

// Not stored.
struct CSystemData {
    bool NoSaveMode = false;   // writes to a store don't mark the database as modified
    bool KeyLoginFlag = false; // an operator is logged in with a key, which is watched
    uint16_t PendingTable = 0; // the sale belongs to the table screen
    uint8_t PriceLevel = 0;
    uint8_t MenuSet = 0, DefaultMenu = 0;
    uint16_t OperatorNumber = 0; // 0: nobody is logged in
    uint16_t CounterSales = 0;   // closed since the last day closing, on all tills
    uint16_t DayWord = 0;        // 0 after a day closing
    uint32_t ClonePackage = 0;   // its number, while one waits to be fetched
    bool ServingOff = false;     // handhelds get no answer
    uint8_t HandheldLinks = 0;   // at most 44
};
inline CSystemData SystemData;
