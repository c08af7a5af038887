// Prices by the number of the table.
#include "core/Bits.h"
#include "data/records/TrackSetupStore.h"
#include "gui/settings/SettingsScreen.h"
#include "gui/widgets/ButtonGroup.h"
#include "setup/tracks/TableRangesEdit.h"
#include "setup/tracks/TrackMenus.h"
#include "zones/PriceRangesZones.h"

namespace {

class PriceRangesScreen : public SettingsScreen {
    void Prepare(EventRecord&) override {
        Tables.Read(1);
        Edited = Tables.Record;
        Switch.Create(TriState_AtZone(PriceRangesZones::Switch));
        Switch.Show(Edited.PriceListByRange);
        Ranges.Draw(Edited.TableRanges);
    }

    void OnButton(EventRecord&, uint16_t) override {
        Edited.PriceListByRange ^= 1;
        Switch.Show(Edited.PriceListByRange);
    }

    void OnOther(EventRecord& event) override {
        if (event.Code == TableRangesEdit::Touched) Ranges.Edit(Edited.TableRanges, event);
    }

    void Leave(EventRecord&) override {
        if (std::ranges::equal(BytesOf(Edited), BytesOf(Tables.Record))) return;
        CTrackSetupCursor now; // others may have changed the rest
        now.Read(1);
        Mem_TakeChanges(RoomOf(now.Record), BytesOf(Tables.Record), BytesOf(Edited));
        if (!TrackSetup_Store(1, now.Record)) Tell(SettingsSay::Failure);
    }

    CTrackSetupCursor Tables;
    TrackSetupRecord Edited{};
    const TableRangesEdit Ranges{PriceRangesZones::From};
    CTriStateButton Switch;
};

} // namespace

void PriceRanges_Screen(EventRecord& event) { PriceRangesScreen().Run(event); }
