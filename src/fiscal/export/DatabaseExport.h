// What an inspection takes along: the shop's data as text, and the fiscal files. The audit trail tells who handed it
// out.
#pragma once

#include "core/Stringx.h"

bool NF525_ExportDatabase(const Path& target, uint16_t user); // in place of an earlier copy there
bool NF525_WriteArchiveTables(const Path& folder);            // the few that each archive holds
bool NF525_CopyFiscalCsv(const Path& target, uint16_t user);
bool NF525_CopyArchiveStore(const Path& target, uint16_t user);
