#include "data/store/ImportFile.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/keys/KeypadLayout.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Devices.h"
#include "data/records/Documents.h"
#include "data/records/Texts.h"
#include "data/store/Hooks.h"
#include "data/store/NewStore.h"
#include "data/store/RecordReader.h"
#include "data/store/StoreImage.h"
#include "data/system/Audit.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"

#include <map>
#include <set>

namespace {

constexpr size_t CardCodeAt = 1, CardCodeLength = 31;

// Bits of the settings that have no name here, and belong to the till all the same
struct UnnamedBits {
    uint16_t At;
    uint8_t Mask;
};
constexpr UnnamedBits AlwaysOwn[] = {{164, 0xFF}, {165, 0xFF}, {166, 0xFF}, {167, 0xFF}, {249, 0xE0}, {250, 0x0F}};
constexpr UnnamedBits OwnOnRequest[] = {{258, 0x80}};
constexpr size_t OwnBlockAt = 313, OwnBlockLength = 40;

void KeepBits(SetupRecord& next, const SetupRecord& own, std::span<const UnnamedBits> places) {
    for (const UnnamedBits& place : places)
        Mem_MergeMasked(RoomOf(next).subspan(place.At, 1), BytesOf(own).subspan(place.At, 1),
                        BytesOf(static_cast<uint8_t>(~place.Mask)));
}

// Who the till is, and what is plugged into it.
void KeepOwnSettings(SetupRecord& next, const SetupRecord& own) {
    next.Networked = own.Networked;
    next.Server = own.Server;
    next.RoleBit7 = own.RoleBit7;
    next.OwnNumberAddress = own.OwnNumberAddress; // or a till that stands alone would take itself for the server
    next.PosNumber = own.PosNumber;
    next.Drawer1Port = own.Drawer1Port;
    next.Drawer2Port = own.Drawer2Port;
    next.CustomerDisplayPort = own.CustomerDisplayPort;
    next.CustomerDisplayMode = own.CustomerDisplayMode;
    next.BluetoothAccessPoint = own.BluetoothAccessPoint; // or its handhelds would find nobody after the next start
    next.DovovoTicket = own.DovovoTicket;
    next.JournalKind = own.JournalKind;
    next.JournalVariant = own.JournalVariant;
    next.JournalCopy = own.JournalCopy;
    next.JournalExportTime1 = own.JournalExportTime1;
    next.JournalExportTime2 = own.JournalExportTime2;
    next.JournalExportTime3 = own.JournalExportTime3;
    next.JournalExportTime4 = own.JournalExportTime4;
    next.RestaurantNumber = own.RestaurantNumber;
    next.Kept202 = own.Kept202;
    std::ranges::copy(own.PosName, next.PosName);
    KeepBits(next, own, OwnOnRequest);
}

// They name records of the till's own table.
void KeepPrinters(SetupRecord& next, const SetupRecord& own) {
    next.ReportPrinter = own.ReportPrinter;
    next.TicketPrinter = own.TicketPrinter;
    next.OrderCopyPrinter = own.OrderCopyPrinter;
    next.JustificatifPrinter = own.JustificatifPrinter;
    next.GenericPrinter = own.GenericPrinter;
    next.WidePrinting = own.WidePrinting;
}

// How it is used, which may differ from till to till
void KeepOwnWays(SetupRecord& next, const SetupRecord& own) {
    next.SingleItemMode = own.SingleItemMode;
    next.SingleItemDocument = own.SingleItemDocument;
    next.EcrCounterMode = own.EcrCounterMode;
    next.CounterModeWindow = own.CounterModeWindow;
    next.DynamicKeyPages = own.DynamicKeyPages;
    next.TouchBeepOff = own.TouchBeepOff;
    next.ExtendedTouchMode = own.ExtendedTouchMode;
    next.StatusBarItems = own.StatusBarItems;
    next.StandbyTime = own.StandbyTime;
    next.MemoryRecovery = own.MemoryRecovery;
    next.RemoteAssistance = own.RemoteAssistance;
    next.TrainingDevice = own.TrainingDevice;
    next.TrainingFilesRequired = own.TrainingFilesRequired;
    next.TrainingJournal = own.TrainingJournal;
    next.TrainingStatistics = own.TrainingStatistics;
}

void KeepAddresses(SetupRecord& next, const SetupRecord& own) {
    std::ranges::copy(own.Gateway, next.Gateway);
    std::ranges::copy(own.Dns1, next.Dns1);
    std::ranges::copy(own.Dns2, next.Dns2);
    std::ranges::copy(own.SubnetMask, next.SubnetMask);
    KeepBits(next, own, AlwaysOwn);
    std::ranges::copy(BytesOf(own).subspan(OwnBlockAt, OwnBlockLength), RoomOf(next).begin() + OwnBlockAt);
}

using Devices = std::map<uint16_t, DeviceRecord>;

// The hotel is the server's.
Devices OwnDevices() {
    Devices own;
    TableCursor<DeviceRecord> device;
    for (uint16_t n = 1; n <= Table_Capacity<DeviceRecord>(); n++)
        if (device.Read(n) && device.Record.Type != DeviceType::Hotel) own[n] = device.Record;
    return own;
}

// What is plugged into this till, and its promotions: without rules of their own, others would get theirs.
std::set<int> OwnTables(const Devices& devices) {
    std::set<int> own;
    if (std::ranges::any_of(devices, [](const auto& device) { return device.second.Enabled; })) own.insert(DevicePair);
    if (!PromotionRules()->empty()) own.insert(PromotionPair);
    return own;
}

bool KeepsAllSettings(const ImportHeader& header, uint8_t till) {
    return !header.Formats && till != 0 && header.KeepingTills[(till - 1) / 8] >> (till - 1) % 8 & 1;
}

// One file on its way into a new store. What lies outside the store is only noted, and done when the store stands.
class Import {
public:
    Import(Bytes file, const ImportRules& rules) : File(file), Rules(rules) {}
    bool ReplaceStore();
    void Finish() const;

private:
    bool KeepsTable(int pair) const;
    bool IsOfErased() const { return Rules.FollowsServer && Header.Erases; }
    bool BringsRules() const { // or none, and that counts
        return IsOfErased() || (Header.Written && Header.HasPromotionRules && !Till_IsClient());
    }
    bool KeepsKeypads() const { return Header.KeepsKeypads && !Header.Formats; }
    Capacities NewCapacities() const;
    SetupRecord NewSettings() const;
    void TakeFixedPages(StoreImage&);
    bool TakeTable(StoreImage&, int pair, uint16_t count);
    bool TakeHotel(StoreImage&, uint16_t count);
    bool TakeKeypads(StoreImage&);

