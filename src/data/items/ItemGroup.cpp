/*
 * Reads the item with a cursor of its own for its group.
 */
#include "data/items/ItemGroup.h"

#include "data/items/PluCursor.h"
#include "data/table/Table.h"

uint16_t Item_Group(uint16_t item) {
    CPluCursor plu;
    return plu.Read(item) ? plu.Record.GroupIndex : 0;
}
