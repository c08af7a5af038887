// The points of fidelity cards when a bill is closed or cancelled.
#pragma once

struct TrackRecord;

int Card_PointsSpentOn(const TrackRecord&);

// What its promotions gave, less what its discount took. False: they could not be written.
bool Card_TakePointsOf(const TrackRecord&, bool mayBeBookedYet);
bool Card_ReturnPointsOf(const TrackRecord& cancelled); // once, however often it is tried
