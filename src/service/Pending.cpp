#include "service/backup/DatabaseRestore.h"

bool DatabaseRestore_RunAtStart(RestoreUntil) { return false; }
