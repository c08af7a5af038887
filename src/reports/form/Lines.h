// Lines and texts that many sections have.
#pragma once

#include "print/form/ReportOut.h"

#include <vector>

constexpr LineStyle WideLine{DoubleWidth}, BoldLine{Emphasised}, SmallLine{SmallPrint};
constexpr uint8_t DenseLines = 21, NormalLines = 34; // their spacing on receipt printers

Stringx Money_Text(int32_t amount); // behind the letters of the currency
Stringx Total_Text(int32_t amount); // behind the word
Stringx TrackKind_Name(int kind);   // from 0
Stringx Waiter_Name(uint16_t);
Stringx VatRate_Text(uint16_t hundredths); // of a percent

std::string AtRight(const Stringx& text, int width); // a longer text stays whole

void StarTitle(ReportOut&, const Stringx&); // of a block: in the middle of stars
void RuledTitle(ReportOut&, const Stringx&, char fill = '_', const LineStyle& = PlainLine); // with a rule to the edge
// For a line that tells how often: a number with more digits than its column has takes room from the name beside it.
void QuantityLine(ReportOut&, const LineText&, int32_t quantity, Args);
void PairLine(ReportOut&, const Stringx& label, int32_t amount); // the amount ends at the edge

// Lines that are made before their turn has come.
class HeldLines : public ReportOut {
public:
    using ReportOut::ReportOut;

    size_t Mark() const { return Lines.size(); }
    void CutTo(size_t mark) { Lines.resize(mark); }
    void SendTo(ReportOut&) const;

protected:
    void Put(std::string_view line, const LineStyle& style) override { Lines.emplace_back(line, style); }

private:
    std::vector<std::pair<std::string, LineStyle>> Lines;
};
