/*
 * The cancellation call has an empty body and changes nothing.
 */
#include "journal/reader/Cancellation.h"

void Giornale_CancelDocument(JournalDocEntry&, const Cancellation&) {}
