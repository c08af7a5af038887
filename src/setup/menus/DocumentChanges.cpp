/*
 * Stores and erases document types and keeps the links of twins mutual: before a record changes
 * its twin or goes away, the old partner's link is cleared.
 */
#include "setup/menus/DocumentChanges.h"

#include "data/table/MasterEdit.h"

namespace {

uint16_t TwinOf(uint16_t n) {
    CDocumentCursor document;
    return document.Read(n) ? document.Record.TwinDocument : uint16_t{0};
}

bool Document_SetSecondLink(uint16_t n, uint16_t twin) {
    CDocumentCursor document;
    if (!document.Read(n) || document.Record.TwinDocument == twin) return true;
    document.Record.TwinDocument = twin;
    return MasterEdit<DocumentRecord>::Store(n, document.Record);
}

bool LeaveTwin(uint16_t n) { return n == 0 || TwinOf(TwinOf(n)) != n || Document_SetSecondLink(TwinOf(n), 0); }

} // namespace

bool Document_Store(uint16_t n, const DocumentRecord& document) {
    const MasterBatch batch;
    const uint16_t twin = document.TwinDocument;
    if (twin == TwinOf(n)) return MasterEdit<DocumentRecord>::Store(n, document);
    // If 2 and 7 are twins and 2 now takes 5, 7 is cleared first, then 5's former twin; after that
    // 2 is stored and 5 is linked to 2.
    return LeaveTwin(n) && LeaveTwin(twin) && MasterEdit<DocumentRecord>::Store(n, document) &&
           Document_SetSecondLink(twin, n);
}

bool Document_Erase(uint16_t n) {
    const MasterBatch batch;
    return !CDocumentCursor().Read(n) || (LeaveTwin(n) && MasterEdit<DocumentRecord>::Erase(n));
}
