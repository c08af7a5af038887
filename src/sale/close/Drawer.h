// When a sale opens the cash drawer.
#pragma once

struct DocumentRecord;
struct TrackRecord;

enum class DrawerMoment : uint8_t { OnRequest = 1, OnFinalize = 2, Either = 3 }; // Either: a handheld has asked
void OpenDrawerFor(const TrackRecord&, const DocumentRecord&, DrawerMoment); // that of the operator who closes the bill
