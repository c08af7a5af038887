// The fiscal file and all that follows from its documents: the chain of their signatures, the numbers they take, the
// taxes of the period. Only the file itself is flushed at each sale; the rest is put right from it at the next start.
#pragma once

#include "core/sync/Sync.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/store/DocumentLines.h"
#include "fiscal/store/Progressives.h"

using DocumentVisit = std::function<bool(const DocumentLines&)>; // false: it has seen enough

// A document to be written. The store adds the numbers of the rows, the signature and the foot.
struct FiscalDocument {
    FiscalRow Head;
    std::vector<FiscalRow> Rows;
    bool CountsRows = false; // its foot tells how many there are
};

class DocumentStore {
public:
    Lock Guard; // taken after a bill's or the journal's, before the audit trail's

    FileCheck Load(const Held&, const DocumentVisit& visit); // bad signature: the file can be set aside
    bool CreateFile(const Held&);                            // an empty one, whose chain begins anew
    bool CreateProgressives(const Held&);
    bool Rebuild(const Held&);                // sets a damaged file aside and creates another
    bool Write(const Held&, FiscalDocument&); // false: the document is not on file

    bool AreSigned(const Held&) const; // all that are in the file

    // Between a closing and its archive no document is written: the archive would take it along uncounted.
    void AwaitArchive(const Held&, bool awaits) { IsSealing = awaits; }
    bool AwaitsArchive(const Held&) const { return IsSealing; }

    const NfRestaurantData& Restaurant(const Held&) const { return Owner; }
    const DocumentProgressives& LastNumbers(const Held&) const { return Progressives; }
    const Stringx& LastSignature(const Held&) const { return Last; }
    uint32_t NextNumber(const Held&, FiscalKind) const; // of the documents that no till numbers

private:
    bool EndsWithLast() const; // nobody has changed the file behind the till's back
    void Number(FiscalDocument&) const;
    std::optional<DocumentLines> Sign(FiscalDocument&, std::string& text) const;
    void Take(const DocumentLines&);
    void Follow(const DocumentLines&); // what else is kept of a document

    NfRestaurantData Owner{};
    DocumentProgressives Progressives;
    std::array<uint32_t, static_cast<size_t>(FiscalCounter::Count)> Next{};
    uint32_t NextRowUid = 1;
    Stringx Last = NoSignature;
    bool IsSealing = false;
};
inline DocumentStore FiscalDocuments;

Path FiscalDocuments_File(); // since the last archive

// What was set aside since the last archive; then all documents.
void FiscalDocuments_WalkOlder(const DocumentVisit&);
void FiscalDocuments_Walk(const DocumentVisit&);

FileCheck FiscalDocuments_VerifyFile(const Path&); // all signatures, also of a copy

// This till has signed one with this number, or a later one, since the last closing, or its server for it. Nobody could
// tell two with the same number apart.
bool FiscalDocuments_HaveNumber(uint16_t document, uint32_t number);
