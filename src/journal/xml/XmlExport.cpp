/*
 * Turns a closed journal into an XML document and packs it with its schema and the journal into a
 * zip in the store. GfeXml_Export drives it: GfeXml_Document walks the journal by transaction,
 * Place sorts the texts into sections, and Head and the data tables follow once the context has
 * been filled. Pack, the SHA-1 file and, with the delivery on, the .tosend marker come after that.
 * The title made there ties these together: the month folder of package and marker is read back
 * from its digits.
 */
#include "journal/xml/XmlExport.h"

#include "core/DateTime.h"
#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/accounts/Accounts.h"
#include "data/records/FtpDestinations.h"
#include "data/records/XmlElements.h"
#include "data/system/Role.h"
#include "data/table/Table.h"
#include "fiscal/files/RestaurantData.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/DataTables.h"
#include "platform/BoardTraits.h"
#include "platform/Network.h"

namespace {

using namespace Xml;

constexpr const char *SchemaName = "q7rej.xsd", *Namespace = "http://www.quendal.example/QuendalGfeXsd";
// Offset of the date in a title: "EJ", five digits, "_", two digits and "_" make 2 + 5 + 1 + 2 + 1
// = 11. It must follow the pattern of the title in GfeXml_Export.
constexpr uint16_t DateInName = 11;

// Index into the section texts and into SectionNames, and also the order in which the sections are
// written.
enum GfeSection {
    Finalize,
    FullVoid,
    Erase,
    CustomerAccount,
    SelfConsume,
    TimeKeeping,
    TrackCleaning,
    Cards,
    SummaryDoc,
    CashInOut,
    PaymentBalance,
    Hotel,
    Sections
};
constexpr const char* SectionNames[] = {"Finalize",    "FullVoid",          "Erase",          "CustomerAccount",
                                        "SelfConsume", "WaiterTimeKeeping", "TrackCleaning",  "Cards",
                                        "SummaryDoc",  "CashInOut",         "PaymentBalance", "Hotel"};
// This checks the count alone; the names must also stand in the order of the enumerators.
static_assert(std::size(SectionNames) == Sections);

// Tells where the text of an event goes. Without Element it goes into the section bare, and State
// is then not used.
struct Placement {
    JournalEvent Event;
    GfeSection Section;
    const char* Element = nullptr; // around its lines
    const char* State = nullptr;
};
constexpr JournalEvent SummaryDocument{15};
// An event that is not listed here leaves nothing in the document.
constexpr Placement Placements[] = {
    {JournalEvent::Bill, Finalize, "Doc", "Finalize"},
    {JournalEvent::CancelledBill, Erase, "Doc", "Finalize"},
    {JournalEvent::FollowUp, Finalize, "Doc", "Refund"},
    {JournalEvent::SettledCopy, Finalize, "Doc", "FixDocument"},
    {JournalEvent::SpecialBill, FullVoid, "Item"},
    {JournalEvent::AccountOperation, CustomerAccount, "Item"},
    {JournalEvent::OfferedBill, Finalize, "Doc", "FullOffer"},
    {JournalEvent::SelfOfferedBill, SelfConsume, "Item"},
    {JournalEvent::CardCharge, Cards},
    {JournalEvent::Attendance, TimeKeeping},
    {JournalEvent::PaymentList, PaymentBalance, "Item"},
    {JournalEvent::OpenBills, TrackCleaning, "Room"},
    {SummaryDocument, SummaryDoc, "Item"},
    {JournalEvent::CashMovement, CashInOut},
    {JournalEvent::HotelCharge, Hotel, "Item", "HotelCharge"},
    {JournalEvent::SettledBill, Finalize, "Doc", "Finalize"}, // its payments and VAT; the copy has what was sold
};

std::string AttributeOf(const Placement& place, const XmlTransaction& transaction) {
    constexpr const char* operations[] = {"Account", "Account", "Correction", "Refund"};
    // Here the attribute comes from the operation, whose value must lie from 0 to 3 to stay within
    // the array.
    if (place.Section == CustomerAccount)
        return std::string(" qnd:Type=\"") + operations[static_cast<int>(transaction.Operation)] + '"';
    return place.State ? std::string(" qnd:RegDocState=\"") + place.State + '"' : "";
}

void Place(std::span<std::string> sections, const XmlTransaction& transaction) {
    const auto place = std::ranges::find(Placements, transaction.Event, &Placement::Event);
    if (place == std::end(Placements) || transaction.Text.empty()) return;
    if (place->Section == FullVoid && !transaction.HasSales) return;
    std::string& section = sections[place->Section];
    if (place->Element) section += std::string("<qnd:") + place->Element + AttributeOf(*place, transaction) + ">\n";
    section += transaction.Text;
    if (place->Element) section += std::string("</qnd:") + place->Element + ">\n";
}

std::string Head(const GfeExportContext& context, uint32_t zNumber) {
    NfRestaurantData shop{};
    NF525_ReadRestaurantData(shop);
    std::string mac = Network_Adapter().value_or(NetworkAdapter{}).Mac;
    std::erase(mac, '-');
    // The first finalised document gives the start; a date of 0 means there was none, and the
    // first document steps in. If that has no date either, the present moment is written.
    const JournalStamp first = context.FirstFinalised.Date ? context.FirstFinalised : context.FirstDocument;
    const auto date = [](const char* name, uint32_t yymmdd) {
        return Element(name, Stringx("20|3D", {yymmdd}).View());
    };
    // A stamp keeps hours and minutes, so its time is multiplied by 100 below: 1435 becomes
    // 143500, with zero seconds.
    const auto time = [](const char* name, int hhmmss) { return Element(name, Stringx("|2O", {hhmmss}).View()); };
    std::string head = "<qnd:Head>\n";
    for (const std::string& line :
         {Number("RestaurantUID", Setup().RestaurantNumber), Number("ProductID", Board_GetType()),
          Element("QndUID", mac), Number("ZReport", zNumber), Element("SoftwareVersion", "4.03.33.109NF"),
          date("MakeAtYyyyMmDd", Date_TodayYYMMDD()), time("MakeAtHhMmSs", Time_NowHHMMSS()),
          Escaped("RestaurantName", Text(shop.Company).View()), Escaped("Address", Text(shop.Address).View()),
          Escaped("City", Text(shop.City).View()), Number("PosUid", Setup().PosNumber),
          date("StartAtYyyyMmDd", first.Date ? +first.Date : Date_TodayYYMMDD()),
          time("StartAtHhMmSs", first.Date ? first.Time * 100 : Time_NowHHMMSS())})
        head += Tab(line);
    return head + "</qnd:Head>\n";
}

Path MarkerOf(const Stringx& title) { return Path("|t\\|s\\|s", {GfeXml_QueueFolder(), GfeXml_MonthOf(title), title}); }

Path JournalFolder() { return Journal_Path(Journal::Main).FolderPart(); }

bool Pack(const Path& zip, const Path& document, const Path& journal) {
    const Path schema = JournalFolder() + "\\" + SchemaName;
    ZipArchive archive;
    // The schema is copied afresh for each package. After Commit the zip is opened again and
    // verified, so a true result speaks of what was really written. The first step that fails ends
    // the chain.
    return File_CopyAndVerify(schema, DataRoot() + "\\Cfg\\EJ\\" + SchemaName) && archive.Open(zip, true) &&
           archive.AddPath(document) && archive.AddPath(schema) && archive.AddPath(journal) && archive.Commit() &&
           archive.Open(zip) && archive.Verify();
}

// Earlier releases kept them all in one folder.
void SortIntoMonths() {
    for (const char* extension : {".zip", ".sha1"})
        Files_SortByNumber(GfeXml_StoreFolder(), GfeXml_StoreFolder(), extension, DateInName, true);
    Files_SortByNumber(GfeXml_QueueFolder(), GfeXml_QueueFolder(), ".*", DateInName, true);
}

} // namespace

