// A main store as a new till has it, and whether an older one is all there.
#pragma once

#include "core/Stringx.h"
#include "data/system/SetupRecord.h"

constexpr size_t SettingsPage = 1;

// Writes a store without records. The settings get the layout of its tables; they are its first record.
bool Store_CreateEmpty(const Path& file, SetupRecord& settings, const Capacities& = DefaultCapacities);

Buffer Store_EmptyPages(const TableLayout&); // its file, without the settings

bool Store_IsWhole(); // every page of the tables that the settings name can be read
