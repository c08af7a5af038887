// A grid that shows those of its rows which have a typed text in them.
#pragma once

#include "gui/lists/GridPager.h"

// Anywhere in the name, in capitals or not, with its accents or without. Nothing typed matches all.
bool NameMatches(const Stringx& name, const Stringx& typed);

// A row knows `bool Matches(const Stringx& typed) const` and `void AddTo(Gridx&) const`.
template<class Row> class SearchList {
public:
    SearchList(Gridx& grid, GridPager& pager, std::vector<Row> rows) : Grid(grid), Pager(pager), All(std::move(rows)) {}

    void Filter(const Stringx& typed) {
        Grid.Clear();
        Shown.clear();
        for (const Row& row : All) {
            if (!row.Matches(typed)) continue;
            row.AddTo(Grid);
            Shown.push_back(&row);
        }
        Grid.Draw(true, 0);
        Pager.Filled();
    }

    void SelectTouched() {
        Grid.SelectRow();
        Grid.Draw();
    }

    const Row* Chosen() const {
        const auto selected = Grid.Selected();
        return selected.empty() ? nullptr : Shown[selected.front()];
    }

private:
    Gridx& Grid;
    GridPager& Pager;
    const std::vector<Row> All;
    std::vector<const Row*> Shown;
};
