/*
 * Answers a request to mail a document with the NotEnabled message alone.
 */
#include "customers/DocumentMail.h"
#include "gui/screen/Messages.h"

void Customer_SendDocByEmail(const TrackRecord&) { Tell(NotEnabled); }
