#include "data/records/Marks.h"

#include "data/system/SystemData.h"

namespace {

bool SameText(const auto& a, const auto& b) { return Text(a) == Text(b); }

} // namespace

ChangeMarks MarksOf(const GroupRecord& a, const GroupRecord& b) {
    ChangeMarks marks;
    const bool sameName = SameText(a.Name, b.Name);
    const bool sameSort = a.PrioritySort == b.PrioritySort && a.NameSort == b.NameSort;
    const bool sameLook = a.HandheldKeyStyle == b.HandheldKeyStyle && std::ranges::equal(a.Grids, b.Grids) &&
                          std::ranges::equal(a.BackColours, b.BackColours) &&
                          std::ranges::equal(a.KeyStyles, b.KeyStyles);
    marks.MasterData = !sameName || !sameSort || a.SpareFlag != b.SpareFlag;
    if (!sameName || a.EnabledOnRqm != b.EnabledOnRqm) {
        marks.KeyPages = AllPages;
    } else if (!sameSort || !sameLook) {
        marks.KeyPages = SalesPages;
        marks.RenderedMenus = true;
    }
    return marks;
}

ChangeMarks MarksOf(const WaiterRecord& a, const WaiterRecord& b) {
    const bool sameKey = a.Disabled == b.Disabled && a.ExcludeFromRqm == b.ExcludeFromRqm && a.Photo == b.Photo &&
                         a.MenuSlots == b.MenuSlots && InCapitals(Text(a.Name)) == InCapitals(Text(b.Name));
    const bool sameAccess = a.AllTables == b.AllTables && a.Manager == b.Manager && a.VoidRefund == b.VoidRefund &&
                            a.ChangePriceList == b.ChangePriceList && a.Finalize == b.Finalize &&
                            a.ChangePrice == b.ChangePrice && SameText(a.Name, b.Name) &&
                            SameText(a.KeyCode, b.KeyCode);
    const bool sameOnHandhelds = a.SendToHandhelds == b.SendToHandhelds && a.Disabled == b.Disabled &&
                                 a.Offer == b.Offer && SameText(a.HandheldPassword, b.HandheldPassword);
    return {.MasterData = !sameAccess || !sameOnHandhelds, .KeyPages = sameKey ? uint8_t{0} : uint8_t{WaiterKeys}};
}

ChangeMarks MarksOf(const PaymentRecord& a, const PaymentRecord& b) {
    return {.MasterData = a.IsCash != b.IsCash || a.NotOnHandhelds != b.NotOnHandhelds || a.Price != b.Price ||
                          a.Company != b.Company || a.Currency != b.Currency || !SameText(a.Name, b.Name)};
}

ChangeMarks MarksOf(const ModifierRecord&, const ModifierRecord&) { return {.MasterData = true}; }
ChangeMarks MarksOf(const CookRecord&, const CookRecord&) { return {.MasterData = true}; }

ChangeMarks MarksOf(const CondimentRecord& a, const CondimentRecord& b) {
    return {.MasterData = a.Price != b.Price || a.Group != b.Group || !SameText(a.Name, b.Name)};
}

ChangeMarks MarksOf(const DocumentRecord& a, const DocumentRecord& b) {
    const auto canBeIssued = [](const DocumentRecord& one) { return one.Printer || one.DisablePrinting; };
    return {.MasterData = a.NotOnHandhelds != b.NotOnHandhelds || a.AlwaysCustomer != b.AlwaysCustomer ||
                          a.NoFinalize != b.NoFinalize || a.BluetoothPrint != b.BluetoothPrint ||
                          canBeIssued(a) != canBeIssued(b) || !SameText(a.Name, b.Name)};
}

ChangeMarks MarksOf(const DiscountChargeRecord& a, const DiscountChargeRecord& b) {
    return {.MasterData = (b.IsCover && !a.IsCover) || a.Value != b.Value};
}

ChangeMarks MarksOf(const TrackSetupRecord& a, const TrackSetupRecord& b) {
    const auto buttons = [](const TrackSetupRecord& setup) { return BytesOf(setup.QuickButtons); };
    const bool same = std::ranges::equal(a.Rooms, b.Rooms) && std::ranges::equal(buttons(a), buttons(b));
    const bool samePrices =
        a.PriceListByRange == b.PriceListByRange && std::ranges::equal(BytesOf(a.TableRanges), BytesOf(b.TableRanges));
    return {.MasterData = !samePrices, .KeyPages = same ? uint8_t{0} : uint8_t{RoomPages}};
}

ChangeMarks MarksOf(const TimeRangeRecord& a, const TimeRangeRecord& b) {
    return {.MasterData = !std::ranges::equal(BytesOf(a), BytesOf(b))};
}
