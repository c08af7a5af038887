// The settings of the till, one record of the main store. Bytes without a name keep what they hold.
#pragma once

#include "core/Types.h"
#include "data/table/TableLayout.h"

enum class Logon : uint8_t { OperatorKey, Manual, Automatic, FreeAccess };
enum class DisplayedOn : uint8_t { Nothing, LastLine, TotalOnly }; // what the customer display shows of a sale
enum class JournalType : uint8_t { Main = 1, Variant = 2, Timed = 3, None = 5, Editing = 6 };
enum class TrainingMedium : uint8_t { None, UsbDisk, StorageCard, FlashDisk };
enum class Assistance : uint8_t { Off, Shown, Hidden };
enum class Region : uint8_t {
    Standard,
    GreekRetail,
    GreekRestaurant,
    Russia,
    England,
    France, // with the French fiscal rules
    Australia,
    Portugal,
    Spain,
    Sweden
};
enum class UiLanguage : uint8_t {
    Italian,
    English,
    Greek,
    Spanish,
    Portuguese,
    Dutch,
    German,
    French,
    Russian,
    Catalan,
    Irish,
    Turkish,
    Swedish,
    Count
};

constexpr uint16_t NoExportTime = 4095;

struct [[gnu::packed]] SetupRecord {
    TableLayout Tables;
    uint8_t Kept120[28];

    uint8_t Gateway[4], Dns1[4], Dns2[4], SubnetMask[4]; // first number first
    uint8_t Kept164[32];

    Logon LogonMode : 2;
    DisplayedOn CustomerDisplayMode : 2;
    uint8_t AutoBackupReport : 1; // an alarm at midnight
    uint8_t DovovoTicket : 1;     // after a counter sale
    uint8_t SingleItemMode : 1;   // every item closes the bill with SingleItemDocument
    uint8_t TouchBeepOff : 1;

    uint8_t NoSaveMealVoucher : 1;
    uint8_t : 2;
    uint8_t TrainingFilesRequired : 1;
    uint8_t AutoLevelCourse : 1;   // later courses are held
    uint8_t LevelCourseDetail : 1; // an order round for each course that is called
    uint8_t EcrCounterMode : 1;    // a change ends the program
    uint8_t CounterModeWindow : 1;

    uint8_t StatusBarItems; // bits: time and date, till number, operator, mode, customer, state, price list
    uint16_t RestaurantNumber;
    uint8_t BistrotDocument; // documents: their number, 0 none
    uint8_t Kept202;

    uint8_t MemoryRecovery : 1; // a smaller picture memory
    uint8_t ShowPluPrice : 1;   // on the keys
    uint8_t : 6;

    uint32_t JournalExportTime2 : 12, JournalExportTime3 : 12, : 8; // hhmm or NoExportTime
    uint16_t JournalExportTime4 : 12;
    uint16_t AutoLogout : 2; // 0 off, then 1, 5, 10 minutes
    uint16_t AutoCents : 1;  // typed amounts without a point are whole units
    uint16_t : 1;
    uint8_t Kept210[18];

    TrainingMedium TrainingDevice : 2;
    uint8_t WidePrinting : 1; // 48 columns in place of 42
    uint8_t PresetLevelCourse : 1;
    uint8_t DirectFunction : 1;
    uint8_t BonusTicket : 2; // change slip: 1 as a discount, 2 as a payment
    uint8_t KpStockWarning : 1;

    uint16_t ViewRefund : 1;
    uint16_t NoDefaultPayment : 1;
    uint16_t EcrInputMode : 1;     // a number typed before the item key is its price
    uint16_t PeriodSelector : 2;   // statistics files: 0 day, 1 and 3 day and month, 2 day, month and year
    uint16_t FiscalYearStart : 11; // month x 100 + day

    uint8_t SingleItemDocument;
    uint8_t RefundDocument;
    uint8_t PosNumber; // 1 to 32
    uint8_t Kept234[4];
    uint8_t ReportResetByte;

