/*
 * Turns a shop's text layouts into binary templates and finds, reads and writes these by number. A
 * text goes line by line through the compiler, which gathers a field and the text behind it in one
 * entry and moves that entry to the form when the next one begins. The last entry therefore waits
 * for the end, which also sets the count of lines. The number and name of a template stand in its
 * file name alone, so looking one up means going through the folder.
 */
#include "print/documents/DocumentTemplate.h"
#include "core/Trace.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "platform/TakeLine.h"
#include "print/documents/TemplateFields.h"

#include <charconv>

namespace {

constexpr size_t MostLines = 2000; // more than any paper has
constexpr uint8_t Condensed = 4;   // print mode of some printers

// Goes through the text and fills one line after the other.
class Compiler {
public:
    explicit Compiler(DocumentTemplate& form) : Form(form) {}

    // Pieces between the bars alternate, text first: "A|20RAG|B" gives an entry with "A", then one
    // with the field and "B" behind it. Text behind a bar that is never closed is dropped. An
    // empty line becomes an entry with nothing but its line end.
    void Take(std::string_view line) {
        if (!IsBlank) Next();
        IsMarker = false;
        for (bool isField = false;; isField = !isField) {
            const size_t bar = line.find('|');
            const bool isLast = bar == std::string_view::npos;
            if (!isField)
                Literal(line.substr(0, bar));
            else if (!isLast)
                Field(line.substr(0, bar));
            if (isLast) break;
            line.remove_prefix(bar + 1);
        }
        // A line that ends with a marker gets no line end, or the marker would leave an empty line
        // on the paper.
        if (IsMarker) return;
        Current.EndsLine = 1;
        IsBlank = false;
    }
    void End() {
        if (!IsBlank) Next();
        Form.Header.LineCount = static_cast<uint16_t>(Form.Lines.size());
    }

private:
    void Next() {
        if (Form.Lines.size() < MostLines) Form.Lines.push_back(Current);
        Current = {};
        IsBlank = true;
    }
    void Literal(std::string_view text) {
        if (text.empty()) return;
        IsBlank = false;
        text.copy(Current.Literal, sizeof Current.Literal - 1);
    }
    void Field(std::string_view text);
    void Mode(std::string_view letters, TemplateLine&);

    DocumentTemplate& Form;
    TemplateLine Current{};
    bool IsBlank = true, IsMarker = false;
    uint8_t PrintMode = 0;
    bool IsWide = false; // fields have half their width until one ends it
};

// A field reads as a width, three letters of code, letters for the mode and at the end "?" or "!"
// with a remark. An unknown code leaves the current entry as it was.
void Compiler::Field(std::string_view text) {
    const size_t mark = std::min(text.find_first_of("?!"), text.size());
    const std::string_view remark = text.substr(std::min(mark + 1, text.size()));
    const char absent = mark < text.size() ? text[mark] : '\0';
    text = text.substr(0, mark);

    int width = 0;
    const auto number = std::from_chars(text.data(), text.data() + text.size(), width);
    text.remove_prefix(static_cast<size_t>(number.ptr - text.data()));
    const uint8_t code = TemplateField_Find(text.substr(0, 3));
    if (code == 0) return;

    if (!IsBlank) Next();
    Current.Field = code;
    // No number, or one too large for an int, leaves 0 and so gives 1; 300 becomes 255, the most
    // that the byte holds.
    Current.Width = static_cast<uint8_t>(std::clamp(width, 1, 255));
    Current.KeepsRoom = absent == '?';
    Current.Disappears = absent == '!';
    remark.copy(Current.Remark, sizeof Current.Remark - 1);
    Mode(text.substr(3), Current);
    IsBlank = false;

    const TemplateField field = TemplateField_Of(code).Field;
    IsMarker =
        field == TemplateField::RowsPerPage || field == TemplateField::BodyBegins || field == TemplateField::BodyEnds;
    if (field == TemplateField::RowsPerPage) {
        Form.Header.RowsPerPage = Current.Width;
        Current = {};
        IsBlank = true;
    } else if (field == TemplateField::BodyBegins) {
        // The marker itself becomes the next entry, so the body starts one behind it. With the
        // markers at 3 and 7 the body is entries 4 to 6.
        Form.Header.FirstBodyLine = static_cast<uint16_t>(Form.Lines.size() + 1);
    } else if (field == TemplateField::BodyEnds) {
        Form.Header.EndOfBody = static_cast<uint16_t>(Form.Lines.size());
    }
}

// Each field states its mode afresh, and a command is stored just where the mode differs from that
// of the field before: H, H and no letter give a command, none, and one back to 0.
void Compiler::Mode(std::string_view letters, TemplateLine& line) {
    const auto has = [letters](char letter) { return letters.find(letter) != std::string_view::npos; };
    line.Centred = has('^');
    line.AtRight = has('>');
    uint8_t mode = 0;
    if (has('H')) mode |= DoubleHeight;
    if (has('W')) mode |= DoubleWidth;
    if (has('B') && !has('b')) mode |= Emphasised;
    if (has('C') && !has('c')) mode |= Condensed;
    if (has('W')) IsWide = true;
    if (has('w')) IsWide = false;
    if (IsWide) line.Width = std::max(line.Width / 2, 1);
    if (mode == PrintMode) return;
    PrintMode = mode;
    const std::string command = Printer_BuildCommand(PrinterType::Thermal, PrinterCommand::Mode, mode);
    line.ModeLength = static_cast<uint8_t>(command.copy(line.Modes, sizeof line.Modes));
}

Path FolderOfTemplates() { return DataFolder(DataFolders::Documents); }

struct TemplateFile {
    int Number;
    Stringx Name; // in small letters, without number and extension
    Path File;
};

std::vector<TemplateFile> TemplateFiles() {
    std::vector<TemplateFile> files;
    for (const FolderEntry& entry : Folder_Entries(FolderOfTemplates() + "\\*.tdo", Files)) {
        Stringx name = entry.Name.FileTitle();
        name.MakeLower();
        if (name.Length() > 3 && name[2] == '_') files.push_back({name.ToLong(), name.Mid(3), entry.Full()});
    }
    return files;
}

// A text that was there before keeps its number, for the records of the documents hold it.
int NumberFor(const Stringx& name) {
    int last = 0;
    for (const TemplateFile& file : TemplateFiles()) {
        if (file.Name == name) return file.Number;
        // A new name gets one more than the highest number, without filling gaps: 1, 2 and 5 lead
        // to 6, an empty folder to 1.
        last = std::max(last, file.Number);
    }
    return last + 1;
}

} // namespace

