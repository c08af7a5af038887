// Which sections, and of which period.
#include "core/Colours.h"
#include "core/file/DataFolders.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/IconFile.h"
#include "gui/screen/ScreenLayout.h"
#include "platform/BoardTraits.h"
#include "reports/ReportMessages.h"
#include "reports/closing/ZClosing.h"
#include "reports/run/SectionEntries.h"
#include "reports/screens/ReportScreens.h"
#include "zones/Codes.h"
#include "zones/ReportPeriodZones.h"
#include "zones/ReportSectionsZones.h"
#include "zones/Theme.h"

namespace {

// On and Off can be switched by touch. The locked ones are shown but fixed, and Hidden gets no
// picture.
enum class Choice { Off, On, LockedOn, LockedOff, Hidden };

// Only the upper left corner of the zone counts; the picture is not fitted to its size.
void DrawAtZone(size_t zone, const Path& file) {
    const TouchZone place = ScreenLayout_Zone(zone);
    const CImage picture(file, PictureKey::Corner);
    App.DrawImageTransparent(ClassCApp::ScreenLayer, picture, place.X0, place.Y0);
}

void DrawIconAt(size_t zone, uint16_t number) { DrawAtZone(zone, Icon_File(number)); }

// On these boards a closing must have the financial section: FirstChoice locks it on, whatever the
// shop's own lock says, even Hidden.
bool ClosesWithFinancialPage() {
    constexpr uint8_t boards[] = {9, 10, 15, 18, 19};
    return std::ranges::find(boards, Board_GetType()) != std::end(boards);
}

// The law wants months and years closed, also where only days are counted.
bool AreAllPeriodsClosed(ReportKind kind) { return kind == ReportKind::Closing && Setup().Country == Region::France; }

// Lets the operator switch sections on and off. Choices is what the screen shows and the mask in
// Operator is what gets stored, so each change must reach both.
class SectionsScreen : public ReportScreen {
    // Two bits a slot: DocumentSlot is 3, so its bits are 6 and 7, and the value 2 there gives 2
    // << 6 = 0x80. The whole mask is compared, so a single bit set in another slot already makes
    // it differ.
    static constexpr uint64_t DocumentsAlone = 0x80; // locked on: there is no period to choose then

    void Open(EventRecord& event) override {
        event.ScreenParam = 0;
        CWaiterCursor stored;
        // Taken from the store before FirstChoice puts the locks into the operator's mask, so a
        // change made by a lock alone is also seen and saved by Confirm. A waiter that cannot be
        // read counts as 0.
        MaskBefore = stored.Read(Operator.Number) ? +stored.Record.ReportMask : 0;
        for (size_t entry = 0; entry < Choices.size(); entry++) {
            Choices[entry] = FirstChoice(entry);
            Draw(entry);
            DrawCaption(entry);
        }
        AllowConfirm();
    }

    // Locks go into the operator's own choice.
    Choice FirstChoice(size_t entry) {
        const ReportSlot slot = ChoosableSections[entry].Slot;
        // A required section goes before the shop's lock, which is then not asked.
        const bool isRequired =
            slot == FinancialSlot && Operator.Kind == ReportKind::Closing && ClosesWithFinancialPage();
        const SectionLock lock = isRequired ? SectionLock::On : SectionLock_Of(entry);
        // Leaves before the mask is touched, so the operator's bits for a hidden section stay as
        // they were.
        if (lock == SectionLock::Hidden) return Choice::Hidden;
        if (lock != SectionLock::Free) {
            Operator.SetSection(slot, lock == SectionLock::On);
            return lock == SectionLock::On ? Choice::LockedOn : Choice::LockedOff;
        }
        // The two bits of a slot are the index: 0 off, 1 locked off, 2 locked on, 3 on. For
        // managers the personal locks do not hold: 2 gives On to a manager and LockedOn to
        // another.
        constexpr Choice ofManagers[] = {Choice::Off, Choice::Off, Choice::On, Choice::On};
        constexpr Choice ofOthers[] = {Choice::Off, Choice::LockedOff, Choice::LockedOn, Choice::On};
        return (Operator.Record.Manager ? ofManagers : ofOthers)[Operator.Section(slot)];
    }

    // The four corners of the Pictures zone are picture numbers: X0 off, Y0 on, X1 locked on, Y1
    // locked off. Only a free entry takes a touch.
    void Draw(size_t entry) const {
        const size_t zone = ReportSectionsZones::Entry + entry;
        const TouchZone pictures = ScreenLayout_Zone(ReportSectionsZones::Pictures);
        const Choice choice = Choices[entry];
        const bool isFree = choice == Choice::Off || choice == Choice::On;
        const int button = choice == Choice::On ? pictures.Y0 : pictures.X0;
        if (isFree)
            DrawAtZone(zone, Path("|s\\Button_|3#.bmp", {DataFolder(DataFolders::Icons), button}));
        else if (choice != Choice::Hidden)
            DrawIconAt(zone, choice == Choice::LockedOn ? pictures.X1 : pictures.Y1);
        ScreenLayout_EnableZone(zone, isFree);
    }

    // The Caption zone is relative to each entry, with X1 and Y1 as width and height. An entry at
    // 100 with a caption at 10 and a width of 200 gives 110 to 309, as the box includes its last
    // pixel.
    static void DrawCaption(size_t entry) {
        const TouchZone place = ScreenLayout_Zone(ReportSectionsZones::Entry + entry),
                        text = ScreenLayout_Zone(ReportSectionsZones::Caption);
        const int x = place.X0 + text.X0, y = place.Y0 + text.Y0;
        DrawInBox(ClassCApp::ScreenLayer, {x, y, x + text.X1 - 1, y + text.Y1 - 1},
                  ReportTitle_OnScreen(ChoosableSections[entry].Title).View(),
                  {{static_cast<Face>(text.Code), 24}, Theme::White, NoColour, 'C', 'C'}, Breaks::Never);
    }

