/*
 * Shows labelled values in the first zones of the layout and lets a touch edit one. Show appends
 * the fields and draws them, so the index in Rows is also the zone number and the Arg of the
 * touch. OnOther asks for a new value and redraws that row.
 */
#include "gui/settings/ValueRows.h"

#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t ValueTouched = 225;
constexpr FontSpec ValueFont{Face::Impact, 26};

Rect InsideOfField(size_t zone) {
    constexpr int rim = 6;
    const Rect box = ScreenLayout_Zone(zone).Area();
    return {box.X0 + rim, box.Y0 + rim, box.X1 - rim, box.Y1 - rim};
}

} // namespace

void ValueRows::Show(Room edited, DictionarySection labels, std::initializer_list<Field> rows) {
    Edited = edited;
    for (const Field& row : rows) {
        Rows.emplace_back(row).Translate(labels);
        DrawRow(Rows.size() - 1);
    }
}

void ValueRows::DrawRow(size_t row) const {
    constexpr int margin = 14, labelWidth = 220;
    Rect box = InsideOfField(row);
    box.X0 += margin;
    // The label goes first: its ground covers the old value, and the new one is laid over it
    // without a ground.
    DrawInBox(ClassCApp::ScreenLayer, box, Rows[row].Name().View(), {ValueFont, Theme::Soft, Theme::Night, 'L', 'C'},
              Breaks::Never);
    box.X0 += labelWidth;
    const Stringx value = Stringx(": ") + Rows[row].ValueText(Edited).View();
    DrawInBox(ClassCApp::ScreenLayer, box, value.View(), {ValueFont, Theme::White, NoColour, 'L', 'C'}, Breaks::Never);
}

void ValueRows::OnOther(EventRecord& event) {
    const size_t row = event.Arg;
    if (event.Code != ValueTouched || row >= Rows.size() || !Rows[row].Ask(Edited)) return;
    // Runs before the drawing, so that a value adjusted in Changed is the one that appears.
    Changed(row);
    DrawRow(row);
}

void Zone_DrawValue(size_t zone, const Stringx& text, bool isEditable) {
    const TextStyle style{ValueFont, isEditable ? Theme::White : Theme::Line, Theme::Night, 'C', 'C'};
    DrawInBox(ClassCApp::ScreenLayer, InsideOfField(zone), text.View(), style, Breaks::Never);
    if (ScreenLayout_Zone(zone).Code) ScreenLayout_EnableZone(zone, isEditable);
}
