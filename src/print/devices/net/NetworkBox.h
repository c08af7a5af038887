// A box on the shop's network that stands for a serial port: one connection carries the bytes, another its commands.
#pragma once

#include "core/ports/SerialPort.h"
#include "print/devices/net/DeviceFinder.h"
#include "print/devices/net/DeviceIface.h"

struct BoxKind {
    const char* Name;
    NetAddress (*Address)(int number); // of its bytes
    DeviceFamily Family;
    int ConnectMs, AnswerMs;
    uint8_t Mode = 0;            // in its mode block
    bool NumbersAnswers = false; // what it asks is answered under the till's next number, not under its own
};

enum class BoxCommand : uint8_t { Ping = 1, Identity, ResetModule = 19, Failed = 101, Done, Acknowledged };

struct [[gnu::packed]] BoxFrame {
    uint8_t Unused = 0;
    BoxCommand Command{};
    uint16_t Sequence = 0;
    uint32_t Echoed = 0, Parameter = 0;
    uint32_t DataLength = 0; // of what follows
};
static_assert(sizeof(BoxFrame) == 16);

class NetworkBox : public DeviceIface, public _CSerialPort {
public:
    static constexpr uint16_t CommandPort = 19111;

    explicit NetworkBox(const BoxKind& kind) : Kind(kind) {}
    ~NetworkBox() override { Disconnect(); }

    bool StartDevice(const DeviceStartParams&) override; // tries twice, with a restart between
    bool StopDevice() override { return Close(); }
    bool IsConnected() override;
    const char* GetName() const override { return Kind.Name; }
    uint64_t GetDeviceMAC() override { return Mac; }
    _CCommDevice* GetCommDevice() override { return this; }

    bool Open(int number) override;
    bool Close() override { return Disconnect(); }

    const BoxKind& Kind;

protected:
    struct Reply {
        BoxFrame Frame;
        Buffer Data;
    };

    virtual bool Connect(int number);
    bool Disconnect();
    std::optional<Reply> Ask(BoxCommand, uint32_t parameter, int ms); // nothing: no answer, or it failed
    bool ReadIdentity(int ms);

    DeviceStartParams Params;
    std::atomic<int> Number = 0; // 0: never connected
    std::atomic<uint64_t> Mac = 0;

private:
    bool TakeCommandBytes(Room, const class Deadline&);
    bool RestartBox(int& number);

    Lock CommandLock; // one exchange at a time
    Lock LineLock;    // for those who only look whether it is there
    Handle Commands = NoHandle;
    uint16_t Sequence = 0;
};
