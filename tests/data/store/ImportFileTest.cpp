/*
 * Carries data from one shop to another through an import file and checks what comes in, what
 * stays and what a bad file does. OtherTill builds the server's shop, writes the file and returns
 * its bytes, and its Shop is gone when it returns. Only then may a test make its OwnTill, whose
 * Take puts the bytes back on the disk and applies them. Names with Their and Our tell which shop
 * a record is from. The last test leaves the file aside and resizes the store in place.
 */
#include "data/store/ImportFile.h"

#include "Files.h"
#include "FullDisk.h"
#include "Shop.h"
#include "core/store/SlotMap.h"
#include "data/items/PluRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Devices.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/records/Payments.h"
#include "data/records/Promotions.h"
#include "data/store/RecordReader.h"
#include "data/store/StoreImage.h"
#include "data/system/SetupEdit.h"

namespace {

const Path File = "\\Flash Disk\\Q7R\\Dati\\Import\\ImportData.fls";
const std::vector<uint16_t> Entries{7, 8, 9};

// A missing record reads as a dash, so a test can compare presence and name in one step.
template<class R> Stringx NameOf(uint16_t n) {
    TableCursor<R> record;
    return record.Read(n) ? record.Name : Stringx("-");
}

void PutPage(uint16_t n, const char* name, PageKind kind) {
    KeypadLayoutRecord page{};
    Stringx(name).CopyTo(page.Name, '\0');
    page.Kind = kind;
    ASSERT_TRUE(Keypad_Write(page, n));
}

Stringx PageName(uint16_t n) {
    KeypadLayoutRecord page;
    return Keypad_Read(page, n) ? Text(page.Name) : Stringx("-");
}

void PlugIn(Shop& shop, DeviceType type) {
    shop.Put<DeviceRecord>(1, "", [type](DeviceRecord& device) {
        device.Enabled = 1;
        device.Type = type;
    });
}

// Of a larger shop, which is the server.
Buffer OtherTill(const ImageChoice& choice = {}) {
    Shop shop;
    // With room for 900 items the server's tables are laid out differently from the client's, so
    // an import has to deal with two layouts.
    Capacities larger = Capacities_Of(::Setup().Tables);
    larger[ItemPair] = 900;
    EXPECT_TRUE(FlashInt_WriteResized(larger));
    shop.Put<PluRecord>(800, "Theirs");
    shop.Put<PaymentRecord>(9, "Their card");
    shop.Put<PromotionRecord>(1, "Their hour");
    PlugIn(shop, DeviceType::Hotel);
    PutPage(2, "Their room", PageKind::Rooms);
    CListCursor list;
    EXPECT_TRUE(list.Read(list.Create(ListKind::Items, "Sides")) && list.SetEntries(Entries));
    // A text that is easy to search for, so that a test can prove it did not leave with the file.
    EXPECT_TRUE(PageStore_Write(MainStore, FtpPage, 102, BytesOf("their secret")));
    SetupEdit settings;
    settings->Networked = settings->Server = 1;
    settings->VatRates[0] = 550;
    settings->Gateway[0] = 10;
    // Saved by hand because ImportData_Write runs while settings is still alive, before its
    // destructor could store anything.
    settings.Save();
    EXPECT_TRUE(ImportData_Write(File, choice));
    return File_Read(File).value_or(Buffer());
}

// Edits the header in place and then renews its checksum. Without the new Crc a file would be
// turned down for the checksum, and the changed field would never be put to the test.
void Change(Buffer& file, auto change) {
    auto header = Record_From<ImportHeader>(file);
    change(header);
    header.Crc = Record_Crc(header);
    std::ranges::copy(BytesOf(header), file.begin());
}

struct OwnTill : Shop {
    OwnTill() {
        Put<PluRecord>(5, "Ours");
        Put<PaymentRecord>(8, "Our card");
        PutPage(2, "Our room", PageKind::Rooms);
        PutPage(3, "Our keys", PageKind::Sales);
        // Needs no Save: the settings are stored when this object goes out of scope at the end of
        // the constructor.
        SetupEdit settings;
        settings->PosNumber = 3;
        settings->Networked = settings->BluetoothAccessPoint = 1;
        settings->Gateway[0] = 192;
    }
    // Writes the file anew on each call, because a successful import deletes it.
    static bool Take(const Buffer& file, const ImportRules& rules = {}) {
        return File_Replace(File, file) && ImportFile_Apply(File, rules);
    }
};

TEST(ImportFile, AClientTakesTheShopAndStaysWhoItIs) {
    const Buffer file = OtherTill();
    EXPECT_TRUE(std::ranges::search(file, BytesOf("their secret")).empty());
    OwnTill till;
    PlugIn(till, DeviceType::Scale);
    till.Put<PromotionRecord>(1, "Our hour");
    // This rule belongs to promotion 1 of this till, and it is the reason why that promotion keeps
    // its own name below.
    ASSERT_TRUE(PromotionRules_Save({*PromotionRule_Parse("1;X;D5Q=2;%m50;")}));
    // The file brings a VAT rate of 550 where this till has 0. With TakesNewVat off the import
    // must refuse, and leave item 5 as it was.
    ASSERT_FALSE(till.Take(file, {.TakesNewVat = false}));
    EXPECT_EQ(NameOf<PluRecord>(5), "Ours");
    ASSERT_TRUE(till.Take(file));
    EXPECT_FALSE(File_Exists(File));
    // The first round looks at the running till, the second after a new start, so a change that
    // reached only the memory or only the store shows up.
    for (const bool restarted : {false, true}) {
        if (restarted) Shop::Start();
        EXPECT_EQ(NameOf<PluRecord>(800), "Theirs");
        EXPECT_EQ(NameOf<PluRecord>(5), "-");
        EXPECT_EQ(PageName(2), "Their room");
        EXPECT_EQ(PageName(3), "-");
        EXPECT_EQ(::Setup().VatRates[0], 550);
        EXPECT_TRUE(::Setup().PosNumber == 3 && !::Setup().Server && ::Setup().Gateway[0] == 192);
        EXPECT_TRUE(::Setup().BluetoothAccessPoint);
        // Both shops had their device at number 1. The till's scale stays there and the server's
        // hotel device is found at 2.
        TableCursor<DeviceRecord> device;
        EXPECT_TRUE(device.Read(1) && device.Record.Type == DeviceType::Scale);
        EXPECT_TRUE(device.Read(2) && device.Record.Type == DeviceType::Hotel) << "it is the server's";
        EXPECT_EQ(NameOf<PromotionRecord>(1), "Our hour") << "its rule is this till's";
    }
    PromotionRules_Save({});
    CListCursor list;
    ASSERT_TRUE(list.Read(1));
    // Takes slots after the import. If the free slots were still those of the old store, this
    // chain could be written over the entries of list 1.
    ASSERT_NE(SlotChain_Store(std::array{Slot{1}, Slot{2}}), 0);
    EXPECT_EQ(list.Entries(), Entries) << "a new chain grew into an imported one";
}

TEST(ImportFile, WhatItDoesNotBringMovesAlong) {
    // Tables has one bit for each pair of tables; here only the items are brought. Payments and
    // key pages must survive the move to the server's larger layout.
    const Buffer file = OtherTill({.Tables = 1 << ItemPair, .OtherPages = false});
    const OwnTill till;
    ASSERT_TRUE(till.Take(file, {.FollowsServer = true}));
    EXPECT_EQ(NameOf<PluRecord>(800), "Theirs");
    EXPECT_EQ(NameOf<PaymentRecord>(8), "Our card");
    EXPECT_EQ(NameOf<PaymentRecord>(9), "-");
    EXPECT_EQ(PageName(2), "Our room");
    EXPECT_EQ(PageName(3), "Our keys");
}

TEST(ImportFile, WhoFollowsItsServerKeepsItsKeysPrintersAndWays) {
    // Unlike above, OtherPages keeps its default here, so it is FollowsServer that saves the
    // till's own pages. The VAT rate still comes from the server.
    const Buffer file = OtherTill({.Tables = 1 << ItemPair});
    const OwnTill till;
    SetupEdit settings;
    settings->ReportPrinter = 70;
    settings->StandbyTime = 2;
    settings.Save();
    ASSERT_TRUE(till.Take(file, {.FollowsServer = true}));
    EXPECT_EQ(PageName(2), "Our room");
    EXPECT_EQ(PageName(3), "Our keys");
    EXPECT_TRUE(::Setup().ReportPrinter == 70 && ::Setup().StandbyTime == 2 && ::Setup().VatRates[0] == 550);
}

TEST(ImportFile, TheHeaderSaysWhoKeepsWhat) {
    const Buffer whole = OtherTill({.Tables = 1 << ItemPair});
    const OwnTill till;
    Buffer file = whole;
    // Tills count from 1 and bits from 0, so bit 2 stands for till 3, the PosNumber of OwnTill.
    Change(file, [](ImportHeader& header) { header.KeepingTills[0] = 1 << 2; });
    ASSERT_TRUE(till.Take(file));
    EXPECT_EQ(::Setup().VatRates[0], 0);
    EXPECT_EQ(NameOf<PluRecord>(800), "Theirs") << "its own settings, but the layout of the new store";

    // Works on the file changed above, so the bit for till 3 is still set. Even so PosNumber and
    // Server now come from the file and payment 8 is gone, though only items were brought. The
    // gateway stays 192.
    Change(file, [](ImportHeader& header) { header.Formats = 1, header.KeepsOwnSettings = 0; });
    ASSERT_TRUE(till.Take(file));
    EXPECT_EQ(NameOf<PaymentRecord>(8), "-");
    EXPECT_TRUE(::Setup().PosNumber == 1 && ::Setup().Server && ::Setup().Gateway[0] == 192);
}

TEST(ImportFile, ABadOneChangesNothing) {
    const Buffer whole = OtherTill();
    // Where the number of the first record lies, low byte first. Item 800 is 0x0320, and 0x23 in
    // the second byte makes it 0x2320, which is 8992.
    constexpr size_t firstNumber = sizeof(ImportHeader) + 99 * PageData;
    // Each damage starts from a fresh copy of the good file. The last one has a valid header
    // checksum, so the page count itself must be found wrong.
    const std::function<void(Buffer&)> damages[] = {
        [](Buffer& file) { file[70] ^= 1; },
        [](Buffer& file) { file[sizeof(ImportHeader) + 300] ^= 1; },
        [](Buffer& file) { file.pop_back(); },
        [](Buffer& file) { file.resize(20'000); },
        [](Buffer& file) { file[firstNumber + 1] = 0x23; }, // record 8992 of 900
        [](Buffer& file) { Change(file, [](ImportHeader& header) { header.SlotPageCount += 50; }); },
    };
    const OwnTill till;
    const auto before = File_Read(PageStore_Path(MainStore));
    for (const auto& damage : damages) {
        Buffer file = whole;
        damage(file);
        EXPECT_FALSE(till.Take(file));
    }
    ASSERT_TRUE(File_Replace(File, whole));
    {
        // The file is good this time and only the disk fails. The block ends before the store is
        // read and written again below.
        const FullDisk full(100'000);
        EXPECT_FALSE(ImportFile_Apply(File, {}));
    }
    EXPECT_TRUE(File_Read(PageStore_Path(MainStore)) == before);
    EXPECT_EQ(NameOf<PluRecord>(5), "Ours");
    // A failed import must not leave the store closed to later writes.
    EXPECT_TRUE(TableCursor<GroupRecord>().Write(2)) << "the gate stayed shut";
}

TEST(StoreImage, TablesGrowTwiceAndKeepAllTheyHold) {
    OwnTill till;
    CListCursor list;
    ASSERT_TRUE(list.Read(list.Create(ListKind::Items, "Sides")) && list.SetEntries(Entries));
    // The second round resizes a store that has been resized already, with a different pair of
    // tables.
    for (const TablePairNumber pair : {ItemPair, GroupPair}) {
        Capacities larger = Capacities_Of(::Setup().Tables);
        larger[pair] += 301;
        ASSERT_TRUE(FlashInt_WriteResized(larger));
    }
    till.Put<PluRecord>(901, "Last");
    Shop::Start();
    EXPECT_EQ(NameOf<PluRecord>(5), "Ours");
    EXPECT_EQ(NameOf<PluRecord>(901), "Last");
    EXPECT_EQ(NameOf<PaymentRecord>(8), "Our card");
    EXPECT_EQ(PageName(3), "Our keys");
    EXPECT_EQ(list.Entries(), Entries);
    // A chain as long as the highest item number must still find room, and must not touch the
    // entries of the list.
    EXPECT_NE(SlotChain_Store(std::vector<Slot>(901)), 0) << "not all items can be in a department";
    EXPECT_EQ(list.Entries(), Entries);

    Capacities smaller = Capacities_Of(::Setup().Tables);
    // Item 901 would have no place among 600, so the tables must not shrink.
    smaller[ItemPair] = 600;
    EXPECT_FALSE(FlashInt_WriteResized(smaller));
}

} // namespace
