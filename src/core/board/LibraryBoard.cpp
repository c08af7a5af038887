#include "core/board/LibraryBoard.h"

#include "platform/BoardTraits.h"

#include <algorithm>
#include <array>
#include <string>

LibraryBoard::LibraryBoard(std::string_view name)
    : Code(name), SetPin(Code.Find<int(int, int)>("GPIO_SetLine")), GetPin(Code.Find<int(int)>("GPIO_GetLine")),
      GetKey(Code.Find<int(uint8_t*)>("Dll_iButton_GetUID")),
      WriteLine(Code.Find<int(int, const char*)>("Dll_CD_WriteLine")) {
    const auto succeeds = [this](const char* start) {
        const auto function = Code.Find<int()>(start);
        return function && function() != 0;
    };
    if (std::ranges::all_of(std::array{"Dll_Init", "Dll_Start", "Dll_Stop", "Dll_Touch_Init"},
                            [this](const char* entry) { return Code.Find<int()>(entry) != nullptr; })) {
        succeeds("Dll_Init");
        Runs = succeeds("Dll_Start");
        Refused = !Runs;
    }
    if (Refused) return;
    Started = succeeds("GPIO_Init");
    if (Runs && Board().IsSecond) { // whatever they answer
        succeeds("Dll_Rtc_Init");
        succeeds("Dll_Rtc_SyncTime_RctToSys");
    }
    HasKeyReader = GetKey && succeeds("Dll_iButton_Init");
    HasDisplay = WriteLine && Board().OwnDisplay && succeeds("Dll_CD_Init");
    if (const auto init = Code.Find<int(int)>("Dll_RGB_Init"); init && Board().RgbLed) {
        init(0);
        SetLed = Code.Find<int(int)>("Dll_RGB_SetLed");
    }
}

LibraryBoard::~LibraryBoard() {
    const auto stop = Code.Find<int()>("GPIO_DeInit");
    if (Started && stop) stop();
    if (Runs) Code.Find<int()>("Dll_Stop")();
}

bool LibraryBoard::SetLine(int line, bool high) { return SetPin && SetPin(line, high) != 0; }

std::optional<bool> LibraryBoard::GetLine(int line) {
    if (!GetPin) return {};
    return GetPin(line) != 0;
}

Buffer LibraryBoard::KeyOnReader() {
    Buffer id(6);
    if (!HasKeyReader || GetKey(id.data()) == 0) return {};
    return id;
}

bool LibraryBoard::ShowText(std::string_view line1, std::string_view line2) {
    return HasDisplay && WriteLine(0, std::string(line1).c_str()) != 0 && WriteLine(1, std::string(line2).c_str()) != 0;
}

void LibraryBoard::SetCaseLed(uint8_t colour) {
    if (SetLed) SetLed(colour);
}

bool LibraryBoard::SetBacklightLevel(uint8_t level) {
    const auto set = Board().IsSecond ? Code.Find<int(int)>("Dll_Power_Bkl_SetLevel") : nullptr;
    if (set) set(level);
    return set;
}

void LibraryBoard::SetKeyLed(bool on) {
    constexpr int led = 2;
    if (!Board().KeyLed) return;
    if (const auto set = Code.Find<int(int, int)>("Dll_RGB_SetLed_Dallas_Ex"))
        set(led, on << 8);
    else if (const auto older = Code.Find<int(int, int)>("Dll_RGB_SetLed_Dallas"))
        older(on ? 0 : led, on);
}
