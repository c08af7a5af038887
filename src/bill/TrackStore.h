// Open bills on the disk, one file each. A file is always replaced whole: after a power cut it holds the old or the new
// bill.
#pragma once

#include "bill/TrackIndex.h"
#include "core/Hook.h"
#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"
#include "data/items/StockLevel.h"

#include <vector>

struct BillKey;

Path Track_Folder(uint8_t kind);
Path Track_File(uint8_t kind, uint16_t number);
void TrackIndex_Startup(); // makes the folders and reads what lies in them

bool Track_IsSound(const StoredTrack&); // its counts fit its tables: also for bills from the network

bool Track_Load(uint8_t kind, uint16_t number, TrackRecord&);       // false: the record is untouched
bool Track_LoadHeader(uint8_t kind, uint16_t number, TrackHeader&); // false: the header is empty
bool Track_LoadHeaderFromPath(const Path&, TrackHeader&);
bool Track_Exists(uint8_t kind, uint16_t number);
uint16_t Track_ReadOwner(uint8_t kind, uint16_t number); // the head of its joined tables, 0: none
BillKey Track_HeadOf(BillKey table);                     // of joined tables the one with the bill

bool Track_Save(uint8_t kind, uint16_t number, TrackRecord&);
// On a full disk over the old one. A power cut may tear it then: for whom a note tells what the bill was to be.
bool Track_SaveNoted(uint8_t kind, uint16_t number, TrackRecord&);
bool Track_SaveAsNumber(TrackRecord&, uint16_t number);
bool Track_MoveToKind(uint8_t oldKind, uint8_t newKind, TrackRecord&, uint16_t newNumber);
void Track_Delete(uint8_t kind, uint16_t number);
void Track_DeleteForGood(uint8_t kind, uint16_t number);                 // a power cut can't bring it back
std::vector<uint16_t> Track_DeleteByOwner(uint8_t kind, uint16_t owner); // gives their numbers
bool Track_DeleteEmptyListed(const std::vector<OwnedTrack>&);            // heads without rows
bool Track_PurgeKind(uint16_t waiter, uint8_t kind);                     // false: bills that must stay are still there
inline Hook<bool, TrackRecord&> MustStay;                                // it can't be signed that the bill goes

// The bill takes over what is stored there. Loading and merging also stores the result.
bool Track_LoadMerge(uint8_t kind, uint16_t number, TrackRecord&);

void Track_StampIntoKind(uint8_t kind, uint16_t number, TrackRecord&); // as opened here and now
void Track_UpdateIndex(uint8_t kind, uint16_t number, TrackRecord&);   // stamped and listed, but not stored yet

struct ReservedTable {
    uint8_t Kind;
    uint16_t Number;
    uint8_t Covers;
    uint16_t Customer;
    uint32_t Date; // yymmdd
    uint16_t Time; // hhmm
    Stringx Name;  // empty: that of the customer
};
void Track_TakeGuests(TrackRecord&, const ReservedTable&); // what the bill doesn't know yet: their number and name
// Of joined tables the one with the bill. Not stored yet; false: somebody sits there.
bool Track_CreateFromReservation(TrackRecord&, const ReservedTable&);

std::vector<TrackRecord> Track_LoadAllOpen(); // of a bill that is split, only its parts

// What a bill takes from items that run short
bool StockFile_Write(const std::vector<StockLevel>&, uint8_t kind, uint16_t number);
bool StockFile_Read(std::vector<StockLevel>&, uint8_t kind, uint16_t number);
void StockFile_Delete(uint8_t kind, uint16_t number);
