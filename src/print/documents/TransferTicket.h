// Tells the kitchen that a table has moved.
#pragma once

#include "core/Stringx.h"

struct TrackRecord;

bool Print_TransferTicket(const TrackRecord&, const Stringx& from, const Stringx& to);
