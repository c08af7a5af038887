// Technicians of the maker: by their key on the reader, or by a session that they opened.
#pragma once

#include "core/Stringx.h"

#include <optional>

std::optional<Stringx> NF525_GetSupportKeyOperator(); // the key of the one who is there
