// Technicians of the maker: by their key on the reader, or by a session that they opened. A list on the flash disk says
// which keys are theirs.
#pragma once

#include "core/Stringx.h"

#include <optional>

void SupportKeys_Update(); // takes a newer list from the till's folder
bool SupportKey_IsValid(const Stringx& key);
bool SupportKeys_AreHere(); // else nobody can be a technician

void SupportSession_Set(const Stringx& key); // empty: it ends
bool SupportSession_IsActive();

std::optional<Stringx> NF525_GetSupportKeyOperator(); // the key of the one who is there
