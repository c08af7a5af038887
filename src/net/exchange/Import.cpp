#include "net/exchange/Import.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/TextLines.h"
#include "customers/CustomerPages.h"
#include "customers/cards/CardOperations.h"
#include "data/cards/CardBalances.h"
#include "data/cards/LoadedCards.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/ListSheets.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Tables.h"
#include "data/records/TaxRates.h"
#include "data/records/Texts.h"
#include "data/records/WaiterProfiles.h"
#include "data/store/ImportFile.h"
#include "data/store/StoreImage.h"
#include "data/store/StoreUndo.h"
#include "data/system/DocumentNumber.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/DocumentStore.h"
#include "link/Requests.h"
#include "net/client/MasterData.h"
#include "net/exchange/Export.h"
#include "net/exchange/FieldCodec.h"
#include "net/exchange/ItemSheets.h"
#include "net/exchange/Sheets.h"
#include "net/sync/RecordUpdates.h"
#include "reports/stats/StatUpkeep.h"

namespace {

uint16_t GroupOfSameName(const GroupRecord& wanted, uint16_t from) {
    for (const auto& group : Table<GroupRecord>())
        if (Csv_Folded(Text(group.Record.Name)) == Csv_Folded(Text(wanted.Name))) return group.Number;
    return Sheet_FreeNumber(wanted, from);
}

// A line names only its group. Those that were in a group's chain keep their order; the others follow.
void Condiments_Relink() {
    for (auto& group : Table<GroupRecord>()) {
        std::vector<uint16_t> chain;
        std::set<uint16_t> seen;
        CCondimentCursor one;
        for (uint16_t n = group.Record.FirstCondiment; one.Read(n) && seen.insert(n).second; n = one.Record.Next)
            if (one.Record.Group == group.Number) chain.push_back(n);
        for (const auto& other : Table<CondimentRecord>())
            if (other.Record.Group == group.Number && !seen.contains(other.Number)) chain.push_back(other.Number);
        chain.insert(chain.begin(), 0);
        chain.push_back(0);
        for (size_t i = 1; i + 1 < chain.size() && one.Read(chain[i]); i++) {
            if (one.Record.Previous == chain[i - 1] && one.Record.Next == chain[i + 1]) continue;
            one.Record.Previous = chain[i - 1];
            one.Record.Next = chain[i + 1];
            one.Write();
        }
        if (group.Record.FirstCondiment == chain[1]) continue;
        group.Record.FirstCondiment = chain[1];
        group.Write();
    }
}

// Who has got another profile, or whose profile has changed, has its rights.
void Waiters_FollowProfiles(const SheetRecords& waitersBefore, const SheetRecords& profilesBefore) {
    for (auto& waiter : Table<CWaiterCursor>()) {
        const uint16_t n = waiter.Record.Profile;
        TableCursor<WaiterProfile> profile;
        if (n == 0 || !profile.Read(n)) continue;
        const auto was = waitersBefore.find(waiter.Number), had = profilesBefore.find(n);
        const bool hadIt = was != waitersBefore.end() && had != profilesBefore.end() &&
                           reinterpret_cast<const WaiterRecord*>(was->second.data())->Profile == n &&
                           std::ranges::equal(had->second, BytesOf(profile.Record));
        if (hadIt) continue;
        Waiter_ApplyProfile(waiter.Record, profile.Record);
        waiter.Write();
    }
}

class SheetApplier {
public:
    SheetApplier(const CsvProfile& profile, const SheetLines& lines, ImportLog& labels)
        : Profile(profile), Lines(lines), Labels(labels) {}

    SetupRecord Settings() const;   // with the new VAT rates
    bool Apply(const Path& folder); // false: not all of it reached the disk
    bool SetCounters() const;       // of the documents: outside the store, so only once that is kept

private:
    std::optional<BoundLine> Csv_BindRecord(Sheet, const SheetRow&, SheetNames&) const;
    std::vector<BoundLine> Bound(Sheet) const; // now, when the sheets before it have given their numbers
    template<class R, class... Find> int Import(Sheet sheet, Find... findNumber) {
        return Sheet_Import<R>(Bound(sheet), static_cast<int>(sheet), Labels, findNumber...);
    }
    void Items(const Path& folder);
    void Customers();
    void Cards();
    void TaxRates(SetupRecord&) const;

