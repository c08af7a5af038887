/*
 * Sets the address, ports and times for one kind of network box, and lets its closing wait for an
 * echo.
 */
#include "print/devices/net/TicketBox.h"

#include "core/ports/Deadline.h"
#include "platform/Thread.h"

static constexpr BoxKind TicketBoxKind{"Quendal Vardo Voip",
                                       [](int n) {
                                           return NetAddress{{192, 168, 1, static_cast<uint8_t>(20 + n)}, 19110};
                                       },
                                       TicketBoxes, 2000, 1000, 0, true};

_CDev_VardoVoip::_CDev_VardoVoip() : NetworkBox(TicketBoxKind) {}

bool _CDev_VardoVoip::Close() {
    // Asked before Disconnect(), since the echo needs the line. The line is closed even when no
    // echo came.
    const bool arrived = Params.EchoTimeOut == 0 || EchoCheck(Params.EchoTimeOut);
    return Disconnect() && arrived;
}

bool _CDev_VardoVoip::EchoCheck(int ms) {
    DeviceId packet = Mac_Bytes(uint64_t{0x1AC1} << 32 | Ticks_Now()), last{};
    PurgeRx();
    if (!Write(packet)) return false;
    for (const Deadline deadline(ms); last != packet;) {
        if (IsDead() || deadline.IsOver() || !deadline.WaitFor(GetRxEvent())) return false;
        // The last six bytes slide through this window, so whatever arrives ahead of the echo is
        // passed over.
        std::shift_left(last.begin(), last.end(), 1);
        if (!ReadByte(last.back())) return false;
    }
    return true;
}
