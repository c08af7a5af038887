#include "data/store/ImportFile.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/store/TableRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/promotions/PromotionRules.h"
#include "data/store/NewStore.h"
#include "data/store/StoreImage.h"
#include "data/system/Release.h"
#include "data/system/SystemData.h"

namespace {

constexpr size_t SlotsAPage = 85;

void Add(Buffer& file, Bytes bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); }

bool AddPage(Buffer& file, size_t page) {
    file.resize(file.size() + PageData);
    return PageStore_Read(MainStore, static_cast<uint16_t>(page), 0, Room(file).last(PageData));
}

bool AddFixedPages(Buffer& file) {
    SetupRecord settings = Setup();
    settings.SavedSlotMapHead = SystemData_GetCode(); // the stored one is that of the last import
    settings.Crc = Record_Crc(settings);
    Add(file, BytesOf(settings));
    for (size_t page = SettingsPage + 1; page < FixedPageCount; page++) {
        if (!AddPage(file, page)) return false;
        if (page == FtpPage || page == MailPage) std::ranges::fill(Room(file).last(PageData), 0xFF);
    }
    return true;
}

uint16_t AddTable(Buffer& file, int pair) {
    const TablePair table = Setup().Tables.Pairs[pair];
    Buffer record(Table_RecordLength(pair));
    uint16_t count = 0;
    for (uint32_t n = 1; n <= table.Capacity; n++) {
        const auto number = static_cast<uint16_t>(n);
        if (!TableRec_Read(table.First, number, record)) continue;
        Add(file, BytesOf(number));
        Add(file, record);
        count++;
    }
    return count;
}

std::vector<uint16_t> AddKeypads(Buffer& file, const ImageChoice& choice) {
    std::vector<uint16_t> numbers;
    KeypadLayoutRecord page;
    for (const KeypadSummary& stored : Keypad_Summaries()) {
        const bool isWanted = stored.Kind == PageKind::Rooms ? choice.RoomPages : choice.OtherPages;
        if (!isWanted || (stored.IsGenerated && !choice.GeneratedPages) || !Keypad_Read(page, stored.Number)) continue;
        Add(file, BytesOf(stored.Number));
        Add(file, BytesOf(page));
        numbers.push_back(stored.Number);
    }
    return numbers;
}

bool AddPromotionRules(Buffer& file) {
    const auto rules = File_Read(PromotionRules_File());
    if (rules) Add(file, *rules);
    return rules && !rules->empty();
}

ImportHeader NewHeader(const ImageChoice& choice) {
    ImportHeader header{};
    header.Written = header.KeepsOwnSettings = 1;
    header.KeepsKeypads = !(choice.RoomPages && choice.OtherPages);
    header.Erases = choice.Erases;
    const DateText now = Date_NowText();
    std::copy_n(ShortRelease, strlen("4.03."), header.Made.Release);
    std::ranges::copy(now.Date, header.Made.Date);
    std::ranges::copy(now.Time, header.Made.Time);
    return header;
}

} // namespace

std::optional<std::vector<uint16_t>> ImportData_Write(const Path& path, const ImageChoice& choice) {
    ImportHeader header = NewHeader(choice);
    Buffer file(sizeof header);
    if (!AddFixedPages(file)) return {};
    for (int pair = 0; pair < ImportTables; pair++)
        if (choice.Tables >> pair & 1) header.Counts[pair] = AddTable(file, pair);

    const std::vector<uint16_t> pages = AddKeypads(file, choice);
    header.KeypadCount = static_cast<uint16_t>(pages.size());

    const TablePair slots = Setup().Tables.Pairs[SlotMapPair];
    header.SlotPageCount = static_cast<uint16_t>((slots.Capacity + SlotsAPage - 1) / SlotsAPage);
    for (size_t i = 0; i < header.SlotPageCount; i++)
        if (!AddPage(file, slots.First + i)) return {};
    header.ListCount = AddTable(file, ListPair);
    if (choice.PromotionRules && header.Counts[PromotionPair] != 0) header.HasPromotionRules = AddPromotionRules(file);

    header.Crc = Record_Crc(header);
    std::ranges::copy(BytesOf(header), file.begin());
    if (!File_Replace(path, file)) return {};
    return pages;
}
