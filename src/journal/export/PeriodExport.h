// The end of a journal: it is copied, exported, and begins anew. Until then it stays as it is.
#pragma once

#include "journal/Journal.h"

// Names the files. A run that a power cut has interrupted is made again with the same plan, and takes their place.
struct [[gnu::packed]] JournalExportPlan {
    Journal Store;
    uint32_t ZNumber;
    uint32_t Date, Time; // yymmdd, hhmmss
    uint32_t ExportNumber;
    bool OnRequest; // only when a request lies in the journal's folder, and without text and XML
};
JournalExportPlan Journal_PlanExport(Journal, uint32_t zNumber, bool onRequest = false);

namespace JournalExported { // what went wrong is added to Done; the last three stand alone
enum : uint8_t {
    Done = 1,
    NotCopiedOut = 2,
    NoPages = 8,
    NoList = 0x10,
    JournalNotOnCard = 0x40,
    ExportNotOnCard = 0x80,
    BadRequest = 4,
    NoCopy = 0xFA,
    NoXml = 0xFB
};
}
uint8_t Journal_ExportPeriod(const JournalExportPlan&);

// All exports since the first day are packed together, which takes longer with each one. So a thread does it behind the
// closing; what the power or the end of the till cuts short is done after the next start.
void JournalPacking_Start();
void JournalPacking_Stop();
bool JournalPacking_Finish(); // at once, for whoever needs the archive; false: the newest export isn't in it

void Journal_DropExports(Journal); // of a client: the server's hold the same documents

// The archive and the exports of its list; without a target into the folder that the settings name.
bool EjExport_CopyOut(Journal, const Path& target = {});
