/*
 * Keeps two connections to a network box: the data line, used as a serial port, and a second one
 * for commands. StartDevice() connects, restarts the box if that fails and a pause is set, and
 * then reads the MAC through Ask(); if the MAC doesn't come, the box is closed again. CommandLock
 * guards Commands and Sequence, and opening or closing takes LineLock with it, so neither handle
 * changes under a running question or a look at the state.
 */
#include "print/devices/net/NetworkBox.h"

#include "core/Trace.h"
#include "core/ports/Deadline.h"

bool NetworkBox::Connect(int number) {
    if (IsOpen() || number < 1 || number > 253) return false;
    NetAddress address = Kind.Address(number);
    const Handle data = Net_OpenLine(address, Kind.ConnectMs);
    if (data == NoHandle) return false;
    address.Port = CommandPort;
    const Handle commands = Net_OpenLine(address, Kind.ConnectMs);
    if (commands == NoHandle) {
        Line_Close(data);
        return false;
    }
    // The locks are taken only now, when both connections stand, so that IsConnected() and Ask()
    // needn't wait out the connect times.
    const std::scoped_lock held(CommandLock, LineLock);
    Commands = commands;
    Sequence = 0;
    Number = number;
    return Attach(data);
}

bool NetworkBox::Disconnect() {
    const std::scoped_lock held(CommandLock, LineLock);
    // The exchange leaves NoHandle behind, so a second call, such as the destructor's after
    // Close(), doesn't close the handle twice.
    if (Commands != NoHandle) Line_Close(std::exchange(Commands, NoHandle));
    return _CSerialPort::Close();
}

bool NetworkBox::IsConnected() {
    // CommandLock is left alone here: a question may hold it for its whole waiting time.
    const Held held(LineLock);
    return IsOpen() && !IsDead();
}

bool NetworkBox::Open(int number) { return Connect(number); }

bool NetworkBox::TakeCommandBytes(Room room, const Deadline& deadline) {
    while (!room.empty()) {
        if (Line_Waiting(Commands) < 0 || !deadline.WaitFor(Commands)) return false;
        room = room.subspan(static_cast<size_t>(Line_Read(Commands, room)));
    }
    return true;
}

std::optional<NetworkBox::Reply> NetworkBox::Ask(BoxCommand command, uint32_t parameter, int ms) {
    constexpr uint32_t mostData = 4096;
    const Held held(CommandLock);
    if (Commands == NoHandle) return std::nullopt;
    uint8_t stale[256]; // what came too late for an earlier question
    // At most 16 reads of 256 bytes, 4096 in all, so that a box that keeps sending can't hold the
    // question up for good.
    for (int i = 0; i < 16 && Line_Read(Commands, stale) > 0; i++) {
    }
    const BoxFrame question{.Command = command, .Sequence = Sequence++, .Parameter = parameter};
    if (!Line_Write(Commands, BytesOf(question), ms)) return std::nullopt;

    const Deadline deadline(ms);
    for (Reply reply; !deadline.IsOver() && TakeCommandBytes(RoomOf(reply.Frame), deadline);) {
        BoxFrame& frame = reply.Frame;
        if (frame.Command == BoxCommand::Ping) {
            // If the question went out as 5, a ping is answered as 6 here and the next question is
            // 7. The wait still compares with question.Sequence, so the ping doesn't disturb it.
            const uint16_t sequence = Kind.NumbersAnswers ? Sequence++ : frame.Sequence;
            const BoxFrame answer{0, BoxCommand::Acknowledged, sequence, frame.Echoed, frame.Parameter, 0};
            Line_Write(Commands, BytesOf(answer), ms);
            continue;
        }
        reply.Data.resize(frame.Command == BoxCommand::Done ? std::min(+frame.DataLength, mostData) : 0);
        // Read before the sequence number is looked at: the data of a late answer would otherwise
        // be taken for the header of the next frame.
        if (!TakeCommandBytes(reply.Data, deadline)) break;
        if (frame.Sequence != question.Sequence) {
            Trace(TraceClass::BaseStation, TraceLevel::Warning, "NetworkBox::Ask", "Device ID = %d -  invalid seq num",
                  {+Number});
        } else if (frame.Command == BoxCommand::Done) {
            return reply;
        } else if (frame.Command == BoxCommand::Failed) {
            Trace(TraceClass::BaseStation, TraceLevel::Error, "NetworkBox::Ask",
                  "Device ID = %d -  VNT2_CMD_REPLY_ERROR", {+Number});
            break;
        }
    }
    return std::nullopt;
}

bool NetworkBox::ReadIdentity(int ms) {
    const auto reply = Ask(BoxCommand::Identity, 0, ms);
    // Two lengths are accepted, and in both the MAC is the first 6 bytes.
    if (!reply || (reply->Data.size() != 6 && reply->Data.size() != 12)) return false;
    DeviceId mac{};
    std::copy_n(reply->Data.begin(), mac.size(), mac.begin());
    Mac = Mac_Number(mac);
    return true;
}

// A box that has lost its till without being told takes no other connection until it starts anew.
bool NetworkBox::RestartBox(int& number) {
    _CUdpVntLink finder(Kind.Family);
    const auto box = Params.ByMac ? finder.QueryByMac(Mac_Bytes(Params.Mac), Params.TimeOut)
                                  : finder.QueryByIp(Kind.Address(number), Params.TimeOut);
    if (!box) return false;
    if (Params.ByMac && box->LogicId() != 0) number = box->LogicId();
    finder.Restart(box->Mac);
    // The box gets this time to start before StartDevice() connects for the second time.
    Thread_Sleep(Params.ConfigPause);
    return true;
}

bool NetworkBox::StartDevice(const DeviceStartParams& params) {
    if (IsOpen()) return false;
    Params = params;
    if (Params.TimeOut == 0) Params.TimeOut = Kind.AnswerMs;
    // By MAC the number isn't known yet. Connect() refuses 0, which leads to RestartBox() if
    // ConfigPause isn't 0, and that fills in the box's LogicId().
    int number = params.ByMac ? 0 : params.DeviceNumber;
    if (!Connect(number) && ((Params.ConfigPause != 0 && !RestartBox(number)) || !Connect(number))) {
        Trace(TraceClass::BaseStation, TraceLevel::Error, "NetworkBox::StartDevice",
              "Device ID = %d , ERROR - Raw Open Fail ", {number});
        return false;
    }
    if (ReadIdentity(Params.TimeOut)) return true;
    Trace(TraceClass::BaseStation, TraceLevel::Error, "NetworkBox::StartDevice",
          "Device ID = %d , ERROR - Getting Device INFO Fail", {number});
    Close();
    return false;
}
