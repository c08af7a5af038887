// Other tills on the shop's network, for tests: one of each kind at most, each on a free port of this machine.
#pragma once

#include "FakeDevice.h"
#include "net/scan/PosAnnouncement.h"

class FakeTill {
public:
    FakeTill(size_t kind, const PosDescription& description) : Id{1, 2, 3, 4, 5, static_cast<uint8_t>(kind)} {
        GivePort(kind);
        Voice.emplace(
            kind, [description] { return description; }, Id);
        // A till is forked next, and under the sanitizer it would inherit a lock that the starting thread holds.
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
    }

    static void GivePort(size_t kind) {
        const int probe = Socket_OpenUdp(OwnHost(0));
        for (const std::string& host :
             {std::string("0.0.0.0"), std::string("255.255.255.255"), "10.1.1." + std::to_string(kind)})
            FakeDevice::Connect(host + ":" + std::to_string(TillFamilies[kind].Port),
                                "127.0.0.1:" + std::to_string(Socket_Local(probe).Port));
        Socket_Close(probe);
    }
    static NetAddress Host(size_t kind) { return {{10, 1, 1, static_cast<uint8_t>(kind)}, 0}; }

    const DeviceId Id;

private:
    std::optional<PosAnnouncement> Voice;
};
