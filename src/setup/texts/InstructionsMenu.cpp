#include "data/records/Cooks.h"
#include "gui/settings/TableMenu.h"
#include "setup/texts/TextMenus.h"

namespace {

// An instruction is one text: the keyboard opens in place of its fields.
class InstructionsMenu : public TableMenu<CookRecord> {
public:
    InstructionsMenu() : TableMenu({.Lock = TableType::Cooks}) {}

private:
    void Prepare(EventRecord&) override { List.WithRow = Keys::EditOrErase; }

    void Open(uint16_t n) override {
        Number = n;
        Load(n);
        const Stringx title("|t #|i ?", {Word("Instruction"), n});
        const auto typed = Keyboard_Ask(
            {title, KeyMode::Text, KeyboardPage::Capitals, {.Most = sizeof Edited.Text - 1}, Text(Edited.Text)});
        if (typed) {
            typed->Text.CopyTo(Edited.Text, '\0');
            if (!Store()) Tell(SettingsSay::Failure);
        }
        List.EndEdit();
        Close();
    }
};

} // namespace

void Instructions_Screen(EventRecord& event) { InstructionsMenu().Run(event); }
