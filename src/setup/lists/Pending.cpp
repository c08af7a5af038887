/*
 * Gives ListEditor_Run an empty body; event and item stay untouched.
 */
#include "setup/lists/ListEditor.h"

void ListEditor_Run(EventRecord&, CPluCursor&) {}
