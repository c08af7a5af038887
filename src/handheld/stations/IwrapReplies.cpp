#include "handheld/stations/IwrapReplies.h"

#include "print/devices/net/UdpDevLink.h"

#include <charconv>
#include <sstream>

constexpr uint8_t MuxFrameStart = 0xBF;
constexpr size_t MuxHeadLength = 4;

Buffer MuxFrame::Wire() const {
    Buffer bytes{MuxFrameStart, Link, static_cast<uint8_t>(Data.size() >> 8), static_cast<uint8_t>(Data.size())};
    std::ranges::copy(Data, std::back_inserter(bytes));
    bytes.push_back(Link ^ 0xFF);
    return bytes;
}

std::optional<MuxFrame> MuxFrameReader::Next() {
    for (;;) {
        Waiting.erase(Waiting.begin(), std::ranges::find(Waiting, MuxFrameStart));
        if (Waiting.size() < MuxHeadLength) return std::nullopt;
        const size_t footer = MuxHeadLength + ((Waiting[2] & 3) << 8 | Waiting[3]);
        if (Waiting.size() <= footer) return std::nullopt;
        MuxFrame frame{Waiting[1], Buffer(Waiting.begin() + MuxHeadLength, Waiting.begin() + footer)};
        const bool isWhole = Waiting[footer] == (frame.Link ^ 0xFF);
        Waiting.erase(Waiting.begin(), Waiting.begin() + footer + 1);
        if (isWhole) return frame;
    }
}

bool MuxFrameReader::GiveUpFrame() {
    if (Waiting.empty()) return false;
    Waiting.erase(Waiting.begin());
    return true;
}

IwrapLine::IwrapLine(Bytes bytes) : Text(bytes.begin(), bytes.end()) {
    Text.erase(Text.find_last_not_of("\r\n") + 1);
    std::istringstream words(Text);
    for (std::string word; words >> word;) Words.push_back(word);
}

int IwrapLine::Number(size_t place) const {
    const std::string word = Word(place);
    int number = -1;
    std::from_chars(word.data(), word.data() + word.size(), number);
    return number;
}

std::string IwrapLine::From(size_t place) const {
    size_t at = 0;
    for (size_t i = 0; i < std::min(place, Words.size()); i++) at = Text.find(Words[i], at) + Words[i].size();
    return Text.substr(std::min(at + 1, Text.size()));
}

IwrapLinkRecord IwrapLine::AsLinkRecord() const {
    return {Number(1),  Word(3),  Number(4), Number(7), Number(8), Number(9), BtAddress_Parse(Word(10)),
            Number(11), Word(12), Word(13),  Word(14),  Word(15),  Number(16)};
}

uint64_t BtAddress_Parse(const std::string& text) {
    DeviceId b{};
    const int read =
        std::sscanf(text.c_str(), "%hhx:%hhx:%hhx:%hhx:%hhx:%hhx", &b[0], &b[1], &b[2], &b[3], &b[4], &b[5]);
    return read == 6 ? Mac_Number(b) : 0;
}

std::string BtAddress_Text(uint64_t address, bool upper) {
    const DeviceId b = Mac_Bytes(address);
    char text[18];
    std::snprintf(text, sizeof text, upper ? "%02X:%02X:%02X:%02X:%02X:%02X" : "%02x:%02x:%02x:%02x:%02x:%02x", b[0],
                  b[1], b[2], b[3], b[4], b[5]);
    return text;
}

bool BtName_IsSafe(std::string_view name) {
    return name.size() <= 256 &&
           std::ranges::none_of(name, [](uint8_t letter) { return letter < ' ' || letter == '"'; });
}
