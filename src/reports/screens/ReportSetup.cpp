/*
 * Runs two settings menus: one sets a two-bit lock for each section that can be chosen, the other
 * edits the groups of tills. Both leave their main work to the moment of leaving. The first then
 * saves if its bytes differ from the setup in force, the second rebuilds the group statistics once
 * if a group was saved or erased. The second is reached by a button of the first, which refuses
 * while the shop's day is open.
 */
#include "reports/screens/ReportSetup.h"

#include "data/store/ImportFile.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "reports/form/Section.h"
#include "reports/run/SectionEntries.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/StatUpkeep.h"
#include "zones/Screens.h"
#include "zones/SectionLocksZones.h"

namespace {

class SectionLocksMenu : public BlockMenu {
public:
    SectionLocksMenu() : BlockMenu({}) {}

private:
    void Prepare(EventRecord&) override {
        const auto locks = OptionList::Rows(Diz_Report, {"Free", "Lock to OFF", "Lock to ON"});
        Fields.Record = Settings.AsRoom();
        for (int entry = 0; entry < static_cast<int>(std::size(ChoosableSections)); entry++) {
            // Four entries share one element: entry 6 goes to element 1, place 2, two bits wide.
            // The place follows the order of ChoosableSections, so a new order there would give
            // saved locks to other sections.
            const BitField place = Field_Bits(FIELD_AT(SetupRecord, ReportSectionLocks[entry / 4]), entry % 4, 2);
            Fields.AddField(Diz_Report,
                            Field::Choice(ReportTitle_OnScreen(ChoosableSections[entry].Title), place, locks));
        }
        if (Till_IsClient()) Fields.LockUnless(Setting_IsTillsOwn);
        Aggregates.Place(SectionLocksZones::Aggregates);
        Aggregates.ShowIf(Setup().Server && !PeriodIsOpen());
    }

    // Groups of tills begin to count anew when they change.
    static bool PeriodIsOpen() { return ReportDay_Read(CSetupList::Of(false, StatSite::Shop).Folder).has_value(); }

    void OnButton(EventRecord& event, uint16_t) override {
        if (PeriodIsOpen()) return Tell(SettingsSay::NotNow, {Word("before the day is closed")});
        Screen_GoTo(event, Screens::ReportAggregates);
    }

    void Leave(EventRecord&) override {
        // Equal bytes mean that nothing was changed, so merely looking in causes neither a save
        // nor a new cycle.
        if (std::ranges::equal(Settings.AsRoom(), BytesOf(Setup()))) return;
        if (!Settings.Save()) return Tell(SettingsSay::Failure);
        if (Till_IsServer()) SystemData_NextCycle(); // what is locked there is locked at its clients
    }

    SetupEdit Settings;
    ZoneButton Aggregates;
};

class AggregatesMenu : public TableMenu<ReportAggregateRecord> {
public:
    AggregatesMenu() : TableMenu({}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.AddField(Diz_Cliente, Field::Text("NAME", FIELD(R, Name)));
        // Till 1 has bit 0 and till 32 bit 31.
        for (int till = 1; till <= 32; till++)
            Fields.AddField(Diz_Report,
                            Field::Flag(Stringx("POS #|2L", {till}), Field_Bits(FIELD(R, TerminalMask), till - 1)));
    }

    bool Saving() override {
        // The record carries its own number because the report screen takes the group from it.
        Edited.AggregateNumber = static_cast<uint8_t>(Number);
        return HasChanged = true;
    }

    bool Erase(uint16_t n) override {
        // Has to be read before the erase, while it can still be seen whether there is a group to
        // remove.
        HasChanged |= TableCursor<R>().Read(n);
        return TableMenu::Erase(n);
    }

    void Leave(EventRecord&) override {
        if (!HasChanged) return;
        // The lambda's end takes the wait box away before a failure is told.
        const bool isRebuilt = [] {
            const WaitBox wait(SettingsSay::Executing);
            return ReportAggregates_Rebuild(CSetupList::Of(false, StatSite::Shop));
        }();
        if (!isRebuilt) Tell(SettingsSay::Failure);
    }

    bool HasChanged = false;
};

} // namespace

void ReportSectionLocks_Screen(EventRecord& event) { SectionLocksMenu().Run(event); }
void ReportAggregates_Screen(EventRecord& event) { AggregatesMenu().Run(event); }
