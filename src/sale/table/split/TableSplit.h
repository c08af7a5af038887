// The bill of a table, and the part of it that one guest is about to pay.
#pragma once

#include "bill/TrackTransfer.h"

#include <functional>
#include <vector>

class TableSplit {
public:
    static constexpr TransferOrder Everything{.Quantity = 0xFFFF, .Parts = 0xFFFFFFFF};

    explicit TableSplit(const TrackRecord& table);

    // The marked rows. False: there is no room for them.
    bool MoveToPart(const TransferOrder&);
    bool MoveBack(const TransferOrder&);
    void DropPayments(); // those that were keyed for the part: a voucher can be used again
    bool GiveUp();       // all of the part goes back; what was paid on it is forgotten

    bool TakeBack(TrackRecord sold);      // the part as it is on the sales page. False: there is no room for it
    bool OrderHeld();                     // what waits in the part is due now. False: there is no room for it
    bool HasNews() const;                 // for the kitchen
    void NoteOrdered(TrackRecord& table); // which has told the kitchen of all that doesn't wait
    bool MayTakeBack() const; // the marked rows of the part: the table's log has room for them if the part goes back

    bool HasCategory(uint8_t category) const { return !LinesOf(category).empty(); }
    void ToggleCategory(uint8_t category); // drinks, or food: marks them all, or none
    // Of the marked rows among these, by their WorkIndex. False: none is sold in portions.
    bool SharePortions(uint8_t portions, const RowIds& rows);

    enum class CoversCheck { Fine, Ask, MoveThem };
    CoversCheck CheckCovers(bool pays) const; // or the part only goes to another table

    struct Parting {
        TrackRecord Part, Rest;
    };
    Parting Apart(bool pays = true) const;        // both as they are when the part leaves now
    TrackRecord PartToPay() const;                // with what its guest earns alone
    void Enter(const std::function<void()>& key); // a payment for that, or his name
    void Parted(const TrackRecord& rest);

    TrackRecord Table, Part;
    int Counter = 1; // of the parts

private:
    void BeginPart();
    void KeepEarned(TrackRecord& part) const;         // what it was given with the others, or told, isn't reckoned anew
    std::vector<int> LinesOf(uint8_t category) const; // a menu is one of them, with all that it is made of
};

bool Track_EverySeatHasCover(const TrackRecord&);
bool Track_IsDiscountedAsWhole(TrackRecord); // its lines can't be paid apart
