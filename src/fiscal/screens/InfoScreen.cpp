// What this till is and who it belongs to; copies of its fiscal data, and what only a technician may change.
#include "core/file/UsbDisk.h"
#include "data/store/Hooks.h"
#include "data/system/SystemInfo.h"
#include "fiscal/archive/ArchiveInfo.h"
#include "fiscal/archive/ArchiveStore.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/export/DatabaseExport.h"
#include "fiscal/files/FileSet.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/files/IdentityChecks.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalLogWindow.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "platform/Thread.h"
#include "zones/FiscalInformationZones.h"
#include "zones/RestaurantIdentityZones.h"

namespace {

// Works with two copies of the identity: Stored is what the disk holds, Shop takes the changes
// made with the buttons. Leave compares them and writes Shop if they differ. Turn looks for a USB
// disk meanwhile, and shows or hides the copy buttons accordingly.
class InfoScreen : public FiscalScreen {
    using Zones = FiscalInformationZones;
    static constexpr uint32_t LookEveryMs = 1000;

    void Open(EventRecord&) override {
        HasShop = NF525_ReadRestaurantData(Stored);
        Shop = Stored;
        ShowLines();
        // Places the whole range of buttons first; the lines below then hide what this person or
        // this state of the till does not allow.
        for (uint8_t zone = Zones::CopyDatabase; zone <= Zones::YearStart; zone++) ButtonAt(zone).Place(zone);
        // Without a readable identity the till does not count as closed, so neither the year start
        // nor the Siret can be changed.
        const bool isClosed = HasShop && NF525_ReadOutOfWork();
        for (const uint8_t zone : {Zones::Recover, Zones::Upload, Zones::Refurbish})
            ButtonAt(zone).ShowIf(Who.IsTechnician());
        ButtonAt(Zones::YearStart).ShowIf(Who.IsTechnician() && isClosed);
        // Offered while the Siret is still the fourteen zeros that CompanyForm stores for a typed
        // "0".
        ButtonAt(Zones::Siret).ShowIf(isClosed && Stringx("|t", {Shop.Siret}) == "00000000000000");
        Zone_ShowLine(Zones::YearText, Fiscal_YearStartText(Shop.YearStart));
        PlaceSwitch(Bakery, Zones::Bakery, Shop.BakeryMode);
        // The switch appears only while notes are printed, so this screen can turn them off but
        // not on again once that is saved.
        if (Shop.PrintsNotes) PlaceSwitch(Notes, Zones::Notes, true);
        LookForDisk();
    }

    static void ShowLines() {
        std::vector<Stringx> lines = System_GetInfoLines();
        lines.resize(Zones::LineLast - Zones::Line - 1, "");
        lines.emplace_back(Stringx("NF System Rel. : |i", {ArchiveRelease}));
        lines.emplace_back(Stringx("CryptoLib Rel. : |t", {NfCryptoRelease}));
        for (size_t i = 0; i < lines.size(); i++) Zone_ShowLine(Zones::Line + i, lines[i]);
    }

    static void PlaceSwitch(CTriStateButton& button, uint8_t zone, bool isOn) {
        constexpr uint16_t SelectedTwin = 200;
        const TouchZone place = ScreenLayout_Zone(zone);
        button.Create(
            {zone, {place.X0, place.Y0, 0, 0}, place.Value, static_cast<uint16_t>(place.Value - SelectedTwin)});
        button.SetState(isOn ? ButtonLook::Selected : ButtonLook::Normal);
    }

    // Holds for zones from CopyDatabase to YearStart, which must be consecutive; the array has one
    // button for each.
    ZoneButton& ButtonAt(uint8_t zone) { return Buttons[zone - Zones::CopyDatabase]; }

    void LookForDisk() {
        LastLook = Ticks_Now();
        const bool hasDisk = UsbDisk::Find().has_value();
        for (uint8_t zone = Zones::CopyDatabase; zone <= Zones::Purge; zone++) ButtonAt(zone).ShowIf(hasDisk);
    }

