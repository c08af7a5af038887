#include "print/fiscal/FiscalFrame.h"

namespace {

constexpr char Stx = 0x02, Etx = 0x03, Ack = 0x06, Nak = 0x15, ClosureWanted = '2';

constexpr int Tries = 3;
constexpr size_t LongestAnswer = 256;

char CheckOf(std::string_view text) {
    return std::accumulate(text.begin(), text.end(), '\0', [](char a, char b) { return static_cast<char>(a ^ b); });
}

} // namespace

PrinterState FiscalFrames::SendPlain(std::string_view text, int ms) {
    Line.Purge();
    if (!Line.Write(text)) return PrinterState::LineLost;
    return Receive(ms, nullptr);
}

PrinterState FiscalFrames::Send(std::string_view order, int ms, std::string* answer) {
    Count = (Count + 1) % 100;
    const std::string body = {static_cast<char>('0' + Count / 10), static_cast<char>('0' + Count % 10)};
    const std::string text = body + std::string(order) + Etx;
    const std::string frame = Stx + text + CheckOf(text);
    PrinterState state = PrinterState::Refused;
    // Refused means that the frame came in damaged and was not carried out, so it can go out again.
    for (int i = 0; i < Tries && state == PrinterState::Refused; i++) {
        Line.Purge();
        if (!Line.Write(frame)) return PrinterState::LineLost;
        state = Receive(ms, answer);
    }
    return state;
}

PrinterState FiscalFrames::Receive(int ms, std::string* answer) {
    uint8_t byte;
    if (Line.Read({&byte, 1}, ms) == 0) return Line.IsDead() ? PrinterState::LineLost : PrinterState::NoAnswer;
    switch (byte) {
    case Ack: return answer ? PrinterState::BadAnswer : PrinterState::Ready;
    case Nak: return PrinterState::Refused;
    case ClosureWanted: return PrinterState::ClosureDue;
    case Stx: break;
    default: return PrinterState::BadAnswer;
    }
    std::string text;
    while (text.size() < LongestAnswer && !text.ends_with(Etx)) {
        if (Line.Read({&byte, 1}, ms) == 0) return PrinterState::BadAnswer;
        text += static_cast<char>(byte);
    }
    if (Line.Read({&byte, 1}, ms) == 0 || CheckOf(text) != static_cast<char>(byte)) return PrinterState::BadAnswer;
    if (answer && text.size() >= 3) *answer = text.substr(2, text.size() - 3);
    return PrinterState::Ready;
}
