#include "core/board/BoardDevices.h"

#include "core/board/LibraryBoard.h"
#include "core/board/SimulatedBoard.h"
#include "core/sync/Sync.h"
#include "platform/BoardTraits.h"

#include <array>
#include <thread>

namespace {

constexpr int DrawerLines[] = {3, 2};

void SetLine(int line, bool high) {
    static Lock guard;
    const Held held(guard);
    TheBoard().SetLine(line, high);
}

std::unique_ptr<BoardDevices> ChooseBoard() {
    auto board = std::make_unique<LibraryBoard>(Board().Library);
    if (board->IsLoaded()) return board;
    return std::make_unique<SimulatedBoard>();
}

} // namespace

BoardDevices& TheBoard() {
    static BoardDevices* board = ChooseBoard().release(); // its readers are still asked while the program ends
    return *board;
}

void Board_GpioSetHigh(int line) { SetLine(line, true); }
void Board_GpioSetLow(int line) { SetLine(line, false); }

bool Board_PulseDrawer(int drawer, int ms) {
    if (drawer < 0 || drawer >= static_cast<int>(std::size(DrawerLines))) return false;
    static Lock guard;
    static std::array<std::jthread, std::size(DrawerLines)> ends; // the program's end waits for them, nobody else
    const Held held(guard);
    if (ends[drawer].joinable()) ends[drawer].join();
    Board_GpioSetHigh(DrawerLines[drawer]);
    ends[drawer] = std::jthread([line = DrawerLines[drawer], ms] {
        Thread_Sleep(ms);
        Board_GpioSetLow(line);
    });
    return true;
}
