/*
 * Fits a linear correction from panel to screen coordinates and applies it to touches. Five
 * measured points are matched with their targets, one screen axis at a time, and the result comes
 * into force only if each point lands near its target. The file holds the measured points, not the
 * correction, so loading fits them anew for the given screen size. Threads share the correction in
 * force, hence the lock around each use.
 */
#include "gui/input/TouchCalibration.h"

#include "core/file/File.h"
#include "core/sync/Sync.h"

#include <cmath>
#include <sstream>

namespace {

constexpr int MostMiss = 25; // pixels that a finger may be off its target

// One coordinate on the screen from both of the panel, which may be turned or mirrored.
struct Axis {
    double ByX, ByY, Shift;
    int Of(Point at) const { return static_cast<int>(std::lround(ByX * at.X + ByY * at.Y + Shift)); }
};

struct Correction {
    // The identity: until a calibration is set, and after it is dropped, touches pass unchanged.
    Axis X{1, 0, 0}, Y{0, 1, 0};
    Point Of(Point at) const { return {X.Of(at), Y.Of(at)}; }
};

Lock Guard;
Correction InForce;

// By least squares. Nothing: the places lie on one line.
std::optional<Axis> Fit(const CalibrationPoints& measured, const CalibrationPoints& targets, int Point::*axis) {
    double meanX = 0, meanY = 0, meanT = 0;
    for (size_t i = 0; i < measured.size(); i++) {
        meanX += measured[i].X / double(measured.size());
        meanY += measured[i].Y / double(measured.size());
        meanT += targets[i].*axis / double(measured.size());
    }
    double xx = 0, xy = 0, yy = 0, xt = 0, yt = 0;
    for (size_t i = 0; i < measured.size(); i++) {
        // Measured from the means, the shift drops out and two equations for two factors remain.
        const double x = measured[i].X - meanX, y = measured[i].Y - meanY, t = targets[i].*axis - meanT;
        xx += x * x, xy += x * y, yy += y * y, xt += x * t, yt += y * t;
    }
    // The determinant of those equations. Near zero, the division below would give huge or endless
    // factors.
    const double spread = xx * yy - xy * xy;
    if (spread < 1) return {};
    const double byX = (xt * yy - yt * xy) / spread, byY = (yt * xx - xt * xy) / spread;
    // This shift maps the mean of the measured points exactly onto the mean of the targets.
    return Axis{byX, byY, meanT - byX * meanX - byY * meanY};
}

void Use(const Correction& correction) {
    const Held held(Guard);
    InForce = correction;
}

} // namespace

CalibrationPoints TouchLib_Targets(Point size) {
    // A tenth in from each edge: 800 by 600 gives 80 and 720 across, 60 and 540 down.
    const int left = size.X / 10, top = size.Y / 10, right = size.X - left, bottom = size.Y - top;
    return {{{size.X / 2, size.Y / 2}, {left, top}, {left, bottom}, {right, bottom}, {right, top}}};
}

bool TouchLib_SetCalibration(const CalibrationPoints& measured, Point screenSize) {
    const CalibrationPoints targets = TouchLib_Targets(screenSize);
    const auto x = Fit(measured, targets, &Point::X), y = Fit(measured, targets, &Point::Y);
    if (!x || !y) return false;
    const Correction correction{*x, *y};
    for (size_t i = 0; i < targets.size(); i++) {
        const Point hit = correction.Of(measured[i]);
        if (std::hypot(hit.X - targets[i].X, hit.Y - targets[i].Y) > MostMiss) return false;
    }
    Use(correction);
    return true;
}

void TouchLib_DropCalibration() { Use({}); }

bool TouchLib_LoadCalibration(const Path& path, Point screenSize) {
    const Buffer file = File_Read(path).value_or(Buffer());
    std::istringstream text(std::string(file.begin(), file.end()));
    CalibrationPoints measured;
    for (Point& point : measured) text >> point.X >> point.Y;
    // A missing file counts as empty text: reading the first number fails, as it does when numbers
    // run out.
    return text && TouchLib_SetCalibration(measured, screenSize);
}

bool TouchLib_SaveCalibration(const Path& path, const CalibrationPoints& measured) {
    std::string text;
    for (const Point point : measured) text += std::to_string(point.X) + " " + std::to_string(point.Y) + " ";
    return File_Replace(path, Buffer(text.begin(), text.end()));
}

Point TouchLib_Correct(Point measured) {
    const Held held(Guard);
    return InForce.Of(measured);
}
