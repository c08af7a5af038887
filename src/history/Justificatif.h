// Each guest of a closed bill gets the proof of his share.
#pragma once

#include "data/records/Justificatifs.h"

#include <array>
#include <optional>

struct Sale;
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

void Justificatif_Screen(Sale&); // of the closed bill that the sale holds
