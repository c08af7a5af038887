#include "data/records/TrackSetups.h"

Stringx CTrackSetupCursor::ShortName() const { return Text(Record.ShortName); }

void TrackSetups_CreateMissing() {
    for (uint16_t n = 1; n < Table_Capacity<TrackSetupRecord>(); n++) {
        CTrackSetupCursor setup;
        if (setup.Read(n)) continue;
        setup.Record = {};
        Stringx("Track |i", {n}).CopyTo(setup.Record.Name, '\0');
        Stringx("TRK |i", {n}).CopyTo(setup.Record.ShortName, '\0');
        setup.Write(n);
    }
}
