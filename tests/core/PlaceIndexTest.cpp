/*
 * Makes the same random inserts and erases in a PlaceIndex and a vector and expects equal
 * contents; the fixed seed makes a failure repeat.
 */
#include "core/PlaceIndex.h"

#include <gtest/gtest.h>

#include <random>

TEST(PlaceIndex, AgreesWithAVectorOverManyRings) {
    std::mt19937 random(7);
    PlaceIndex<int> index;
    std::vector<int> plain;
    for (int step = 0; step < 6000; step++) {
        // Three of four steps grow at first, one of four later, so the index fills and then
        // drains.
        const bool grows = plain.empty() || random() % 4 < (step < 3000 ? 3u : 1u);
        // Only an insert may use the place behind the end.
        const size_t place = random() % (plain.size() + grows);
        if (grows) {
            index.Insert(place, step);
            plain.insert(plain.begin() + place, step);
        } else {
            index.Erase(place);
            plain.erase(plain.begin() + place);
        }
        ASSERT_EQ(index.Size(), plain.size());
        for (size_t i = 0; step % 100 == 0 && i < plain.size(); i++) ASSERT_EQ(index[i], plain[i]) << step;
    }
}
