// A journal as the back office's older tools read it: records without their checksums, 17 on a page of 528 bytes.
#pragma once

#include "core/Stringx.h"

enum class PageExport : uint8_t {
    Failed,
    Done,
    Damaged // done, without the transactions that were damaged; their bytes lie beside it, "_001.bad" and so on
};
PageExport Journal_ExportPages(const Path& target, const Path& journal);