    RecordReader File;
    const ImportRules Rules;
    ImportHeader Header{};
    SetupRecord Settings{};
    std::set<int> Own; // tables that another till's can't replace
    Devices Plugged;
    std::vector<std::pair<uint16_t, uint32_t>> DocumentCounters;
    std::map<uint16_t, PageKind> OwnPages; // made by hand: only they fit this till's pictures
    std::set<uint16_t> StalePictures;
};

bool Import::KeepsTable(int pair) const {
    if (Header.Formats) return false;
    if (Own.contains(pair)) return true;
    if (Rules.FollowsServer && std::ranges::count(ErasedTables, pair)) return false; // it has sent all, or has none
    return pair == SlotMapPair ? Header.SlotPageCount == 0 : pair < ImportTables && Header.Counts[pair] == 0;
}

Capacities Import::NewCapacities() const {
    const Capacities own = Capacities_Of(Setup().Tables);
    Capacities next = Capacities_Of(Settings.Tables);
    for (int pair = 0; pair < ImportTables; pair++)
        if (KeepsTable(pair)) next[pair] = std::max(next[pair], own[pair]);
    if (KeepsKeypads() || Rules.FollowsServer) next[KeypadPair] = std::max(next[KeypadPair], own[KeypadPair]);
    if (KeepsTable(SlotMapPair)) next[SlotMapPair] = own[SlotMapPair];
    return next;
}

SetupRecord Import::NewSettings() const {
    const SetupRecord& own = Setup();
    if (KeepsAllSettings(Header, own.PosNumber)) return own;
    SetupRecord next = Settings;
    if (Rules.Stamp) next.ImportStamp = Header.Stamps ? Time_NowHHMM() * 1'000'000u + Date_TodayYYMMDD() : 0;
    if (Header.KeepsOwnSettings) KeepOwnSettings(next, own);
    if (Header.Written && KeepsTable(PrinterPair)) KeepPrinters(next, own);
    if (Rules.FollowsServer) KeepOwnWays(next, own);
    KeepAddresses(next, own);
    return next;
}

void Import::TakeFixedPages(StoreImage& image) {
    for (uint16_t page = SettingsPage + 1; page < FixedPageCount; page++) {
        const Bytes data = File.Take(PageData);
        const bool isOwn = Rules.FollowsServer && page == TableTraits<TextSetupRecord>.Fixed.Page;
        if (page != FtpPage && page != MailPage && !isOwn) image.PutPage(page, data);
    }
}

bool Import::TakeTable(StoreImage& image, int pair, uint16_t count) {
    const bool isKept = KeepsTable(pair);
    if (isKept && count && pair == DevicePair && Till_IsClient()) return TakeHotel(image, count);
    if (isKept) image.Keep(pair);
    return File.Each(count, Table_RecordLength(pair), [&](uint16_t n, Room record) {
        if (isKept) return true;
        if (pair == CardPair)
            std::ranges::replace(record.subspan(CardCodeAt, CardCodeLength), uint8_t{' '}, uint8_t{0});
        if (pair == DocumentPair) {
            const uint32_t counter = Record_From<DocumentRecord>(record).Counter;
            const bool isOwn = !Header.Written; // another till counts its own documents
            if (counter != 0 && isOwn) DocumentCounters.emplace_back(n, counter);
        }
        return image.Put(pair, n, record);
    });
}

// It stands where the till's own devices leave room.
bool Import::TakeHotel(StoreImage& image, uint16_t count) {
    const bool isRead = File.Each(count, sizeof(DeviceRecord), [&](uint16_t, Room record) {
        const auto device = Record_From<DeviceRecord>(record);
        uint16_t n = 1;
        while (Plugged.contains(n)) n++;
        if (device.Type == DeviceType::Hotel) Plugged[n] = device;
        return true;
    });
    for (const auto& [n, device] : Plugged) image.Put(DevicePair, n, BytesOf(device));
    return isRead;
}

bool Import::TakeKeypads(StoreImage& image) {
    if (KeepsKeypads()) image.Keep(KeypadPair);
    for (const auto& [page, kind] : OwnPages) image.KeepKeypad(page);
    return File.Each(Header.KeypadCount, sizeof(KeypadLayoutRecord), [&](uint16_t n, Room record) {
        const auto page = Record_From<KeypadLayoutRecord>(record);
        const auto own = OwnPages.find(n);
        const bool isOwn = own != OwnPages.end() && own->second == page.Kind;
        if (isOwn || (page.Kind == PageKind::Rooms && Rules.FollowsServer)) return true;
        StalePictures.erase(n);
        if (page.InUse && Rules.DropsPagePictures) StalePictures.insert(n);
        return image.Put(KeypadPair, n, record);
    });
}

bool Import::ReplaceStore() {
    if (!File.Take(Header) || Header.Crc != Record_Crc(Header)) return false;
    Plugged = OwnDevices();
    if (Header.Written) Own = OwnTables(Plugged);
    if (BringsRules()) Own.erase(PromotionPair);
    if (!File.Take(Settings) || Settings.Crc != Record_Crc(Settings) || !Capacities_Fit(NewCapacities())) return false;
    if (!Rules.TakesNewVat && !Store_KeepsVat(NewSettings())) return false;
    if (!KeepsKeypads())
        for (const KeypadSummary& page : Keypad_Summaries()) {
            if (Rules.FollowsServer && !page.IsGenerated)
                OwnPages[page.Number] = page.Kind;
            else
                StalePictures.insert(page.Number);
        }

    StoreImage image(NewCapacities());
    TakeFixedPages(image);
    for (int pair = 0; pair < ImportTables; pair++)
        if (!TakeTable(image, pair, Header.Counts[pair])) return false;
    if (!TakeKeypads(image)) return false;

    uint16_t slotHead = Header.SlotPageCount ? Settings.SavedSlotMapHead : 1;
    if (KeepsTable(SlotMapPair)) {
        image.Keep(SlotMapPair);
        slotHead = SystemData_GetCode();
    }
    image.PutSlotPages(File.Take(Header.SlotPageCount * PageData));
    if (!TakeTable(image, ListPair, Header.ListCount) || File.IsShort) return false;

    if (!Till_IsClient()) Audit({AuditType::DataImport, AuditCode::DatabaseUpgraded, "", ""});
    SystemData_SetStatusBits(AllPages); // first: after a power cut a mark too many does no harm
    // Before the tables are loaded: a promotion without a rule is erased then.
    const auto ownRules = File_Read(PromotionRules_File());
    if (BringsRules() && !File_Replace(PromotionRules_File(), File.Left())) return false;
    if (image.Commit(NewSettings(), slotHead)) return true;
    if (BringsRules()) File_Replace(PromotionRules_File(), ownRules.value_or(Buffer()));
    return false;
}

void Import::Finish() const {
    for (const auto& [document, next] : DocumentCounters) DocCounters_Set(document, next);
    for (const uint16_t page : StalePictures) File_Delete(KeyPage_PictureFile(page));
    if (Header.Formats) MainStoreFormatted();
    DeptImages_ApplyMap();
}

} // namespace

bool Setting_IsTillsOwn(const BitField& place) {
    SetupRecord own, kept{};
    std::ranges::fill(RoomOf(own), uint8_t{0xFF});
    for (const auto keep : {KeepOwnSettings, KeepPrinters, KeepOwnWays, KeepAddresses}) keep(kept, own);
    return BytesOf(kept)[place.Offset] != 0 && (place.Mask == 0 || place.Get(BytesOf(kept)) != 0); // 0: a text
}

Path KeyPage_PictureFile(uint16_t page) { return {"|s\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), page}}; }

bool ImportFile_HasItems(const Path& path) {
    const auto file = File_Read(path);
    ImportHeader header{};
    return file && RecordReader(*file).Take(header) && header.Counts[ItemPair] != 0;
}

bool ImportFile_Apply(const Path& path, const ImportRules& rules) {
    const auto file = File_Read(path);
    if (!file) return false;
    Import import(*file, rules);
    if (!import.ReplaceStore()) return false;
    import.Finish();
    File_Delete(path);
    return true;
}
