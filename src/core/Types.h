// The types that every interface shares.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

class Stringx;

using Bytes = std::span<const uint8_t>; // to read
using Room = std::span<uint8_t>;        // to fill
using Buffer = std::vector<uint8_t>;    // to own
using Path = Stringx;                   // "\Flash Disk\Q7R\Cfg"; only the platform knows the host's form

struct Point {
    int X = 0, Y = 0;
    bool operator==(const Point&) const = default;
};

// Right and bottom belong to the rectangle; -1 there means the last column or row.
struct Rect {
    int X0 = 0, Y0 = 0, X1 = 0, Y1 = 0;
    int Width() const { return X1 - X0 + 1; }
    int Height() const { return Y1 - Y0 + 1; }
    bool Holds(Point p) const { return p.X >= X0 && p.X <= X1 && p.Y >= Y0 && p.Y <= Y1; }
    bool operator==(const Rect&) const = default;
};

using Colour = uint32_t; // 0x00RRGGBB

template<class R> Bytes BytesOf(const R& record) { return {reinterpret_cast<const uint8_t*>(&record), sizeof(R)}; }
template<class R> Room RoomOf(R& record) { return {reinterpret_cast<uint8_t*>(&record), sizeof(R)}; }
template<class A> Bytes ArrayBytes(const A& records) { // of a vector or span
    return {reinterpret_cast<const uint8_t*>(records.data()), records.size() * sizeof *records.data()};
}
inline Bytes TextBytes(std::string_view text) { return ArrayBytes(text); }
inline std::string_view BytesText(Bytes bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// An element of a number array inside a packed record: it may stand at any address.
template<class T> struct [[gnu::packed]] Any {
    T Value;
    operator T() const { return Value; }
    Any& operator=(T value) {
        Value = value;
        return *this;
    }
};
