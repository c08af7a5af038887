/*
 * Forks a server and a client till out of the test and plays the cable between them in the test's
 * own process. The client dials the test's listener, which connects on to the server, so each
 * frame passes through CarryFrames, where it can be counted, changed, dropped or made to cut the
 * link. Frames move only while Carry runs, that is while an order to a till is under way. An order
 * travels over a socket pair as raw bytes, runs in the till's process and comes back as a report.
 * The mutex guards the cable when two test threads work at both tills.
 */
#include "till/link/LinkedTills.h"

#include "FreePort.h"
#include "FullDisk.h"
#include "core/store/PageStore.h"
#include "data/system/SetupEdit.h"
#include "gui/draw/Display.h"
#include "link/ServerLink.h"
#include "link/Wire.h"
#include "net/client/LogOn.h"
#include "platform/Paths.h"
#include "platform/Registry.h"

#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr uint8_t ServerNumber = 1, ClientNumber = 2;

// A restarted till is a new fork of the test, where this is empty, so it has room again.
std::optional<NoRoomFor> Full; // in the till's own process

void TakeRole(uint8_t number, uint16_t port) {
    Registry_Write("Comm\\PosLink", "Server", "127.0.0.1");
    Registry_Write("Comm\\PosLink", "Port", std::to_string(port));
    Registry_Write("Comm\\PosLink", "ServicePort", "0");
    Registry_Write("Comm\\PosLink", "Node", "02-00-00-00-00-0" + std::to_string(number));
    for (const std::string known : {"2", "9"}) // the client, and a till that some tests play
        Registry_Write("Comm\\PosLink\\Known", known, "02-00-00-00-00-0" + known);
    ASSERT_TRUE(PageStore_SetupAll() && Setup_Load());
    {
        SetupEdit setup;
        setup->Networked = 1;
        setup->Server = number == ServerNumber;
        setup->PosNumber = number;
    }
    PageStore_Close(MainStore);
}

} // namespace

TillProcess::TillProcess(LinkedTills& shop, uint8_t number) : Shop(shop), Number(number) {}

void TillProcess::Start() {
    int line[2];
    // This kind of socket keeps messages apart: one read takes one whole order or report.
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, line), 0);
    Process = Till_Fork();
    if (Process == 0) Live(line[1]);
    close(line[1]);
    Line = line[0];
}

void TillProcess::Live(int line) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // The fork copied these. Left open here, they would keep the cable's port and connections
    // alive after the test has closed its own.
    Shop.Socket.reset();
    Shop.ToClient.Close();
    Shop.ToServer.Close();
    Root_Set(Folder.Root);
    setenv("Q7R_ROOT", Folder.Root.c_str(), 1); // a driver finds the till's files by itself
    TakeRole(Number, Number == ClientNumber ? Shop.CablePort : Shop.Port);
    std::destroy_at(&App); // its events would be those of both
    std::construct_at(&App);
    const auto* results = testing::UnitTest::GetInstance()->current_test_info()->result();
    Till till;
    for (Order order; read(line, &order, sizeof order) == sizeof order;) {
        const int failures = results->total_part_count();
        const int value = order.Call(order.Closure, till);
        const Report report{value, results->total_part_count() != failures};
        // Before the report, since the test may kill this process as soon as it has read that.
        fflush(nullptr);
        if (write(line, &report, sizeof report) < 0) break;
    }
    // Skips the exit handlers and static destructors that were copied from the test.
    _exit(0);
}

void TillProcess::Kill() {
    if (Process == 0) return;
    kill(Process, SIGKILL);
    waitpid(std::exchange(Process, 0), nullptr, 0);
    close(Line);
}

void TillProcess::FillDisk(const char* name) {
    Do([=](Till&) { Full.emplace(name); });
}

void TillProcess::MakeRoom() {
    Do([](Till&) { Full.reset(); });
}

void TillProcess::Send(const Order& order) {
    // The power may be cut by a frame that its tills send by themselves. The new process hasn't heard of the order.
    for (pid_t asked = 0; asked != Process;) {
        asked = Process;
        if (send(Line, &order, sizeof order, MSG_NOSIGNAL) == sizeof order) Shop.Carry(*this, asked);
    }
}

