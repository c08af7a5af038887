/*
 * Lets people into the fiscal screens and out again, and does what those screens have in common.
 * Enter checks TheInspector, copies it to Who and calls the screen's Open; Turn watches the key
 * and LogOff clears TheInspector, so the next fiscal screen asks for access again. The rest shows
 * lines, asks for the start of the year and recovers from an archive.
 */
#include "fiscal/screens/FiscalDesk.h"

#include "data/system/SystemData.h"
#include "fiscal/archive/Recovery.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Theme.h"

void Inspector::Note(AuditType type, AuditCode code, const Stringx& note) const {
    // The caller is not told of a failed entry; it is kept as a fault in the system data, and
    // LogOff then restarts the program.
    if (!NfAuditTrail.Append({type, code, Name, note})) SystemData_SetStateAndSave(FiscalFault::AuditTrail);
}

void FiscalScreen::Enter(EventRecord& event) {
    if (!TheInspector || (NeedsTechnician(event) && !TheInspector->IsTechnician()))
        return Screen_GoTo(event, Screens::FiscalAccess);
    Who = *TheInspector;
    Open(event);
}

void FiscalScreen::Turn(EventRecord& event) {
    // A changed key ends the session as much as a removed one, since it is compared with the key
    // at the time of access.
    if (event.Running && OperatorKey_OnReader() != Who.Key) LogOff(event);
}

void FiscalScreen::LogOff(EventRecord& event) {
    TheInspector.reset();
    if (event.ExitAfterwards || SystemData_Get().Nf525State != FiscalFault::None)
        Program_End(event, ProgramEnd::Restart);
    else
        Screen_GoTo(event, Screens::Start);
}

void Zone_ShowLine(size_t zone, const Stringx& text, char align) {
    const TouchZone place = ScreenLayout_Zone(zone);
    // X1 and Y1 are width and height here, the box includes its last pixel: from 10 with width 100
    // it ends at 109.
    const Rect box{place.X0, place.Y0, place.X0 + place.X1 - 1, place.Y0 + place.Y1 - 1};
    App.FillRect(ClassCApp::ScreenLayer, box, Theme::Tray);
    DrawInBox(ClassCApp::ScreenLayer, box, text.View(),
              {{static_cast<Face>(place.Code), place.Arg}, Theme::White, NoColour, align, 'C'}, Breaks::Never);
}

// 3112 is shown as 31/12.
Stringx Fiscal_YearStartText(uint16_t start) { return Stringx("|2#/|2#", {start / 100, start % 100}); }

std::optional<uint16_t> Fiscal_AskYearStart(uint16_t now) {
    const auto typed = Keyboard_Ask(
        {.Title = Fiscal_YearStartText(now) + " ( JJ/MM )", .Mode = KeyMode::DayMonth, .Page = KeyboardPage::Digits});
    return typed ? std::optional(static_cast<uint16_t>(typed->Value)) : std::nullopt;
}

void Fiscal_TellNotRecovered(const Path& archive) {
    Tell(NF525_HasOtherKeys(archive) ? FiscalSays::NotRecoveredWithoutKeys : FiscalSays::NotRecovered);
}

bool Fiscal_Recover(const Inspector& who, const Path& archive) {
    who.Note(AuditType::Maintenance, AuditCode::Recovery);
    const ArchiveCheck result = Fiscal_WhileWaiting([&] {
        // Without a snapshot the recovery is not begun, and the outcome counts as damaged.
        return NF525_SaveSnapshot(Snapshot::BeforeRecovery) ? NF525_RecoverFromArchive(archive) : ArchiveCheck::Damaged;
    });
    switch (result) {
    case ArchiveCheck::Sound: Fiscal_TellResult(true); break;
    case ArchiveCheck::Foreign: Tell(FiscalSays::ForeignArchive); break;
    case ArchiveCheck::Damaged: Fiscal_TellNotRecovered(archive); break;
    }
    return result == ArchiveCheck::Sound;
}