    // A report needs at least one section, and one that is locked on will do.
    void AllowConfirm() const {
        const auto isOn = [](Choice choice) { return choice == Choice::On || choice == Choice::LockedOn; };
        ScreenLayout_EnableZone(ReportSectionsZones::Confirm, std::ranges::any_of(Choices, isOn));
    }

    void On(EventRecord& event) override {
        switch (event.Code) {
        case ZoneCode::Choose: return Toggle(event.Arg);
        case ZoneCode::Confirm: return Confirm(event);
        case EventCode::Captured:
        case ZoneCode::Back: return Screen_GoTo(event, Screens::ReportMenu);
        case ZoneCode::Leave: return Screen_GoToKeyTarget(event);
        }
    }

    // Expects free entries only, as Draw disables the zones of the others; a locked one would
    // become On here. The slot is set along with the choice, because Confirm stores the mask and
    // does not look at Choices.
    void Toggle(size_t entry) {
        if (entry >= Choices.size()) return;
        Choices[entry] = Choices[entry] == Choice::On ? Choice::Off : Choice::On;
        Operator.SetSection(ChoosableSections[entry].Slot, Choices[entry] == Choice::On);
        Draw(entry);
        AllowConfirm();
    }

    // Only the choice is stored: another till may have changed the rest of the waiter meanwhile.
    void Confirm(EventRecord& event) {
        // Reads the waiter afresh and replaces only the mask. An unchanged mask costs no reading,
        // and a waiter that is not found is passed over. When writing fails, the screen stays.
        const uint64_t mask = Operator.Record.ReportMask;
        if (CWaiterCursor stored; mask != MaskBefore && stored.Read(Operator.Number)) {
            stored.Record.ReportMask = mask;
            if (!stored.Write()) return Tell(ReportSays::Failure, {Word("Report  ")});
        }
        // The period holds when the next screen is skipped; otherwise the period screen sets it
        // anew.
        Operator.Period = ReportPeriod::Day;
        const bool hasPeriods =
            mask != DocumentsAlone && (Setup().PeriodSelector != 0 || AreAllPeriodsClosed(Operator.Kind));
        Screen_GoTo(event, hasPeriods ? Screens::ReportPeriod : Screens::DayReport);
    }

    std::array<Choice, std::size(ChoosableSections)> Choices{};
    uint64_t MaskBefore = 0;
};

// Offers the periods that the shop, the law and the operator's rights allow. Only what Offer has
// drawn is enabled for touch.
class PeriodScreen : public ReportScreen {
    void Open(EventRecord& event) override {
        const bool hasAll = AreAllPeriodsClosed(Operator.Kind);
        // With nothing to choose, the day is taken at once.
        if (Setup().PeriodSelector == 0 && !hasAll) return Take(event, ReportPeriod::Day);
        Offer(ReportPeriod::Day);
        Offer(ReportPeriod::Shifts);
        // Day and shifts are offered by now; an operator bound to daily reports gets no more than
        // these.
        if (!Operator.Record.Manager && Operator.Record.ZReportOnlyDaily) return;
        Offer(ReportPeriod::Month);
        if (hasAll || Setup().PeriodSelector == static_cast<uint8_t>(ReportPeriod::Year)) Offer(ReportPeriod::Year);
    }

    // Draws the period and opens its zone. The number of the period is the offset of both its
    // zones, so the layout must keep the order of ReportPeriod.
    static void Offer(ReportPeriod period) {
        const size_t zone = ReportPeriodZones::Period + static_cast<size_t>(period);
        const TouchZone text = ScreenLayout_Zone(ReportPeriodZones::Caption + static_cast<size_t>(period));
        if (text.Value != 0) DrawIconAt(zone, text.Value);
        DrawInBox(ClassCApp::ScreenLayer, {text.X0, text.Y0, text.X0 + text.X1 - 1, text.Y0 + text.Y1 - 1},
                  Stringx("|t", {Period_Name(period)}).View(),
                  {{static_cast<Face>(text.Code), 38}, Color_FromIndex(text.Arg), NoColour, 'C', 'C'}, Breaks::Never);
        ScreenLayout_EnableZone(zone, true);
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Screen_GoTo(event, Screens::ReportSections);
        // The argument becomes a ReportPeriod below, so numbers above Shifts are turned away
        // first.
        if (event.Code != ZoneCode::Choose || event.Arg > static_cast<int>(ReportPeriod::Shifts)) return;
        const auto period = static_cast<ReportPeriod>(event.Arg);
        // A reading may be of any period, while a closing has to be in turn. If it is not, the
        // check itself tells so and the screen stays.
        if (Operator.Kind == ReportKind::Reading || ZClosing::IsInTurnOrTell(period)) Take(event, period);
    }

    // Leaves the period in the shared operator, where it outlives this screen.
    void Take(EventRecord& event, ReportPeriod period) {
        Operator.Period = period;
        Screen_GoTo(event, Screens::DayReport);
    }
};

} // namespace

void ReportSections_Screen(EventRecord& event) { SectionsScreen().Run(event); }
void ReportPeriod_Screen(EventRecord& event) { PeriodScreen().Run(event); }
