#include "handheld/stations/Bluetooth.h"
#include "core/net/TcpAccess.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"
#include "service/hwtest/Printf.h"

namespace {

constexpr uint32_t TestedLinks = 9;
constexpr int PageModeMs = 6000;

Stringx ModuleAddressText(std::optional<uint64_t> address) {
    if (!address) return "ERROR GETTING ADDRESS ";
    Stringx text = "";
    for (int shift = 40; shift >= 0; shift -= 8)
        text += Printf(shift ? "%02X-" : "%02X", static_cast<unsigned>(*address >> shift & 0xFF)).View();
    return text;
}

void ShowLink(DiagZone& line, uint32_t link, bool isConnected) {
    line.Text = Printf("BTH #%u : %s", link + 1, isConnected ? "CONNECTED" : "NOT CONNECTED");
    line.IsOn = !isConnected;
}

void FollowLinks(CDiagPage& page, _CTcpAccess& server) {
    if (!server.WaitAnyEvent()) return;
    for (const TcpEvent event : {TcpEvent::Connected, TcpEvent::Data, TcpEvent::Disconnected}) {
        while (const auto link = server.PeekEvent(event)) {
            Buffer dropped(server.BytesAvailable(*link));
            if (!dropped.empty()) server.Receive(dropped, *link);
            if (event != TcpEvent::Data) ShowLink(page.Zones[*link], *link, event == TcpEvent::Connected);
            server.PopEvent(event);
        }
    }
    page.DrawZones();
}

} // namespace

void HwTest_Bluetooth() {
    CDiagPage page;
    UsbAccessPoint module;
    for (uint32_t link = 0; link < TestedLinks; link++) {
        const int y = 100 + 40 * static_cast<int>(link);
        page.AddZone({.Place = {10, y, 310, y + 30}, .Frame = 3, .Latches = true, .Flashes = false, .Beeps = false});
        ShowLink(page.Zones[link], link, false);
    }
    bool isVisible = false;
    const auto HwTest_BtVisibleToggle = [&] {
        if (module.Mux.IsRunning() && module.Mux.SetPageMode(true, !isVisible, PageModeMs)) isVisible = !isVisible;
        page.Zones[TestedLinks].Text = isVisible ? "BTH Visible Mode: ON" : "BTH Visible Mode: OFF";
        page.DrawZones();
    };
    const Point end{page.Width(), page.Height()};
    page.AddZone({.Place = {end.X - 290, end.Y - 360, end.X - 10, end.Y - 300},
                  .Text = "BTH Visible Mode: OFF",
                  .Pressed = HwTest_BtVisibleToggle,
                  .Flashes = false});
    page.AddBack();

    page.PrintAt("Getting BTH Module Info...", 30, 30);
    const bool isPlugged = UsbAccessPoint::IsPlugged(), isStarted = isPlugged && module.Start();
    const auto address = isStarted ? module.Mux.GetBthMAC() : std::nullopt;
    page.PrintAt({"Integrated Bluetooth Module Address: |s", {ModuleAddressText(address)}}, 30, 30);
    const char* verdict = address ? "BXG2 Detected : STATUS OK" : "BXG2 Detected : STATUS ERROR #2";
    if (!isStarted) verdict = isPlugged ? "STATUS ERROR #1" : "BXG2 NOT Connected";
    page.PrintAt(verdict, 30, 60);

    _CTcpAccess server;
    server.Start({.Connections = TestedLinks, .Address = {{127, 0, 0, 1}, HandheldPort}, .Server = true});
    page.Run([&] { FollowLinks(page, server); });
    if (isVisible) module.Mux.SetPageMode(true, false, PageModeMs);
}
