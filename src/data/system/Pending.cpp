// Settings as on a till whose main store cannot be read or written.
#include "data/system/SetupEdit.h"

bool Setup_Load() { return false; }
bool SetupEdit::Save() {
    Discard();
    return false;
}
