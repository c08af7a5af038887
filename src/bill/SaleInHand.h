// What a waiter has in his hand is stored nowhere until he sends it or is paid for it. Here it outlives the power.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"

#include <optional>
#include <vector>

struct [[gnu::packed]] SaleInHand {
    TrackRecord Bill;
    TrackRecord Stored; // as it was when he took it up; empty: it is new
    uint32_t Place;     // a checksum of what lay where the bill is stored, 0: nothing. See IsLeft
    uint16_t LastOrder; // that his till had sent to its server
    uint32_t Date, Time;
    uint16_t Crc;

    uint16_t Waiter() const { return Bill.CurrentOperator; }
};

void SaleInHand_Start(); // with the thread that writes it: no key waits for the disk. Before closed bills are booked
void SaleInHand_Stop();

uint32_t SaleInHand_Place(const SaleInHand&); // as it is now
bool SaleInHand_Keep(const SaleInHand&);      // false: another one of his waits still
void SaleInHand_Write();                      // at once, before a step that only this file tells of
bool SaleInHand_IsKept(uint16_t waiter);
void SaleInHand_Drop(uint16_t waiter);      // as soon as his bill is stored or closed, which tells of it from then on
void SaleInHand_DropOf(const TrackRecord&); // if it is this one, as it was before it moved: his handheld has others

// What the last run left when its power went
void SaleInHand_Settle(const TrackRecord& closed); // before it could drop it: the guest has paid
std::vector<uint16_t> SaleInHand_Owners();
std::optional<SaleInHand> SaleInHand_TakeUp(uint16_t owner);
void SaleInHand_Leave(const SaleInHand&); // for later: it could not be taken up
void SaleInHand_Forget();                 // all of it
