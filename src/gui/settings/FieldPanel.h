// The fields of one record, a row each. It changes the record in memory; storing that is up to its screen.
#pragma once

#include "gui/settings/Field.h"
#include "gui/settings/Panel.h"

class CFieldPanel : public Panel {
public:
    CFieldPanel(PanelArea&, Room record);

    Room Record;
    int ValueX = 270;                         // moves to the right when a label needs the room
    std::function<void(uint16_t id)> Changed; // after a value was stored, and after the field's own OnChange

    void TakeNews(Bytes before, Bytes stored);           // others' changes, where nothing was changed here
    void LockUnless(bool (*mayChange)(const BitField&)); // the record's, not what stands elsewhere
    void AddFields(DictionarySection labels, std::initializer_list<Field>);
    void AddField(DictionarySection labels, Field);
    void SetFieldState(uint16_t id, FieldState); // of every field with that id
    uint16_t SelectedId() const;                 // 0: no field is selected, or it has none
    uint32_t SelectedValue() const;
    void SetSelectedValue(uint32_t); // and ends the selection, as if it had been chosen
    bool HasMarkedOption() const { return Options.IsCurrent() && Options.HasSelection(); }
    void TakeMarkedOption() { SetSelectedValue(Options.SelectedValue()); }

    void HandleEvent(const EventRecord&) override;

    // The list of the selected field, while it is open. Its rows count from 1.
    class OptionPanel : public ListPanel {
    public:
        explicit OptionPanel(CFieldPanel& owner) : ListPanel(owner.Area), Owner(owner) {}
        void Open(const OptionList&, const Stringx& label, uint32_t value);
        uint32_t SelectedValue() const { return Selected ? Entries[Selected - 1].Value : 0; }
        void HandleEvent(const EventRecord&) override;

    private:
        CFieldPanel& Owner;
        std::vector<Option> Entries;
    } Options{*this};

private:
    std::vector<uint32_t> RowKeys() override;
    void DrawRow(uint32_t key, int y) override;
    bool IsTouchable(uint32_t key) const override { return Fields[key - 1].StateNow() == FieldState::Editable; }
    void EditValue();
    void EndChange(const Field&);

    std::vector<Field> Fields;
    int LabelsEnd = 0;
};
