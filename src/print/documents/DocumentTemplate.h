// Documents that a shop lays out itself, in a text file with fields such as |20RAG|. Each start makes templates of new
// text files; a document whose record names a template is printed from it.
#pragma once

#include "core/Types.h"
#include "print/documents/PaperText.h"
#include "print/documents/PrintModel.h"

#include <optional>
#include <vector>

struct [[gnu::packed]] TemplateHeader {
    uint16_t LineCount;
    uint8_t RowsPerPage; // 0: all on one page
    uint16_t FirstBodyLine;
    uint16_t EndOfBody;
    uint8_t Unused7[3];
    uint16_t Unused10[2]; // 0xFFFF
    uint8_t Unused14[4];
};
static_assert(sizeof(TemplateHeader) == 18 && alignof(TemplateHeader) == 1);

struct [[gnu::packed]] TemplateLine { // a field and the text behind it
    uint8_t Field;                    // 0: only text
    uint8_t Centred : 1;
    uint8_t AtRight : 1;
    uint8_t KeepsRoom : 1;  // "?": without a value it leaves blanks, as fields do anyway
    uint8_t Disappears : 1; // "!": then nothing of the line is printed
    uint8_t EndsLine : 1;
    uint8_t : 3;
    uint8_t Width;
    uint8_t ModeLength;
    char Modes[25]; // commands for the print mode
    char Literal[90];
    char Remark[11]; // what stood behind the "?" or "!"
};
static_assert(sizeof(TemplateLine) == 130 && alignof(TemplateLine) == 1);

struct DocumentTemplate {
    TemplateHeader Header{};
    std::vector<TemplateLine> Lines{};

    static std::optional<DocumentTemplate> Load(uint8_t number);
    bool Save(const Path&) const;
};

DocumentTemplate TextDoc_Compile(std::string_view text);
std::vector<std::pair<uint8_t, Stringx>> DocModels_List(); // number and name of each template
void TextDoc_ConvertAll();                                 // the text files in the folder of documents

void TextDoc_Render(PaperText&, const DocumentTemplate&, const PrintModel&);
