// The fiscal core: every document and every audited operation is signed, each signature covers the one before.
#pragma once

#include <cstdint>

// Anything but InOrder keeps the till from selling until its fiscal files are recovered.
enum class Nf525State : uint8_t { InOrder, TrailFault, DocumentFault, GrandTotalFault, ArchiveFault, TaxCounterFault };

enum class PeriodKind : uint8_t { Daily, Monthly, Yearly };
constexpr char PeriodKind_Letter(PeriodKind kind) { return "JMA"[static_cast<int>(kind)]; }

constexpr char SoftwareRelease[] = "4.03.33.01.109NF";
