#include "gui/screen/SavedArea.h"

#include "gui/draw/Display.h"

bool SavedArea::Save(Rect area) {
    if (Copy) return false;
    Corner = {area.X0, area.Y0};
    Copy = App.SaveArea(ClassCApp::ScreenLayer, area);
    return Copy != nullptr;
}

bool SavedArea::SaveAndShade(Rect area, int amount) {
    return Save(area) && App.ShadeArea(ClassCApp::ScreenLayer, area, true, amount);
}

void SavedArea::Restore() {
    if (Copy) App.RestoreArea(*Copy, WholeArea, ClassCApp::ScreenLayer, Corner);
    Copy.reset();
}

namespace {

int Shades = 0;
SavedArea BelowShade;

} // namespace

void Screen_ShadeArea(bool blueOnly, int amount, Rect area) {
    if (Shades++ == 0 && BelowShade.Save(area)) App.ShadeArea(ClassCApp::ScreenLayer, area, blueOnly, amount);
}

void Screen_UnshadeArea() {
    if (Shades > 0 && --Shades == 0) BelowShade.Restore();
}

void Screen_ResetShade() {
    Shades = 0;
    BelowShade.Forget();
}
