#include "data/system/SetupRecord.h"

namespace {

SetupRecord InMemory;

} // namespace

const SetupRecord& Setup() { return InMemory; }
void Setup_Use(const SetupRecord& record) { InMemory = record; }
