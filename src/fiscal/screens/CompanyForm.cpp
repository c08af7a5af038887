// A technician gives the till its owner, and with him its fiscal files: new ones, or those of an archive.
#include "core/file/FileSystem.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "data/table/Table.h"
#include "fiscal/archive/Archives.h"
#include "fiscal/files/FileSet.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalLogWindow.h"
#include "fiscal/screens/FiscalScreens.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/input/Touch.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonGroup.h"
#include "zones/CompanyDataZones.h"

namespace {

// Describes one text of the identity by its place inside NfRestaurantData, so that TextOf and Put
// can serve them all without a case for each. Most goes to AskText as its limit.
struct CompanyField {
    const char* Label;
    size_t Offset, Size;
    int Most;
};
// Offset and size are taken from the same member, so a row keeps fitting when the structure
// changes.
#define COMPANY_FIELD(label, member, most)                                                                             \
    { label, offsetof(NfRestaurantData, member), sizeof NfRestaurantData::member, most }
// The order is a rule: a row's index is also its number in the Field enum, the event's Arg and the
// distance of its line from Zones::Value. "N. TVA" must stay at index 5, VatNumber. YearStart, 8,
// lies one past the last row and must not be used as an index here.
constexpr CompanyField CompanyFields[] = {
    COMPANY_FIELD("Société", Company, 64),        COMPANY_FIELD("Adresse", Address, 64),
    COMPANY_FIELD("Code Postal", PostalCode, 64), COMPANY_FIELD("Ville", City, 64),
    COMPANY_FIELD("Pays", Country, 32),           COMPANY_FIELD("N. TVA", VatNumber, 32),
    COMPANY_FIELD("Code NAF", NafCode, 32),       COMPANY_FIELD("Siret", Siret, 32)};
#undef COMPANY_FIELD

// Takes day x 100 + month: 3112 gives day 31 and month 12 and passes, 3104 fails as April has 30
// days. 2902 passes, since no year is known. The month is tested before it serves as an index.
bool IsDayOfYear(uint16_t dayAndMonth) {
    constexpr int days[] = {31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const int day = dayAndMonth / 100, month = dayAndMonth % 100;
    return month >= 1 && month <= 12 && day >= 1 && day <= days[month - 1];
}

// Waits until a key is on the reader or the screen is touched. A touch ends the wait without a
// key, so the caller must expect an empty result.
std::optional<Stringx> AwaitTechnician() {
    if (!OperatorKey_OnReader()) {
        CMsgBox box;
        box.ShowModeless(FiscalSays::WaitingForKey.Number, FiscalSays::WaitingForKey.Text);
        Touch_Flush();
        RunModal([]() -> std::optional<bool> {
            // An empty optional keeps the modal loop going; a value ends it.
            const bool isOver = OperatorKey_OnReader() || Touch_ReadPoint(true).On != TouchOn::Nothing;
            return isOver ? std::optional(true) : std::nullopt;
        });
        box.CloseModeless();
    }
    return NF525_GetSupportKeyOperator();
}

// Edits the identity in Shop, in memory, until Store writes it. TakeArchive may fill Shop from an
// archive, and then Archive and Archived remember where it came from and how it read. Show runs
// after the events that do not end the screen, and decides whether Save can be pressed.
class CompanyForm : public Screen {
    using Zones = CompanyDataZones;
    enum Field : uint8_t { VatNumber = 5, NafCode, Siret, YearStart };

    void Enter(EventRecord& event) override {
        // Both are needed to skip the form: a readable identity without its CSV files, or the
        // files without an identity, still brings the technician here.
        if (NfRestaurantData owner{}; NF525_ReadRestaurantData(owner) && NF525_HasFiscalCsvFiles())
            return Screen_GoTo(event, Screens::Start);
        const auto technician = AwaitTechnician();
        if (!technician) return Program_End(event, ProgramEnd::SwitchOff);
        // The key is not named, so it gets its default: the one on the reader at this moment.
        Who = {NoOperator, *technician};
        Save.Place(Zones::Save);
        PlaceSwitch(NoVat, Zones::NoVat);
        PlaceSwitch(Notes, Zones::Notes);
        Show();
    }

    static void PlaceSwitch(CTriStateButton& button, uint8_t zone) {
        constexpr uint16_t On = 347, Off = 346;
        const TouchZone place = ScreenLayout_Zone(zone);
        button.Create({zone, {place.X0, place.Y0, 0, 0}, On, Off});
    }

    // Reads at most Size - 1 characters, so a text that fills its array without a closing zero
    // does not run into the next member.
    Stringx TextOf(size_t field) const {
        if (field == YearStart) return Fiscal_YearStartText(Shop.YearStart);
        const char* text = reinterpret_cast<const char*>(&Shop) + CompanyFields[field].Offset;
        return std::string(text, strnlen(text, CompanyFields[field].Size - 1));
    }

    void Put(size_t field, const Stringx& text) {
        text.CopyToBuffer(reinterpret_cast<char*>(&Shop) + CompanyFields[field].Offset, CompanyFields[field].Size, '\0',
                          true);
    }

    // Without VAT, the VAT number and the NAF code are not demanded. The Siret may then be empty,
    // but one that is filled in must still pass the check.
    bool IsRight(size_t field) const {
        switch (field) {
        case VatNumber: return Shop.NoVat || NfRestaurantData_MayHaveVatNumber(Shop, TextOf(field));
        case NafCode: return Shop.NoVat || !TextOf(field).IsEmpty();
        case Siret:
            return (Shop.NoVat && TextOf(field).IsEmpty()) || NfRestaurantData_MayHaveSiret(Shop, TextOf(field));
        case YearStart: return IsDayOfYear(Shop.YearStart);
        default: return !TextOf(field).IsEmpty();
        }
    }

    void Show() {
        bool isComplete = true;
        for (size_t field = 0; field <= YearStart; field++) {
            Zone_ShowLine(Zones::Value + field, TextOf(field));
            isComplete &= IsRight(field);
        }
        Zone_ShowLine(Zones::VatNote, Shop.NoVat ? "non applicable, article 293 B du CGI" : "");
        NoVat.SetState(Shop.NoVat ? ButtonLook::Selected : ButtonLook::Normal);
        Notes.SetState(Shop.PrintsNotes ? ButtonLook::Selected : ButtonLook::Normal);
        // An identity that still reads as it does in the archive may be saved even where IsRight
        // refuses a field, such as one left empty there. Once an edit changes that text, the field
        // rules count again.
        Save.ShowIf(isComplete || NfRestaurantData_Text(Shop) == Archived);
    }

    void Edit(size_t field) {
        // A cancelled keyboard keeps the old value. The unary plus hands value_or a temporary
        // instead of a reference to the member.
        if (field == YearStart) Shop.YearStart = Fiscal_AskYearStart(Shop.YearStart).value_or(+Shop.YearStart);
        // The year start ends here, before the table is indexed with 8. The VAT number is locked
        // while NoVat is on, as On has filled it with dashes.
        if (field >= YearStart || (field == VatNumber && Shop.NoVat)) return;
        const auto typed = AskText(CompanyFields[field].Label, TextOf(field), CompanyFields[field].Most);
        if (!typed) return;
        // A typed "0" stands for a Siret that is not known yet. InfoScreen looks for these
        // fourteen zeros to offer its Siret button later.
        Put(field, field == Siret && *typed == "0" ? Stringx("00000000000000") : *typed);
        // IsRight reads from Shop, so the text has to be put there before it can be tested. A
        // refused VAT number or Siret is emptied; the former text does not come back. The other
        // fields are judged in Show.
        if ((field != VatNumber && field != Siret) || IsRight(field)) return;
        Put(field, "");
        Tell(FiscalSays::ValueRefused);
    }

    void TakeArchive() {
        std::vector<FolderEntry> archives = Folder_Entries(Nf525_CardStore() + "\\ArchiveFiscal_*.zip", Files | Deep);
        const auto stampOf = [](const FolderEntry& archive) {
            // The sizeof counts the closing zero, so 21 characters are skipped: the 20 of the
            // pattern and the separator after them. What follows is the sort key, compared as
            // text, highest first.
            return std::string(archive.Name.Mid(sizeof "ArchiveFiscal_J00000").View());
        };
        std::ranges::sort(archives, std::greater(), stampOf);
        std::vector<Stringx> rows;
        // Skips "ArchiveFiscal" and the character after it, 14 in all, and shows the next 19. The
        // rows keep the order of the archives, so the picked row is an index into both.
        for (const FolderEntry& archive : archives) rows.push_back(archive.Name.Mid(sizeof "ArchiveFiscal").Left(19));
        if (rows.empty()) return Tell(FiscalSays::NoData);
        const auto row = PickList(rows, {.Title = "ArchiveFiscal"});
        if (!row) return;
        const Path archive = archives[static_cast<size_t>(*row)].Full();
        const ScratchFolder opened("NF525Tmp");
        // The identity is read from the opened copy, and not before the archive proved sound.
        // Archive and Archived are set after both steps, so a failed try does not change them.
        if (NF525_OpenArchive(archive, opened.Folder) != ArchiveCheck::Sound ||
            !NF525_ReadRestaurantData(Shop, opened / "NFRestaurant.dat"))
            return Fiscal_TellNotRecovered(archive);
        Archive = archive;
        Archived = NfRestaurantData_Text(Shop);
    }

    // What is left of earlier files is saved first: the new ones take their place.
    bool CreateFileSet() {
        // If the snapshot fails, nothing has been overwritten yet.
        if (NF525_HasFiscalCsvFiles() && !NF525_SaveSnapshot(Snapshot::BeforeRecovery)) return false;
        if (!NF525_WriteRestaurantData(Shop)) return false;
        SetupRecord settings = Setup();
        // The mask keeps eleven bits, so values up to 2047 pass unchanged: 1231 stays 1231, while
        // 3112 would become 1064.
        settings.FiscalYearStart = NfRestaurantData_YearStart(Shop) & 0x7FF;
        Table_Write(1, settings);
        FiscalLogWindow log;
        const bool isCreated = NF525_CreateFileSet(Who.Name, log);
        log.End();
        // The fault state is cleared after the files were made, and not if that failed.
        return isCreated && SystemData_SetStateAndSave(FiscalFault::None);
    }

    // The numbers of a shop that comes from an archive go on until its next year begins.
    void KeepNumbers() {
        // A change that is already set stays as it is; zero means there is none.
        if (Shop.NextYearChange == 0) Shop.NextYearChange = NfRestaurantData_NextYearChange(Shop);
    }

    // KeepNumbers must come before CreateFileSet, which writes Shop to disk. The books are
    // recovered into a file set that exists by then; whoever declines that keeps new files with
    // the archived identity. Once confirmed, the program restarts, also after a failure.
    void Store(EventRecord& event) {
        if (!Confirm(FiscalSays::Sure)) return;
        if (Archive) KeepNumbers();
        if (!CreateFileSet())
            Fiscal_TellResult(false);
        else if (Archive && Fiscal_AskTwice(FiscalSays::AskRestore))
            Fiscal_Recover(Who, *Archive);
        Program_End(event, ProgramEnd::Restart);
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Program_End(event, ProgramEnd::SwitchOff);
        if (event.Code == ZoneCode::Choose) Edit(event.Arg);
        if (event.Code == ZoneCode::Confirm) TakeArchive();
        if (event.Code == EventCode::Button) {
            if (event.KeyId == Zones::Save) return Store(event);
            if (event.KeyId == Zones::Notes) Shop.PrintsNotes = !Shop.PrintsNotes;
            if (event.KeyId == Zones::NoVat) Shop.NoVat = !Shop.NoVat;
            // Runs after the switch was turned, so it sees the new state. Turning NoVat off leaves
            // the dashes in place until a number is typed.
            if (Shop.NoVat) Put(VatNumber, "-----------");
        }
        Show();
    }

    bool TakesKeys() const override { return true; }

    Inspector Who{NoOperator, ""};
    NfRestaurantData Shop = NfRestaurantData_New();
    std::optional<Path> Archive; // that the identity was taken from
    Stringx Archived;            // as it stands there, which is right: with another one its books are a stranger's
    ZoneButton Save;
    CTriStateButton NoVat, Notes;
};

} // namespace

// The form lives for one run, so a later visit starts from a new identity.
void CompanyData_Screen(EventRecord& event) { CompanyForm().Run(event); }