DocumentTemplate TextDoc_Compile(std::string_view text) {
    DocumentTemplate form;
    form.Header.Unused10[0] = form.Header.Unused10[1] = 0xFFFF;
    Compiler compiler(form);
    while (!text.empty()) {
        std::string_view line = TakeLine(text);
        if (line.ends_with('\r')) line.remove_suffix(1);
        compiler.Take(line);
    }
    compiler.End();
    return form;
}

std::optional<DocumentTemplate> DocumentTemplate::Load(uint8_t number) {
    for (const TemplateFile& file : TemplateFiles()) {
        if (file.Number != number) continue;
        const auto bytes = File_Read(file.File);
        if (!bytes || bytes->size() < sizeof(TemplateHeader)) return std::nullopt;
        DocumentTemplate form;
        memcpy(&form.Header, bytes->data(), sizeof form.Header);
        // A file cut short gives fewer lines than its header says: bytes for 30 of 40 load 30, and
        // a broken rest is ignored.
        const size_t there = (bytes->size() - sizeof form.Header) / sizeof(TemplateLine);
        form.Lines.resize(std::min<size_t>(there, form.Header.LineCount));
        std::copy_n(bytes->begin() + sizeof form.Header, form.Lines.size() * sizeof(TemplateLine),
                    reinterpret_cast<uint8_t*>(form.Lines.data()));
        return form;
    }
    return std::nullopt;
}

bool DocumentTemplate::Save(const Path& file) const {
    const Bytes header = BytesOf(Header);
    Buffer bytes(header.begin(), header.end());
    // The packed structs are the file format: 18 bytes of header and 130 for each line, so ten
    // lines make 1318. Changing a struct changes how stored templates are read.
    for (const TemplateLine& line : Lines) bytes.insert(bytes.end(), BytesOf(line).begin(), BytesOf(line).end());
    return File_Replace(file, bytes);
}

std::vector<std::pair<uint8_t, Stringx>> DocModels_List() {
    constexpr size_t most = 50;
    std::vector<std::pair<uint8_t, Stringx>> models;
    for (const TemplateFile& file : TemplateFiles())
        if (models.size() < most) models.emplace_back(static_cast<uint8_t>(file.Number), file.Name);
    return models;
}

void TextDoc_ConvertAll() {
    const Path folder = FolderOfTemplates();
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*.txt", Files)) {
        Stringx name = entry.Name.FileTitle();
        name.MakeLower();
        const auto text = File_Read(entry.Full());
        if (!text) continue;
        const DocumentTemplate form = TextDoc_Compile(BytesText(*text));
        // The text is renamed just when its template is stored, so a failed one is tried again at
        // the next call. NumberFor reads the folder anew for each text and thus sees the template
        // stored just before, which keeps two new texts from sharing a number.
        if (!form.Save(Stringx("|s\\|2#_|s.tdo", {folder, NumberFor(name), name})) ||
            !File_Move(entry.Full(), Stringx("|s\\|s.old", {folder, name})))
            Trace(TraceClass::Printer, TraceLevel::Error, "TextDoc_ConvertAll", "%s", {entry.Name});
    }
}
