// Prices by the time of day: five spans of time for each kind of bill.
#include "data/records/TimeRanges.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "setup/tracks/TableRangesEdit.h"
#include "setup/tracks/TrackMenus.h"
#include "zones/TimeRangesZones.h"

namespace {

using Zones = TimeRangesZones;
constexpr uint8_t ClearRanges = 206, StartTouched = 243, EndTouched = 244;
constexpr int RangeCount = 6, OtherTables = RangeCount, Days = 7, Slots = 5;

void SetPriceList(TimeSlot& slot, int range, uint32_t list) {
    const BitField places[] = {FIELD(TimeSlot, PriceList1),    FIELD(TimeSlot, PriceList2), FIELD(TimeSlot, PriceList3),
                               FIELD(TimeSlot, PriceList4),    FIELD(TimeSlot, PriceList5), FIELD(TimeSlot, PriceList6),
                               FIELD(TimeSlot, OtherPriceList)};
    places[range].Set(RoomOf(slot), list);
}

class TimeRangesScreen : public SettingsScreen {
    void Prepare(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t) override;
    void OnOther(EventRecord&) override;
    void Update() override;
    void Leave(EventRecord&) override;
    void AskTime(bool isEnd);

    TimeSlot& Slot() { return Edited[Kind].Slots[SlotShown]; }
    static uint8_t ListZone(int range) {
        return static_cast<uint8_t>(range == OtherTables ? Zones::OtherList : Zones::List + range);
    }

    TimeRangeRecord Edited[TrackKinds]{}, Before[TrackKinds]{};
    int Kind = 0, SlotShown = 0;
    const TableRangesEdit Ranges{Zones::From};
    CTriStateButton Switch, DayKeys[Days];
    CButtonBar SlotKeys{Slots}, KindKeys{TrackKinds};
    CButton Lists[RangeCount + 1];
};

void TimeRangesScreen::Prepare(EventRecord&) {
    for (uint16_t kind = 0; kind < TrackKinds; kind++) {
        if (CTimeRangeCursor stored; stored.Read(kind + 1)) Before[kind] = Edited[kind] = stored.Record;
        TriStateSpec key = TriState_AtZone(static_cast<uint8_t>(Zones::Kind + kind));
        key.Caption = OptionList::Records<TrackSetupRecord>().NameOf(kind + 1);
        if (!key.Caption.IsEmpty()) KindKeys.Add(key);
    }
    Switch.Create(TriState_AtZone(Zones::Switch));
    for (uint8_t day = 0; day < Days; day++) DayKeys[day].Create(TriState_AtZone(Zones::Day + day));
    for (uint8_t slot = 0; slot < Slots; slot++) SlotKeys.Add(TriState_AtZone(Zones::Slot + slot));
    KindKeys.ReleaseAll();
    SlotKeys.ReleaseAll();
    Update();
}

void TimeRangesScreen::Update() {
    KindKeys.Select(static_cast<uint16_t>(Zones::Kind + Kind));
    SlotKeys.Select(static_cast<uint16_t>(Zones::Slot + SlotShown));
    Switch.Show(Slot().On);
    for (int day = 0; day < Days; day++) DayKeys[day].Show(Slot().Weekdays >> day & 1);
    Zone_DrawValue(Zones::Start, {"|O", {Slot().Start}});
    Zone_DrawValue(Zones::End, {"|O", {Slot().End}});
    Ranges.Draw(Edited[Kind].TableRanges, !TrackSetup_Of(Kind).Record.AutoTrackId);
    for (int range = 0; range <= OtherTables; range++) {
        const TouchZone zone = ScreenLayout_Zone(ListZone(range));
        const int list = Slot().PriceList(range);
        Lists[range].Show(false);
        if (list >= TimeSlot::NoPriceList || (range == OtherTables && Kind != 0)) continue;
        Lists[range].Create({ListZone(range), zone.Area(), static_cast<uint16_t>(zone.Value + list)});
        Lists[range].Show();
    }
}

void TimeRangesScreen::OnButton(EventRecord&, uint16_t key) {
    if (key == Zones::Switch) Slot().On ^= 1;
    if (key >= Zones::Day && key < Zones::Day + Days) Slot().Weekdays ^= 1 << (key - Zones::Day);
    if (key >= Zones::Slot && key <= Zones::SlotLast) SlotShown = key - Zones::Slot;
    if (key >= Zones::Kind && key <= Zones::KindLast) Kind = key - Zones::Kind;
    for (int range = 0; range <= OtherTables; range++)
        if (key == ListZone(range)) SetPriceList(Slot(), range, (Slot().PriceList(range) + 1) % TimeSlot::NoPriceList);
}

void TimeRangesScreen::OnOther(EventRecord& event) {
    if (event.KeyChar != EventRecord::NoKey) return; // a typed letter has the code of the start time
    switch (event.Code) {
    case TableRangesEdit::Touched: return Ranges.Edit(Edited[Kind].TableRanges, event);
    case StartTouched: return AskTime(false);
    case EndTouched: return AskTime(true);
    case ClearRanges: std::ranges::fill(Edited[Kind].TableRanges, NumberRange{0, UINT16_MAX});
    }
}

void TimeRangesScreen::AskTime(bool isEnd) {
    const auto time = Keyboard_Ask({{"|t hh:mm", {Word(isEnd ? "To" : "From")}}, KeyMode::Time, KeyboardPage::Amount});
    if (time)
        (isEnd ? FIELD(TimeSlot, End) : FIELD(TimeSlot, Start)).Set(RoomOf(Slot()), static_cast<uint32_t>(time->Value));
}

void TimeRangesScreen::Leave(EventRecord&) {
    constexpr uint8_t ofTimeRanges = 2;
    for (uint16_t kind = 0; kind < TrackKinds; kind++) {
        if (std::ranges::equal(BytesOf(Edited[kind]), BytesOf(Before[kind]))) continue;
        for (TimeSlot& slot : Edited[kind].Slots) slot.Handled = 0;
        if (!MasterEdit<TimeRangeRecord>::Store(kind + 1, Edited[kind])) return Tell(SettingsSay::Failure);
        SystemData_MixTotal(ofTimeRanges);
    }
}

} // namespace

void TimeRanges_Screen(EventRecord& event) { TimeRangesScreen().Run(event); }
