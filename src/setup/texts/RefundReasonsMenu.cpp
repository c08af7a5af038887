#include "data/records/Texts.h"
#include "gui/settings/TableMenu.h"
#include "setup/texts/TextMenus.h"

namespace {

class RefundReasonsMenu : public TableMenu<RefundReasonRecord> {
public:
    RefundReasonsMenu() : TableMenu({.Erasing = EraseRule::Never}) {} // bills keep a reason's number

private:
    void Prepare(EventRecord&) override {
        Fields.AddFields(Diz_Refund, {Field::Text("Text         ", FIELD(R, Text), TextFill::Zeros),
                                      Field::Flag("Update Stock ", FIELD(R, UpdateStock))});
    }

    std::optional<ListRow> Line(uint16_t n, const R& reason, bool) override { return ListRow{n, Text(reason.Text)}; }

    bool Saving() override {
        Stringx text = Text(Edited.Text);
        text.Trim();
        if (text.IsEmpty()) Tell(SettingsSay::WrongValue);
        return !text.IsEmpty();
    }
};

} // namespace

void RefundReasons_Screen(EventRecord& event) { RefundReasonsMenu().Run(event); }
