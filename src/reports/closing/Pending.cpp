/*
 * Print and Close answer Declined, and the folder reset answers false.
 */
#include "reports/closing/ZClosing.h"

ZResult ZClosing::Print() { return ZResult::Declined; }
ZResult ZClosing::Close() { return ZResult::Declined; }
bool Report_BackupFolderAndReset(const Path&, const Path&) { return false; }
