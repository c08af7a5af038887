// What a field can be set to. Each entry carries the value that is stored for it, whatever its place in the list.
#pragma once

#include "data/system/Dictionary.h"
#include "data/table/RecordRows.h"

// A text as it stands, or one of the dictionary. Without a section it is looked up in that of the fields around it.
class Label {
public:
    Label(const char* builtIn) : BuiltIn(builtIn) {}
    Label(const TextId& id) : Ready(Dict_Text(id)) {}
    Label(DictionarySection section, const char* builtIn) : Label(TextId{section, builtIn}) {}
    Label(const Stringx& text) : Ready(text) {}

    Label Numbered(int n) const;         // with a blank and the number behind it
    Stringx In(DictionarySection) const; // without blanks around it

private:
    const char* BuiltIn = nullptr;
    Stringx Ready;
    int Number = 0;
};

struct Option {
    uint32_t Value;
    Stringx Name;
};

struct OptionList {
    Stringx Title;                                // empty: the label of the field
    std::function<std::vector<Option>()> Entries; // asked each time the list opens
    std::function<Stringx(uint32_t)> Lookup{};    // where that is quicker than a search in the entries
    bool IsColoured = false;                      // each name in the colour of its value

    Stringx NameOf(uint32_t value) const;      // empty: there is no such entry
    OptionList After(const Label& zero) const; // with an entry for the value 0 in front: "NONE"
    OptionList Titled(const Label&) const;

    static OptionList Of(std::vector<Option>);
    static OptionList Rows(DictionarySection, std::initializer_list<const char*>); // values from 0
    static OptionList Names(std::span<const Stringx>, uint32_t first = 0);
    template<class R> static OptionList Records(const RowFilter<R>& keep = {}); // values: their numbers

    static OptionList Colours();
    static OptionList KeyStyles();
    static OptionList VatRates();
    static OptionList Tracks(const Label& zero); // the kinds of bill, 1 to 7
    static OptionList Menus(const Label& zero);
};

template<class R> OptionList OptionList::Records(const RowFilter<R>& keep) {
    const auto entries = [keep] {
        std::vector<Option> options;
        for (const RecordRow& row : ::Records<R>(keep)) options.push_back({row.Record, row.Name});
        return options;
    };
    const auto lookup = [](uint32_t n) {
        TableCursor<R> cursor;
        return n != 0 && cursor.Read(static_cast<uint16_t>(n)) ? Record_Name(cursor.Record) : Stringx("");
    };
    return {"", entries, lookup};
}