std::string GfeXml_Document(const Path& journal, uint32_t zNumber) {
    const NumberStyle style(',', 2);
    GfeExportContext context;
    std::array<std::string, Sections> sections;
    JournalView view(journal);
    // Records count from 1. A transaction of 5 records read from 1 makes the next one start at 6;
    // an empty one marks the end.
    for (uint32_t first = 1;;) {
        const std::vector<JournalRecord> transaction = view.TransactionFrom(first);
        if (transaction.empty()) break;
        Place(sections, GfeXml_ReadTransaction(context, transaction));
        first += static_cast<uint32_t>(transaction.size());
    }

    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
    text += Stringx("<qnd:GfeRoot qnd:XsdRelease=\"1.30\" xmlns:qnd=\"|s\" "
                    "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" xsi:schemaLocation=\"|s |s\">\n",
                    {Namespace, Namespace, SchemaName})
                .View();
    // Head and the data tables read the context, so they can only be made after the loop has
    // filled it.
    text += Head(context, zNumber) + GfeXml_DataTables(context) + "<qnd:GFE>\n";
    for (int i = 0; i < Sections; i++)
        if (!sections[i].empty()) text += Element(SectionNames[i], "\n" + sections[i]);
    // The balance is asked of the accounts at this moment, not drawn from the journal.
    return text + Amount("GlobalBalance", CustomerAccounts_Total()) + "</qnd:GFE>\n</qnd:GfeRoot>";
}

