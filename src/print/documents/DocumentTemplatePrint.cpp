/*
 * Prints a bill by a compiled template. The entries are split at the body: those before it come
 * once on each page, the body once for each row that is no info, and the rest behind the rows.
 * Most entries print a value and the text behind it, while page numbers, cuts, logos and line ends
 * go a way of their own. The writer lives for one document, as the page number and the wish for a
 * final cut are its state.
 */
#include "print/documents/DocumentTemplate.h"
#include "print/documents/DocumentText.h"
#include "print/documents/TemplateFields.h"

namespace {

// Fields that are no values.
constexpr TemplateField NoValues[] = {TemplateField::LineEnds, TemplateField::Page, TemplateField::Cut,
                                      TemplateField::CutAtEnd, TemplateField::Logo};

class TemplateWriter {
public:
    TemplateWriter(PaperText& paper, const DocumentTemplate& form, const PrintModel& model)
        : Paper(paper), Form(form), Model(model), LineCount(form.Lines.size()),
          BodyAt(std::min<size_t>(form.Header.FirstBodyLine, LineCount)),
          TailAt(std::clamp<size_t>(form.Header.EndOfBody, BodyAt, LineCount)) {}

    void Run();

private:
    void Body(size_t first, size_t rows);
    void Lines(size_t from, size_t to, const PrintedRow* row = nullptr) {
        for (size_t i = from; i < to; i++) Line(Form.Lines[i], row);
    }
    void Line(const TemplateLine&, const PrintedRow*);
    void Special(const TemplateLine&, TemplateFieldRow);
    void Logo(const TemplateLine&, int number);

    PaperText& Paper;
    const DocumentTemplate& Form;
    const PrintModel& Model;
    // Filled in this order, each from the ones before, so the order of declaration matters. The
    // clamping keeps BodyAt <= TailAt <= LineCount even for a damaged header; without markers
    // everything is tail.
    const size_t LineCount, BodyAt, TailAt;
    int Page = 1, Pages = 1;
    bool IsPadded = false; // a page has its place for each row
    bool CutsAtEnd = false;
};

// Right wins over centred; amounts have one form and take no notice of either.
std::string Written(const TemplateLine& line, const FieldValue& value) {
    const int width = line.Width;
    switch (value.Is) {
    case FieldValue::Text:
        return std::string(Stringx(line.AtRight ? "|?A" : line.Centred ? "|?J" : "|?a", {width, value.Words}).View());
    case FieldValue::Number:
        return std::string(Stringx(line.AtRight ? "|?L" : line.Centred ? "|?j" : "|?l", {width, value.Count}).View());
    case FieldValue::Amount: return std::string(Stringx("|?E", {width, value.Count}).View());
    default: return {};
    }
}

// On rolls all rows stand on one page, on sheets as many as have room.
void TemplateWriter::Run() {
    const PrinterType type = Paper.Printer();
    const bool isRoll = type == PrinterType::Thermal || type == PrinterType::File || type == PrinterType::Pdf;
    const size_t rows = Model.Rows.size();
    IsPadded = !isRoll && Form.Header.RowsPerPage != 0;
    const size_t perPage = IsPadded ? Form.Header.RowsPerPage : std::max<size_t>(rows, 1);
    // 25 rows at 10 each give (25 - 1) / 10 + 1 = 3 pages; no rows still give one, with head and
    // tail.
    Pages = static_cast<int>((std::max<size_t>(rows, 1) - 1) / perPage + 1);

    Paper.Start();
    Print_Practice(Paper, Model.IsPractice());
    for (Page = 1; Page <= Pages; Page++) {
        Lines(0, BodyAt);
        Body((Page - 1) * perPage, perPage);
        Lines(TailAt, LineCount);
        // The length is given because the zero byte would otherwise end the string.
        if (type == PrinterType::FanFolder) Paper.Append(std::string_view("\x1B\0", 2));
    }
    if (type == PrinterType::FanFolder) Paper.Append("\x1B\x01");
    if (CutsAtEnd) Paper.Command(PrinterCommand::Cut);
}

void TemplateWriter::Body(size_t first, size_t rows) {
    for (size_t i = first; i < first + rows; i++) {
        if (i >= Model.Rows.size()) {
            // A blank line for each missing row keeps the tail at its place where a row takes one
            // line: of 25 rows at 10 each, page 3 prints 5 and then 5 blanks.
            if (IsPadded) Paper.Line();
        } else if (Model.Rows[i].Source->Type != RowType::Info) {
            Lines(BodyAt, TailAt, &Model.Rows[i]);
        }
    }
}

void TemplateWriter::Line(const TemplateLine& line, const PrintedRow* row) {
    const TemplateFieldRow field = TemplateField_Of(line.Field);
    std::string text(line.Modes, std::min<size_t>(line.ModeLength, sizeof line.Modes));
    // The stored bytes were built for a thermal printer, so one that has no mode command must not
    // get them.
    if (Printer_BuildCommand(Paper.Printer(), PrinterCommand::Mode).empty()) text.clear();
    if (line.Field && std::ranges::count(NoValues, field.Field)) {
        Paper.Append(text);
        return Special(line, field);
    }
    FieldValue value = row ? field.Of(*row) : field.Of(Model);
    const bool isAbsent = value.Is != FieldValue::None && !value.IsThere;
    // Among the rows "!" does not drop the entry: blanks stand in, and the text and line end
    // behind them still come.
    if (isAbsent && line.Disappears && !row) return;

    constexpr int shortDate = 8; // columns: room for two digits of the year
    if (field.Field == TemplateField::Date && line.Width == shortDate)
        value.Words = value.Words.Left(6) + value.Words.Mid(8, 2).View();
    text += isAbsent ? std::string(line.Width, ' ') : Written(line, value);
    const Arg literal(line.Literal);
    text.append(literal.T, literal.N);
    if (line.EndsLine) text += "\r\n";
    Paper.Append(text);
}

void TemplateWriter::Special(const TemplateLine& line, TemplateFieldRow field) {
    switch (field.Field) {
    case TemplateField::LineEnds:
        for (int i = 0; i < line.Width; i++) Paper.Append("\r\n");
        break;
    case TemplateField::Page: Paper.Append(Stringx("|2#/|2#", {Page, Pages}).View()); break;
    case TemplateField::Cut: Paper.Command(PrinterCommand::Cut); break;
    case TemplateField::CutAtEnd: CutsAtEnd = true; break;
    // The logo is what remains of NoValues; a field added there needs a case of its own here.
    default: Logo(line, field.Number); break;
    }
    const Arg literal(line.Literal);
    Paper.Append({literal.T, literal.N});
    if (line.EndsLine) Paper.Append("\r\n");
}

void TemplateWriter::Logo(const TemplateLine& line, int number) {
    Paper.Command(PrinterCommand::Align, line.AtRight ? 2 : line.Centred ? 1 : 0);
    // Logos count from 1 in the field and from 0 in the command.
    Paper.Command(PrinterCommand::Logo, static_cast<uint8_t>(number - 1));
}

} // namespace

void TextDoc_Render(PaperText& paper, const DocumentTemplate& form, const PrintModel& model) {
    TemplateWriter(paper, form, model).Run();
}
