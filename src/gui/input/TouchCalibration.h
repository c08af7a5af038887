// A touch panel doesn't lie exactly on the picture. Five places that were touched tell by how much.
#pragma once

#include "core/Types.h"

#include <array>

using CalibrationPoints = std::array<Point, 5>;

CalibrationPoints TouchLib_Targets(Point screenSize); // the middle, and near each corner

// What the panel said at the targets. False: no panel says that, somebody missed one; the correction stays as it is.
bool TouchLib_SetCalibration(const CalibrationPoints& measured, Point screenSize);
void TouchLib_DropCalibration();
bool TouchLib_LoadCalibration(const Path&, Point screenSize);
bool TouchLib_SaveCalibration(const Path&, const CalibrationPoints& measured);

Point TouchLib_Correct(Point measured); // from any thread
