// The line to a handheld: a connection from a radio station, or the serial line of an access point.
// It belongs to one thread at a time.
#pragma once

#include "core/net/TcpAccess.h"
#include "core/ports/SerialPort.h"
#include "handheld/protocol/HxuFrame.h"

struct HxuReceipt {    // how a block is confirmed
    int Tries, WaitMs; // for each of them
    bool (*IsTaken)(const HxuFrameHeader& answer, uint32_t sent);
};

class _CHxuFrameLink {
public:
    static constexpr size_t MostPayload = 8192;

    virtual ~_CHxuFrameLink() = default;
    virtual bool IsAccessPoint() const = 0;

    // Waits for nothing: the request comes when its payload is there too. A half one is forgotten after a while.
    std::optional<HxuFrameHeader> ReceiveRequest();
    std::optional<HxuFrameHeader> ReceiveHeader(int ms); // what has come of one waits for the next call
    // Nothing: it is late, damaged or too long.
    std::optional<Buffer> ReceivePayload(const HxuFrameHeader&, size_t most = MostPayload, int ms = 5000);
    bool SendFrame(uint16_t command, uint32_t parameter, Bytes payload = {});
    bool Deliver(uint16_t command, uint32_t parameter, Bytes payload, const HxuReceipt&);

protected:
    virtual bool IsOpen() = 0;
    virtual bool HasNewPeer() { return false; }
    virtual size_t Available() = 0;
    virtual bool Take(Room) = 0;
    virtual bool Put(Bytes) = 0;

private:
    void DropRest(); // a payload that nobody has asked for
    bool WaitFor(size_t count, uint32_t since, int ms);
    std::optional<Buffer> TakePending(int ms);

    Buffer Begun;       // of a header
    size_t Pending = 0; // of the payload behind the last header

    std::optional<HxuFrameHeader> Request; // whose payload is on its way
    uint32_t RequestSince = 0;
    std::optional<Buffer> Payload; // of a request
};

constexpr int HandheldAccessKey = 1;

class _CHxuStreamLink : public _CHxuFrameLink {
public:
    bool IsAccessPoint() const override { return false; }

private:
    bool IsOpen() override { return Stream.IsConnected(); }
    bool HasNewPeer() override;
    size_t Available() override { return Stream.BytesAvailable(); }
    bool Take(Room room) override { return Stream.Receive(room); }
    bool Put(Bytes bytes) override { return Stream.Send(bytes); }

    _CLinkStream Stream{HandheldAccessKey};
};

class _CHxuSerialLink : public _CHxuFrameLink {
public:
    bool IsAccessPoint() const override { return true; }
    std::optional<Buffer> Open(int port); // gives what the access point says of itself; nothing: there is none
    void Close() { Line.Close(); }

private:
    bool IsOpen() override { return Line.IsOpen(); }
    size_t Available() override { return Line.RxCount(); }
    bool Take(Room room) override { return Line.Read(room) == room.size(); }
    bool Put(Bytes bytes) override { return Line.Write(bytes); }

    _CSerialPort Line;
};
