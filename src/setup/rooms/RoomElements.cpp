#include "setup/rooms/RoomElements.h"

#include <algorithm>

namespace {

constexpr int MostPush = 20;

bool Touches(Rect a, Rect b) { return a.X0 <= b.X1 && b.X0 <= a.X1 && a.Y0 <= b.Y1 && b.Y0 <= a.Y1; }

Rect PushedOut(Rect box, Rect other, int side) {
    const int depths[] = {other.X1 - box.X0, box.X1 - other.X0, other.Y1 - box.Y0, box.Y1 - other.Y0};
    if (!Touches(box, other) || depths[side] >= MostPush) return box;
    const int by = (side % 2 ? -1 : 1) * (depths[side] + 1), x = side < 2 ? by : 0, y = by - x;
    return {box.X0 + x, box.Y0 + y, box.X1 + x, box.Y1 + y};
}

} // namespace

KeyRect KeyRect_Of(Rect box) {
    const auto at = [](int value) { return static_cast<uint16_t>(value); };
    return {at(box.X0), at(box.Y0), at(box.X1), at(box.Y1)};
}

bool RoomElements::IsElement(const KeypadKey& key) { return IsTable(key) ? key.LowValue() != 0 : key.TemplateOnly; }

KeypadKey RoomElements::Table(uint16_t number, uint8_t kind, uint8_t set) {
    KeypadKey key{};
    key.On = key.Reserved = key.Type = 1;
    key.Param = 0xFFFF;
    key.Kind = Command::Track;
    key.Value = number | uint32_t{kind} << 16 | uint32_t{set} << 24;
    return key;
}

KeypadKey RoomElements::Decoration(uint16_t picture) {
    KeypadKey key{};
    key.TemplateOnly = 1;
    key.Value = uint32_t{picture} << 16;
    return key;
}

std::optional<size_t> RoomElements::At(Point point) const {
    const auto found = std::ranges::find_if(Keys, [=](const KeypadKey& key) { return Rect(key.Place).Holds(point); });
    return found == Keys.end() ? std::nullopt : std::optional<size_t>(found - Keys.begin());
}

bool RoomElements::HasTable(uint16_t number) const {
    return std::ranges::any_of(Keys, [=](const KeypadKey& key) { return IsTable(key) && key.LowValue() == number; });
}

std::optional<Rect> RoomElements::Fit(Rect box, Rect map, std::optional<size_t> own) const {
    constexpr int sides = 4;
    for (int side = 0; side < sides; ++side)
        for (size_t i = 0; i < Keys.size(); ++i)
            if (i != own) box = PushedOut(box, Keys[i].Place, side);
    for (size_t i = 0; i < Keys.size(); ++i)
        if (i != own && Touches(box, Keys[i].Place)) return {};
    if (!map.Holds({box.X0, box.Y0}) || !map.Holds({box.X1, box.Y1})) return {};
    return box;
}
