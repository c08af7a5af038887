// The reader of operator keys.
#pragma once

#include "core/board/BoardDevices.h"
#include "core/sync/Worker.h"

struct KeyId {
    uint32_t Word1 = 0, Word2 = 0; // the lower and the upper three bytes
    bool operator==(const KeyId&) const = default;
};

class CIButton {
public:
    explicit CIButton(BoardDevices& board = TheBoard()) : Board(board) {}

    bool Open(int pollMs); // reads it on a thread of its own from then on; false: it does already
    void Close() { Poll.reset(); }

    std::optional<KeyId> GetKey(); // nothing: no key lies there
    bool IsKeyPresent() { return GetKey().has_value(); }
    Buffer ReadRaw() { return Board.KeyOnReader(); } // six bytes

    // In the place of the real reader, until nothing is passed: from afar, or in tests.
    void SetOverride(std::optional<std::optional<KeyId>> key);

private:
    std::optional<KeyId> Read();

    BoardDevices& Board;
    Lock Guard;
    std::optional<KeyId> Seen;
    std::optional<std::optional<KeyId>> Instead;
    std::unique_ptr<Worker> Poll;
};
