// Settings files with lines KEY=value. For keys, small letters and blanks around them don't matter.
#pragma once

#include "core/Stringx.h"

#include <map>
#include <optional>

using KeyValueList = std::map<std::string, Stringx>;

// Lines without "=" don't count; a later line with the same key replaces the earlier. Values may end with a CR.
std::optional<KeyValueList> File_ReadKeyValues(const Path&);

std::optional<Stringx> KeyValueList_Get(const KeyValueList&, const Stringx& key);
void KeyValue_Put(KeyValueList&, const Stringx& key, const Stringx& value);
