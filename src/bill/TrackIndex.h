// All open bills in short, for the map of tables, lists and totals. It follows the files of TrackStore.h.
#pragma once

#include "core/sync/Sync.h"
#include "data/bill/TrackRecord.h"
#include "data/system/SystemData.h"

#include <vector>

// Beside the kinds of open bills, TrackKinds:
constexpr uint8_t CompanionKind = 7; // files that belong to a bill of the same number
constexpr uint8_t QueueKind = 255;   // closed counter sales that wait for their paper
constexpr uint8_t AllKinds = 255;

Lock& Track_Lock(); // guards the files of all bills, and the index

struct TrackTotals {                // of a bill that is split, its parts count; practice doesn't
    uint32_t Count = 0, Covers = 0; // tables that belong to another one are not counted
    int64_t Total = 0;
};

struct OwnedTrack {
    uint16_t Number; // of the table, or of the head it belongs to
    uint8_t Kind;
    uint16_t Member; // 0: the head itself
};

uint16_t TrackIndex_Count(uint8_t kind);
bool TrackIndex_Contains(uint8_t kind, uint16_t number);
uint16_t Track_NextNumber(uint8_t kind);                // for a bill that numbers itself; 0: none is free
TrackTotals TrackIndex_Totals(uint8_t kind);            // or AllKinds
bool TrackIndex_HasOpenBills(uint8_t kind);             // true ones, at tables
bool TrackIndex_HasOpenHigh(bool alsoPractice = false); // counter sales
bool TrackIndex_AnyOpen();
std::vector<TrackSummary> TrackIndex_CollectKinds(uint8_t kindMask);
std::vector<TrackSummary> TrackIndex_CollectOwed(uint8_t kindMask); // of a table that was split, its parts only
std::vector<OwnedTrack> TrackIndex_ListOwned(uint8_t kindMask);
std::vector<uint16_t> TrackIndex_Members(uint8_t kind, uint16_t head); // tables that are joined with it

// For those who hold the lock
void TrackIndex_Put(const Held&, uint8_t kind, uint16_t number, const TrackHeader&);
void TrackIndex_Remove(const Held&, uint8_t kind, uint16_t number);
void TrackIndex_Clear(const Held&, uint8_t kind);
