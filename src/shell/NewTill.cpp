#include "shell/NewTill.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/store/PageStore.h"
#include "data/keys/SharedKeys.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/ServiceRanges.h"
#include "data/records/Tables.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/store/ImportFile.h"
#include "data/store/NewStore.h"
#include "data/system/SystemData.h"
#include "fiscal/files/Folders.h"
#include "fiscal/store/DocumentStore.h"
#include "sale/close/Drawer.h"

static SetupRecord FirstSettings() {
    SetupRecord settings{};
    settings.PosNumber = 1;
    settings.StatusBarItems = 0x7F;
    settings.LogonMode = Logon::Manual; // it has no reader for keys yet
    settings.ViewRefund = 1;
    settings.PeriodSelector = static_cast<uint8_t>(ReportPeriod::Year); // the law wants months and years closed
    settings.ReportPrinter = settings.JustificatifPrinter = settings.GenericPrinter = ReportPrinterF;
    settings.TicketPrinter = TicketPrinterG;
    settings.StartingHour = 500; // the last guests leave after midnight
    settings.RefundDocument = 1;
    settings.PrintingOnCounter = 1; // the kitchen cooks for whoever pays first, too
    settings.DynamicKeyPages = 1;
    settings.JournalCopy = 1; // what the card doesn't hold is lost with the till's disk
    settings.Language = UiLanguage::English;
    settings.Country = Region::France;
    settings.JournalKind = JournalType::Main;
    settings.JournalExportTime1 = NoExportTime;
    settings.JournalExportTime2 = NoExportTime;
    settings.JournalExportTime3 = NoExportTime;
    settings.JournalExportTime4 = NoExportTime;
    settings.FiscalYearStart = 101;
    // Those of France, what is eaten here first: a new item has the first one.
    constexpr std::pair<char, uint16_t> rates[] = {{'A', 1000}, {'B', 2000}, {'C', 550}, {'D', 210}};
    for (size_t i = 0; const auto& [letter, rate] : rates) {
        settings.VatIndexChars[i] = letter;
        settings.VatRates[i++] = rate;
    }
    return settings;
}

Path SystemDataFile() { return DataFolder(DataFolders::Database) + "\\SystemData.bin"; }

static bool HasSignedDocuments() {
    const Path archives = Nf525_Folder(NfFolder::ArchiveStore) + "\\ArchiveFiscal_*.zip";
    return File_GetSize(FiscalDocuments_File()) > std::ssize(FiscalFile_Header()) ||
           !Folder_Entries(archives, Files | Deep).empty();
}

// Where there are counters or receipts there was a shop: its store got lost, and an empty one must not take its place.
bool NewTill_IsOne() {
    const bool hasData = File_GetSize(PageStore_Path(MainStore)) >= 0 || File_GetSize(SystemDataFile()) >= 0;
    return !hasData && !HasSignedDocuments();
}

bool NewTill_Create() {
    SetupRecord settings = FirstSettings();
    ServiceRanges::BeginShop();
    return Store_CreateEmpty(PageStore_Path(MainStore), settings) && PageStore_Open(MainStore);
}

// One printer takes all paper until the owner connects others.
static void AddPrinter(uint16_t n, const char* name) {
    constexpr uint8_t receiptPort = 2;
    CPrinterCursor printer;
    if (printer.Read(n)) return;
    Stringx(name).CopyTo(printer.Record.Name, '\0');
    printer.Record.PortType = static_cast<uint8_t>(PortKind::Local);
    printer.Record.Port = receiptPort;
    printer.Write(n);
}

static void AddDocument(uint16_t n, const char* name, const char* title, void (*fill)(DocumentRecord&)) {
    CDocumentCursor document;
    if (document.Read(n) && document.Record.Printer) return;
    Stringx(name).CopyTo(document.Record.Name, '\0');
    document.Record.RowCount = 1;
    document.Record.Printer = FirstDocumentPrinter;
    document.Record.Header = document.Record.Footer = 1; // the shop's name, once somebody has entered it
    document.Record.ShowVatRates = 1;
    Stringx(title).CopyTo(document.Record.Title, '\0');
    fill(document.Record);
    document.Write(n);
}

