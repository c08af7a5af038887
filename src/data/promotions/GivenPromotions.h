// What promotions have given on a bill: their rows, and the items that earned them, bear the same group.
#pragma once

#include "data/bill/TrackRecord.h"

#include <bitset>
#include <map>
#include <optional>

void Track_DropPromotionRows(TrackRecord&); // items get their price back; locked ones stay

// The journal doesn't tell which items made the whole bill cheaper: those of the rule that have earned nothing else.
void Promotions_FindItemsOfTotals(TrackRecord&);

// From now on they and their items stay as they are, whatever happens to the rest of the bill.
void Promotions_Keep(TrackRecord&);
void Promotions_KeepPrices(TrackRecord&);                         // points are given anew
void Promotions_KeepNoMoreThan(TrackRecord&, TrackRecord before); // the others may be given anew
void Promotions_KeepApart(TrackRecord& part, TrackRecord& rest);  // the same where the other bill has what earned them
void Promotions_End(TrackRecord&);                                // what stood on its pre-bill earns nothing more
void Promotions_KeepEnded(TrackRecord&);                          // only those that nobody would be given now
int Promotions_CountEnded(const TrackRecord&);                    // of these

// Of who has no card after all, or a lower one: the next reckoning takes back also what holds whatever follows.
void Promotions_FreeThoseOfCards(TrackRecord&, uint8_t level = 0);

bool Promotions_AreGiven(const TrackRecord&);
int32_t Promotions_Saved(const TrackRecord&);                 // what they take off its lines
int32_t Line_FullAmount(std::span<const TrackRow> line);      // which one of them may have replaced
void Track_SetTold(TrackRecord&, const TrackRecord& printed); // its guests have it on paper what they owe

using ItemPieces = std::map<uint16_t, int>;
struct LostPromotion {
    uint16_t Number;                  // of its record
    uint8_t Group;                    // which its items still bear
    std::optional<ItemPieces> Pieces; // that may earn it: none that are ordered when its hour is over
    bool IsOver;                      // or the waiter chose it: no reckoning gives it to what is ordered now
};
// Before marked items change: what was given for them goes, and the other items of the group are free again. Gives what
// the others may lose by that: what was chosen, what is over, and what locks its items.
std::vector<LostPromotion> Promotions_FreeMarked(TrackRecord&);

class FreePromotionGroups {
public:
    explicit FreePromotionGroups(const TrackRecord&);
    uint8_t Next(); // that no row of the bill bears, nor anybody was given before

private:
    std::bitset<256> Taken{1}; // 0 is none
};
void Promotions_RenumberGroups(TrackRecord&, const TrackRecord& other); // no group is then one of the other bill's
