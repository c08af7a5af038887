// What is left of each document whose guests got proofs of their shares. It lasts until the day is closed.
#pragma once

#include "fiscal/FiscalRecords.h"

#include <array>
#include <optional>

struct TrackRecord;

using GrossAmounts = std::array<int32_t, 9>; // by VAT code, the last without VAT
int32_t SumOf(const GrossAmounts&);
GrossAmounts Justificatif_Rest(const JustificatifRecord&);
GrossAmounts Justificatif_ShareOf(const TrackRecord&, int32_t amount);

// Of a closed bill; a client asks its server. Nothing: none may be given.
std::optional<JustificatifRecord> Justificatif_Left(const TrackRecord&);
inline bool Justificatif_IsAvailable(const TrackRecord& bill) { return Justificatif_Left(bill).has_value(); }

// Signs and counts the next one: the difference to what is left after it. False: it must not be handed out.
bool Justificatif_Book(const TrackRecord&, JustificatifRecord after);

bool Justificativo_ReadRecord(JustificatifRecord&); // by its number, type and till; false: it stays as it is
bool Justificativo_WriteRecord(JustificatifRecord);
void Justificativo_Clear();
