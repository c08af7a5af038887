// The signed files and the archives, on the till or as copies: to be verified, or to take the place of damaged ones.
#include "fiscal/archive/Recovery.h"
#include "fiscal/files/Folders.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalScreens.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/lists/FolderBrowser.h"
#include "gui/lists/ZoneGrid.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonGroup.h"
#include "zones/ArchiveViewerZones.h"

namespace {

// Both screens have the zones of the archives'.
class BrowserScreen : public FiscalScreen {
protected:
    using Zones = ArchiveViewerZones;

    // Browser is declared before Sources and so is built first, while sources still holds its
    // paths. There must be at least one source, and the first is where browsing begins.
    BrowserScreen(const char* patterns, std::vector<Path> sources)
        : Browser(sources[0], patterns), Sources(std::move(sources)) {}

    // HasWork decides whether the action button is shown, Work is what it does. Both go by Entries
    // and Chosen, which Fill and Touch keep up to date.
    virtual bool HasWork() const = 0;
    virtual void Work(EventRecord&) = 0;

    // To be called from Open: it places the list and the buttons by the screen's layout, then
    // fills the list from the first source.
    void Begin(uint8_t actionZone) {
        constexpr uint16_t SelectedTwin = 200;
        const TouchZone place = ScreenLayout_Zone(Zones::Rows);
        List.Column(CellType::Text, place.X1, static_cast<uint8_t>(place.Value));
        List.RowHeight = place.Code;
        List.RowGap = 2;
        List.Place({place.X0, place.Y0}, place.Arg, Zones::Up, Zones::Down);
        Action.Place(actionZone);
        Parent.Place(Zones::Parent);
        // The keys take consecutive zones in the order of Sources, so the index of the pressed key
        // is also the index of its path.
        for (uint8_t zone = Zones::Till; zone < Zones::Till + Sources.size(); zone++) {
            const TouchZone key = ScreenLayout_Zone(zone);
            // The selected look is found 200 below the normal one: 500 goes with 300.
            SourceKeys.Add({zone, {key.X0, key.Y0, 0, 0}, key.Value, static_cast<uint16_t>(key.Value - SelectedTwin)});
            SourceKeys.SetStateById(zone, ButtonLook::Normal);
        }
        SourceKeys.Select(Zones::Till);
        Fill();
    }

    FolderBrowser Browser;
    std::vector<FolderEntry> Entries;
    std::optional<Path> Chosen;

private:
    // Rereads the folder after each move. The choice is dropped because it belonged to the former
    // rows, and the list is rebuilt in the order of Entries, so that a touched row can serve as an
    // index into them.
    void Fill() {
        Entries = Browser.Rows();
        Chosen.reset();
        List.Clear();
        for (const FolderEntry& entry : Entries)
            List.SetRow(List.Rows.size(), {Stringx(entry.IsFolder ? "  [ |s ]" : "  |s", {entry.Name})});
        List.Show();
        Zone_ShowLine(Zones::Folder, Browser.Folder());
        Parent.ShowIf(Browser.Depth() > 0);
        Action.ShowIf(HasWork());
    }

    void Touch() {
        const auto row = List.Touch();
        if (row && Entries[*row].IsFolder) {
            Browser.Enter(Entries[*row]);
            return Fill();
        }
        // A touch that hits no row takes the choice back, and the action button follows.
        Chosen = row ? std::optional(Entries[*row].Full()) : std::nullopt;
        Action.ShowIf(HasWork());
    }

    // The list gets the event first, for its own paging. Of the buttons, whatever is neither the
    // action nor the parent is taken for a source key.
    void On(EventRecord& event) final {
        if (List.Turns(event)) return;
        if (event.Code == ZoneCode::Back) return Screen_GoTo(event, Screens::FiscalInformation);
        if (event.Code == ZoneCode::Choose) return Touch();
        if (event.Code != EventCode::Button) return;
        if (event.KeyId == Action.Value) return Work(event);
        if (event.KeyId == Parent.Value) {
            Browser.Parent();
        } else {
            SourceKeys.Select(event.KeyId);
            Browser.Start(Sources[static_cast<size_t>(SourceKeys.PressedIndex())]);
        }
        Fill();
    }

