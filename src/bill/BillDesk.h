// Where stored bills are kept: the till's own files, or the server. The screens need not know which.
#pragma once

#include "core/Types.h"

#include <array>

struct TrackRecord;

struct BillKey {
    uint8_t Kind = 0;
    uint16_t Number = 0;
    bool operator==(const BillKey&) const = default;
};

struct Holder { // who works on a bill
    char Letter = 'G';
    std::array<uint8_t, 6> Node{}; // the terminal's address
    uint8_t Terminal = 0;
    uint16_t Waiter = 0;
};
constexpr char ClearsPractice = 'X'; // the letter of a manager who takes away what a learner has left behind

enum class OpenAnswer : uint8_t { NoAnswer = 0, New = 1, Loaded = 2, InUse = 3, NotAllowed = 4, TooManyRows = 21 };
enum class MoveAnswer : uint8_t { Failed = 0, InUse = 3, NotAllowed = 4, Full = 7, Moved = 8, Joined = 9 };
enum class LinkAction : uint8_t { Dissolve = 65, Link = 76, Release = 85 };

class BillDesk {
public:
    virtual ~BillDesk() = default;
    virtual OpenAnswer Open(BillKey, const Holder&, TrackRecord&) = 0;
    virtual void Release(BillKey) = 0; // nobody works on it here any more
    virtual bool Store(TrackRecord&) = 0;
    virtual MoveAnswer CanMoveOrJoin(const TrackRecord&, BillKey target) = 0; // Moved, Joined, or why not
    virtual MoveAnswer MoveOrJoin(TrackRecord&, BillKey target) = 0;
    virtual bool Void(TrackRecord&) = 0;
    virtual uint16_t Split(BillKey, int parts) = 0; // the number that the parts share, 0 when refused
    virtual uint16_t Rejoin(BillKey, uint16_t parts, TrackRecord&) = 0;  // bit k: part k + 1; gives the bill's number
    virtual bool Link(LinkAction, std::span<const uint16_t> tables) = 0; // the head first; false: nothing has changed
};

BillDesk& Bills(); // of this till
