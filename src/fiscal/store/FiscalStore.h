// The file of all fiscal documents. A document that it refuses must not be handed out: the till is then blocked.
#pragma once

#include "core/Stringx.h"

#include <optional>
#include <span>

struct TrackRecord;

enum class FiscalKind : char {
    Cancellation = 'a',
    OpenAtClosure = 'b',
    AccountPayment = 'c',
    Sale = 'd',
    MovedByServer = 'e',
    ServerRequest = 'h',
    Justificatif = 'j',
    MoneyOperation = 'k',
    PaymentChange = 'p',
    Refund = 'r',
    Duplicate = 's',
    KitchenOrder = 't',
    OpenBill = 'v',
    PurgedBill = 'x',
    Training = 'y'
};

// Rows that were folded for the paper, or read back under other prices, no longer tell the VAT that was charged.
enum class VatFrom { Rows, Header };

// Writes the short signatures, the document letter and the marks of what is registered into the bill.
bool NF525_RegisterDocument(TrackRecord&, FiscalKind, VatFrom = VatFrom::Rows);

// A document of the bill has listed what was taken back: the next one doesn't. Registering does it to the very bill.
void NF525_MarkTakenBack(TrackRecord&);

// A guest's share of a closed bill. The amounts have their tax, by VAT code; the last one bears none.
bool NF525_RegisterJustificatif(const TrackRecord&, uint16_t parts, uint16_t number,
                                std::span<const int32_t, 9> amounts);

// For bills that were on their way when the power went.
bool NF525_IsRegistered(const TrackRecord&, FiscalKind);
bool NF525_FindSignatures(TrackRecord&, FiscalKind); // the same, and gives the bill those of its document
bool NF525_RegisterOnce(TrackRecord&, FiscalKind);   // true: it is registered, by now or before

bool NF525_HasSigned(const TrackRecord&); // its last note, since the last archive or as a bill that was open then

struct MoneyOperation {
    Stringx Stamp; // yymmddhhmmss; empty: now
    uint16_t Operator = 0, Number = 0;
    Stringx Description;
    int32_t Total = 0, RowAmount = 0;
    uint8_t Terminal = 0;
};
struct ShortSignatures {
    Stringx Previous, Own; // four letters each, for the paper
};
Stringx Signature_ShortCode(const Stringx& signature);
std::optional<ShortSignatures> NF525_SignDocument(const MoneyOperation&);
