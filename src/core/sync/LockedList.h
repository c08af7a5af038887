// Work that several threads share: records with a cursor. A record is known by its address, which holds until it is
// taken. Who changes one in place sees to it that nobody else does.
#pragma once

#include "core/sync/Sync.h"

#include <algorithm>
#include <list>

template<class R> class CLockedList {
public:
    enum class Place { Front, Back, Cursor };

    CLockedList() = default;
    CLockedList(const CLockedList&) = delete;
    CLockedList& operator=(const CLockedList&) = delete;

    // In front of the cursor for Cursor. The cursor stays on its record; behind the last one, it meets the next to
    // come.
    void Insert(Place place, const R& record) {
        const Held held(Guard);
        const bool waits = At == Records.end();
        const auto added = Records.insert(place == Place::Back ? Records.end() : FrontOrCursor(place), record);
        if (waits && std::next(added) == Records.end()) At = added;
    }
    bool Take(Place place, R* record = nullptr) {
        const Held held(Guard);
        if (Records.empty()) return false;
        const auto taken = place == Place::Back ? std::prev(Records.end()) : FrontOrCursor(place);
        if (taken == Records.end()) return false;
        if (record) *record = std::move(*taken);
        if (taken == At) ++At;
        Records.erase(taken);
        return true;
    }

    void Rewind() {
        const Held held(Guard);
        At = Records.begin();
    }
    bool Next() { // false: it was behind the last one already
        const Held held(Guard);
        if (At == Records.end()) return false;
        ++At;
        return true;
    }
    bool FindKey(const R* record) { // false: it is gone, the cursor stands on the first one
        const Held held(Guard);
        At = std::find_if(Records.begin(), Records.end(), [&](const R& one) { return &one == record; });
        if (At != Records.end()) return true;
        At = Records.begin();
        return false;
    }
    R* CurrentKey() {
        const Held held(Guard);
        return At == Records.end() ? nullptr : &*At;
    }
    bool IsEmpty() {
        const Held held(Guard);
        return Records.empty();
    }
    void Clear() {
        const Held held(Guard);
        Records.clear();
        At = Records.end();
    }

private:
    auto FrontOrCursor(Place place) { return place == Place::Front ? Records.begin() : At; }

    Lock Guard;
    std::list<R> Records;
    typename std::list<R>::iterator At = Records.end();
};
