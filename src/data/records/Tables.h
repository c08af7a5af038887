// All record tables together.
#pragma once

void Tables_Load();          // into memory, with their orders and checksums
void Tables_CreateMissing(); // the records that the program counts on; those that are there stay
