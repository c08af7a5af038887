#include "core/board/Rfid.h"

bool RfidReader::Open(int pollMs) {
    if (Poll || pollMs <= 0) return false;
    Poll = std::make_unique<Worker>([this] { Look(); }, pollMs);
    return true;
}

void RfidReader::Look() {
    const Buffer now = Board.CardOnReader();
    const RfidFraming framing = GetFraming();
    const Buffer before = std::exchange(Seen, now);
    if (now == before) return;
    if (!before.empty() && framing.ReportRemoval) Type(framing.Removal, before, framing);
    if (!now.empty()) Type(framing.Arrival, now, framing);
}

RfidFraming RfidReader::GetFraming() {
    const Held held(Guard);
    return Framing;
}

void RfidReader::SetFraming(const RfidFraming& framing) {
    const Held held(Guard);
    Framing = framing;
}

void RfidReader::Type(uint8_t before, const Buffer& id, const RfidFraming& framing) {
    constexpr char digits[] = "0123456789ABCDEF";
    if (before) TypeCharacter(before);
    for (size_t i = 0; i < framing.IdBytes; i++) {
        const uint8_t byte = i < id.size() ? id[i] : 0; // readers of the text count its digits
        TypeCharacter(static_cast<uint8_t>(digits[byte >> 4]));
        TypeCharacter(static_cast<uint8_t>(digits[byte & 15]));
    }
    if (framing.End) TypeCharacter(framing.End);
}
