// Tables of the restaurant as the map shows them.
#pragma once

#include "Makers.h"

Canvas Table_Free(const Statement& set, const std::string& number, const Painter&);
