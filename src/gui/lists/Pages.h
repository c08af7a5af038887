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
