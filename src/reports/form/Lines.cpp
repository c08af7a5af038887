#include "reports/form/Lines.h"

#include "data/records/Currencies.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"

Stringx Money_Text(int32_t amount) { return Stringx("|t |E", {Currency_Text(), amount}); }

Stringx Total_Text(int32_t amount) { return Stringx("|t |E", {Word("Total "), amount}); }

Stringx TrackKind_Name(int kind) { return TrackSetup_Of(kind).Name; }

Stringx Waiter_Name(uint16_t number) {
    CWaiterCursor waiter;
    waiter.Read(number);
    return waiter.Name;
}

Stringx VatRate_Text(uint16_t hundredths) { return {"|6,2E", {hundredths}}; }

std::string AtRight(const Stringx& text, int width) {
    return std::string(static_cast<size_t>(std::max(width - text.Length(), 0)), ' ').append(text.View());
}

void StarTitle(ReportOut& out, const Stringx& title) {
    const int width = out.Is(ReportForm::Printer) ? out.Width() / 2 : out.Width();
    out.Line(Stringx("|?,42J", {width, Stringx(" |t ", {title})}).View(), {DoubleWidth | Emphasised});
}

void RuledTitle(ReportOut& out, const Stringx& title, char fill, const LineStyle& style) {
    std::string line(title.View());
    line.resize(std::max(line.size(), static_cast<size_t>(out.Width())), fill);
    out.Line(line, style);
}

void QuantityLine(ReportOut& out, const LineText& line, int32_t quantity, Args args) {
    if (!out.Has(line)) return;
    std::string form = line.In(out.Form);
    const size_t digits = std::to_string(quantity).size(), column = form.find("|-") + 2;
    size_t other = form.find('a', column); // behind it, before it, or else the blanks there
    if (other == form.npos) other = form.rfind('a', column);
    if (other == form.npos) other = form.rfind('B', column);
    const size_t columns = form[column] - '0';
    if (digits > columns && digits < 10 && other != form.npos) {
        form[column] = static_cast<char>('0' + digits);
        const size_t widthAt = form.rfind('|', other) + 1;
        const int rest = std::atoi(form.c_str() + widthAt) - static_cast<int>(digits - columns);
        form.replace(widthAt, other - widthAt, std::to_string(std::max(rest, 1)));
    }
    out.Line(Stringx(form.c_str(), args).View(), line.Style);
}

void PairLine(ReportOut& out, const Stringx& label, int32_t amount) {
    const Stringx left("|t", {label});
    out.Line(Stringx("|s|?E", {left, std::max(out.Width() - left.Length(), 1), amount}).View());
}

void HeldLines::SendTo(ReportOut& out) const {
    for (const auto& [text, style] : Lines) out.Line(text, style);
}
