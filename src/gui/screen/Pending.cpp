#include "gui/screen/Ask.h"
#include "gui/screen/StatusText.h"

#include "gui/screen/EventRecord.h"

std::optional<Stringx> AskText(const char* title, const Stringx&, int) {
    return TypeAnswer ? TypeAnswer(title) : std::nullopt;
}

std::optional<int32_t> AskNumber(const char* title, int32_t min, int32_t max, int) {
    const auto typed = AskText(title, "", 10);
    if (!typed || typed->ToLong() < min || typed->ToLong() > max) return {};
    return typed->ToLong();
}

void App_ShowMessage(EventRecord& event, StatusText text) { event.RefusalCode = static_cast<uint8_t>(text); }
