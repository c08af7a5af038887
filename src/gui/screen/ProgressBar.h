// How far something has come, or that the till is at work: then the bar runs by itself.
#pragma once

#include "core/sync/Worker.h"
#include "gui/draw/Image.h"
#include "gui/screen/SavedArea.h"

#include <optional>

class ProgressBar {
public:
    ~ProgressBar();

    void Show(Point corner, Rect bar, const CImage& picture = {}); // the bar's place counts from the corner
    void SetValue(int percent);                                    // never goes back
    void Start(int periodMs, int step);                            // in percent; from 100 on it begins anew
    void Stop();
    void Hide();

private:
    void Draw(int percent);

    Rect Bar{};
    SavedArea Below;
    int Shown = 0;
    std::unique_ptr<Worker> Runner;
};