    const CsvProfile& Profile;
    const SheetLines& Lines;
    ImportLog& Labels;
};

std::optional<BoundLine> SheetApplier::Csv_BindRecord(Sheet sheet, const SheetRow& row, SheetNames& names) const {
    const Buffer zeros(Sheet_Info(sheet).Length);
    BoundLine line{row.Number, row.Appends, row.Label, zeros, zeros};
    for (size_t i = 0; i < row.Cells.size(); i++) {
        const CsvField& field = Profile[sheet][i];
        CsvCell cell = row.Cells[i];
        if (cell.Holds == CsvCell::Name) cell.Text = Stringx(names.Find(field, cell.Text));
        if (cell.Holds == CsvCell::Label) {
            const auto known = std::ranges::find(Labels.Records(), cell.Text, &ImportedRecord::Label);
            const bool isKnown = known != Labels.Records().end();
            if (!isKnown && sheet != Sheet::ComboParts && sheet != Sheet::MenuParts) return {};
            cell.Text = Stringx(isKnown ? known->Number : UnknownItem);
        }
        CsvField_Put(field, cell.Text, line.Record);
        if (cell.IsGiven) CsvField_Mark(field, line.Mask);
    }
    return line;
}

std::vector<BoundLine> SheetApplier::Bound(Sheet sheet) const {
    SheetNames names(Profile);
    std::vector<BoundLine> lines;
    for (const SheetRow& row : Lines.Rows[sheet])
        if (auto line = Csv_BindRecord(sheet, row, names)) lines.push_back(std::move(*line));
    return lines;
}

void SheetApplier::Items(const Path& folder) {
    SheetNames names(Profile);
    uint16_t from = 1;
    for (const SheetRow& row : Lines.Rows[Sheet::Items]) {
        const auto line = Csv_BindRecord(Sheet::Items, row, names);
        if (!line) continue;
        const uint16_t item = Items_ImportRow(*line, from);
        if (item == 0) {
            Labels.FullSheet = static_cast<int>(Sheet::Items);
            continue;
        }
        Labels.Add(row.Label, static_cast<int>(Sheet::Items), item);
        const auto extra = [&](const char* name) {
            const auto field = Csv_FindField(Profile[Sheet::Items], name);
            return field && row.Cells[*field].IsGiven ? row.Cells[*field].Text : Stringx("");
        };
        Item_ImportPictures(item, folder, extra("BTTIMG"), extra("INFOIMG"));
    }
}

// A new card begins with nothing on it. What is on erased ones waits for them: their sheet may come back.
void SheetApplier::Cards() {
    const std::vector<CardBalance> left = CardBalances_All();
    const auto isUsed = [&](uint16_t n) {
        return n < left.size() && (left[n].Amount || left[n].Credited || left[n].Paid || left[n].Points);
    };
    const auto findUnused = [&](const CardRecord&, uint16_t from) {
        if (Till_IsClient()) return Card_FreeNumber(from); // only its server knows what is on them
        CCardCursor free;
        bool isFound = free.FindFree(from);
        while (isFound && isUsed(free.Number)) isFound = free.FindFree(free.Number + 1);
        return isFound ? free.Number : uint16_t{0};
    };
    if (!Import<CardRecord>(Sheet::Cards, findUnused)) return;
    for (auto& card : Table<CCardCursor>()) {
        const CardRecord before = card.Record;
        TableCursor<CardProfile> profile;
        if (!before.Profile || !profile.Read(before.Profile)) continue;
        Card_ApplyProfile(card.Record, profile.Record);
        if (!std::ranges::equal(BytesOf(before), BytesOf(card.Record))) card.Write();
    }
}

void SheetApplier::Customers() {
    const OldAccounts old = Lines.Rows[Sheet::Customers].empty() ? OldAccounts() : OldAccounts_Read();
    const auto findFree = [&](const CustomerRecord& customer, uint16_t from) {
        return Customer_FreeNumber(customer, old, from);
    };
    if (Import<CustomerRecord>(Sheet::Customers, findFree)) Customer_BuildIndex();
}

bool SheetApplier::SetCounters() const {
    bool areSet = true;
    for (const BoundLine& line : Bound(Sheet::Documents)) {
        const uint32_t next = Line_Record<DocumentRecord>(line).Counter;
        if (next == 0 || line.Number == 0 || line.Appends) continue;
        areSet &= !FiscalDocuments_HaveNumber(line.Number, next) && DocCounters_Set(line.Number, next);
    }
    return areSet;
}

void SheetApplier::TaxRates(SetupRecord& settings) const {
    for (const BoundLine& line : Bound(Sheet::TaxRates)) {
        if (line.Number == 0) continue;
        const TaxRateLine stored{Setup().VatRates[line.Number - 1], Setup().VatIndexChars[line.Number - 1]};
        const auto rate = Line_Record(line, stored);
        TaxRates_ImportCsv(settings, line.Number, static_cast<uint16_t>(rate.Rate), rate.Letter);
    }
}

SetupRecord SheetApplier::Settings() const {
    SetupRecord settings = Setup();
    TaxRates(settings);
    return settings;
}

bool SheetApplier::Apply(const Path& folder) {
    StoreBatch batch;
    Import<GroupRecord>(Sheet::Groups, GroupOfSameName);
    Import<CategoryRecord>(Sheet::Categories);
    Import<NoteRecord>(Sheet::Notes);
    const SheetRecords departmentsBefore = Sheet_Records(Sheet::Departments), itemsBefore = Sheet_Records(Sheet::Items),
                       waitersBefore = Sheet_Records(Sheet::Waiters),
                       profilesBefore = Sheet_Records(Sheet::WaiterProfiles);
    Depts_Import(Bound(Sheet::Departments), Labels);
    Items(folder);
    Depts_TakeItemsAlong(departmentsBefore);
    Combos_Import(Bound(Sheet::ComboParts), itemsBefore);
    Menus_Import(Bound(Sheet::MenuParts));
    if (Import<CondimentRecord>(Sheet::Condiments)) Condiments_Relink();
    Import<CookRecord>(Sheet::Cooks);
    Lists_ImportSheet(Bound(Sheet::ItemLists), ListKind::Items);
    Lists_ImportSheet(Bound(Sheet::CondimentLists), ListKind::Condiments);
    Lists_ImportSheet(Bound(Sheet::CookLists), ListKind::Cooks);
    Items_NoteListKinds();
    Import<WaiterRecord>(Sheet::Waiters);
    Import<PrinterRecord>(Sheet::Printers);
    Import<ModifierRecord>(Sheet::Modifiers);
    Customers();
    Cards();
    Import<DiscountChargeRecord>(Sheet::Discounts);
    Import<PaymentRecord>(Sheet::Payments);
    Import<DocumentRecord>(Sheet::Documents);
    Import<MenuRecord>(Sheet::Menus);
    TaxRates(*SetupEdit().operator->());
    Import<WaiterProfile>(Sheet::WaiterProfiles);
    Waiters_FollowProfiles(waitersBefore, profilesBefore);
    return batch.Commit();
}

void MarkMasterDataChanged() {
    SysMode_ApplyFeatureLimits();
    SystemData_MixTotal(2);
    SystemData_SetDataState(DataState::Changed);
}

bool CommitEmptiedStore() {
    const std::vector<KeypadSummary> pages = Keypad_Summaries();
    const SetupRecord settings = Setup();
    StoreImage image(Capacities_Of(settings.Tables));
    for (int pair = 0; pair < PairCount; pair++)
        if (!std::ranges::count(ErasedTables, pair)) image.Keep(pair);
    for (const KeypadSummary& page : pages)
        if (!page.IsGenerated) image.KeepKeypad(page.Number);
    return image.Commit(settings, 1);
}

std::string LabelText(const ImportLog& labels) {
    std::string text = "!;REF;\nLABEL;TABLE;INDEX;\n";
    for (const auto& [label, sheet, number] : labels.Records())
        text += Stringx("|s;|s;|i;\n", {label, Sheet_Info(static_cast<Sheet>(sheet)).Name, number}).View();
    return text;
}

std::set<Stringx> Csv_ReadLabelFile(const Path& file) {
    std::set<Stringx> labels;
    for (const Stringx& line : File_ReadLines(file)) {
        const std::vector<Stringx> pieces = line.Split(';', true);
        if (line[0] == '$' && pieces.size() > 1 && Sheet_Named(pieces[1])) labels.insert(Csv_Folded(pieces[0]));
    }
    return labels;
}

template<class R, size_t N> int RepeatedCodes(char (R::*code)[N]) {
    int count = 0;
    std::set<Stringx> seen;
    for (const auto& one : Table<R>())
        if (const Stringx text = Text(one.Record.*code); !text.IsEmpty()) count += !seen.insert(text).second;
    return count;
}

// A spreadsheet makes the same "2,9E+12" of all long codes: then the first card would pay for all.
int RepeatedCodes() { return RepeatedCodes(&CardRecord::Code) + RepeatedCodes(&WaiterRecord::KeyCode); }

// Another shop's sheet has cards of its own under these numbers.
bool HasOtherCode(const std::pair<const uint16_t, CardRecord>& before) {
    CCardCursor card;
    return !card.Read(before.first) || Text(card.Record.Code) != Text(before.second.Code);
}

template<class R> void AppendRecords(Buffer& all) {
    for (const auto& one : Table<R>()) all.insert(all.end(), BytesOf(one.Record).begin(), BytesOf(one.Record).end());
}

// A client can't send these.
Buffer ServersOwn() {
    Buffer all;
    AppendRecords<MenuRecord>(all);
    AppendRecords<WaiterProfile>(all);
    return all;
}

// New records must not come twice: their labels are known from the moment on at which they count.
bool ApplySheets(const CsvProfile& profile, const SheetLines& lines, CsvImport& import, const Path& file,
                 const Path& knownLabels) {
    const int repeated = RepeatedCodes();
    const auto loaded = LoadedCards();
    const bool hadManager = Waiters_HaveManager();
    const ImportLog& labels = import.Labels;
    const AllUpdates before = Till_IsClient() ? DBSync_AllUpdates() : AllUpdates();
    const Buffer serversOwn = ServersOwn();
    StoreUndo undo;
    if (!undo || !SheetApplier(profile, lines, import.Labels).Apply(file.FolderPart())) return false;
    if (labels.FullSheet)
        import.Errors.Add("No room for all lines of |s", {Sheet_Info(static_cast<Sheet>(*labels.FullSheet)).Name});
    if (RepeatedCodes() > repeated) import.Errors.Add("Two cards or waiters have the same code");
    if (std::ranges::any_of(loaded, HasOtherCode)) import.Errors.Add("Cards with money would get other codes");
    if (hadManager && !Waiters_HaveManager()) import.Errors.Add("No manager would be left who can log in");
    if (Till_IsClient() && ServersOwn() != serversOwn)
        import.Errors.Add("Menus and waiter profiles change only on the server");
    if (import.Errors.empty() && Till_IsClient() && !DBSync_SendSheet(DBSync_ChangesSince(before)))
        import.Errors.Add("The server has not taken it");
    if (!import.Errors.empty()) return false;
    return labels.Records().empty() ? undo.Keep() : undo.Keep(knownLabels, LabelText(labels));
}

} // namespace

