#include "print/documents/TransferTicket.h"

bool Print_TransferTicket(const TrackRecord&, const Stringx&, const Stringx&) { return true; }
