/*
 * Asks the network for tills of the known kinds and turns each reply into an entry with its record
 * and kind. The searches for a number or for the server filter the result of one full search,
 * while QueryAddress asks a single host.
 */
#include "net/scan/PosScan.h"

namespace {

PosScanEntry EntryOf(const FoundDevice& device) {
    PosInfoRecord record;
    // The reply must not be longer than the record's 227 bytes; that size is passed to the link
    // with each request.
    std::ranges::copy(device.Record, RoomOf(record).begin());
    return {record, device.Family};
}

} // namespace

std::vector<PosScanEntry> _CPosNetScan::Search(int ms) {
    std::vector<PosScanEntry> tills;
    for (const FoundDevice& device : Link.Discover(TillFamilies, sizeof(PosInfoRecord), ms))
        tills.push_back(EntryOf(device));
    return tills;
}

template<class F> std::optional<PosScanEntry> _CPosNetScan::FindFirst(int ms, F fits) {
    // Picks the first match in the order of the replies, after the search has ended; a second
    // server would go unnoticed.
    for (const PosScanEntry& till : Search(ms))
        if (fits(till.Description)) return till;
    return std::nullopt;
}

std::optional<PosScanEntry> _CPosNetScan::FindByPosId(uint32_t id, int ms) {
    return FindFirst(ms, [id](const PosDescription& till) { return till.PosId == id; });
}

std::optional<PosScanEntry> _CPosNetScan::FindServer(int ms) {
    return FindFirst(ms, [](const PosDescription& till) { return till.IsServer != 0; });
}

std::optional<PosScanEntry> _CPosNetScan::QueryAddress(const NetAddress& host, int ms) {
    const auto found = Link.Query(TillFamilies, host, EveryDevice, sizeof(PosInfoRecord), ms);
    return found ? std::optional(EntryOf(*found)) : std::nullopt;
}
