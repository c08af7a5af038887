#include "print/form/Pdf.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/CodePage.h"
#include "platform/Paths.h"
#include "print/ports/PrinterCommand.h"

#include <hpdf.h>

#include <memory>

namespace {

constexpr float FrameWidth = 354, FrameMargin = 40, FrameLine = 1;
constexpr float TextLeft = 4, TextMargin = 10; // from the frame

struct Print {
    float Size;
    size_t Columns; // that fit into the frame
};

Print PrintOf(uint8_t mode) {
    if (mode & SmallPrint) return {9, 62};
    if (mode & DoubleWidth) return {24, 24};
    return {12, 49};
}

// An error leaves its number in the document, and nothing is written from then on.
void Ignore(HPDF_STATUS, HPDF_STATUS, void*) {}

class PdfPages {
public:
    PdfPages() : Document(HPDF_New(Ignore, nullptr), HPDF_Free) {
        if (!Document) return;
        HPDF_SetCompressionMode(Document.get(), HPDF_COMP_ALL);
        const std::string file = Path_OnHost((DataFolder(DataFolders::Fonts) + "\\DroidSansMono.ttf").View());
        const char* name = HPDF_LoadTTFontFromFile(Document.get(), file.c_str(), HPDF_TRUE);
        HPDF_ResetError(Document.get()); // without the shop's font there is still one
        Font = name ? HPDF_GetFont(Document.get(), name, Shop_CodePage())
                    : HPDF_GetFont(Document.get(), "Courier", "WinAnsiEncoding");
        if (!name) HPDF_ResetError(Document.get());
    }

    void Line(const std::string& text, float size) {
        if (!Document) return;
        if (!Page || Y - size < FrameMargin + TextMargin) NewPage();
        Y -= size;
        HPDF_Page_SetFontAndSize(Page, Font, size);
        HPDF_Page_BeginText(Page);
        HPDF_Page_TextOut(Page, Left, Y, text.c_str());
        HPDF_Page_EndText(Page);
    }

    bool Save(const Path& path) {
        if (!Document) return false;
        if (!Page) NewPage();
        if (HPDF_SaveToStream(Document.get()) != HPDF_OK) return false;
        Buffer bytes(HPDF_GetStreamSize(Document.get()));
        auto length = static_cast<HPDF_UINT32>(bytes.size());
        HPDF_ReadFromStream(Document.get(), bytes.data(), &length);
        return length == bytes.size() && !bytes.empty() && File_Replace(path, bytes);
    }

private:
    void NewPage() {
        Page = HPDF_AddPage(Document.get());
        HPDF_Page_SetSize(Page, HPDF_PAGE_SIZE_A4, HPDF_PAGE_PORTRAIT);
        const float width = HPDF_Page_GetWidth(Page), height = HPDF_Page_GetHeight(Page);
        const float left = (width - FrameWidth) / 2;
        HPDF_Page_SetLineWidth(Page, FrameLine);
        HPDF_Page_Rectangle(Page, left, FrameMargin, FrameWidth, height - 2 * FrameMargin);
        HPDF_Page_Stroke(Page);
        Left = left + TextLeft;
        Y = height - FrameMargin - TextMargin;
    }

    const std::unique_ptr<_HPDF_Doc_Rec, void (*)(HPDF_Doc)> Document;
    HPDF_Font Font = nullptr;
    HPDF_Page Page = nullptr;
    float Left = 0, Y = 0;
};

} // namespace

bool Pdf_WriteText(const Path& path, std::string_view text) {
    constexpr char Esc = 0x1B;
    PdfPages pages;
    Print print = PrintOf(NormalPrint);
    std::string line;
    const auto end = [&] { pages.Line(std::exchange(line, {}), print.Size); };
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == Esc) {
            if (text.substr(i + 1, 1) != "!" || i + 2 >= text.size()) continue;
            print = PrintOf(static_cast<uint8_t>(text[i + 2]));
            i += 2;
        } else if (text[i] == '\n') {
            end();
        } else if (text[i] != '\r') {
            line += text[i];
            if (line.size() == print.Columns && text.substr(i + 1, 1) != "\r" && text.substr(i + 1, 1) != "\n") end();
        }
    }
    return pages.Save(path);
}
