// Tells the kitchen that a table has moved.
#pragma once

#include "print/ports/Printing.h"

struct TrackRecord;

// The bill then knows which printers didn't.
PrintOutcome Print_TransferTicket(TrackRecord&, const Stringx& from, const Stringx& to);
