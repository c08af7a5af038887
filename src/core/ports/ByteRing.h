// Received bytes that wait to be taken, oldest first. Not locked: its owner is.
#pragma once

#include "core/Types.h"

class ByteRing {
public:
    explicit ByteRing(size_t room) : Store(room) {}

    bool Put(Bytes); // all or nothing
    size_t Take(Room);
    size_t Count() const { return Used; }
    void Clear() { Used = 0; }

private:
    Buffer Store;
    size_t First = 0, Used = 0;
};