int TillProcess::Run(const Order& order) {
    Report report{0, true};
    Send(order);
    EXPECT_EQ(read(Line, &report, sizeof report), ssize_t{sizeof report}) << "till " << int{Number} << " has ended";
    EXPECT_FALSE(report.HasFailed) << "a check of till " << int{Number} << " failed";
    return report.Value;
}

LinkedTills::LinkedTills(Meddler meddles)
    : Socket(std::in_place, Loopback(0)), Port(FreePort()), CablePort(Socket->Port()), Meddles(meddles),
      Server(*this, ServerNumber), Client(*this, ClientNumber) {
    Server.Start();
    Client.Start();
    for (TillProcess* till : {&Server, &Client}) till->Until([] { return !PosLink_HasJustStarted(); });
}

void LinkedTills::PlanCut(int frames, std::optional<uint16_t> lastRequest, bool killsServer, bool staysOut) {
    const std::lock_guard held(Cable);
    FramesLeft = frames;
    LastRequest = lastRequest;
    KillsServer = killsServer;
    StaysOut = staysOut;
}

void LinkedTills::CutAfter(int frames, bool killsServer) { PlanCut(frames, {}, killsServer, false); }
void LinkedTills::UnplugAfter(int frames) { PlanCut(frames, {}, false, true); }
void LinkedTills::CutAtAnswerTo(uint16_t command, bool killsServer) { PlanCut(-1, command, killsServer, false); }
void LinkedTills::UnplugAtAnswerTo(uint16_t command) { PlanCut(-1, command, false, true); }

// The lost frame leaves -1, and a request that has passed leaves LastRequest empty, so a plan that
// is still open gives false.
bool LinkedTills::WasCut() { return std::exchange(FramesLeft, -1) < 0 && !LastRequest; }

void LinkedTills::Unplug(bool isOut) {
    {
        const std::lock_guard held(Cable);
        IsUnplugged = isOut;
        if (isOut) Cut();
    }
    // Outside the lock: Until runs Carry, which takes the same mutex, and that isn't recursive.
    if (isOut && Client.IsOn()) Client.Until([] { return !::Server().IsConnected(); });
}

void LinkedTills::Cut() {
    ToClient.Close();
    ToServer.Close();
}

bool LinkedTills::CarryFrames(_CPosLink& from, _CPosLink& to) {
    const bool isConnected = from.IsConnected();
    while (auto frame = from.Poll()) {
        // With 2 left, two frames pass and bring it to 0; the third is lost and leaves -1, which
        // means that no cut is planned.
        if (FramesLeft >= 0 && FramesLeft-- == 0) {
            IsUnplugged = StaysOut;
            if (KillsServer) Server.Kill();
            if (KillsServer) Server.Start();
            return false;
        }
        if (!Meddles || Meddles(*frame)) to.SendFrame(*frame);
        // The request has just gone by. With 0 left, the next frame from either side is lost.
        if (&to == &ToServer && LastRequest == frame->Head.Command) {
            LastRequest.reset();
            FramesLeft = 0;
        }
    }
    return isConnected;
}

void LinkedTills::Carry(const TillProcess& till, pid_t asked) {
    for (;;) {
        bool hasMore = false;
        std::array<pollfd, 4> all{};
        {
            const std::lock_guard held(Cable); // a test may work at both tills at once
            // An unplugged cable still accepts the caller, but drops it at the end of this
            // statement.
            if (TcpStream caller = Socket->Accept(); caller.Handle() != -1 && !IsUnplugged) {
                ToClient.Attach(std::move(caller));
                ToServer.Attach(TcpStream::Connect(Loopback(Port), WireMs));
            }
            if (!CarryFrames(ToClient, ToServer) || !CarryFrames(ToServer, ToClient)) Cut();
            if (till.Process != asked) return;
            hasMore = ToClient.HasFrame() || ToServer.HasFrame();
            const int handles[] = {till.Line, Socket->Handle(), ToClient.Handle(), ToServer.Handle()};
            std::ranges::transform(handles, all.begin(), [](int handle) { return pollfd{handle, POLLIN, 0}; });
        }
        // A frame that is already read in wouldn't wake poll, so then it doesn't wait at all.
        poll(all.data(), all.size(), hasMore ? 0 : 10);
        if (all[0].revents) return;
    }
}
