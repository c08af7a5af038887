/*
 * Finds the translation of a text by its section and its wording in the sources. Dict_Load reads
 * the dictionary files into a new map and then exchanges it for the current one under the lock.
 * Dict_Text takes a share of the current map under the same lock and searches it after letting go,
 * so a reload can't pull the map away from a search. A text that the map lacks comes back as it
 * was built in.
 */
#include "data/system/Dictionary.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "data/system/SetupRecord.h"
#include "platform/TakeLine.h"

namespace {

struct SectionLook {
    const char* Name;
    size_t Width; // the longest text that its screens have room for
};
// In the order of DictionarySection, since Dict_Text takes the width by the section's number. The
// assertion below checks the count, not the order: a new section needs the same place in both.
constexpr SectionLook Sections[] = {
    {"Diz_Msg", 80},
    {"Dizionario", 30},
    {"StatusTextTable", 30},
    {"Diz_CommandList", 15},
    {"Diz_SystemSetting", 35},
    {"Diz_WaiterMode", 20},
    {"Diz_DisplayMode", 20},
    {"Diz_CouponMode", 20},
    {"Diz_COM", 20},
    {"Diz_Rounding", 20},
    {"Diz_ReportToOwner", 20},
    {"Diz_Currency", 4},
    {"Diz_Documenti", 30},
    {"Diz_CashDrawerMode", 20},
    {"Diz_CompattaDoc", 20},
    {"Diz_CustomPos", 20},
    {"Diz_ModoHF", 15},
    {"Diz_Pagamento", 25},
    {"Diz_Valute", 25},
    {"Diz_ScontiMagg", 20},
    {"Diz_Tax", 10},
    {"Diz_Modificatori", 20},
    {"Diz_Tipo_Modificatori", 15},
    {"Diz_Note", 20},
    {"Diz_TipoNote", 20},
    {"Diz_Menu", 20},
    {"Diz_ListinoPrezzi", 20},
    {"Diz_HeaderFooter", 20},
    {"Diz_Group", 30},
    {"Diz_StileTasto", 25},
    {"Diz_Colori", 20},
    {"Diz_EmailConfig", 20},
    {"Diz_WaiterReportRule", 25},
    {"Diz_Tracks", 30},
    {"Diz_TracksInfo", 30},
    {"Diz_TracksSort", 30},
    {"Diz_Comanda", 30},
    {"Diz_BarcodeXComanda", 30},
    {"Diz_TableBrowserMode", 30},
    {"Diz_Ftp_Support", 20},
    {"Diz_Macro", 20},
    {"Diz_Flag", 20},
    {"Diz_DymanicData", 30},
    {"Diz_Utility", 30},
    {"Diz_Calendario", 15},
    {"Diz_Week", 15},
    {"Diz_Cliente", 25},
    {"Diz_Card", 25},
    {"Diz_Refund", 25},
    {"Diz_Condimenti", 25},
    {"Diz_DrawerManager", 20},
    {"Diz_CashInOut", 25},
    {"Diz_Report", 25},
    {"Diz_WaiterReport", 20},
};
static_assert(std::size(Sections) == DictionarySections);

// The place in this list is the language's number in Dict_Language.
constexpr LanguageName Languages[] = {
    {"ITALIANO", "ITALIANO"},   {"English", "English"}, {"Greek", "Greek"},     {"Spanish", "Spanish"},
    {"Portugues", "Portugues"}, {"Dutch", "Dutch"},     {"Deutsch", "Deutsch"}, {"Française", "Française"},
    {"Russian", "Russian"},     {"Català", "Catalan"},  {"Ireland", "Ireland"}, {"Türky", "Turchia"},
    {"Swedish", "Swedish"},
};
static_assert(std::size(Languages) == static_cast<size_t>(UiLanguage::Count));

using Translations = std::map<std::pair<int, std::string>, std::string>;

struct Loaded {
    Lock Guard;
    // Starts as an empty map rather than null, so texts can be looked up before Dict_Load.
    std::shared_ptr<const Translations> Texts = std::make_shared<const Translations>();
};

Loaded& Dictionary() {
    static Loaded dictionary;
    return dictionary;
}

std::string_view Trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(" \r");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \r") - first + 1);
}

// An unknown name gives the end of the list, which equals DictionarySections; ReadInto then skips
// the lines up to the next known heading.
int SectionNamed(std::string_view name) {
    const auto found = std::ranges::find(Sections, name, &SectionLook::Name);
    return static_cast<int>(found - std::begin(Sections));
}

void ReadInto(Translations& texts, const Path& file) {
    const auto bytes = File_Read(file);
    if (!bytes) return;
    std::string_view text = BytesText(*bytes);
    // No section yet: lines before the first heading are skipped.
    int section = DictionarySections;
    while (!text.empty()) {
        const std::string_view line = Trimmed(TakeLine(text));
        const size_t tab = line.find('\t');
        if (line.starts_with('[') && line.ends_with(']')) {
            section = SectionNamed(line.substr(1, line.size() - 2));
        } else if (tab != std::string_view::npos && section < DictionarySections) {
            // A later line replaces an earlier one with the same text. The key loses its outer
            // blanks here as in Dict_Text, or the two would not meet.
            texts[{section, std::string(Trimmed(line.substr(0, tab)))}] = Trimmed(line.substr(tab + 1));
        }
    }
}

} // namespace

Stringx Dict_Text(const TextId& id) {
    Loaded& dictionary = Dictionary();
    std::unique_lock held(dictionary.Guard);
    const auto texts = dictionary.Texts;
    held.unlock();

    const std::string_view builtIn = id.BuiltIn;
    const auto found = texts->find({id.Section, std::string(Trimmed(builtIn))});
    if (found == texts->end()) return builtIn;
    std::string text = found->second;
    // Blanks at the end of the built-in text hold a column open: "Total:   " has 9 letters, so
    // "Summe:" gets 3 blanks.
    if (text.size() < builtIn.size()) text.resize(builtIn.size(), ' ');
    // Cut after the filling, so the screen's width has the last word. It applies to translations;
    // a built-in text is returned in full.
    return text.substr(0, Sections[id.Section].Width);
}

Stringx Month_Name(int month) {
    constexpr const char* months[] = {"JANUARY", "FEBRUARY", "MARCH",     "APRIL",   "MAY",      "JUNE",
                                      "JULY",    "AUGUST",   "SEPTEMBER", "OCTOBER", "NOVEMBER", "DICEMBER"};
    return month >= 1 && month <= 12 ? Dict_Text({Diz_Calendario, months[month - 1]}) : Stringx("");
}

void Dict_Load() {
    auto texts = std::make_shared<Translations>();
    const Path folder = DataFolder(DataFolders::Language);
    ReadInto(*texts, folder + "\\Language.dic");
    // Read second, so the shop's own words replace those of the first file.
    ReadInto(*texts, folder + "\\User.dic");
    Loaded& dictionary = Dictionary();
    // Locked only now that the files are read: whoever needs a text waits for the exchange, not
    // for the disk.
    const Held held(dictionary.Guard);
    dictionary.Texts = std::move(texts);
}

const LanguageName& Dict_Language(uint8_t language) {
    return Languages[language < std::size(Languages) ? language : static_cast<uint8_t>(UiLanguage::English)];
}