    void Turn(EventRecord& event) override {
        // May log off, which is why Running is tested after it and not before.
        FiscalScreen::Turn(event);
        if (!event.Running || Ticks_Now() - LastLook < LookEveryMs) return;
        LookForDisk();
        if (ServiceDiskIsIn()) Screen_GoTo(event, Screens::ServiceMenu);
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return LogOff(event);
        if (event.Code == ZoneCode::Leave) {
            // Cleared so that the target does not take a leftover parameter for its own.
            event.ScreenParam = 0;
            return Screen_GoToKeyTarget(event);
        }
        if (event.Code != EventCode::Button) return;
        switch (event.KeyId) {
        case Zones::CopyDatabase: return Copy(AuditCode::DatabaseExported, NF525_ExportDatabase);
        case Zones::CopyFiles: return Copy(AuditCode::FiscalFilesExported, NF525_CopyFiscalCsv);
        case Zones::CopyArchives:
            if (!NF525_HasArchives()) return Tell(FiscalSays::NoData);
            return Copy(AuditCode::ArchivesExported, NF525_CopyArchiveStore);
        case Zones::Purge: return NF525_ExportArchiveToUsb(Who.Number);
        case Zones::Recover:
            // Tells the archive screen to restore, not just to verify.
            event.ScreenParam = Screens::ArchiveViewer;
            return Screen_GoTo(event, Screens::ArchiveViewer);
        case Zones::Upload: return Screen_GoTo(event, Screens::ArchiveUpload);
        case Zones::Refurbish: return Refurbish(event);
        case Zones::Siret: return AskSiret(event);
        case Zones::YearStart:
            Shop.YearStart = Fiscal_AskYearStart(Shop.YearStart).value_or(+Shop.YearStart);
            return Zone_ShowLine(Zones::YearText, Fiscal_YearStartText(Shop.YearStart));
        case Zones::Bakery:
            // For a manager the switch shows the mode but does not turn.
            if (Who.IsTechnician()) Shop.BakeryMode = Bakery.Toggle() == ButtonLook::Selected;
            return;
        case Zones::Notes: Shop.PrintsNotes = Notes.Toggle() == ButtonLook::Selected; return;
        }
    }

    // A technician's copy is noted before it is made, so the trail has it even if the copying
    // fails. For others nothing is noted here; the number goes along to the copying function.
    void Copy(AuditCode what, bool (*copy)(const Path&, uint16_t)) const {
        if (Who.IsTechnician()) Who.Note(AuditType::Maintenance, what);
        Fiscal_TellResult(Fiscal_WhileWaiting([&] { return copy("\\USB DISK", Who.Number); }));
    }

    void Refurbish(EventRecord& event) {
        if (!Confirm(FiscalSays::Sure)) return;
        if (const Refurbishing may = NF525_MayRefurbish(); may != Refurbishing::Done)
            return Tell(may == Refurbishing::NeedsPurge ? FiscalSays::NeedsPurge : FiscalSays::NeedsDailyZ);
        // The log window lives inside this lambda, so it is gone before the result is told.
        const bool isDone = [&] {
            FiscalLogWindow log;
            const Refurbishing result = NF525_RefurbishTerminal(Who.Name, log);
            log.End();
            return result == Refurbishing::Done;
        }();
        if (!isDone) return Fiscal_TellResult(false);
        // Makes Leave return at once; otherwise it could write the old identity back onto the
        // refurbished till.
        HasShop = false;
        // A failed reset is told, but the restart follows all the same, as the fiscal part is
        // already done.
        if (!Fiscal_WhileWaiting([] { return ResetOperatingData(); })) Fiscal_TellResult(false);
        Program_End(event, ProgramEnd::Restart);
    }

    void AskSiret(EventRecord& event) {
        // One less than the array, to leave room for the closing zero.
        const auto siret = AskText("Siret", "", sizeof Stored.Siret - 1);
        if (!siret) return;
        if (!NfRestaurantData_MayHaveSiret(Stored, *siret)) return Tell(FiscalSays::WrongValue);
        if (!Fiscal_AskTwice(FiscalSays::AskSave)) return;
        // Both copies get the number. Stored is written now, without the pending changes in Shop;
        // Leave may write Shop afterwards and would bring the old number back if it were missing
        // there.
        siret->CopyTo(Stored.Siret, '\0');
        siret->CopyTo(Shop.Siret, '\0');
        // Noted once it is on disk. The program restarts in both cases.
        if (NF525_WriteRestaurantData(Stored))
            Who.Note(AuditType::EditorFunction, AuditCode::SiretTyped, Stringx("Siret: |t", {*siret}));
        Program_End(event, ProgramEnd::Restart);
    }

