// An older release exports its folders as they are, and its main store as a file of numbered records.
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "data/cards/CardFiles.h"
#include "data/items/PluRecord.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/store/ImportFile.h"
#include "data/store/RecordReader.h"
#include "data/store/StoreImage.h"
#include "data/system/SystemData.h"
#include "service/support/SupportJobs.h"

#include <list>
#include <map>

namespace {

constexpr size_t OldPrinterLength = 73, CommonPrinterLength = 67, PrinterFlagsAt = 20, SlotLength = 6;

constexpr std::pair<const char*, DataFolders> ReplacedFolders[] = {
    {"Menu", DataFolders::Menu},     {"Riepiloga", DataFolders::Summaries}, {"Layer", DataFolders::Layer},
    {"PLU", DataFolders::Items},     {"Waiter", DataFolders::Waiters},      {"HXU", DataFolders::Handhelds},
    {"Paym", DataFolders::Payments}, {"Import", DataFolders::Import},       {"Style", DataFolders::Style}};

// In the order of their fixed records
constexpr uint8_t SetupRecord::*SpecialPrinters[] = {&SetupRecord::ReportPrinter, &SetupRecord::TicketPrinter,
                                                     &SetupRecord::OrderCopyPrinter, &SetupRecord::JustificatifPrinter,
                                                     &SetupRecord::GenericPrinter};

struct [[gnu::packed]] FreeSlot {
    uint16_t Value;
    uint32_t Next : 15, Previous : 15, Flags : 2;
};

Capacities ReleaseCapacities() {
    Capacities capacities = DefaultCapacities;
    capacities[UnnamedPair] = Setup().Tables.Pairs[UnnamedPair].Capacity;
    return capacities;
}

class OlderStore {
public:
    explicit OlderStore(Bytes file) : File(file) {}
    bool Install();

private:
    bool TakeFixedPages();
    bool TakeItems();
    bool TakeTable(int pair);
    bool TakeSlots();
    bool PlacePrinters();
    uint8_t RenumberedPrinter(uint8_t old);

