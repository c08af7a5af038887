// Each closing seals the fiscal files of its period: a zip of them, and its signature, in another zip.
#pragma once

#include "fiscal/archive/ArchiveInfo.h"

struct ArchiveOrder {
    ReportPeriod Period;
    uint32_t Number;
    Stringx Stamp;    // yymmddhhmmss
    Stringx Previous; // the signature of the archive before it
};
Path NF525_ArchivePath(const ArchiveOrder&);

// Until the files are started anew it may be done again: the archive takes its own place. The till's own row follows.
bool NF525_BuildArchive(const ArchiveOrder&);
void NF525_CopyArchivesToCard();    // when the settings ask for it: those that it lacks
bool NF525_ArchiveFullAuditTrail(); // goes along with the next archive; true also when it isn't full

enum class ArchiveCheck : uint8_t { Sound = 0, Damaged = 166, Foreign = 167 }; // foreign: of another release or shop
ArchiveCheck NF525_CheckArchive(const Path& archive);
ArchiveCheck NF525_OpenArchive(const Path& archive, const Path& folder); // which holds its files then
bool NF525_HasOtherKeys(const Path& archive); // it was signed with keys that this till doesn't have

// The files in use, as they are, into the store. False: there is no such zip.
enum class Snapshot { OfFault, BeforeRecovery };
bool NF525_SaveSnapshot(Snapshot);
