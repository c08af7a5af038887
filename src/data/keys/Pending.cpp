/*
 * Answers every command with an empty name, without the dictionary; it can't be linked together
 * with the other definition of Command_Name.
 */
#include "data/keys/Commands.h"

Stringx Command_Name(Command) { return {}; }
