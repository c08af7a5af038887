// A file of records that follow their numbers, read from its front. Nothing is given from beyond its end.
#pragma once

#include "core/Bits.h"

class RecordReader {
public:
    explicit RecordReader(Bytes file) : Rest(file) {}

    Bytes Take(size_t count) { // empty: the file is too short
        IsShort = IsShort || count > Rest.size();
        return IsShort ? Bytes() : std::exchange(Rest, Rest.subspan(count)).first(count);
    }

    template<class R> bool Take(R& record) {
        std::ranges::copy(Take(sizeof record), RoomOf(record).begin());
        return !IsShort;
    }

    // take(number, record) may change the record. False: the file is too short, or take has refused one.
    template<class F> bool Each(size_t count, size_t length, F take) {
        for (size_t i = 0; i < count; i++) {
            const Bytes number = Take(sizeof(uint16_t)), stored = Take(length);
            Buffer record(stored.begin(), stored.end());
            if (IsShort || !take(Mem_ReadU16(number), Room(record))) return false;
        }
        return true;
    }

    Bytes Left() const { return Rest; }

    bool IsShort = false;

private:
    Bytes Rest;
};

template<class R> R Record_From(Bytes bytes) {
    R record{};
    std::ranges::copy(bytes.first(std::min(bytes.size(), sizeof record)), RoomOf(record).begin());
    return record;
}
