/*
 * Shows and changes the stock of counted items on top of the common item list. The two fields work
 * on a local pair of numbers instead of the item record, and saving sends only the difference from
 * the level known at opening, so sales made meanwhile still count.
 */
#include "bill/stock/StockControl.h"
#include "data/system/Rights.h"
#include "data/system/SystemData.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/ItemListScreen.h"
#include "setup/items/ItemScreens.h"
#include "zones/StockLevelsZones.h"

namespace {

class StockLevelsScreen : public ItemListScreen {
public:
    // Starts with the counted items alone; "all" lifts this and shows the others without a
    // quantity.
    StockLevelsScreen() : ItemListScreen(StockLevelsZones::All) {
        Wanted = [](const PluRecord& item) { return item.Type == PluType::Item && item.Stock != 0; };
    }

private:
    struct Counts {
        int32_t Minimum, Available;
    };

    void Prepare(EventRecord& event) override {
        constexpr int32_t most = 30000; // leaves room for what open bills hold
        ItemListScreen::Prepare(event);
        Stock_Fetch();
        CWaiterCursor waiter;
        // An operator who can't be read may look but not edit.
        const bool may = waiter.Read(event.OperatorNumber) && May(waiter.Record, Right::StockEditing);
        const auto mayEdit = [may] { return may; };
        // What is typed has been delivered; 0 says that nothing is left.
        const auto add = [this](int32_t typed) {
            // Opened at 12, a typed 5 shows 17 and sends +5; if two were sold meanwhile, 15
            // remain. A typed 0 takes the level of that moment, say 10, as the base and sends -10.
            if (typed == 0) Known = Stock().GetLevel(Number).Available;
            return typed ? std::clamp(Shown.Available + typed, -most, +most) : 0;
        };
        Fields.AddFields(
            Dizionario,
            {Field::Number("Stock Min", FIELD(Counts, Minimum)).In(RoomOf(Shown)).Limits(0, most).EditableIf(mayEdit),
             Field::Number("Stock Qty", FIELD(Counts, Available))
                 .In(RoomOf(Shown))
                 .Limits(-most, most)
                 .Converts(add)
                 .EditableIf(mayEdit)});
    }

    std::optional<ListRow> Line(uint16_t n, const PluRecord& item, bool exists) override {
        // Free numbers are dropped even without a predicate, for they have no stock to show.
        auto row = exists ? ItemListScreen::Line(n, item, exists) : std::nullopt;
        if (row) row->Value = item.Stock ? Stringx(int{Stock().GetLevel(n).Available}) : "";
        return row;
    }

    void Opened() override {
        const StockEntry entry = Stock().GetLevel(Number);
        Shown = {entry.Threshold, entry.Available};
        Known = entry.Available;
        Fields.Title = Stringx("|t - |t", {Fields.Title, Edited.Description});
    }

    bool Store() override {
        // The limits of the field keep the minimum between 0 and 30000, so the cast loses nothing.
        return Stock_Change(Number, Shown.Available - Known, static_cast<uint16_t>(Shown.Minimum));
    }

    void Leave(EventRecord&) override {
        // A client works on a fetched copy; the till that keeps the stock reloads it and announces
        // the change.
        if (Till_IsClient()) return;
        Stock().Reload();
        SystemData_NextSequence(); // by which handhelds see that it has changed
    }

    Counts Shown{};
    int Known = 0; // of the available, when it was opened or counted anew
};

} // namespace

void StockLevels_Screen(EventRecord& event) { StockLevelsScreen().Run(event); }