    uint8_t ReportBigPlu : 1; // item lines of reports in the normal font
    uint8_t MobileUploadInterval : 2;
    uint8_t : 1;
    uint8_t ReportToOwner : 2;    // 0 none, 1 order, 2 payment, 3 all
    uint8_t OwnNumberAddress : 1; // the address follows the till's number on the server, too
    uint8_t LastBillTicket : 1;

    uint8_t ReportPrinter; // special printers: record 70 to 74, 0 none
    uint8_t SummaryDocument;
    uint8_t Drawer1Port : 4, Drawer2Port : 4; // 0 none, 1 to 10 COM, 11 the board's output, 12 a fiscal printer
    uint8_t CustomerDisplayPort : 4;          // 0 none, 1 to 10 COM
    uint8_t StandbyTime : 2;                  // 0 off, then 10, 30, 60 minutes
    uint8_t PrintingOnCounter : 1;            // counter sales are printed like tables
    uint8_t DynamicKeyPages : 1;
    uint8_t JustificatifPrinter;

    JournalType JournalKind : 3;
    uint16_t JournalExportTime1 : 12;
    uint16_t AbsolutePriceChange : 1; // a typed price isn't multiplied by the quantity

    uint32_t StartingHour : 12; // hhmm: from then on it is the next business day
    uint32_t : 16;
    uint32_t AutoFrenchMenu : 1;
    uint32_t NoTaxOnCommissions : 1;
    uint32_t JournalVariant : 2; // 1 text, exported by itself, 2 copied out

    uint8_t Rounding : 5;
    uint8_t Networked : 1, Server : 1; // see Role.h
    uint8_t RoleBit7 : 1;

    uint8_t : 3;
    uint8_t FirstSetupDone : 1;
    uint8_t TaxExcluded : 1; // VAT comes on top of the total
    uint8_t JournalCopy : 3; // 1: archives go to the storage card, too

    uint8_t TicketPrinter;
    uint8_t UntaxedItemsDocument;

    uint16_t VoucherExpiry : 9;
    Region Country : 4;
    uint16_t ExtendedTouchMode : 1; // releases count, too
    uint16_t TrainingJournal : 1, TrainingStatistics : 1;

    uint8_t BluetoothAccessPoint : 1;
    Assistance RemoteAssistance : 2;
    uint8_t TruncationUnit : 4; // cash rounding: 0 none, 1 to 8: 5, 10, 20, 50, 100, 200, 500, 1,000 minor units
    uint8_t KpCompacting : 1;   // kitchen orders go through the kitchen split

    uint8_t HandheldTerminals : 4;
    uint8_t PrintRefundDocument : 1;
    uint8_t SignatureOnRefund : 1, ReasonOnRefund : 1;
    uint8_t : 1;

    UiLanguage Language : 7;
    uint8_t SplitOrder : 1;

    uint8_t OrderCopyPrinter;
    uint8_t GenericPrinter;
    uint8_t BarcodeWeightModifier; // the modifier of weights read from a barcode, 0 none
    uint8_t Kept263[46];

    uint32_t ImportStamp;
    uint8_t Kept313[72];

    uint16_t SavedSlotMapHead;
    uint32_t ClockReferenceDate : 20; // yymmdd and hhmm of the last plausible start
    uint32_t ClockReferenceTime : 12;
    uint8_t ReportSectionLocks[8]; // two bits a section: 0 free, 1 locked off, 2 locked on

    Any<uint16_t> VatRates[8]; // hundredths of a percent
    char VatIndexChars[8];     // the letter of each rate, 0 none
    uint8_t Kept423[57];
    char PosName[20];
    uint8_t Kept500[10];
    uint16_t Crc;
};
static_assert(sizeof(SetupRecord) == 512 && alignof(SetupRecord) == 1);

const SetupRecord& Setup();         // the settings in memory
bool Setup_Load();                  // from the main store; false: the settings in memory stay
void Setup_Use(const SetupRecord&); // in memory only
