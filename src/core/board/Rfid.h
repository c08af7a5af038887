// The reader of cards. It types the id of each card that is laid on it.
#pragma once

#include "core/Hook.h"
#include "core/board/BoardDevices.h"
#include "core/sync/Worker.h"

struct RfidFraming {
    uint32_t IdBytes = 4;
    bool ReportRemoval = false;
    uint8_t Arrival = 0, Removal = 0, End = 13; // characters in front of the digits and behind them; 0: none
};

class RfidReader {
public:
    explicit RfidReader(BoardDevices& board = TheBoard()) : Board(board) {}

    bool Open(int pollMs); // false: it is open
    void Close() { Poll.reset(); }
    void Look(); // what the reader's thread does each time

    RfidFraming GetFraming();
    void SetFraming(const RfidFraming&);

private:
    void Type(uint8_t before, const Buffer& id, const RfidFraming&);

    BoardDevices& Board;
    Lock Guard;
    RfidFraming Framing;
    Buffer Seen; // on the reader at the last look
    std::unique_ptr<Worker> Poll;
};

inline Hook<void, uint8_t> TypeCharacter; // as if it came from the keyboard
