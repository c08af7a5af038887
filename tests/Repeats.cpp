#include "Repeats.h"

#include <cstdlib>

int Repeats(int usually, int inLongCheck) { return getenv("Q7R_LONG") ? inLongCheck : usually; }
