// Finds, asks and restarts the network boxes of one family: ticket boxes, base stations or Bluetooth adapters.
#pragma once

#include "print/devices/net/UdpDevLink.h"

// Describes the families of network boxes, the record that a box sends about itself, and the link
// that finds, reads, sets and restarts them.
constexpr DeviceFamily TicketBoxes{1110, 9600}, BaseStations{1656, 9800}, BluetoothAdapters{1929, 9900};

// The layout is that of the bytes received, so no field may move. The numbers in the unnamed
// fields are their offsets: Mac to Dhcp fill 0 to 9, Ip starts at 10, Number is at 30 and
// SpareNumber at 42.
struct [[gnu::packed]] BoxRecord {
    DeviceId Mac;
    uint8_t ModeBytes[2]; // go into its mode block
    uint8_t Unnamed8;
    uint8_t Dhcp;
    uint8_t Ip[4], Unnamed14[4], Gateway[4], Dns1[4], Dns2[4];
    uint8_t Number, Unnamed31[11], SpareNumber, Unnamed43[473];

    // SpareNumber counts only while Number is 0; with both 0 the result is 0.
    uint8_t LogicId() const { return Number ? Number : SpareNumber; }
};
static_assert(sizeof(BoxRecord) == 516);

using OptionBlock = std::array<uint8_t, 21>;

class _CUdpVntLink {
public:
    explicit _CUdpVntLink(DeviceFamily family) : Family(family) {}

    std::vector<BoxRecord> Discover(int ms);
    std::optional<BoxRecord> QueryByIp(const NetAddress&, int ms);
    std::optional<BoxRecord> QueryByMac(const DeviceId&, int ms);
    // Sends an empty block and gets the stored one back.
    std::optional<OptionBlock> ReadOption(const DeviceId& id) { return Option(DeviceCommand::ReadOption, id, {}); }
    bool WriteOption(const DeviceId& id, const OptionBlock& block) {
        return Option(DeviceCommand::WriteOption, id, block).has_value();
    }
    void Restart(const DeviceId&); // nobody answers that
    bool RestartByIp(const NetAddress&, int ms = 4000);

private:
    std::optional<OptionBlock> Option(DeviceCommand, const DeviceId&, const OptionBlock&);

    const DeviceFamily Family;
    _CUdpDevLink Link;
};
