// The audit trail: one signed row for every operation that the tax office may ask about. Rows are only appended; one
// that is changed, taken out or put in breaks the chain.
#pragma once

#include "core/sync/Sync.h"
#include "data/system/Audit.h"
#include "fiscal/Nf525.h"
#include "fiscal/rows/SignedCsv.h"

enum class AuditColumn {
    RowUid,
    Signature,
    Type,
    Description,
    DateTime,
    Operator,
    Pos,
    PreviousSignature,
    IsFirst,
    Code,
    Note,
    Count
};
using AuditRow = CsvRow<AuditColumn, static_cast<size_t>(AuditColumn::Count)>;

class CNfAuditTrail {
public:
    FileCheck LoadChain(const Path&); // at start; what a power cut left of a last row is cut off
    bool Append(const AuditEntry&);   // false: not on file, or someone has changed the file behind the till's back

    // A new file with its first row, whole or not at all. It goes on with the rows' numbers and the chain. A file that
    // exists gets the row. Earlier: the trail that it follows.
    bool Create(const Path&, const Stringx& user, const Stringx& identity, const Stringx* earlier = nullptr);
    bool Rotate(const Path& archive, const Stringx& identity); // the old file goes there, a new one continues it
    // Begins anew, unless keep, which saves the old file meanwhile, gives no text to refer to it by.
    bool Restart(const Stringx& identity, const std::function<std::optional<Stringx>()>& keep);
    bool CopyTo(const Path&); // with whole rows

    static FileCheck VerifyFile(const Path&);

private:
    struct Chain {
        uint32_t NextUid = 1;
        Stringx Previous = NoSignature;
        std::optional<std::string> Add(const AuditEntry&); // the signed line
    };
    bool Write(Chain, std::span<const AuditEntry>, bool inNewFile); // all entries or none

    Lock Guard; // taken after a bill's, the journal's and the fiscal store's
    Path File;
    Chain Last;
};
inline CNfAuditTrail NfAuditTrail;

enum class AuditedOn { ShopTill, EveryTill }; // a client leaves the first to its server

// Without an operator: a support technician, if one is there. A trail that takes no row blocks the till.
constexpr uint16_t NoOperator = 0xFFFF;
Stringx NF525_NameOfOperator(uint16_t user);
void NF525_AuditEvent(AuditedOn, AuditType, uint16_t user, AuditCode, const Stringx& note = "");
