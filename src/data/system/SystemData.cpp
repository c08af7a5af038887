/*
 * Keeps the till's counters and states in one record, in memory and in a file. SystemData_Load
 * must come first: it sets the path for later saves and the price list to start with. Readers take
 * a copy under the guard; setters hand a small function to SystemData_Change, which saves the
 * changed copy before memory follows. The price list in use lives outside the record, where
 * lending replaces it for a time and remembers which one comes back.
 */
#include "data/system/SystemData.h"

#include "core/Trace.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "core/sync/Sync.h"
#include "data/items/PluRecord.h"
#include "data/system/SetupRecord.h"

namespace {

struct Stored {
    Lock Guard;
    Path File;
    SystemDataRecord Record{};
};

Stored& Data() {
    static Stored data;
    return data;
}

bool IsKind(int kind) { return kind >= 0 && kind < TrackKinds; }
// 0 is never a result: 254 gives 255, and 255 gives 1.
uint8_t NextOf255(uint8_t value) { return value == 255 ? 1 : static_cast<uint8_t>(value + 1); }
int Index(ReportPeriod period) { return static_cast<int>(period); }

} // namespace

bool SystemData_Load(const Path& file) {
    Stored& data = Data();
    const Held held(data.Guard);
    data.File = file;
    SystemDataRecord record{};
    const bool found = Record_Load(file, record);
    // If the file did load, a head taken from the settings stays in memory only, until the next
    // change is saved.
    if (record.SlotMapHead == 0) record.SlotMapHead = Setup().SavedSlotMapHead;
    data.Record = record;
    SystemData.PriceLevel = record.ActivePriceList;
    // A size of 0 or more means that a file is there but did not load. It is set aside before
    // Record_Save writes a new one under its name.
    if (!found && File_GetSize(file) >= 0) {
        Trace(TraceClass::Data, TraceLevel::Error, "SystemData_Load", "damaged: %s", {file});
        if (File_SetAside(file)) UnreadNotes.push_back(file);
    }
    return found || Record_Save(file, data.Record);
}

SystemDataRecord SystemData_Get() {
    const Held held(Data().Guard);
    return Data().Record;
}

// The function given runs with the guard held, so it must not call SystemData_Get or another
// function that takes the guard: the thread would wait for itself. If it changes no byte, nothing
// is written and the result is true.
bool SystemData_Change(const std::function<void(SystemDataRecord&)>& change) {
    Stored& data = Data();
    const Held held(data.Guard);
    SystemDataRecord next = data.Record;
    change(next);
    if (std::ranges::equal(BytesOf(next), BytesOf(data.Record))) return true;
    if (!Record_Save(data.File, next)) return false;
    data.Record = next;
    return true;
}

bool SystemData_SetStatusBits(uint8_t marks) {
    // Marks add up: 1 stored and 4 given make 5.
    return SystemData_Change([&](auto& data) { data.StatusBits = marks ? data.StatusBits | marks : 0; });
}

uint8_t SystemData_GetStatusBits() { return SystemData_Get().StatusBits; }

bool SystemData_SetDataState(DataState state) {
    // The hook runs before the guard is taken, so what it calls can use these functions. It runs
    // even if the state was Changed already.
    if (state == DataState::Changed) DataStateChanged();
    return SystemData_Change([&](auto& data) { data.State = state; });
}

bool SystemData_SetCode(uint16_t slotMapHead) {
    return SystemData_Change([&](auto& data) { data.SlotMapHead = slotMapHead; });
}

uint16_t SystemData_GetCode() { return SystemData_Get().SlotMapHead; }

bool SystemData_SetDbModified(bool modified) {
    return SystemData.NoSaveMode || SystemData_Change([&](auto& data) { data.DatabaseModified = modified; });
}

bool SystemData_MixTotal(uint8_t value) {
    return SystemData_Change([&](auto& data) {
        // With 200 stored and 100 given, 300 % 255 is 45 and the version becomes 245. Sums above
        // 255 wrap in the cast: 250 stored and 20 given make 265, which is kept as 9.
        data.DataVersion = static_cast<uint8_t>(data.DataVersion + (value + data.DataVersion) % 255);
    });
}

uint8_t SystemData_NextCycle() {
    SystemData_Change([](auto& data) { data.DataCycle = NextOf255(data.DataCycle); });
    return SystemData_GetCycle();
}

uint8_t SystemData_GetCycle() { return SystemData_Get().DataCycle; }

uint8_t SystemData_NextSequence() {
    SystemData_Change([](auto& data) { data.Sequence = NextOf255(data.Sequence); });
    return SystemData_Get().Sequence;
}

uint32_t SystemData_GetCounter32(ReportPeriod period) { return SystemData_Get().ReportCounters[Index(period)]; }

