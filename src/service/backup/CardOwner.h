// A storage card belongs to one till. One that comes from another is either taken over with its data, or made this
// till's own, or left alone.
#pragma once

#include "core/Stringx.h"

Stringx Terminal_Identifier(); // the address of its network adapter; empty: it can't be read

bool Backup_IsForeignCard(const Path& ownerFile);
bool StorageCard_IsForeign();    // or what a broken disk of this very till has left
bool StorageCard_CheckAtStart(); // false: the till is to be switched off
void StorageCard_Watch();        // a card that is put in later gets the copies that it lacks

// What the card holds gets a name with the date and this till's; a new backup of balances and accounts begins.
bool CardBackup_Rotate();
