/*
 * Times how CMultiList and std::multimap insert 10,000 keys in order and find each of them again.
 * All four benchmarks take the same keys in the same mixed order from Keys. The inserts build and
 * destroy a container in each pass, while the finds fill one before the timed loop.
 */
#include "core/MultiList.h"

#include <benchmark/benchmark.h>

#include <map>
#include <random>

namespace {

std::vector<int> Keys() {
    std::mt19937 random(1);
    std::vector<int> keys(10'000);
    // With a million possible values, some 50 pairs of equal keys are to be expected. The map is a
    // multimap so that it keeps them too.
    for (int& key : keys) key = static_cast<int>(random() % 1'000'000);
    return keys;
}

constexpr auto Numbers = [](int a, int b) { return OrderOf(a, b); };

void MultiListInsert(benchmark::State& state) {
    const auto keys = Keys();
    for (auto _ : state) {
        CMultiList<int> list;
        for (const int key : keys) list.InsertSorted(key, Numbers);
        benchmark::DoNotOptimize(list.Count());
    }
}
BENCHMARK(MultiListInsert)->Unit(benchmark::kMillisecond);

void MapInsert(benchmark::State& state) {
    const auto keys = Keys();
    for (auto _ : state) {
        std::multimap<int, int> map;
        for (const int key : keys) map.emplace(key, key);
        benchmark::DoNotOptimize(map.size());
    }
}
BENCHMARK(MapInsert)->Unit(benchmark::kMillisecond);

void MultiListFind(benchmark::State& state) {
    const auto keys = Keys();
    CMultiList<int> list;
    for (const int key : keys) list.InsertSorted(key, Numbers);
    for (auto _ : state) {
        // Find passes only the element, so the key is captured. It stands first in the comparison,
        // and the element second.
        for (const int key : keys)
            benchmark::DoNotOptimize(list.Find([key](int one) { return OrderOf(key, one); }, true));
    }
}
BENCHMARK(MultiListFind)->Unit(benchmark::kMillisecond);

void MapFind(benchmark::State& state) {
    const auto keys = Keys();
    std::multimap<int, int> map;
    for (const int key : keys) map.emplace(key, key);
    for (auto _ : state) {
        for (const int key : keys) benchmark::DoNotOptimize(map.find(key));
    }
}
BENCHMARK(MapFind)->Unit(benchmark::kMillisecond);

} // namespace
