#include "gui/screen/Ask.h"

std::optional<Stringx> AskText(const char*, const Stringx&, int) { return {}; }
std::optional<int32_t> AskNumber(const char*, int32_t, int32_t, int) { return {}; }
