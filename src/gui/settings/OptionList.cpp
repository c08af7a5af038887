/*
 * Builds the lists of values and names that settings fields offer, and finds the texts of labels.
 * A list carries a function that gives its options and perhaps a second one that names a single
 * value. After and Titled change a copy and return it, so they can be chained behind a builder
 * such as Of or Names.
 */
#include "gui/settings/OptionList.h"

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "data/records/Menus.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"

namespace {

// A record that isn't there is still offered, by its number.
template<class R> OptionList FirstRecords(uint16_t count, const Label& word) {
    // Read once, when the list is built; a later change of the records doesn't show in it.
    std::vector<Option> options;
    TableCursor<R> cursor;
    for (uint16_t n = 1; n <= count; n++)
        options.push_back(
            {n, cursor.Read(n) ? Record_Name(cursor.Record) : Stringx("|t #|i", {word.In(Dizionario), n})});
    return OptionList::Of(options);
}

} // namespace

Stringx Label::In(DictionarySection section) const {
    Stringx text = BuiltIn ? Dict_Text({section, BuiltIn}) : Ready;
    // Trimmed before the number is added, so that "MENU  " with 2 gives "MENU 2". A number of 0
    // means none.
    text.Trim();
    return Number ? Stringx("|t |i", {text, Number}) : text;
}

Label Label::Numbered(int n) const {
    Label label = *this;
    label.Number = n;
    return label;
}

Stringx OptionList::NameOf(uint32_t value) const {
    if (Lookup) return Lookup(value);
    // The first option with this value wins; an unknown value has an empty name.
    for (const Option& option : Entries())
        if (option.Value == value) return option.Name;
    return "";
}

OptionList OptionList::After(const Label& zero) const {
    OptionList list = *this;
    const Stringx name = zero.In(Dizionario);
    // The former function is called anew each time, so a list that changes stays up to date; only
    // the name for zero is fixed here.
    list.Entries = [others = Entries, name] {
        std::vector<Option> options = others();
        options.insert(options.begin(), {0, name});
        return options;
    };
    // Keeps the whole former list, so that its own Lookup still works. A value without a name
    // there reads like zero: behind After("NONE"), an unknown 9 shows NONE.
    list.Lookup = [others = *this, name](uint32_t value) {
        const Stringx other = value ? others.NameOf(value) : name;
        return other.IsEmpty() ? name : other;
    };
    return list;
}

OptionList OptionList::Titled(const Label& title) const {
    OptionList list = *this;
    list.Title = title.In(Dizionario);
    return list;
}

OptionList OptionList::Of(std::vector<Option> options) {
    return {"", [options = std::move(options)] { return options; }};
}

OptionList OptionList::Rows(DictionarySection section, std::initializer_list<const char*> rows) {
    std::vector<Stringx> names;
    for (const char* row : rows) names.push_back(Label(row).In(section));
    return Names(names);
}

OptionList OptionList::Names(std::span<const Stringx> names, uint32_t first) {
    std::vector<Option> options;
    for (const Stringx& name : names) options.push_back({first++, name});
    return Of(options);
}

OptionList OptionList::Colours() {
    OptionList list =
        Rows(Diz_Colori, {"NONE", "WHITE", "BLACK", "ORANGE", "LIGHT ORANGE", "LIGHT YELLOW", "YELLOW", "GREEN",
                          "LIGHT GREEN", "LIGHT BLUE", "BLUE", "VIOLET", "FUXIA", "PINK", "RED", "GRAY", "LIGHT GRAY"});
    list.IsColoured = true;
    return list.Titled({Diz_Colori, "COLORS"});
}

// A style is found by the number that its folder begins with: "001_Style Solid".
OptionList OptionList::KeyStyles() {
    std::vector<Option> styles;
    // "001_Style Solid" gives 1 and "Solid". Only numbers above 0 are taken, since 0 is the entry
    // NONE.
    for (const FolderEntry& folder : Folder_Entries(DataFolder(DataFolders::Style) + "\\*.*", Folders))
        if (const int32_t number = folder.Name.ToLong(); number > 0)
            styles.push_back(
                {static_cast<uint32_t>(number), folder.Name.Mid(static_cast<uint16_t>(folder.Name.Find(" ") + 1))});
    return Of(styles).After("NONE").Titled("Style");
}

OptionList OptionList::VatRates() {
    std::vector<Stringx> rates;
    // What a field stores is the number of the rate in this list, not the rate.
    for (const uint16_t rate : Setup().VatRates) rates.push_back({"|6E", {rate}});
    return Names(rates).Titled("VAT %");
}

OptionList OptionList::Tracks(const Label& zero) {
    return FirstRecords<TrackSetupRecord>(7, {Diz_Tracks, "TRACKS"}).After(zero);
}

OptionList OptionList::Menus(const Label& zero) { return FirstRecords<MenuRecord>(8, {Diz_Menu, "MENU'"}).After(zero); }
