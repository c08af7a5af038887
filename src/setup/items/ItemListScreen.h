// A list of all item numbers that can be searched, in front of the fields of one item.
#pragma once

#include "data/items/ItemChanges.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"

class ItemListScreen : public TableMenu<PluRecord> {
protected:
    // Search and "go to number" have the zones behind that of "all".
    explicit ItemListScreen(uint8_t allZone);

    void Prepare(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t value) override;
    void Update() override;
    std::optional<ListRow> Line(uint16_t n, const PluRecord&, bool exists) override;

    std::function<bool(const PluRecord&)> Wanted; // none: all, with the free numbers

private:
    void Filter(std::function<bool(const PluRecord&)>, bool isSearch);

    const uint8_t AllZone;
    ZoneButton AllOn, SearchOn, GoTo;
    bool IsSearching = false;
};
