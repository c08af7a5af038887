/*
 * Switches off the settings and menus whose feature is left out: the settings in memory only, the
 * menus in their table.
 */
#include "data/system/FeatureLimits.h"

#include "data/records/Menus.h"
#include "data/system/SetupRecord.h"

void SysMode_ApplyFeatureLimits() {
    SetupRecord settings = Setup();
    if (!SysMode_FeatureEnabled(Feature::NetworkRole)) settings.Networked = settings.Server = settings.RoleBit7 = 0;
    if (!SysMode_FeatureEnabled(Feature::CourseLevels)) settings.PresetLevelCourse = 0;
    Setup_Use(settings);
    if (SysMode_FeatureEnabled(Feature::EightMenus)) return;
    for (CMenuCursor& menu : Table<MenuRecord>()) {
        // Menu 1 is passed over, and menus already off aren't written again.
        if (menu.Number == 1 || !menu.Record.Enabled) continue;
        menu.Record.Enabled = 0;
        menu.Write();
    }
}
