// Changes settings: on a copy. What was changed there is written and put in force once, when the object ends. The rest
// may have come anew meanwhile, as from a client's server.
//
//     SetupEdit settings;
//     settings->PosNumber = 3;
#pragma once

#include "data/system/SetupRecord.h"

class SetupEdit {
public:
    SetupEdit() { Discard(); }
    ~SetupEdit() { Save(); }
    SetupEdit(const SetupEdit&) = delete;
    SetupEdit& operator=(const SetupEdit&) = delete;

    SetupRecord* operator->() { return &Edited; }
    Room AsRoom() { return RoomOf(Edited); }
    bool Save(); // for those who must know: false, the old settings stand
    void Discard() { Before = Edited = Setup(); }

private:
    SetupRecord Before, Edited;
};
