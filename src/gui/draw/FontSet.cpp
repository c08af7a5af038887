#include "gui/draw/FontSet.h"

#include "core/file/DataFolders.h"
#include "gui/draw/CharMap.h"

static CodePage Page = WesternPage;

CodePage Fonts_CodePage() { return Page; }

void Fonts_SetCodePage(uint8_t languageType) {
    Page = languageType == LanguageGreek ? GreekPage : languageType == LanguageRussian ? RussianPage : WesternPage;
}

bool Fonts_CreateAll(uint8_t languageType) {
    const Path folder = DataFolder(DataFolders::Fonts);
    const bool loaded = CharMap_Load(Path("|t\\europe_piko.map", {folder}), WesternPage) &&
                        CharMap_Load(Path("|t\\greek_piko.map", {folder}), GreekPage) &&
                        CharMap_Load(Path("|t\\russian_piko.map", {folder}), RussianPage);
    if (loaded) Fonts_SetCodePage(languageType);
    return loaded;
}
