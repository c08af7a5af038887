// The parts of a menu or combo menu while they are being chosen. Nothing is written before Save.
#pragma once

#include "data/items/Composition.h"

#include <map>

class CompositionEdit {
public:
    explicit CompositionEdit(const CPluCursor&);

    bool IsCombo() const { return Item.Record.Type == PluType::ComboMenu; }
    MenuLevel& Level() { return Edited.Levels[Current]; }
    int32_t SupplementOf(uint16_t item) const; // an item has one, in all combo menus

    void Add(std::span<const uint16_t> items); // in that order, but none twice
    // Rows are places among the parts of the present level.
    void Remove(std::span<const uint16_t> rows);
    void Swap(uint16_t row, uint16_t other) { std::swap(Level().Parts.at(row), Level().Parts.at(other)); }
    void SetSupplement(std::span<const uint16_t> rows, int32_t);
    void SetPrice(int32_t);
    void SetCourse(std::span<const uint16_t> rows, uint8_t); // of a combo menu: of the level; once more: none
    uint8_t Course() { return IsCombo() ? Level().Course : MenuCourse; }
    bool GoToLevel(size_t); // false: the one before it is still empty

    bool CanSave() const { return !Edited.Levels[0].Parts.empty(); }
    bool IsChanged() const;
    bool Save();

    CPluCursor Item;
    size_t Current = 0;

private:
    void SortByCourse();

    PluRecord Opened;
    Composition Edited;
    std::vector<MenuLevel> OpenedLevels;
    std::map<uint16_t, int32_t> Supplements; // that were typed
    uint8_t MenuCourse = 0;                  // of parts that are added
    bool IsBeingMade = false;                // it has had no price yet
};

// What may be a part: plain items that are on sale and offer no further items themselves.
bool Composition_MayHold(const PluRecord&);
