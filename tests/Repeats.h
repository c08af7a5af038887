// How often kills and random runs are repeated.
#pragma once

int Repeats(int usually, int inLongCheck); // the second with ./check --long