bool SystemData_SetCounter32(uint32_t value, ReportPeriod period) {
    return SystemData_Change([&](auto& data) { data.ReportCounters[Index(period)] = value; });
}

bool SystemData_StepCounter32(ReportPeriod period) {
    return SystemData_Change([&](auto& data) {
        auto& counter = data.ReportCounters[Index(period)];
        counter = counter + 1;
    });
}

uint16_t SystemData_GetNumber(int kind) {
    if (!IsKind(kind)) return 0;
    const uint16_t counter = SystemData_Get().BillCounters[kind];
    if (kind != HotelKind) return counter;
    // Till 3 with counter 42 gives 3042; a counter of 1000 or more counts as 0 here and gives
    // 3000, so it can't run into the next till's numbers.
    return static_cast<uint16_t>(Setup().PosNumber * 1000 + (counter < 1000 ? counter : 0));
}

bool SystemData_NextNumber(int kind) {
    return IsKind(kind) && SystemData_Change([&](auto& data) {
               auto& counter = data.BillCounters[kind];
               // Hotel numbers have three digits behind the till's: 998 goes to 999, and 999 to 1.
               // The other kinds go on to 65535 and then to 0.
               const bool startsAgain = kind == HotelKind && counter >= 999 && counter <= 65534;
               counter = startsAgain ? 1 : static_cast<uint16_t>(counter + 1);
           });
}

bool SystemData_SetNumber(int kind, uint16_t number) {
    return IsKind(kind) && SystemData_Change([&](auto& data) { data.BillCounters[kind] = number; });
}

uint32_t SystemData_GetOrderCounter(int kind) {
    return IsKind(kind) ? SystemData_Get().OrderCounters[kind] : uint32_t{0};
}

uint16_t SystemData_GetDocumentNumber() { return SystemData_Get().DocumentCounter; }

bool SystemData_NextDocumentNumber() {
    return SystemData_Change([](auto& data) { data.DocumentCounter++; });
}

bool SystemData_AddDrawerCash(int32_t amount) {
    return SystemData_Change([&](auto& data) { data.DrawerCashTotal += amount; });
}

bool SystemData_ClearDayFields() {
    const bool cleared = SystemData_Change([](auto& data) {
        data.DrawerCashTotal = 0;
        data.DocumentCounter = 0;
        data.SaleRegistered = 0;
        std::ranges::fill(data.PrinterCounters, Any<uint16_t>{1});
    });
    // Cleared only once the record is written, so a failed write leaves both as they were.
    if (cleared) SystemData.DayWord = 0;
    return cleared;
}

bool SystemData_SetHotelOrderNumber(uint32_t number) {
    return SystemData_Change([&](auto& data) { data.HotelOrderNumber = number; });
}

bool SystemData_SetStateAndSave(FiscalFault fault) {
    return SystemData_Change([&](auto& data) { data.Nf525State = fault; });
}

bool SystemData_SetHistoryFlag(bool on) {
    return SystemData_Change([&](auto& data) { data.HistoryFlag = on; });
}

bool SystemData_IsSaleRegistered() { return SystemData_Get().SaleRegistered; }
bool SystemData_IsOpenTracksHome() { return SystemData_Get().OpenTracksHome; }

bool SystemData_SetOpenTracksHome(bool on) {
    return SystemData_Change([&](auto& data) { data.OpenTracksHome = on; });
}

// Before is empty while no list is lent.
static struct {
    std::optional<uint8_t> Before; // the one that comes back
    PriceListFor Whom;
} LentPriceList;

bool PriceList_SetActive(uint8_t index) {
    if (index >= PriceLevels) return false;
    SystemData.PriceLevel = index;
    LentPriceList = {};
    return true;
}

bool PriceList_Lend(uint8_t index, PriceListFor whom) {
    // Read before PriceList_SetActive, which clears the loan. A second loan keeps the first
    // origin: with list 0 in use, lending 2 and then 3 still brings back 0.
    const uint8_t before = LentPriceList.Before.value_or(SystemData.PriceLevel);
    if (!PriceList_SetActive(index)) return false;
    LentPriceList = {before, whom};
    return true;
}

bool PriceList_IsLent() { return LentPriceList.Before.has_value(); }
bool PriceList_IsLentTo(PriceListFor whom) { return PriceList_IsLent() && LentPriceList.Whom == whom; }

bool PriceList_TakeBack() {
    // Copied first, because PriceList_SetActive empties LentPriceList.
    const auto before = LentPriceList.Before;
    return before && PriceList_SetActive(*before);
}

bool PriceList_TakeFromTable() { return PriceList_IsLentTo(PriceListFor::Table) && PriceList_TakeBack(); }

bool PriceList_SetDefault(uint8_t index) {
    // The list in use stays; SystemData_Load takes up the new default.
    return index < PriceLevels && SystemData_Change([&](auto& data) { data.ActivePriceList = index; });
}
