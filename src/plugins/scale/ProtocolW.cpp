// "W" is answered by STX, five digits or "?" and a status byte, and CR.
#include "plugins/scale/Scale.h"

namespace {

// What stands between STX and CR.
std::optional<std::string> Ask() {
    if (!Request(Port, "W")) return std::nullopt;
    const Deadline deadline(500);
    std::optional<std::string> frame;
    for (int count = 0; count < 100; count++) {
        const std::string byte = Receive(Port, 1, deadline);
        if (byte.empty()) break;
        if (frame && byte == "\r") return frame;
        if (frame)
            *frame += byte;
        else if (byte[0] == Stx)
            frame = "";
    }
    return std::nullopt;
}

int Fail(const char* why) {
    std::puts(why);
    return 0;
}

} // namespace

EXPORT int Dll_Hello() {
    const bool answers = Ask().has_value();
    std::puts(answers ? "ACK" : "NAK");
    return answers;
}

EXPORT int Dll_GetWeigh() {
    Overloaded = false;
    const auto frame = Ask();
    if (!frame) return Fail("timeout");
    if (frame->starts_with('?') && (frame->size() == 2 || frame->size() == 5)) {
        Overloaded = (*frame)[1] & 2;
        return Fail("error");
    }
    const bool isNegative = frame->starts_with('-');
    const auto weight = Scale_Number(frame->substr(isNegative));
    if (frame->size() != 5 || !weight) return Fail("bad frame");
    return isNegative ? -*weight : *weight;
}

EXPORT int Dll_GetVersion(char* text) { return WriteVersion(text, "TOV"); }
