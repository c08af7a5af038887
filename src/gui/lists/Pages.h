// Which rows of a long list are shown.
#pragma once

#include <cstdint>

struct Pages {
    uint32_t Count = 0, PerPage = 1, First = 0;
    bool Free = false; // the last page may be half empty; else it is filled up from the page before

    bool HasUp() const { return First > 0; }
    bool HasDown() const { return First + PerPage < Count; }
    bool Up() { // false: this is the first page
        if (!HasUp()) return false;
        First = First > PerPage ? First - PerPage : 0;
        return true;
    }
    bool Down() {
        if (!HasDown()) return false;
        First += PerPage;
        if (!Free && First + PerPage > Count) First = Count - PerPage;
        return true;
    }
};

// A page of cells: what each of them shows.
struct CellPages : Pages {
    CellPages(uint32_t cells, uint32_t items) : Pages{.Count = items, .PerPage = cells, .Free = true} {}

    template<class F> void Draw(F cell) const { // cell(place, item); item -1: nothing
        for (uint32_t place = 0; place < PerPage; place++)
            cell(static_cast<int>(place), First + place < Count ? static_cast<int>(First + place) : -1);
    }
};
