// Closed documents by e-mail, to the customer of the bill or to an address that is asked for.
#pragma once

struct TrackRecord;

void Customer_SendDocByEmail(const TrackRecord&); // says so when it can't be sent
