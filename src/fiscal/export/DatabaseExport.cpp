/*
 * Writes the shop's tables as CSV files and copies the fiscal files and the archive store to a
 * target folder. A table pairs a file name with a function that builds its whole text in memory;
 * WriteTables runs through such a list and stops at the first failure. The full export and the
 * archives share these functions but have lists of their own. The exports for an inspection also
 * leave a row in the audit trail, while the tables for an archive leave none.
 */
#include "fiscal/export/DatabaseExport.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "data/accounts/CustomerExchange.h"
#include "data/items/PluCursor.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/CsvLines.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/TaxRates.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "fiscal/rows/AuditTrail.h"

namespace {

void AddLine(std::string& text, const Stringx& line) { (text += line.View()) += '\n'; }

template<class R> std::string Lines(uint16_t last) {
    std::string text;
    for (uint16_t n = 1; n <= last; n++) {
        TableCursor<R> cursor;
        // A record that can't be read leaves a gap. The others keep their own number, as n is
        // passed on and not a count of lines.
        if (cursor.Read(n)) AddLine(text, Record_CsvLine(n, cursor.Record));
    }
    return text;
}
// Without a parameter it fits ExportedTable::Text, which is how the list below picks this
// overload.
template<class R> std::string Lines() { return Lines<R>(Table_Capacity<R>()); }

std::string Items() {
    std::string text;
    for (const auto& item : Table<CPluCursor>()) {
        const PluType type = item.Record.Type;
        // Departments and optional levels share the table with the items but are left out.
        if (type != PluType::Department && type != PluType::OptionalLevel)
            AddLine(text, Record_CsvLine(item.Number, item.Record));
    }
    return text;
}

// The last one is nobody's.
std::string Waiters() {
    const uint16_t capacity = Table_Capacity<WaiterRecord>();
    // A capacity of zero is caught first: 0 - 1 would become 65535 as uint16_t.
    return capacity ? Lines<WaiterRecord>(capacity - 1) : "";
}

std::string Menus() { // unused ones, too
    std::string text;
    for (uint16_t n = 1; n <= MenuSets; n++) {
        // Zeroed, because the result of the read is not looked at: a menu that can't be read still
        // gets its line.
        MenuRecord menu{};
        Table_Read(n, menu);
        AddLine(text, Record_CsvLine(n, menu));
    }
    return text;
}

std::string Taxes() { return TaxRates_FormatList() + '\n'; }

std::string Settings() {
    std::string text;
    AddLine(text, Settings_CsvLine(Setup()));
    return text;
}

struct ExportedTable {
    const char* File;
    std::string (*Text)();
};
constexpr ExportedTable Tables[] = {
    {"DbItems.csv", Items},
    {"DbWaiters.csv", Waiters},
    {"DbCustomers.csv", Lines<CustomerRecord>},
    {"DbCondiments.csv", Lines<CondimentRecord>},
    {"DbGroups.csv", Lines<GroupRecord>},
    {"DbCooks.csv", Lines<CookRecord>},
    {"DbModifiers.csv", Lines<ModifierRecord>},
    {"DbPayments.csv", Lines<PaymentRecord>},
    {"DbDiscountsCharges.csv", Lines<DiscountChargeRecord>},
    {"DbDocuments.csv", Lines<DocumentRecord>},
    {"DbPrinters.csv", Lines<PrinterRecord>},
    {"DbTracks.csv", Lines<TrackSetupRecord>},
    {"DbNotes.csv", Lines<NoteRecord>},
    {"DbSocTicketLunchs.csv", Lines<CompanyRecord>},
    {"DbMenu.csv", Menus},
    {"DbMacros.csv", Lines<MacroRecord>},
    {"DbCurrency.csv", Lines<CurrencyRecord>},
    {"DbTax.csv", Taxes},
    {"DbSystem.csv", Settings},
};

// The customers are not in this list, as NF525_WriteArchiveTables adds them with their balances.
constexpr ExportedTable ArchivedTables[] = {{"DbItems.csv", Items}, {"DbSystem.csv", Settings}, {"DbTax.csv", Taxes}};

bool WriteTables(const Path& folder, std::span<const ExportedTable> tables) {
    if (!Folder_CreatePath(folder)) return false;
    return std::ranges::all_of(tables, [&](const ExportedTable& table) {
        const std::string text = table.Text();
        const Bytes bytes = TextBytes(text);
        return File_Replace(Path("|t\\|t", {folder, table.File}), bytes);
    });
}

bool CopyWhole(const Path& source, const Path& target) {
    auto copy = Staged::Copy(source, target);
    return copy && copy->Install();
}

Path Stamped(const Path& target, const char* name) { return Path("|t\\|t|t", {target, name, Date_NowStamp().c_str()}); }

} // namespace

bool NF525_ExportDatabase(const Path& target, uint16_t user) {
    const Path work("|t\\NFDbExport", {DataFolder(DataFolders::Export)});
    // The tables are first written to a folder of the till and then copied as a whole. When one of
    // them fails, nothing has been copied to the target yet.
    const bool done = WriteTables(work, Tables) && CopyWhole(work, Path("|t\\NFDbExport", {target}));
    // The work folder goes after a failure, too.
    Folder_Delete(work);
    if (done) NF525_AuditEvent(AuditedOn::ShopTill, AuditType::DataExport, user, AuditCode::DatabaseExported);
    return done;
}

bool NF525_WriteArchiveTables(const Path& folder) {
    return WriteTables(folder, ArchivedTables) && Customer_ExportWithBalances(folder + "\\DbCustomers.csv");
}

bool NF525_CopyFiscalCsv(const Path& target, uint16_t user) {
    constexpr int attempts = 3;
    const Path folder = Stamped(target, "NFData");
    if (!Folder_Create(folder)) return false;
    Stringx names("");
    for (const FolderEntry& file : Folder_Entries(Nf525_Path(NfFolder::Live, "*.csv"), Files)) {
        bool copied = false;
        // Up to three tries for a file. If the third fails the export ends without an audit row,
        // and the files copied before stay in the stamped folder.
        for (int i = 0; i < attempts && !copied; i++)
            copied = File_CopyAndVerify(Path("|t\\|t", {folder, file.Name}), file.Full());
        if (!copied) return false;
        // The note lists what was copied, as in "Fiscal.csv;GrandTotal.csv;".
        names.Append(file.Name.View()).AppendChar(';');
    }
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::DataExport, user, AuditCode::FiscalFilesExported, names);
    return true;
}

bool NF525_CopyArchiveStore(const Path& target, uint16_t user) {
    // Here the row is written before the copy, unlike in the other two exports, so it is no proof
    // that the copy succeeded.
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::DataExport, user, AuditCode::ArchivesExported);
    const Path store = Nf525_Path(NfFolder::ArchiveStore, "").CutRight(1);
    return CopyWhole(store, Stamped(target, "NFArchiveFiscal"));
}
