/*
 * Builds the path of a fiscal file below the data root; names follows NfFolder's order.
 */
#include "fiscal/Nf525.h"

#include "core/file/DataFolders.h"

Path Nf525_Path(NfFolder folder, std::string_view file) {
    constexpr const char* names[] = {"NFData", "NFArchiveFiscal", "NFArchiveStore"};
    return Stringx("|t\\Nf525\\|t\\|t", {DataRoot(), names[static_cast<int>(folder)], file});
}
