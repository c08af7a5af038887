// The key pages that are made by hand; the till generates all others on them.
#pragma once

struct EventRecord;

void KeyLayers_Screen(EventRecord&);
