// Elements by their place, as in a vector, but cheap to insert into: they lie in rings of a fixed size, so making room
// moves part of one ring and only turns those behind it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

template<class T> class PlaceIndex {
public:
    size_t Size() const { return Count; }
    T& operator[](size_t place) { return Items[Where(place)]; }
    const T& operator[](size_t place) const { return Items[Where(place)]; }
    void Clear() { *this = {}; }

    void Insert(size_t place, T item) {
        if (Count == Items.size()) {
            Items.resize(Count + Ring);
            Turns.push_back(0);
        }
        size_t free = Count++;
        for (size_t ring = free / Ring; ring > place / Ring; ring--) {
            Turns[ring]--;
            free = ring * Ring - 1;
            (*this)[free + 1] = (*this)[free];
        }
        T* const ring = &Items[place / Ring * Ring];
        const size_t from = (place + Turns[place / Ring]) % Ring;
        size_t to = (free + Turns[place / Ring]) % Ring;
        if (to < from) { // over the end of the ring
            std::copy_backward(ring, ring + to, ring + to + 1);
            to = Ring - 1;
            ring[0] = ring[to];
        }
        std::copy_backward(ring + from, ring + to, ring + to + 1);
        ring[from] = item;
    }

    void Erase(size_t place) {
        for (Count--; place < Count; place++) {
            (*this)[place] = (*this)[place + 1];
            if ((place + 1) % Ring != 0) continue;
            Turns[(place + 1) / Ring]++; // only its last place is left to fill
            place += Ring - 1;
        }
    }

    // The first place from the given one whose element isn't before the sought one; those that are must come first.
    template<class P> size_t FirstNot(P isBefore, size_t from = 0) const {
        for (size_t end = Count; from < end;) {
            const size_t middle = (from + end) / 2;
            if (isBefore((*this)[middle]))
                from = middle + 1;
            else
                end = middle;
        }
        return from;
    }

private:
    static constexpr size_t Ring = 256;
    size_t Where(size_t place) const { return place / Ring * Ring + (place + Turns[place / Ring]) % Ring; }

    std::vector<T> Items;
    std::vector<size_t> Turns; // of each ring: where its first element lies
    size_t Count = 0;
};
