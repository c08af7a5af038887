// What stands behind each descriptor that this folder gives out. Threads may still ask while the program ends, so a
// table is never destroyed.
#pragma once

#include <memory>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

template<class T> class HandleTable {
public:
    static HandleTable& Get() {
        static auto* all = new HandleTable;
        return *all;
    }
    std::shared_ptr<T> Find(int handle) {
        const std::shared_lock held(Guard);
        const auto found = Known.find(handle);
        return found == Known.end() ? nullptr : found->second;
    }
    void Add(int handle, std::shared_ptr<T> one) {
        const std::lock_guard held(Guard);
        Known[handle] = std::move(one);
    }
    void Remove(int handle) {
        const std::lock_guard held(Guard);
        Known.erase(handle);
    }

private:
    std::shared_mutex Guard;
    std::unordered_map<int, std::shared_ptr<T>> Known;
};
