#include "customers/DocumentMail.h"
#include "gui/screen/Messages.h"
#include "net/client/FetchFile.h"

void Customer_SendDocByEmail(const TrackRecord&) { Tell(NotEnabled); }
FetchedFile PosLink_FetchFile(const Path&, Net::FileKind, uint32_t) { return {Net::FileStatus::NoAnswer}; }
