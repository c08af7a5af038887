// A screen of a few values, each in a zone of the layout, from zone 0 on. A touch opens the keyboard.
#pragma once

#include "gui/settings/SettingsScreen.h"

class ValueRows : public SettingsScreen {
protected:
    void Show(Room edited, DictionarySection labels, std::initializer_list<Field>);
    virtual void Changed(size_t /*row*/) {}
    void OnOther(EventRecord&) override;

private:
    void DrawRow(size_t) const;

    Room Edited;
    std::vector<Field> Rows;
};

void Zone_DrawValue(size_t zone, const Stringx&, bool isEditable = true); // in a field that the layout paints there
