// Short refusals on the status line. Until it is cleared, a refusal keeps the next keys from working.
#pragma once

#include <cstdint>

struct EventRecord;

enum class StatusText : uint8_t { ValueError = 5, NoFunction = 9, WrongSequence = 11, NoRoomForText = 13 };

void App_ShowMessage(EventRecord&, StatusText);
void App_ClearMessage(EventRecord&); // the line shows again what it showed before