// Documents and a payment that the key pages have keys for
static void AddPapers() {
    using D = DocumentRecord;
    static constexpr auto paid = [](D& d) { d.Payments = d.Change = 1; };
    static constexpr auto named = [](D& d) { d.PrintCustomer = d.AlwaysCustomer = 1; };
    static constexpr auto opensDrawer = [](D& d) { d.OpenDrawer = static_cast<uint8_t>(DrawerMoment::OnFinalize); };
    AddDocument(1, "Receipt", "TICKET", [](D& d) { paid(d), opensDrawer(d); });
    AddDocument(2, "Pre-bill", "ADDITION", [](D& d) { d.NoFinalize = d.Consolidate = 1; });
    AddDocument(3, "Invoice", "FACTURE", [](D& d) { paid(d), named(d), opensDrawer(d), d.InvoiceForm = 1; });
    AddDocument(7, "Practice receipt", "ESSAI", [](D& d) { paid(d), d.TrainingDocument = 1; });
    AddDocument(12, "On account", "EN COMPTE", [](D& d) { named(d), d.Suspended = 1; });
    constexpr uint16_t mealVoucher = 5;
    CPaymentCursor payment;
    if (payment.Read(mealVoucher)) return;
    Stringx("Meal voucher").CopyTo(payment.Record.Name, '\0');
    payment.Write(mealVoucher);
}

// Refunds without a question have the first reason: else they would bear whichever somebody types first.
static void AddReason() {
    TableCursor<RefundReasonRecord> reason;
    if (reason.Read(1)) return;
    Stringx("Not specified").CopyTo(reason.Record.Text, '\0');
    reason.Write(1);
}

// The delivered plan of a room, until the owner moves its tables.
static void AddRoom() {
    RoomNameTable rooms{};
    CTrackSetupCursor tables;
    if (!tables.Read(1) || tables.Record.Rooms[0] != 0) return;
    Stringx("Dining room").CopyTo(rooms.Names[0], '\0');
    Stringx("Table").CopyTo(tables.Record.Name, '\0');
    Stringx("T").CopyTo(tables.Record.ShortName, '\0');
    constexpr BillColumn columns[] = {BillColumn::Number, BillColumn::Waiter, BillColumn::Opened, BillColumn::Covers,
                                      BillColumn::Total};
    std::ranges::copy(columns, tables.Record.InfoColumns);
    tables.Record.Rooms[0] = 1;
    for (QuickButton& key : tables.Record.QuickButtons) key.On = key.Goto = 1; // the list of open bills
    if (Table_Write(1, rooms)) tables.Write();
}

void NewTill_Fill() {
    Tables_CreateMissing();
    AddPrinter(FirstDocumentPrinter, "Receipt");
    AddPrinter(ReportPrinterF, "Reports");
    AddPrinter(TicketPrinterG, "Tickets");
    AddPapers();
    AddReason();
    AddRoom();
    Keypad_CreateMissing();
    SystemData_SetStatusBits(AllPages); // the start page composes those of the groups
}

// Which payment a key stands for is the shop's own choice: the sources may have lost it since.
static void KeepPayments(KeypadLayoutRecord& next, const KeypadLayoutRecord& stored) {
    for (KeypadKey& key : next.Keys) {
        if (key.Kind != Command::Payment) continue; // another page or promotion is the newer version's
        const auto same = std::ranges::find_if(stored.Keys, [&](const KeypadKey& own) {
            return own.Kind == key.Kind && std::ranges::equal(BytesOf(own.Place), BytesOf(key.Place));
        });
        if (same != std::end(stored.Keys)) key.Value = same->Value;
    }
}

// What was changed on the till has a picture of its own, and stays.
void NewVersion_TakePages() {
    for (uint16_t n = 1; n < FirstGeneratedPage; n++) {
        const Path delivered("|s\\|3#\\|3#_Layer", {DataFolder(DataFolders::Layer), n, n});
        KeypadLayoutRecord stored, next;
        if (!Keypad_Read(stored, n) || !Record_Load(delivered + ".bin", next)) continue;
        SharedKeys_Take(next);
        KeepPayments(next, stored);
        next.Crc = Record_Crc(next);
        const bool isNew = !std::ranges::equal(BytesOf(stored), BytesOf(next)) &&
                           File_Compare(KeyPage_PictureFile(n), delivered + ".bmp");
        if (isNew && SystemData_SetStatusBits(AllPages)) Keypad_Write(next, n);
    }
}
