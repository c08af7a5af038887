// Puts a backup of the shop's data from the storage card back in place.
#pragma once

struct EventRecord;

void DatabaseRestore_Run(EventRecord&); // the program ends after a restore

// Lets a person choose one while the till is starting. False: nothing was restored.
enum class RestoreUntil { Chosen, MarkerRemoved }; // the service marker on a USB disk
bool DatabaseRestore_RunAtStart(RestoreUntil);

bool App_CheckServiceMenu(); // a USB disk with the service marker offers the backups at the start

// Once the audit trail is open, it hears of a restore that was made before. False: there was none.
bool Nf525Restore_RecordPending();
