// What an iWRAP Bluetooth module says, and the frames in which it says it.
#pragma once

#include "core/Types.h"

constexpr uint8_t ControlLink = 0xFF;
constexpr int IwrapLinks = 9;

struct MuxFrame {
    uint8_t Link;
    Buffer Data; // 1023 bytes at most

    Buffer Wire() const;
};

// Fed with what comes from the module; finds the next frame after a damaged one.
class MuxFrameReader {
public:
    void Take(Bytes bytes) { Waiting.insert(Waiting.end(), bytes.begin(), bytes.end()); }
    std::optional<MuxFrame> Next();
    bool GiveUpFrame(); // whose rest does not come; false: there is none

private:
    Buffer Waiting;
};

struct IwrapLinkRecord {
    int Link = -1;
    std::string Kind; // "RFCOMM", "L2CAP", "SCO"
    int BlockSize = 0, Elapsed = 0, LocalMsc = 0, RemoteMsc = 0;
    uint64_t Peer = 0;
    int Channel = 0;
    std::string Direction, PowerMode, Role, Encryption;
    int Buffered = 0;
};

class IwrapLine {
public:
    explicit IwrapLine(Bytes);

    std::string Word(size_t place) const { return place < Words.size() ? Words[place] : ""; }
    int Number(size_t place) const;       // -1: there is none
    std::string From(size_t place) const; // to the end of the line
    IwrapLinkRecord AsLinkRecord() const;

private:
    std::string Text;
    std::vector<std::string> Words;
};

uint64_t BtAddress_Parse(const std::string&); // "00:07:80:aa:bb:cc"; 0: it is none
std::string BtAddress_Text(uint64_t, bool upper);
bool BtName_IsSafe(std::string_view); // nothing in it ends the command that carries it
