#include "gui/screen/Ask.h"
#include "gui/screen/StatusText.h"

#include "gui/screen/EventRecord.h"

std::optional<Stringx> AskText(const char*, const Stringx&, int) { return {}; }
std::optional<int32_t> AskNumber(const char*, int32_t, int32_t, int) { return {}; }

void App_ShowMessage(EventRecord& event, StatusText text) { event.RefusalCode = static_cast<uint8_t>(text); }
