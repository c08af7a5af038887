// Lines that documents print as they stand.
#include "data/records/Texts.h"
#include "gui/settings/TableMenu.h"
#include "setup/texts/TextMenus.h"

namespace {

class HeaderFooterMenu : public TableMenu<HeaderFooterRecord> {
public:
    HeaderFooterMenu() : TableMenu({.Erasing = EraseRule::AtOnce}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.AddFields(Diz_HeaderFooter, {
                                               Field::Text("Text", FIELD(R, Text)).ValueAt(195),
                                               Field::Flag("Disabled", FIELD(R, Disabled)),
                                               Field::Flag("Center", FIELD(R, Centred)),
                                               Field::Flag("Charac. 2H", FIELD(R, DoubleHeight)),
                                               Field::Flag("Charac. 2W", FIELD(R, DoubleWidth)),
                                           });
    }

    std::optional<ListRow> Line(uint16_t n, const R& line, bool) override { return ListRow{n, Text(line.Text)}; }

    bool Store() override { return Table_Write(Number, Edited) && TellOtherTills(); }
    bool Erase(uint16_t n) override { return Table_Erase<R>(n) && TellOtherTills(); }

    static bool TellOtherTills() { // all lines travel together, as one record
        Master::Changed(TableTraits<R>, 1, PageData);
        return true;
    }
};

class TextRowsMenu : public TableMenu<TextRowsRecord> {
public:
    TextRowsMenu() : TableMenu({.OnlyOnServer = true, .Erasing = EraseRule::Never}) {}

private:
    void Prepare(EventRecord&) override {
        for (int i = 0; i < static_cast<int>(std::size(Edited.Lines)); i++) {
            Fields.AddFields(Dizionario, {
                                             Field::Text(Label("Text Row #").Numbered(i + 1), FIELD_AT(R, Lines[i])),
                                             Field::Flag(Label("Enabled Row #").Numbered(i + 1),
                                                         Field_Bits(FIELD(R, EnabledLines), i)),
                                         });
        }
    }

    std::optional<ListRow> Line(uint16_t n, const R& rows, bool) override { return ListRow{n, Text(rows.Lines[0])}; }
};

} // namespace

void HeaderFooter_Screen(EventRecord& event) { HeaderFooterMenu().Run(event); }
void TextRows_Screen(EventRecord& event) { TextRowsMenu().Run(event); }
