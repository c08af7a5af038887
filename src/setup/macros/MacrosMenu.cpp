/*
 * Edits macros: their name, their timing and their steps. Steps aren't changed singly; the first
 * step field starts a recording, which empties the macro and then moves between two lists.
 * TakeCommand adds a command without arguments at once and otherwise shows Arguments, from which
 * TakeArgument adds the step. Both ways end in Added, which brings the command list back for the
 * next step, for a text or for saving.
 */
#include "data/system/Alarms.h"
#include "gui/screen/Ask.h"
#include "gui/settings/TableMenu.h"
#include "setup/macros/MacroSteps.h"
#include "setup/menus/SharedOptions.h"

namespace {

constexpr uint8_t CommandChosen = 215, ArgumentChosen = 240, AddText = 225, NoArgument = 223;
constexpr uint16_t FirstStep = 1;
constexpr Msg Overflow{103, "Memory overflow in |t_Failure !!", 28};

class MacrosMenu : public TableMenu<MacroRecord> {
public:
    MacrosMenu() : TableMenu({.Title = {Diz_Macro, "Macro"}, .OnlyOnServer = true}) {}

private:
    void Prepare(EventRecord&) override;
    void OnOther(EventRecord&) override;
    void Update() override;
    void Leave(EventRecord&) override { Alarms_Replace(AlarmKind::Macro); }

    void Record();
    void TakeCommand();
    void TakeArgument();
    void Added(bool hadRoom);
    Command Chosen() const { return static_cast<Command>(Commands.SelectedNumber()); }

    ListPanel Commands{Area}, Arguments{Area};
};

void MacrosMenu::Prepare(EventRecord&) {
    Fields.AddFields(Diz_Macro, {Field::Text("Name", FIELD(R, Name)), Field::Flag("Timed", FIELD(R, Timed))});
    SharedOptions::AddWeekdays(Fields, FIELD(R, Weekdays));
    Fields.AddField(Diz_Macro, Field::Time("Starting Time", FIELD(R, StartTime)));
    for (size_t slot = 0; slot < std::size(Edited.Steps); slot++) {
        Field step = Field::Shown(Stringx("Cmd|i", {slot + 1}), [this, slot] { return Macro_SlotText(Edited, slot); });
        // Only the first line can be edited, and that begins a new recording; the others just show
        // their slot.
        Fields.AddField(Diz_Macro, slot == 0 ? step.Id(FirstStep).EditedBy([this] { Record(); }) : step);
    }
    for (auto code = static_cast<uint8_t>(Command::Item); code <= static_cast<uint8_t>(Command::Email); code++)
        if (Command_MayBeRecorded(Command{code})) Commands.Rows.push_back({code, Command_Name(Command{code})});
    Commands.HasNumbers = Arguments.HasNumbers = false;
    Commands.Idle = {235, PanelCode::Save, AddText};
    Commands.WithRow = {236, CommandChosen};
    Arguments.Idle = {Keys::Back.Icon, PanelCode::None, NoArgument};
    Arguments.WithRow = {Keys::ChangeOrBack.Icon, ArgumentChosen, NoArgument};
}

void MacrosMenu::Update() {
    constexpr PanelKeys record{9, PanelCode::EditValue, PanelCode::Back};
    const PanelKeys keys = Fields.SelectedId() == FirstStep ? record : Keys::ChangeOrBack;
    // The exchange sets the new keys and hands back the old ones, so the fields are redrawn only
    // when the icon differs, not at each update.
    if (std::exchange(Fields.WithRow, keys).Icon != keys.Icon) Fields.Draw();
}

// Always from the beginning.
void MacrosMenu::Record() {
    Edited.SlotCount = 0;
    // Without this, steps of a longer earlier recording would stay in the record behind the new
    // SlotCount.
    std::ranges::fill(RoomOf(Edited.Steps), 0);
    Added(true);
}

void MacrosMenu::Added(bool hadRoom) {
    // A refused step or text leaves the macro as it was, and the commands are shown again, so it
    // can still be saved.
    if (!hadRoom) Tell(Overflow, {Rules.Title.In(Diz_Macro)});
    const size_t count = Edited.SlotCount;
    Commands.Title = count ? Stringx("Cmd|i: |t", {count, Macro_SlotText(Edited, count - 1)})
                           : Label("COMMANDS").In(Diz_CommandList);
    Commands.EndEdit();
    Commands.Show();
}

void MacrosMenu::OnOther(EventRecord& event) {
    switch (event.Code) {
    case CommandChosen: return TakeCommand();
    case ArgumentChosen: return TakeArgument();
    case NoArgument: return Added(true);
    case PanelCode::Save: return Save();
    case AddText:
        if (const auto text = AskText("?", "", LongestMacroText)) Added(Macro_AddText(Edited, *text));
    }
}

void MacrosMenu::TakeCommand() {
    // The selection in Commands has to survive while Arguments is shown, since TakeArgument asks
    // Chosen() for the command again.
    const std::optional<OptionList> options = Command_Arguments(Chosen());
    if (!options) return Added(Macro_AddStep(Edited, Chosen()));
    Arguments.Title = Command_Name(Chosen());
    Arguments.Rows.clear();
    for (const Option& option : options->Entries()) Arguments.Rows.push_back({option.Value, option.Name});
    Arguments.EndEdit();
    Arguments.ResetPaging();
    Arguments.Show();
}

void MacrosMenu::TakeArgument() {
    uint32_t argument = Arguments.SelectedNumber();
    if (Chosen() == Command::Track) {
        const auto number = AskNumber("?", 0, UINT16_MAX);
        if (!number) return;
        // Two numbers share the argument: the chosen setup less one above, the typed number in the
        // lower 16 bits, which its limit keeps it within. Setup 3 with number 12 gives 2 * 65536 +
        // 12 = 131084.
        argument = (argument - 1) << 16 | static_cast<uint32_t>(*number);
    }
    Added(Macro_AddStep(Edited, Chosen(), argument));
}

} // namespace

void Macros_Screen(EventRecord& event) { MacrosMenu().Run(event); }
