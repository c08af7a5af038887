// Cards and accounts of a client that sells alone. Its server hears later what has happened to them; the money itself
// stays in this till's books.
#pragma once

#include "core/file/File.h"

#include <vector>

bool AwayMoney_Begin(); // notes how they stand
bool AwayMoney_End();   // and what has changed
void AwayMoney_Tell();  // the server is back

template<class R> std::vector<R> ReadList(const Path& file) {
    const auto bytes = File_Read(file);
    std::vector<R> list(bytes ? bytes->size() / sizeof(R) : 0);
    if (bytes) std::copy_n(bytes->begin(), list.size() * sizeof(R), reinterpret_cast<uint8_t*>(list.data()));
    return list;
}
