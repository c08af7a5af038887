#include "customers/DocumentMail.h"
#include "gui/screen/Messages.h"
#include "net/client/FetchFile.h"

void Customer_SendDocByEmail(const TrackRecord&) { Tell(NotEnabled); }
