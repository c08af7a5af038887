#include "gui/screen/ProgressBar.h"

#include "gui/draw/Display.h"
#include "zones/Theme.h"

ProgressBar::~ProgressBar() { Hide(); }

void ProgressBar::Show(Point corner, Rect bar, const CImage& picture) {
    Hide();
    Bar = {corner.X + bar.X0, corner.Y + bar.Y0, corner.X + bar.X1, corner.Y + bar.Y1};
    Below.Save({std::min(corner.X, Bar.X0), std::min(corner.Y, Bar.Y0), std::max(corner.X + picture.Width(), Bar.X1),
                std::max(corner.Y + picture.Height(), Bar.Y1)});
    App.DrawImage(ClassCApp::ScreenLayer, picture, corner.X, corner.Y);
    Draw(0);
}

void ProgressBar::Draw(int percent) {
    Shown = percent;
    const int filled = Bar.X0 + percent * (Bar.X1 - Bar.X0) / 100;
    App.FillRect(ClassCApp::ScreenLayer, Bar, Theme::Black);
    if (percent > 0) App.FillRect(ClassCApp::ScreenLayer, {Bar.X0, Bar.Y0, filled, Bar.Y1}, Theme::Progress);
}

void ProgressBar::SetValue(int percent) {
    percent = std::min(percent, 100);
    if (Below.IsSaved() && percent > Shown) Draw(percent);
}

void ProgressBar::Start(int periodMs, int step) {
    if (Runner || !Below.IsSaved()) return;
    Runner = std::make_unique<Worker>([this, step] { Draw(Shown + step > 100 ? 0 : Shown + step); }, periodMs);
}

void ProgressBar::Stop() { Runner.reset(); }

void ProgressBar::Hide() {
    Stop();
    Below.Restore();
}
