// The eight VAT rates of the settings as lines of text.
#pragma once

#include "core/Stringx.h"

struct SetupRecord;

std::string TaxRates_FormatList(); // "1;20,00;", each ended by a line feed
std::string TaxRates_ExportCsv();  // the rows of their sheet, with the letters, and its two empty lines

bool TaxRates_AreSame(const SetupRecord&, const SetupRecord&); // and prices include them in both, or in neither

// One row of the sheet. False: there is no such rate.
bool TaxRates_ImportCsv(SetupRecord&, int index, uint16_t rate, char letter);
