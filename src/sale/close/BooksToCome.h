// Until the journal can be searched.
#pragma once

#include "journal/Journal.h"

inline bool Giornale_HasTrack(const TrackRecord&, Journal) { return false; }
