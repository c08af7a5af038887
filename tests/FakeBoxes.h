// Boxes on the shop's network, for tests. The port table of the test's root leads their fixed addresses to free ports.
#pragma once

#include "Eventually.h"
#include "FakeDevice.h"
#include "core/net/TcpStream.h"
#include "print/devices/net/DeviceFinder.h"

inline std::string TextOf(Bytes bytes) { return {bytes.begin(), bytes.end()}; }

// Takes one call at a time at that address.
class FakePeer {
public:
    using Answer = std::function<std::string(std::string& arrived)>; // takes what it understands

    explicit FakePeer(const std::string& address, Answer answer = {}, std::string greeting = {})
        : Reply(std::move(answer)), Greeting(std::move(greeting)), Thread([this](auto stop) { Run(stop); }) {
        FakeDevice::Connect(address, "127.0.0.1:" + std::to_string(Listener.Port()));
    }

    void Say(const std::string& text) {
        const Held held(Guard);
        Stream.Write(text);
    }
    void HangUp() {
        const Held held(Guard);
        Stream.Close();
    }
    std::string Heard() {
        const Held held(Guard);
        return All;
    }
    bool Hears(const std::string& text) {
        return Eventually([&] { return Heard().find(text) != std::string::npos; });
    }
    std::atomic<int> Calls = 0;

private:
    void Run(const std::stop_token& stop) {
        for (std::string arrived; !stop.stop_requested(); Thread_Sleep(1)) {
            const Held held(Guard);
            if (TcpStream caller = Listener.Accept(); caller.IsOpen()) {
                All += TextOf(Stream.Arrived());
                Stream = std::move(caller);
                Stream.Write(Greeting);
                arrived.clear();
                Calls++;
            }
            const std::string news = TextOf(Stream.Arrived());
            All += news;
            arrived += news;
            for (size_t before = 0; Reply && !arrived.empty() && before != arrived.size();) {
                before = arrived.size();
                Stream.Write(Reply(arrived));
            }
        }
    }

    const Answer Reply;
    const std::string Greeting;
    const TcpListener Listener{OwnHost(0)};
    Lock Guard;
    TcpStream Stream;
    std::string All;
    std::jthread Thread;
};

// Answers datagrams that go to any of those addresses.
class FakeUdp {
public:
    using Answer = std::function<std::vector<Buffer>(Bytes)>;

    FakeUdp(std::initializer_list<const char*> addresses, Answer answer)
        : Thread([this, answer](const std::stop_token& stop) {
              while (!stop.stop_requested()) {
                  uint8_t bytes[1024];
                  NetAddress from{};
                  Socket_Wait(Socket, SocketReady::ToRead, 10);
                  const ptrdiff_t count = Socket_ReceiveFrom(Socket, bytes, from);
                  if (count <= 0) continue;
                  for (const Buffer& reply : answer({bytes, static_cast<size_t>(count)}))
                      Socket_SendTo(Socket, reply, from);
              }
          }) {
        for (const char* address : addresses)
            FakeDevice::Connect(address, "127.0.0.1:" + std::to_string(Socket_Local(Socket).Port));
    }
    ~FakeUdp() {
        Thread = {};
        Socket_Close(Socket);
    }

private:
    const int Socket = Socket_OpenUdp(OwnHost(0));
    std::jthread Thread;
};

constexpr uint64_t FakeBoxMac = 0x001122334455;

// What a box says to datagrams. Each answer comes behind two that are not to be believed.
struct FakeBoxMind {
    uint8_t Number = 1;
    std::atomic<int> Restarts = 0;
    Buffer Option = Buffer(67);

    std::vector<Buffer> operator()(Bytes bytes) {
        DevicePacket packet;
        std::ranges::copy(bytes, RoomOf(packet).begin());
        const DeviceId mac = Mac_Bytes(FakeBoxMac);
        if (!packet.IsSoundFor(mac) || packet.PayloadCheck != packet.CheckOfPayload()) return {};
        BoxRecord record{};
        record.Mac = mac;
        record.SpareNumber = Number;
        if (packet.Command == DeviceCommand::Restart) return Restarts++, std::vector<Buffer>();
        if (packet.Command == DeviceCommand::WriteOption) Option = packet.Data();
        Option[2] = 21;
        if (packet.Command == DeviceCommand::Find) packet.Command = DeviceCommand::Found;
        packet.SetPayload(packet.Command < DeviceCommand::ReadOption ? BytesOf(record) : Bytes(Option));
        packet.Destination = std::exchange(packet.Source, mac);
        packet.Seal();
        DevicePacket damaged = packet, foreign = packet;
        damaged.Payload[0] = foreign.Payload[0] = 9;
        damaged.HeaderCheck ^= 0x10000;
        foreign.Family++;
        foreign.Seal();
        std::vector<Buffer> replies;
        for (const DevicePacket& reply : {damaged, foreign, packet})
            replies.emplace_back(BytesOf(reply).begin(), BytesOf(reply).end());
        return replies;
    }
};

// What a box says on its command connection: a request of its own and an answer to another question come first.
inline std::string FakeBoxCommands(std::string& arrived) {
    if (arrived.size() < 16) return {};
    std::string frame = arrived.substr(0, 16);
    arrived.erase(0, 16);
    if (frame[1] == 103) return {};
    const std::string data = frame[1] == 2 ? TextOf(Mac_Bytes(FakeBoxMac)) : "";
    frame[1] = 102;
    frame[8] = 1;
    frame[12] = static_cast<char>(data.size());
    std::string stray = frame;
    stray[2] ^= 0x40;
    return std::string("\0\1\7\0ABCDEFGH\0\0\0\0", 16) + stray + data + frame + data;
}
