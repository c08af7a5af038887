/*
 * Reads two registry settings at the first call of Board() and combines them with a table row into
 * one constant record. The type picks the row; the other setting picks library, adapter and
 * picture memory and can take the customer display away. A later change in the registry has no
 * effect until the program starts again.
 */
#include "platform/BoardTraits.h"

#include "platform/Registry.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

constexpr uint8_t UsualType = 5;

struct Model {
    uint8_t Type;
    const char *Package, *OldPackage;
    bool Reduced = false, OwnDisplay = false, RgbLed = false;
};
constexpr Model Models[] = {
    {5, "Q7RSwUpg_", "Q7RSwUpg_"},
    {6, "Zolt4ProSwUpg_", "QndSwUpg_"},
    {7, "ZQ7SwUpg_", "ZQ7SwUpg_", false, true},
    {8, nullptr, nullptr, false, true},
    {9, "Lumo12SwUpg_", "Lumo12SwUpg_", true},
    {10, "LumoSwUpg_", "KRTSwUpg_", true},
    {11, "VuduZazSwUpg_", "QndSwUpg_", false, false, true},
    {12, nullptr, nullptr, false, false, true},
    {14, "Lumo2SwUpg_", "QndSwUpg_", false, false, true},
    {15, "Lumo2KrtSwUpg_", "KRTSwUpg_", true},
    {16, "ZQ97SwUpg_", "QndSwUpg_", false, false, true},
    {18, "ZQ97KrtSwUpg_", "KRTSwUpg_", true},
    {19, nullptr, "KRTSwUpg_", true},
};

// The default stands in only when the registry gives nothing; text that doesn't begin with a
// number counts as 0.
int Setting(const char* name, int otherwise) {
    const auto text = Registry_Read("Board", name);
    return text ? atoi(text->c_str()) : otherwise;
}

BoardTraits ReadBoard() {
    // Clamped before it is narrowed: 300 becomes 19, where the cast alone would make it 44.
    const auto type = static_cast<uint8_t>(std::clamp(Setting("Type", UsualType), 0, 19));
    const bool second = Setting("Second", 0) == 1;
    const auto found = std::ranges::find(Models, type, &Model::Type);
    // A type without a row, such as 13, keeps its number but has no packages and no special
    // features.
    const Model model = found == std::end(Models) ? Model{type, nullptr, nullptr} : *found;
    return {.Type = type,
            .Library = second ? "Dll_BRD7731.dll" : "Dll_BRD7721.dll",
            .Adapter = second ? "CPSW3G2" : "DM9CE11",
            .Package = model.Package,
            .OldPackage = model.OldPackage,
            .PictureMemory = second ? 317'440u : 57'344u,
            .Reduced = model.Reduced,
            .OwnDisplay = model.OwnDisplay && !second,
            .RgbLed = model.RgbLed,
            .KeyLed = second,
            .IsSecond = second};
}

} // namespace

const BoardTraits& Board() {
    static const BoardTraits board = ReadBoard();
    return board;
}

uint8_t Board_GetType() { return Board().Type; }
uint16_t Board_GetModelId() { return Board().Reduced ? 0xFFFF : Board().Type; }