    // The till starts anew with what was changed.
    void Leave(EventRecord& event) override {
        if (!HasShop) return;
        // Turning the notes off needs two confirmations. A refusal puts the old value back, and
        // because this comes before the comparison below, it no longer counts as a change.
        if (Shop.PrintsNotes != Stored.PrintsNotes && !Fiscal_AskTwice(FiscalSays::AskNoNotes))
            Shop.PrintsNotes = Stored.PrintsNotes;
        const bool bakery = Shop.BakeryMode != Stored.BakeryMode, year = Shop.YearStart != Stored.YearStart,
                   notes = Shop.PrintsNotes != Stored.PrintsNotes;
        // With nothing changed there is no write and no restart.
        if (!bakery && !year && !notes) return;
        if (bakery)
            Who.Note(AuditType::DocumentedSetting,
                     Shop.BakeryMode ? AuditCode::BakeryModeOn : AuditCode::BakeryModeOff);
        if (year)
            Who.Note(
                AuditType::FiscalYearChanged, AuditCode::None,
                Stringx("|s -> |s", {Fiscal_YearStartText(Stored.YearStart), Fiscal_YearStartText(Shop.YearStart)}));
        if (notes) Who.Note(AuditType::OptionalSlipsOff, AuditCode::None);
        // The changes are in the audit trail by now. A failed write is told, and the program
        // restarts nevertheless.
        if (!NF525_WriteRestaurantData(Shop)) Fiscal_TellResult(false);
        Program_End(event, ProgramEnd::Restart);
    }

    NfRestaurantData Stored{}, Shop{};
    bool HasShop = false;
    std::array<ZoneButton, Zones::YearStart - Zones::CopyDatabase + 1> Buttons;
    CTriStateButton Bakery, Notes;
    uint32_t LastLook = 0;
};

// Shows the identity once, on opening, and changes nothing; Back is the one event it answers.
class IdentityScreen : public FiscalScreen {
    void Open(EventRecord&) override {
        // Starts zeroed, so the texts are empty until the file has been read.
        NfRestaurantData shop{};
        NF525_ReadRestaurantData(shop);
        const Stringx lines[] = {{"|t", {shop.Company}},
                                 {"|t", {shop.Address}},
                                 {"|t |t |t", {shop.PostalCode, shop.City, shop.Country}},
                                 {"Code Naf: |t", {shop.NafCode}},
                                 {"Siret : |t", {shop.Siret}},
                                 {"N. TVA : |t", {shop.VatNumber}},
                                 {"Exercice Fiscal : |s", {Fiscal_YearStartText(shop.YearStart)}}};
        for (size_t i = 0; i < std::size(lines); i++) Zone_ShowLine(RestaurantIdentityZones::Line + i, lines[i]);
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) Screen_GoTo(event, Screens::FiscalInformation);
    }
};

} // namespace

void Nf525Info_Screen(EventRecord& event) { InfoScreen().Run(event); }
void RestaurantIdentity_Screen(EventRecord& event) { IdentityScreen().Run(event); }

// Asks first, then insists that the till is out of work. A technician's purge is noted before the
// export starts, whatever its outcome. Each result leads to one message, so callers have nothing
// to report.
void NF525_ExportArchiveToUsb(uint16_t user) {
    if (!Confirm(FiscalSays::Sure)) return;
    if (!NF525_ReadOutOfWork()) return Tell(FiscalSays::NeedsDailyZ);
    if (user == NoOperator) NF525_AuditEvent(AuditedOn::EveryTill, AuditType::Maintenance, user, AuditCode::PurgeDone);
    switch (const StoreExport result = Fiscal_WhileWaiting([&] { return NF525_ExportArchiveStore(user); })) {
    case StoreExport::Done:
    case StoreExport::Failed: return Fiscal_TellResult(result == StoreExport::Done);
    case StoreExport::NothingThere: return Tell(FiscalSays::NoData);
    case StoreExport::NoRoom: return Tell(FiscalSays::NoRoom);
    case StoreExport::IsThere: return Tell(FiscalSays::IsThere);
    case StoreExport::NoDisk: return Tell(FiscalSays::NoDisk);
    }
}
