/*
 * Builds an index from items to their places in the enabled combo menus and hands it out as a
 * shared snapshot. A rebuild replaces the whole index, so a reader keeps the one it took.
 */
#include "sale/menus/MenuLists.h"

#include "data/items/Composition.h"

namespace {

Lock Guard;
std::shared_ptr<const MenuLists> Current = std::make_shared<MenuLists>();

} // namespace

void Menu_RebuildLists() {
    auto lists = std::make_shared<MenuLists>();
    CPluCursor item;
    for (const CPluCursor& menu : Table<CPluCursor>()) {
        if (menu.Record.Type != PluType::ComboMenu || menu.Record.Disabled) continue;
        uint8_t position = 0;
        for (const MenuLevel& level : Composition_Read(menu).Levels) {
            for (const Component& part : level.Parts) {
                if (item.Read(part.Item) && item.Record.Type == PluType::Item)
                    lists->Places[part.Item].push_back({menu.Number, position});
            }
            // Raised once per level, even an empty one: three levels give places 0, 1 and 2, and a
            // count of 3.
            lists->Positions[menu.Number] = ++position;
        }
    }
    // The lock covers just the exchange, so readers don't wait while the tables are read.
    const Held held(Guard);
    Current = std::move(lists);
}

std::shared_ptr<const MenuLists> Menu_Lists() {
    const Held held(Guard);
    return Current;
}
