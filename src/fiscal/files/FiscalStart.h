// Before the till sells: its keys, its fiscal files and what they tell of the last run.
#pragma once

// Makes what a new till lacks. False: the files are not in order; the system data say which, and the till may not sell.
bool NF525_Start();
