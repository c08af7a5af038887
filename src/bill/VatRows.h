// The VAT of a bill by its rows.
#pragma once

#include "bill/VatTotals.h"

// For a printer that adds up the VAT by itself: what has several rates gets a row for each of them.
enum class DividedRows : uint8_t { Menus, All };
void Track_DivideByVat(TrackRecord&, DividedRows); // a copy that is printed, with the totals in its header

// The totals of a bill leave out what bears no VAT. That is told at the rates of 0 of its lines, all else at the last
// of the lowest rates.
VatAmounts Track_PlaceUntaxed(const TrackRecord&, int32_t untaxed);
