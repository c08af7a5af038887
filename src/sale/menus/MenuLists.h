// Which item may stand where in which combo menu.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct MenuLists {
    struct Place {
        uint16_t Menu;
        uint8_t Position; // from 0
    };
    std::map<uint16_t, int> Positions;             // by menu: how many it has
    std::map<uint16_t, std::vector<Place>> Places; // by item
};

void Menu_RebuildLists(); // after items have changed

std::shared_ptr<const MenuLists> Menu_Lists(); // stay as they are while others are built
