// The slot map of the main store: chains of numbers that a record owns by the number of their first slot.
// To replace a chain: store the new one, write the record that owns it, free the old one. A power cut then loses
// free slots at worst; two records never share any.
#pragma once

#include "core/store/PageStore.h"

#include <vector>

struct Slot {
    uint16_t Value;
    uint8_t Flags = 0; // two bits
    bool operator==(const Slot&) const = default;
};

std::vector<Slot> SlotChain_Read(uint16_t head, uint8_t store = MainStore);
uint16_t SlotChain_Store(std::span<const Slot>); // the first slot; 0: no room, nothing taken
bool SlotChain_Free(uint16_t head);

// One slot more or less in a chain of one owner, without another first slot.
bool SlotChain_Append(uint16_t head, Slot);
bool SlotChain_Remove(uint16_t head, size_t place); // false also for the only slot: free the chain in its place

// Given the chains that records own, by their heads. When the free list has run into one of them, as it does after its
// head got lost, all other slots become the free ones.
bool SlotMap_KeepOwned(std::span<const uint16_t> heads);

void SlotMap_EndBatch(); // gives back what a batch took ahead; the batch calls it

// The pages of a new slot map, all slots free; the first free one is 1.
Buffer SlotMap_EmptyPages(uint16_t count);
