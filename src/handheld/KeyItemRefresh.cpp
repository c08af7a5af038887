#include "handheld/KeyItemRefresh.h"

#include "core/sync/Worker.h"
#include "data/keys/KeyItemLists.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

void KeyItems_RefreshIfChanged() {
    const bool hasHandhelds = SystemData.HandheldLinks > 0 || Setup().HandheldTerminals > 0;
    if (!hasHandhelds || SystemData_Get().State == DataState::UpToDate) return;
    static Worker refresh(KeyItemLists_Refresh);
    refresh.Wake();
}
