#include "core/net/Adapter.h"
#include "handheld/stations/StationFacade.h"
#include "net/scan/PosScan.h"
#include "print/devices/net/DeviceFinder.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/Printf.h"

#include <atomic>
#include <future>

namespace {

constexpr int Indent = 20;

const char* LinkWord(LinkState state, bool usesDhcp) {
    switch (state) {
    case LinkState::Unknown: break;
    case LinkState::Down:
    case LinkState::Unplugged: return "Not Connected";
    case LinkState::Connected: return "Connected";
    case LinkState::Connecting: return usesDhcp ? "Connecting" : "Acquiring Address";
    }
    return "Unknow Error";
}

Stringx Uid(uint64_t address) { return Printf("%012llX", static_cast<unsigned long long>(address)); }

// The page lives meanwhile.
template<class F> auto InBackground(F job) {
    auto result = std::async(std::launch::async, job);
    CDiagPage::WaitUntil(Forever, 50,
                         [&] { return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    return result.get();
}

const char* FamilyOfTill(const PosScanEntry& till) {
    constexpr const char* names[] = {"ZOLT4", "ZOLT-PC", "ZQ"};
    return till.Kind < std::size(names) ? names[till.Kind] : "Quendal";
}

const char* RoleOfTill(const PosDescription& till) {
    if (!till.IsLinked) return "STAND ALONE";
    if (till.IsServer) return till.IsClient ? "SERVER and CLIENT" : "SERVER";
    return till.IsClient ? "CLIENT" : "UNKNOWN";
}

Stringx WhatAnswersAt(const NetAddress& host) {
    constexpr int ms = 1000;
    if (const auto till = _CPosNetScan().QueryAddress(host, ms))
        return Printf("%s: POS ID=%u , POS NAME=%.20s", FamilyOfTill(*till), till->Description.PosId,
                      till->Description.Name);
    if (const auto box = _CUdpVntLink(TicketBoxes).QueryByIp(host, ms))
        return "Quendal Eth VARDO: UID = " + std::string(Uid(Mac_Number(box->Mac)).View());
    if (const auto station = _CUdpVntLink(BaseStations).QueryByIp(host, ms))
        return "Vantor Pro:  UID = " + std::string(Uid(Mac_Number(station->Mac)).View());
    return Net_ReverseLookup(host).value_or("HOST NAME NOT RESOLVED");
}

Stringx PingLine(const NetAddress& host) {
    for (int attempt = 0; attempt < 2; attempt++) {
        if (const auto ms = Net_Ping(host, 50, 30)) {
            return Printf("Found Active HOST: %s , IP Address %d.%d.%d.%d , reply in %d [ms]",
                          WhatAnswersAt(host).CStr(), host.Ip[0], host.Ip[1], host.Ip[2], host.Ip[3], *ms);
        }
    }
    return "";
}

struct FoundFamily {
    const char* Title;
    size_t PerPage;
    std::vector<std::vector<Stringx>> Devices = {}; // the lines of each

    size_t Pages() const { return std::max<size_t>((Devices.size() + PerPage - 1) / PerPage, 1); }
};

FoundFamily FindTills() {
    FoundFamily family{"- FOUND Quendal POS Systems - ", 4};
    for (const PosScanEntry& till : _CPosNetScan().Search(10000)) {
        const PosDescription& is = till.Description;
        DeviceId mac = till.Id;
        std::ranges::reverse(mac);
        family.Devices.push_back(
            {{"-- |s Pos -- UID: |s", {FamilyOfTill(till), Uid(Mac_Number(mac))}},
             Printf("Use DHCP: %s ,Ip Address: %d:%d:%d:%d , NETWORK MODE: %s", till.UsesDhcp ? "YES" : "NO",
                    till.Ip[0], till.Ip[1], till.Ip[2], till.Ip[3], RoleOfTill(is)),
             Printf("POS NAME: %.20s , POS ID: %u , Firmware Version: %.8s", is.Name, is.PosId, is.Version)});
    }
    return family;
}

FoundFamily FindTicketBoxes() {
    FoundFamily family{"- FOUND Quendal Ethernet Vardo Devices - ", 6};
    for (const BoxRecord& box : _CUdpVntLink(TicketBoxes).Discover(4000)) {
        family.Devices.push_back({{"-- Ethernet Vardo -- UID: |s", {Uid(Mac_Number(box.Mac))}},
                                  Printf("Use DHCP: %s ,Ip Address: %d:%d:%d:%d ", box.Dhcp ? "YES" : "NO", box.Ip[0],
                                         box.Ip[1], box.Ip[2], box.Ip[3])});
    }
    return family;
}

FoundFamily FindStations() {
    FoundFamily family{"- FOUND Quendal Vantor Pro Devices  - ", 6};
    for (const EthApDeviceInfo& found : EnumEthAccessPointDevices(5, 1000)) {
        _CDev_EthAccessPoint station;
        const auto modules =
            station.StartDevice(found) ? station.Device()->GetDeviceInfo() : std::vector<BtModuleInfo>();
        family.Devices.push_back({{"-- Vantor Pro -- UID: |s", {Uid(found.Mac)}},
                                  {"Bluetooth Address: |s", {Uid(modules.empty() ? 0 : modules[0].Address)}}});
    }
    return family;
}

void HwTest_DeviceDetails(std::span<const FoundFamily> families) {
    CDiagPage page(18);
    size_t total = 0, shown = 0;
    for (const FoundFamily& family : families) total += family.Pages();
    for (const FoundFamily& family : families) {
        for (size_t first = 0; first < family.Pages() * family.PerPage; first += family.PerPage) {
            page.Repaint();
            page.Print(Printf(" - PAGE %zu/%zu -  ", ++shown, total), 340);
            page.Print(family.Title, 0, DiagColour::Good);
            for (size_t i = first; i < std::min(first + family.PerPage, family.Devices.size()); i++) {
                page.Print("");
                for (int x = 0; const Stringx& line : family.Devices[i]) page.Print(line, std::exchange(x, Indent));
            }
            if (shown == total) break;
            page.Print("");
            page.Print("Touch the screen for next page...", 290, DiagColour::Good);
            CDiagPage::WaitTouch();
        }
    }
    page.ShowResults();
}

} // namespace

void HwTest_NetworkSettings() {
    CDiagPage page;
    auto config = Net_GetAdapterConfig();
    const auto state = Net_GetLinkState();
    const bool usesDhcp = config && config->UsesDhcp;
    page.Print("Network Settings:");
    page.Print("");
    page.Print({"Network Card Status: |s", {state ? LinkWord(*state, usesDhcp) : "ERROR GETTING STATUS!"}}, Indent);
    page.Print("");
    if (!config) {
        page.Print("ERROR GETTING Network Card Settings!");
        return page.ShowResults();
    }
    const bool isDown = state == LinkState::Down || state == LinkState::Unplugged;
    const AdapterConfig addresses = isDown && !usesDhcp ? Net_ReadTcpIpRegistry().value_or(*config) : *config;
    for (const std::string& line :
         {"MAC Address: " + config->Mac, std::string("TCP/IP Settings:"),
          std::string("IP Address Type: ") + (usesDhcp ? "Assigned by DCHP Server" : "Static Address"),
          "IP Address Value: " + addresses.Ip, "Gateway Address: " + addresses.Gateway,
          "DNS1 Address: " + addresses.Dns[0], "DNS2 Address: " + addresses.Dns[1]})
        page.Print(line, Indent);
    page.ShowResults();
}

void HwTest_PingScan() {
    constexpr int hosts = 254, workers = 5;
    CDiagPage page(14);
    page.Print("Scanning Network...");
    const auto config = Net_GetAdapterConfig();
    const auto own = config && config->Ip != "0.0.0.0" ? NetAddress_Find(config->Ip, 0) : std::nullopt;
    if (!own) page.Print("IP Address not already assigned by DHCP Server, use standard IP Range...");
    const NetAddress net = own.value_or(NetAddress{{192, 168, 1, 0}, 0});
    page.Print(Printf("Scanning Network range: IP %d.%d.%d.[1 - 254]", net.Ip[0], net.Ip[1], net.Ip[2]));
    page.Print("");

    std::vector<Stringx> lines(hosts);
    std::atomic<int> next = 0, tested = 0;
    const auto HwTest_PingWorker = [&] {
        for (int i; (i = next++) < hosts; tested++)
            lines[i] = PingLine({{net.Ip[0], net.Ip[1], net.Ip[2], static_cast<uint8_t>(i + 1)}, 0});
    };
    std::vector<std::jthread> threads;
    for (int i = 0; i < workers; i++) threads.emplace_back(HwTest_PingWorker);
    CDiagPage::WaitUntil(Forever, 500, [&] {
        page.PrintStatus(Printf("Tested %d of 254 addresses", tested.load()));
        return tested == hosts;
    });
    page.Repaint();
    for (const Stringx& line : lines)
        if (!line.IsEmpty()) page.Print(line);
    page.ShowResults();
}

void HwTest_DeviceSearch() {
    CDiagPage page(18);
    page.Print("Searching for Quendal POS Systems...");
    const FoundFamily tills = InBackground(FindTills);
    page.Print("Searching for Quendal Ethernet Vardo devices...");
    const FoundFamily boxes = InBackground(FindTicketBoxes);
    page.Print("Searching for Quendal Vantor Pro devices...");
    const FoundFamily stations = InBackground(FindStations);
    page.Print("Process Completed");
    page.Print("Found :");
    page.Print(Printf("    Quendal POS Systems     : %zu ", tills.Devices.size()));
    page.Print(Printf("    Quendal Ethernet Vardo  : %zu ", boxes.Devices.size()));
    page.Print(Printf("    Quendal Vantor Pro: %zu ", stations.Devices.size()));
    const FoundFamily all[] = {tills, boxes, stations};
    page.AddZone({{10, page.Height() - 50, 310, page.Height() - 10}, "SHOW RESULTS DETAILS", [&] {
                      HwTest_DeviceDetails(all);
                  }});
    page.ShowResults();
}
