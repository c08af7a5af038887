// "$" is answered by twelve bytes: STX, a status, eight characters of weight, CR, ETX.
#include "plugins/scale/Scale.h"

constexpr size_t FrameLength = 12;
constexpr int PatienceMs = 500;
constexpr char NotValid = 0x20;

EXPORT int Dll_Hello() {
    for (const Deadline deadline(PatienceMs); !deadline.IsOver() && Request(Port, "$");) {
        const std::string frame = Receive(Port, FrameLength, deadline);
        if (frame.size() != FrameLength) break;
        if (frame.front() == Stx && frame.back() == Etx) return 1;
    }
    return 0;
}

EXPORT int Dll_GetWeigh() {
    if (!Request(Port, "$")) return 0;
    const std::string frame = Receive(Port, FrameLength, Deadline(PatienceMs));
    if (frame.size() != FrameLength || frame[0] != Stx || frame[1] & NotValid) return 0;
    std::string field = frame.substr(2, 8);
    Overloaded = field.starts_with("--");
    if (Overloaded || frame[10] != '\r' || frame[11] != Etx) return 0;
    const bool isNegative = std::erase(field, '-') > 0;
    std::erase_if(field, [](char letter) { return letter == ' ' || letter == '.'; });
    const int32_t weight = Scale_Number(field).value_or(0);
    return isNegative ? -weight : weight;
}

EXPORT int Dll_GetVersion(char* text) { return WriteVersion(text, "VUR"); }