    RecordReader File;
    ImportHeader Header{};
    SetupRecord Settings = Setup(), OldSettings{};
    StoreImage Image{ReleaseCapacities()};
    std::map<uint16_t, DocumentRecord> Documents;
    std::map<uint16_t, PrinterRecord> OldPrinters, Printers;
    std::map<uint8_t, uint8_t> NewNumbers; // of the printers that documents use
};

bool OlderStore::TakeFixedPages() {
    for (uint16_t page = 0; page < FixedPageCount; page++) {
        const Bytes data = File.Take(PageSize);
        if (page == 1) OldSettings = Record_From<SetupRecord>(data);
        Image.PutPage(page, data);
    }
    return !File.IsShort;
}

// A plain item's kitchen printers stood in a byte before its record.
bool OlderStore::TakeItems() {
    return File.Each(Header.Counts[ItemPair], 1 + sizeof(PluRecord), [&](uint16_t n, Room entry) {
        const Room record = entry.subspan(1);
        if (record[0] == static_cast<uint8_t>(PluType::Item)) record[offsetof(PluRecord, PrinterMask)] = entry[0];
        return Image.Put(ItemPair, n, record);
    });
}

bool OlderStore::TakeTable(int pair) {
    const size_t length = pair == PrinterPair ? OldPrinterLength : Table_RecordLength(pair);
    return File.Each(Header.Counts[pair], length, [&](uint16_t n, Room record) {
        if (pair == DocumentPair) return Documents.emplace(n, Record_From<DocumentRecord>(record)).second;
        if (pair != PrinterPair) return Image.Put(pair, n, record);
        record[PrinterFlagsAt] &= 7;
        if (n <= DefaultCapacities[PrinterPair])
            OldPrinters[n] = Record_From<PrinterRecord>(record.first(CommonPrinterLength));
        return true;
    });
}

bool OlderStore::TakeSlots() {
    const uint16_t used = Header.SlotPageCount; // this file counts slots there
    const FreeSlot firstFree{0, used + 2u, 0, 0};
    const auto put = [&](uint16_t n, Bytes slot) { return Image.Put(SlotMapPair, n, slot); };
    return File.Each(used, SlotLength, put) &&
           (used == DefaultCapacities[SlotMapPair] || put(used + 1, BytesOf(firstFree)));
}

// Documents are printed from number 33 on now. 0: there is no such printer, or no free number.
uint8_t OlderStore::RenumberedPrinter(uint8_t old) {
    if (!OldPrinters.contains(old)) return 0;
    for (uint8_t n = FirstDocumentPrinter; n <= LastDocumentPrinter && !NewNumbers.contains(old); n++)
        if (Printers.try_emplace(n, OldPrinters[old]).second) NewNumbers[old] = n;
    return NewNumbers.contains(old) ? NewNumbers[old] : 0;
}

bool OlderStore::PlacePrinters() {
    Printers = OldPrinters;
    for (const auto& [n, document] : Documents) Printers.erase(document.Printer);
    for (auto& [n, document] : Documents) document.Printer = RenumberedPrinter(document.Printer);
    for (uint8_t n = ReportPrinterF; const auto use : SpecialPrinters) {
        const auto old = OldPrinters.find(OldSettings.*use);
        Settings.*use = old == OldPrinters.end() ? 0 : n;
        if (old != OldPrinters.end()) Printers[n] = old->second;
        n++;
    }
    const auto putAll = [&](int pair, const auto& records) {
        return std::ranges::all_of(
            records, [&](const auto& entry) { return Image.Put(pair, entry.first, BytesOf(entry.second)); });
    };
    return putAll(DocumentPair, Documents) && putAll(PrinterPair, Printers);
}

bool OlderStore::Install() {
    if (!File.Take(Header) || Header.Crc != Record_Crc(Header) || !TakeFixedPages() || !TakeItems()) return false;
    for (int pair = GroupPair; pair < PromotionPair; pair++)
        if (!TakeTable(pair)) return false;
    const auto putKeypad = [&](uint16_t n, Bytes page) { return Image.Put(KeypadPair, n, page); };
    if (!File.Each(Header.KeypadCount, KeypadPages * PageData, putKeypad) || !TakeSlots() || !PlacePrinters())
        return false;
    if (Settings.PeriodSelector == 3) Settings.PeriodSelector = 2;
    SystemData_SetStatusBits(AllPages);
    SystemData_NextCycle(); // for the other tills
    return Image.Commit(Settings, Header.SlotPageCount + 1);
}

// The old till's own store and counters stay out.
void AddDatabaseFiles(const Path& folder) {
    for (FolderEntry& file : Folder_Entries(folder + "\\*.*", Files)) {
        const Stringx name = InCapitals(file.Name);
        if (name.MatchWildcard("FLASH_*") || name == "SYSTEMDATA.BIN") continue;
        File_Copy(file.Full(), DataFolder(DataFolders::Database) + "\\" + file.Name.View(), true);
    }
}

} // namespace

bool ReleaseExport_Import(const Path& folder) {
    const auto file = File_Read(folder + "\\ExportToQ7r32.bin");
    std::list<Staged> folders;
    const auto prepare = [&](const char* name, const Path& target) {
        const Path source = folder + "\\" + name;
        if (!Folder_Exists(source)) return true;
        auto copy = Staged::Copy(source, target);
        if (copy) folders.push_back(std::move(*copy));
        return copy.has_value();
    };
    if (!file || !prepare("Cards", CardFolder())) return false;
    for (const auto& [name, target] : ReplacedFolders)
        if (!prepare(name, DataFolder(target))) return false;
    if (!OlderStore(*file).Install()) return false;

    BackupStore_Drop();
    bool isWhole = true;
    for (Staged& staged : folders) isWhole = staged.Install() && isWhole;
    if (Folder_Exists(folder + "\\Doc"))
        isWhole = Folder_Copy(folder + "\\Doc", DataFolder(DataFolders::Documents)) && isWhole;
    AddDatabaseFiles(folder + "\\Dati\\Interna");
    return isWhole;
}
