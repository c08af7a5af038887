/*
 * Shows the fields of a record as rows and changes the record in memory. A selected row is edited
 * by the field's own function, by flipping a flag, in the option list or on the keyboard; a stored
 * value ends in EndChange, which runs the callbacks and draws again. The option list shares the
 * area and hands its choice back through SetSelectedValue. Row keys are positions in Fields plus
 * 1, so 0 can stand for no selection.
 */
#include "gui/settings/FieldPanel.h"

#include "core/Bits.h"
#include "core/board/Buzzer.h"
#include "gui/draw/DrawText.h"

namespace {

constexpr Colour LockedInk = 0x7C8DAD;
constexpr int ColonRoom = 10, LeastValueWidth = 90, NumberFont = 4;
constexpr PanelKeys NoOption{230, PanelCode::None, PanelCode::CancelOption};
constexpr PanelKeys AnOption{4, PanelCode::TakeOption, PanelCode::CancelOption};

} // namespace

CFieldPanel::CFieldPanel(PanelArea& area, Room record) : Panel(area), Record(record) {
    Idle = Keys::SaveOrBack;
    WithRow = Keys::ChangeOrBack;
}

void CFieldPanel::AddFields(DictionarySection labels, std::initializer_list<Field> fields) {
    for (const Field& field : fields) AddField(labels, field);
}

void CFieldPanel::AddField(DictionarySection labels, Field field) {
    field.Translate(labels);
    // Measured after translation. A field with an X of its own doesn't push the common column.
    if (!field.X) LabelsEnd = std::max(LabelsEnd, Font(RowFont).Width(field.Name().View()));
    Fields.push_back(std::move(field));
}

void CFieldPanel::TakeNews(Bytes before, Bytes stored) {
    // Begins with what is stored and lays the changes made here over it. Record stays as it is
    // until the end, because it is still compared with the state before. What is stored must not
    // be longer than Record.
    Buffer next(stored.begin(), stored.end());
    Mem_TakeChanges(next, before, Record);
    // Whole fields are copied: 100 before, 356 here and 101 stored would give 357 if merged byte
    // by byte, but give 356 this way.
    for (const Field& field : Fields) field.CopyChanged(next, before, Record); // no mixture of two prices
    std::ranges::copy(next, Record.begin());
}

void CFieldPanel::SetFieldState(uint16_t id, FieldState state) {
    for (Field& field : Fields)
        if (field.Group == id) field.State = state;
}

void CFieldPanel::LockUnless(bool (*mayChange)(const BitField&)) {
    // State itself is changed, so an EditableIf test can't open the field again.
    for (Field& field : Fields)
        if (field.State == FieldState::Editable && field.Elsewhere.empty() && !mayChange(field.Stored.Place))
            field.State = FieldState::Locked;
}

uint16_t CFieldPanel::SelectedId() const { return Selected ? Fields[Selected - 1].Group : 0; }
uint32_t CFieldPanel::SelectedValue() const { return Selected ? Fields[Selected - 1].Value(Record) : 0; }

void CFieldPanel::SetSelectedValue(uint32_t value) {
    // The value may come from the option list, which is then the current panel; the fields must
    // take the area back before they are drawn.
    Area.Current = this;
    if (Selected && Fields[Selected - 1].Set(Record, value)) return EndChange(Fields[Selected - 1]);
    Buzzer_BeepLong();
    EndEdit();
    Draw();
}

std::vector<uint32_t> CFieldPanel::RowKeys() {
    std::vector<uint32_t> keys;
    // Hidden fields leave gaps: with the second of three hidden, the keys are 1 and 3.
    for (uint32_t i = 0; i < Fields.size(); i++)
        if (Fields[i].StateNow() != FieldState::Hidden) keys.push_back(i + 1);
    return keys;
}

void CFieldPanel::DrawRow(uint32_t key, int y) {
    const Field& field = Fields[key - 1];
    const PanelPlace& place = Area.Place;
    const Colour ink = field.StateNow() == FieldState::Locked ? LockedInk : Ink;
    // Two colon widths behind the longest label, but with 90 left for the value: at X 40, width
    // 600 and labels of 300 this is 360, with labels of 550 it is 550.
    const int behindLabels = std::min(place.X + LabelsEnd + 2 * ColonRoom, place.X + place.Width - LeastValueWidth);
    const int x = field.X ? field.X : std::max(ValueX, behindLabels);
    if (HasNumbers) {
        const Stringx number("|l", {field.ShownNumber ? field.ShownNumber : key});
        Screen_DrawText(place.X - 36, y + place.RowHeight - 13, number.View(), {NumberFont, Ink, NoColour, 'R'}, 30);
    }
    Write(place.X, y, field.Name(), ink, x - ColonRoom - 2);
    Write(x - ColonRoom, y, ":", ink);
    const uint32_t value = field.Value(Record);
    if (field.Stored.Kind == FieldKind::Flag && !field.Show)
        return Icon_Draw(value ? 1 : 0, x, y + (place.RowHeight - 20) / 2);
    if (field.Options && field.Options->IsColoured && value)
        return WriteColourName(x, y, field.ValueText(Record), value);
    Write(x, y, field.ValueText(Record), ink);
}

void CFieldPanel::HandleEvent(const EventRecord& event) {
    if (event.Arg == PanelCode::EditValue && Selected) return EditValue();
    Panel::HandleEvent(event);
}

void CFieldPanel::EditValue() {
    const Field& field = Fields[Selected - 1];
    // The field's own edit goes before its kind, and counts as a change whatever it did.
    if (field.Edit) {
        field.Edit();
        return EndChange(field);
    }
    if (field.Stored.Kind == FieldKind::Flag) return SetSelectedValue(!field.Value(Record));
    // This only opens the list; the selection here must last until the choice comes back.
    if (field.Options) return Options.Open(*field.Options, field.Name(), field.Value(Record));
    if (field.Ask(Record)) return EndChange(field);
    EndEdit();
    Draw();
}

void CFieldPanel::EndChange(const Field& field) {
    EndEdit();
    if (field.Changed) field.Changed();
    if (Changed) Changed(field.Group);
    Draw();
}

void CFieldPanel::OptionPanel::Open(const OptionList& list, const Stringx& label, uint32_t value) {
    Title = list.Title.IsEmpty() ? label : list.Title;
    Idle = NoOption;
    WithRow = AnOption;
    HasNumbers = false;
    // Fetched once, because a row's key is its place in this copy, counted from 1.
    Entries = list.Entries();
    Rows.clear();
    EndEdit();
    ResetPaging();
    for (const Option& option : Entries)
        Rows.push_back({static_cast<uint32_t>(Rows.size() + 1), option.Name, "", list.IsColoured ? option.Value : 0});
    BringIntoView(static_cast<uint32_t>(std::ranges::find(Entries, value, &Option::Value) - Entries.begin() + 1));
    Show();
}

void CFieldPanel::OptionPanel::HandleEvent(const EventRecord& event) {
    if (event.Arg == PanelCode::TakeOption && Selected) return Owner.SetSelectedValue(SelectedValue());
    if (event.Arg != PanelCode::CancelOption) return ListPanel::HandleEvent(event);
    Owner.EndEdit();
    Owner.Show();
}
