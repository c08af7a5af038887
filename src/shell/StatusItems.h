// What stands where on the status line.
#pragma once

#include <cstdint>

enum StatusItem : uint8_t {
    BlankItem,
    ClockItem,
    OperatorItem,
    ModeItem,
    TerminalItem,
    PriceListItem,
    MenuItem,
    CustomerItem,
    TableItem
};

void StatusItems_Create();
void StatusItems_Show(uint8_t chosen); // as the settings have them
void StatusItems_Turn();               // warns when the disk fills up: without room for the books nothing can be sold