    const std::vector<Path> Sources;
    ZoneGrid List{1};
    CButtonBar SourceKeys{3};
    ZoneButton Action, Parent;
};

// Verifies the files of the folder on show together, so it needs no chosen row.
class SignedFilesScreen : public BrowserScreen {
public:
    SignedFilesScreen()
        : BrowserScreen("Fiscal.csv;PisteDaudit.csv;GrandTotal.csv", {Nf525_Folder(NfFolder::Live), "\\USB DISK"}) {}

private:
    void Open(EventRecord&) override { Begin(Zones::Verify); }

    // True with at least one file among the entries. An empty folder counts as folders only, and
    // the button stays hidden.
    bool HasWork() const override { return !std::ranges::all_of(Entries, &FolderEntry::IsFolder); }

    // Folders pass, so they do not spoil the result. The last case takes the file for a grand
    // total without testing its name, which relies on the three patterns of the browser.
    static bool IsSound(const FolderEntry& file) {
        if (file.IsFolder) return true;
        if (file.Name.IsSame("Fiscal.csv")) return FiscalDocuments_VerifyFile(file.Full()) == FileCheck::Sound;
        const bool isTrail = file.Name.IsSame("PisteDaudit.csv");
        return (isTrail ? CNfAuditTrail::VerifyFile(file.Full()) : GrandTotal_VerifyFile(file.Full())) ==
               FileCheck::Sound;
    }

    void Work(EventRecord&) override {
        // Noted before the check, so the trail tells of the inspection whatever comes out of it.
        Who.Note(AuditType::FiscalInspection, AuditCode::FiscalFilesVerified);
        // Stops at the first file that is not sound; the person gets one answer for them all.
        Fiscal_TellResult(Fiscal_WhileWaiting([&] { return std::ranges::all_of(Entries, IsSound); }));
    }
};

// One class for two screens: Recovers chooses between restoring and verifying, and with it the
// button and who is let in.
class FiscalArchivesScreen : public BrowserScreen {
public:
    explicit FiscalArchivesScreen(bool recovers)
        : BrowserScreen("ArchiveFiscal*.zip", {Nf525_Folder(NfFolder::ArchiveStore), "\\USB DISK", Nf525_CardStore()}),
          Recovers(recovers) {}

private:
    bool NeedsTechnician(const EventRecord&) const override { return Recovers; }
    void Open(EventRecord&) override { Begin(Recovers ? Zones::Restore : Zones::Verify); }
    bool HasWork() const override { return Chosen.has_value(); }

    void Work(EventRecord& event) override {
        if (!Recovers) return Verify();
        // Chosen is read without a test, here and in Verify: the action button is shown only while
        // there is a choice.
        if (NF525_HasNewerArchive(*Chosen) && !Confirm(FiscalSays::AskOlder)) return;
        // The program restarts after a successful recovery. After a refusal or a failure the
        // screen stays, and another archive can be chosen.
        if (Fiscal_AskTwice(FiscalSays::AskRestore) && Fiscal_Recover(Who, *Chosen))
            Program_End(event, ProgramEnd::Restart);
    }

    void Verify() const {
        Who.Note(AuditType::FiscalInspection, AuditCode::ArchiveVerified);
        const ArchiveCheck result = Fiscal_WhileWaiting([&] { return NF525_CheckArchive(*Chosen); });
        // An archive of another origin gets its own message; a damaged one is told as a plain
        // failure.
        if (result == ArchiveCheck::Foreign) return Tell(FiscalSays::ForeignArchive);
        Fiscal_TellResult(result == ArchiveCheck::Sound);
    }

    const bool Recovers;
};

} // namespace

void FiscalFiles_Screen(EventRecord& event) { SignedFilesScreen().Run(event); }
void ArchiveViewer_Screen(EventRecord& event) {
    // InfoScreen sets this parameter when a technician wants to recover. With another value the
    // screen verifies.
    FiscalArchivesScreen(event.ScreenParam == Screens::ArchiveViewer).Run(event);
}