std::optional<Path> GfeXml_Export(const Path& journal, const GfeExportName& name) {
    SortIntoMonths();
    // Restaurant 12, till 3 and Z 145 on 241217 at 235930 give EJ00012_03_241217_235930_000145.
    const Stringx title("EJ|5#_|2#_|6#_|6#_|6#",
                        {+Setup().RestaurantNumber, Setup().PosNumber, name.Date, name.Time, name.ZNumber});
    const Path document("|t\\|u.xml", {JournalFolder(), title});
    const Path package("|t\\|s\\|u", {GfeXml_StoreFolder(), GfeXml_MonthOf(title), title});
    if (!File_Exists(journal) || !File_Replace(document, TextBytes(GfeXml_Document(journal, name.ZNumber)))) return {};
    // The journal goes with the next closing when this fails: a package that stayed would tell the same once more.
    if (!Folder_CreatePath(package.FolderPart()) || !Pack(package + ".zip", document, journal) ||
        !GfeXml_WriteZipSha1(package) || (GfeXml_IsEnabled() && !GfeXml_Queue(title))) {
        // The pattern takes the zip and the digest alike, however far the steps had come.
        Files_Delete(package + ".*");
        return {};
    }
    File_Delete(document);
    return package;
}

Path GfeXml_StoreFolder() { return JournalFolder() + "\\EjStore"; }
Path GfeXml_QueueFolder() { return JournalFolder() + "\\XmlReply"; }

// For EJ00012_03_241217_235930_000145 the number at offset 11 is 241217, and 241217 / 100 = 2412
// names the folder.
Stringx GfeXml_MonthOf(const Stringx& package) { return Stringx("|4#", {package.ToLong(DateInName) / 100}); }

bool GfeXml_WriteZipSha1(const Path& package) {
    const Path zip = package + ".zip";
    // A missing or damaged zip gives no digest, and a .sha1 that was there before stays as it was.
    const auto digest = File_Exists(zip) && ZipArchive().TestFile(zip) ? File_Sha1(zip) : std::nullopt;
    return digest && File_Replace(package + ".sha1", TextBytes(*digest));
}

// A client till does not deliver, whatever its FTP destination says.
bool GfeXml_IsEnabled() { return !Till_IsClient() && FtpDestination_IfEnabled(FtpUse::BackOffice); }

bool GfeXml_Queue(const Stringx& title) {
    const Path marker = MarkerOf(title);
    // The new marker is written before the .fbk one goes, so a break in between leaves two markers
    // rather than none. If the writing fails, the old state stands.
    if (!Folder_CreatePath(marker.FolderPart()) || !File_Replace(marker + ".tosend", TextBytes("2"))) return false;
    File_Delete(marker + ".fbk");
    return true;
}

bool GfeXml_IsQueued(const Stringx& title) {
    return File_Exists(MarkerOf(title) + ".tosend") || File_Exists(MarkerOf(title) + ".fbk");
}
