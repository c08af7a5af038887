#include "handheld/protocol/Sessions.h"

#include "core/sync/Worker.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "handheld/download/AccessPointDownload.h"
#include "handheld/download/FastStream.h"
#include "handheld/download/TableDownload.h"
#include "handheld/orders/Services.h"
#include "handheld/protocol/Requests.h"
#include "platform/Thread.h"

#include <list>

namespace {

// A link belongs to its download while that runs.
class DownloadThread {
public:
    bool Runs() const { return IsBusy; }
    void Start(std::function<void()> download) {
        Thread.reset();
        IsBusy = true;
        Thread.emplace([this, download = std::move(download)] {
            download();
            IsBusy = false;
        });
        if (Thread->IsRunning())
            Thread->Wake();
        else
            IsBusy = false;
    }

private:
    std::atomic<bool> IsBusy = false;
    std::optional<Worker> Thread;
};

struct StreamSession {
    _CHxuStreamLink Link;
    DownloadThread Download;
};

struct AccessPointSession {
    explicit AccessPointSession(int line) : Line(line) {}

    const int Line;
    _CHxuSerialLink Link;
    std::atomic<bool> IsThere = false; // after a power cut the till is up before it
    uint32_t Tried = 0;
    std::atomic<int> VersionThere = -1; // of the data that it has
    DownloadThread Download;
};

std::list<StreamSession> Streams;
std::optional<AccessPointSession> AccessPoint;

HxuServed HxuLink_ServeSession(StreamSession& session) {
    if (session.Download.Runs()) return HxuServed::Nothing;
    const auto [result, request, delivery] = HxuLink_DispatchRequest(session.Link);
    if (delivery) session.Download.Start(delivery);
    if (result == HxuServed::WantsChanges)
        session.Download.Start([&, kind = request.Kind] { HxuFastDownload_Send(session.Link, kind); });
    if (result == HxuServed::WantsTables) {
        const TableWishes wishes{.Menus = !(request.Parameter & 1), .LargeBlocks = (request.Parameter & 0x100) != 0};
        session.Download.Start([&, wishes] { HxuDownload_SendTables(session.Link, wishes); });
    }
    return result;
}

void Call(AccessPointSession& session) {
    constexpr uint32_t everyMs = 5000;
    if (session.Tried && Ticks_Now() - session.Tried < everyMs) return;
    session.Tried = Ticks_Now();
    session.Download.Start([&] { session.IsThere = session.Link.Open(session.Line).has_value(); });
}

// What changes while it loads is another version, and goes there afterwards.
HxuServed HxuBxg_ServeRequest(AccessPointSession& session) {
    if (session.Download.Runs()) return HxuServed::Nothing;
    if (!session.IsThere) return Call(session), HxuServed::Nothing;
    const auto [result, request, delivery] = HxuLink_DispatchRequest(session.Link);
    if (delivery) {
        session.Download.Start(delivery);
    } else if (const int version = SystemData_Get().DataVersion; version != session.VersionThere) {
        session.Download.Start([&, version] {
            if (HxuApDownload_Send(session.Link)) session.VersionThere = version;
        });
    }
    return result;
}

} // namespace

void Handhelds_Start(int links, uint16_t port) {
    Handhelds_Stop();
    HxuBill_ServeOtherTills();
    if (const int line = Setup().HandheldTerminals) AccessPoint.emplace(line);
    if (links == 0) return;
    while (std::ssize(Streams) < links) Streams.emplace_back();
    if (!TcpAccess_Open(HandheldAccessKey, port, static_cast<uint32_t>(links))) return Streams.clear();
    SystemData.HandheldLinks = static_cast<uint8_t>(links);
    FastStream_Prepare();
}

void Handhelds_Stop() {
    TcpAccess_Close(HandheldAccessKey);
    Streams.clear();
    AccessPoint.reset();
    SystemData.HandheldLinks = 0;
}

TickResult Handhelds_Turn() {
    // Nobody sells before the fiscal files are in order.
    if (SystemData.ServingOff || SystemData_Get().Nf525State != FiscalFault::None) return TickResult::Nothing;
    bool served = AccessPoint && HxuBxg_ServeRequest(*AccessPoint) == HxuServed::Bills;
    for (StreamSession& session : Streams) served |= HxuLink_ServeSession(session) == HxuServed::Bills;
    return served ? TickResult::HandheldServed : TickResult::Nothing;
}
