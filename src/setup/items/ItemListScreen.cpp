/*
 * Narrows a list of item numbers by one predicate, which "all", search and "go to number" replace
 * through the same filter step. Whether a number gets a row is decided for it alone, so a new
 * predicate needs a refill to show. Derived screens may set a predicate of their own before they
 * run.
 */
#include "setup/items/ItemListScreen.h"

#include "gui/lists/SearchList.h"
#include "gui/screen/Ask.h"

ItemListScreen::ItemListScreen(uint8_t allZone)
    : TableMenu({.Title = "PLU", .Lock = TableType::Items, .Erasing = EraseRule::Never}), AllZone(allZone) {}

void ItemListScreen::Prepare(EventRecord&) {
    AllOn.Place(AllZone);
    SearchOn.Place(AllZone + 1);
    GoTo.Place(AllZone + 2);
}

// A free number passes only while there is no predicate, and its value stays empty.
std::optional<ListRow> ItemListScreen::Line(uint16_t n, const PluRecord& item, bool exists) {
    if (!PluList_IsItem(item) || (Wanted && !(exists && Wanted(item)))) return std::nullopt;
    return ListRow{n, Text(item.Description), exists ? Stringx("|E", {+item.Prices[0]}) : ""};
}

void ItemListScreen::Filter(std::function<bool(const PluRecord&)> wanted, bool isSearch) {
    Wanted = std::move(wanted);
    IsSearching = isSearch;
    List.EndEdit();
    List.ResetPaging();
    Refill();
}

void ItemListScreen::OnButton(EventRecord&, uint16_t value) {
    if (!List.IsCurrent()) return;
    if (value == AllZone) {
        Filter({}, false);
    } else if (value == AllZone + 1) {
        if (const auto typed = AskText(Word("Description").CStr(), "", 20))
            Filter([typed](const PluRecord& item) { return NameMatches(Text(item.Description), *typed); }, true);
    } else if (value == AllZone + 2) {
        const auto number = AskNumber(Word("PLU").CStr(), 1, Table_Capacity<PluRecord>());
        if (!number) return;
        // The filter goes first, as it could hide the number. Departments have no row even then,
        // hence the count before the selection.
        Filter({}, false);
        if (std::ranges::count(List.Rows, static_cast<uint32_t>(*number), &ListRow::Number)) List.Select(*number);
        List.Draw();
    }
}

void ItemListScreen::Update() {
    // Neither is lit under a derived screen's own predicate: Wanted is set, but IsSearching is
    // false.
    AllOn.ShowIf(List.IsCurrent() && !Wanted);
    SearchOn.ShowIf(List.IsCurrent() && IsSearching);
    GoTo.ShowIf(List.IsCurrent());
}
