/*
 * Shows the programming screen of the menus: name, price list, weekdays, starting time and first
 * group. It runs on the server only, and menus can be changed but not erased. After a save the
 * sales pages and the menu alarms are brought in line with the new settings.
 */
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/system/Alarms.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SystemData.h"
#include "gui/settings/TableMenu.h"
#include "setup/menus/Menus.h"
#include "setup/menus/SharedOptions.h"

namespace {

class MenusMenu : public TableMenu<MenuRecord> {
public:
    MenusMenu() : TableMenu({.Title = {Diz_Menu, "MENU'"}, .OnlyOnServer = true, .Erasing = EraseRule::Never}) {
        // Without the feature for eight menus, just the first record can be reached.
        if (!SysMode_FeatureEnabled(Feature::EightMenus)) Rules.Last = 1;
    }

private:
    void Prepare(EventRecord&) override {
        const auto prices =
            OptionList::Rows(Diz_ListinoPrezzi, {"Actual", "Price list 1", "Price list 2", "Price list 3",
                                                 "Price list 4", "Price list 5", "Price list 6"});
        Fields.AddFields(Diz_Menu, {
                                       Field::Text("Description", FIELD(R, Name)),
                                       Field::Flag("Enable", FIELD(R, Enabled)),
                                       Field::Choice("Price List", FIELD(R, PriceList), prices),
                                       Field::Flag("Automatic", FIELD(R, Automatic)),
                                   });
        SharedOptions::AddWeekdays(Fields, FIELD(R, Weekdays));
        Fields.AddFields(Diz_Menu,
                         {
                             Field::Time("Enable at", FIELD(R, StartTime)),
                             Field::Choice("First Group", FIELD(R, FirstGroup), OptionList::Records<GroupRecord>()),
                         });
    }

    // Weekdays, starting time or the automatic flag may have changed, so the menu alarms are
    // replaced after the record is stored and not before.
    void Saved() override {
        SystemData_SetStatusBits(SalesPages);
        Alarms_Replace(AlarmKind::Menu);
    }
};

} // namespace

void Menus_Screen(EventRecord& event) { MenusMenu().Run(event); }