bool CsvImport::WriteErrorLog(const Path& file) const {
    std::string text = IsDone() ? "Import Successful" : "";
    for (const Stringx& error : Errors) text.append(error.View()).append("\n");
    return File_Replace(file, TextBytes(text));
}

bool CsvImport::WriteLabelFile(const Path& file) const {
    return Labels.Records().empty() || File_Replace(file, TextBytes(LabelText(Labels)));
}

CsvImport Csv_ImportFile(ProfileOf whom, const Path& file, uint16_t waiter, const Path& knownLabels) {
    DBSync_CatchUp(); // what a client changes goes to the others afterwards
    const CsvProfile profile = Csv_LoadProfile(whom);
    const SheetLines lines = Csv_ParseImportFile(whom, profile, file, Csv_ReadLabelFile(knownLabels));
    CsvImport import{lines.Result, lines.Errors};
    if (!import.IsDone()) return import;
    const SetupRecord settings = SheetApplier(profile, lines, import.Labels).Settings();
    const bool hasNewRates = !TaxRates_AreSame(settings, Setup());
    if (hasNewRates && !NF525_MayChangeVat()) {
        import.Result = CsvResult::NotNow;
        import.Errors.Add("VAT rates change only on the server, and when the day is closed");
        return import;
    }
    if (!Report_KeepOldRates(Setup(), settings)) return {CsvResult::NotStored, import.Errors};
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::DataImport, waiter, AuditCode::DatabaseUpgraded);
    SystemData_SetStatusBits(AllPages); // first: after a power cut a mark too many does no harm
    if (!ApplySheets(profile, lines, import, file, knownLabels))
        import = {CsvResult::NotStored, import.Errors};
    else if (!SheetApplier(profile, lines, import.Labels).SetCounters())
        import.Errors.Add("Documents keep the numbers that they have reached today");
    if (Till_IsClient() && !import.IsDone()) DBSync_FallBehind(); // some of it may be on the server
    Tables_Load();
    MenuListsChanged(); // the new menus are put together at once
    if (!lines.Rows[Sheet::Groups].empty()) GroupsChanged();
    if (!Till_IsClient()) SystemData_NextCycle();
    MarkMasterDataChanged();
    if (hasNewRates && Till_IsServer()) PosLink_SendTillsAway();
    return import;
}

bool MasterData_EraseAll(uint16_t manager) {
    CWaiterCursor waiter;
    const Stringx code = waiter.Read(manager) ? Text(waiter.Record.KeyCode) : "";
    const bool isEmpty = !CPluCursor().First(); // erased once more
    if (!isEmpty && !Csv_ExportAll(ProfileOf::UsbDisk, Csv_ErasedSheets())) return false;
    const auto loaded = LoadedCards();
    SystemData_SetStatusBits(AllPages);
    StoreUndo undo; // a till without its manager's code would let nobody in
    if (!undo || !CommitEmptiedStore()) return false;
    Tables_CreateMissing();
    if (!code.IsEmpty() && waiter.Read(1)) {
        code.CopyTo(waiter.Record.KeyCode, '\0');
        if (!waiter.Write()) return false;
    }
    for (const auto& [number, record] : loaded) { // else the next card of this number gets what is on it
        CCardCursor card;
        card.Record = record;
        card.Record.Holder = 0;
        if (!card.Write(number)) return false;
    }
    if (!undo.Keep()) return false;
    Files_Delete(DataFolder(DataFolders::Items) + "\\PLU*");
    SystemData_NextCycle();
    MarkMasterDataChanged();
    return true;
}
