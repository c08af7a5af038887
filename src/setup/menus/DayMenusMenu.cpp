/*
 * Edits the day menus: their items, weekdays, prices and VAT rates. Prices and rates are handled
 * like those of an item, so Changed copies them into a PluRecord, lets ItemFields_FollowFirstPrice
 * work on it and copies them back. Shown holds the state before a change and is renewed by Opened
 * and Changed. While an item is being chosen, free numbers can be added to the list, and an item
 * can be programmed on its own screen and comes back chosen.
 */
#include "data/items/ItemFields.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "gui/settings/TableMenu.h"
#include "setup/items/ItemScreens.h"
#include "setup/menus/Menus.h"
#include "setup/menus/SharedOptions.h"
#include "zones/Screens.h"

namespace {

constexpr uint8_t ShowFreeItems = 216, EditItem = 203;
constexpr uint16_t ItemField = 1;

class DayMenusMenu : public TableMenu<DayMenuRecord> {
public:
    DayMenusMenu() : TableMenu({.Title = "Menu", .OnlyOnServer = true, .Erasing = EraseRule::Never}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.WithRow = Keys::ChangeOrErase;
        Fields.AddField(Dizionario, Field::Choice("Department", FIELD(R, Group), OptionList::Records<GroupRecord>()));
        SharedOptions::AddWeekdays(Fields, FIELD(R, Weekdays));
        // All item fields share one id, by which IsChoosingItem recognises each of them.
        for (int i = 0; i < static_cast<int>(std::size(Edited.Items)); i++)
            Fields.AddField(Dizionario,
                            Field::Choice(Stringx("#|i", {i + 1}), FIELD_AT(R, Items[i]), Items()).Id(ItemField));
        Fields.AddField(Dizionario, Field::Flag("Fixed Price", FIELD(R, FixedPrice)));
        Fields.AddField(Dizionario, Field::Percent("% on Prices", FIELD(R, PercentOnPrices)));
        for (int i = 0; i < PriceLevels; i++)
            Fields.AddField(Dizionario, Field::Amount(Label("Price").Numbered(i + 1), FIELD_AT(R, Prices[i])));
        // The rates of all price levels share TaxIndex, each in bits of its own.
        for (int i = 0; i < PriceLevels; i++) {
            const Stringx label("VAT |i%", {i + 1});
            Fields.AddField(Diz_Tax,
                            Field::Choice(label.CStr(), Field_Bits(FIELD(R, TaxIndex), i, 3), OptionList::VatRates()));
        }
    }

    void Default(R& menu, uint16_t) override { menu.Group = 1; } // that of a new item, or no report would name it

    void Opened() override {
        // A menu with neither a percentage nor a price counts as new. This holds until Opened runs
        // again, so it is still true once the first price is in.
        IsBeingMade = Edited.PercentOnPrices == 0 && !ItemFields_HasPrice(Priced(Edited));
        Shown = Edited;
    }

    // Else the menu would be free where another price list holds, or everywhere without the tick.
    void Changed(uint16_t) override {
        PluRecord item = Priced(Edited);
        ItemFields_FollowFirstPrice(item, Priced(Shown), IsBeingMade);
        std::ranges::copy(item.Prices, Edited.Prices);
        Edited.TaxIndex = item.TaxIndexes;
        // In a new menu, a first price that goes from 0 to 500 ticks the flag; a change that
        // leaves the first price alone doesn't.
        if (IsBeingMade && Edited.Prices[0] != Shown.Prices[0]) Edited.FixedPrice = 1;
        Shown = Edited;
    }

    static PluRecord Priced(const R& menu) {
        PluRecord item{};
        std::ranges::copy(menu.Prices, item.Prices);
        item.TaxIndexes = menu.TaxIndex;
        return item;
    }

    OptionList Items() {
        OptionList items = OptionList::Records<PluRecord>().Titled("PLU");
        items.Entries = [this] {
            std::vector<Option> entries;
            TableCursor<PluRecord> item;
            // Wider than the 16-bit record numbers: a 16-bit counter could never pass a capacity
            // of 65535, and the loop wouldn't end.
            for (uint32_t n = 1; n <= Table_Capacity<PluRecord>(); n++) {
                const bool exists = item.Read(static_cast<uint16_t>(n));
                if (exists ? item.Record.Type < PluType::Department : WithFreeItems)
                    entries.push_back({n, exists ? Record_Name(item.Record) : Stringx("|l", {n})});
            }
            return entries;
        };
        return items;
    }

    std::optional<ListRow> Line(uint16_t n, const R&, bool) override {
        return ListRow{n, {"|t |i", {Rules.Title.In(Dizionario), n}}};
    }

    bool IsChoosingItem() const { return Fields.Options.IsCurrent() && Fields.SelectedId() == ItemField; }

    void OnOther(EventRecord& event) override {
        if (event.Code == PanelCode::Erase) Fields.SetSelectedValue(0);
        if (event.Code == EditItem && IsChoosingItem() && Fields.Options.HasSelection()) return ProgramItem(event);
        if (event.Code != ShowFreeItems) return;
        WithFreeItems = !WithFreeItems;
        // A list that is already open was filled with the old setting and has to be opened anew;
        // otherwise the switch takes effect at the next opening.
        if (IsChoosingItem()) Fields.Options.Open(Items(), "", 0);
    }

    // An item that is saved there, also a new one, is chosen by that.
    void ProgramItem(EventRecord& event) {
        constexpr uint8_t openItem = 216;
        uint16_t saved = 0;
        RunInside(event, Screens::ItemMenu, [&] {
            event.PendingCode = openItem;
            event.KeyId = static_cast<uint16_t>(Fields.Options.SelectedValue());
            saved = PluMenu_Screen(event);
        });
        // 0 means that nothing was saved, and the field keeps its value.
        if (saved) Fields.SetSelectedValue(saved);
    }

    bool WithFreeItems = false, IsBeingMade = false;
    R Shown{}; // before the field that changes
};

} // namespace

void DayMenu_Screen(EventRecord& event) { DayMenusMenu().Run(event); }
