/*
 * Answers what a track setup says about its names, rooms and cover charge, and writes a default
 * setup where none can be read.
 */
#include "data/records/TrackSetups.h"

#include "data/records/Discounts.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"

Stringx CTrackSetupCursor::ShortName() const { return Text(Record.ShortName); }

Stringx CTrackSetupCursor::RoomName(int room) const {
    const uint8_t number = Record.Rooms[room];
    if (number == 0) return "";
    RoomNameTable rooms;
    if (number <= std::size(rooms.Names) && Table_Read(1, rooms)) {
        const Stringx name = Text(rooms.Names[number - 1]);
        if (!name.IsEmpty()) return name;
    }
    // A room without a usable name is called by its place, not by its name number: place 2 with
    // number 5 gives #3.
    return Stringx("|t #|i", {Dict_Text({Dizionario, "Room"}), room + 1});
}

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

uint16_t CoverCharge_OfKind(int kind) {
    CDiscountCursor charge;
    // The number alone isn't enough: the discount record must be readable and still be a cover.
    return charge.Read(TrackSetup_Of(kind).Record.CoverCharge) && charge.Record.IsCover ? charge.Number : uint16_t{0};
}
