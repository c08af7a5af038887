// Changes settings: on a copy, which is written and put in force once, when the object ends.
//
//     SetupEdit settings;
//     settings->PosNumber = 3;
#pragma once

#include "data/system/SetupRecord.h"

class SetupEdit {
public:
    SetupEdit() : Edited(Setup()) {}
    ~SetupEdit() { Save(); }
    SetupEdit(const SetupEdit&) = delete;
    SetupEdit& operator=(const SetupEdit&) = delete;

    SetupRecord* operator->() { return &Edited; }
    Room AsRoom() { return RoomOf(Edited); }
    bool Save(); // for those who must know: false, the old settings stand
    void Discard() { Edited = Setup(); }

private:
    SetupRecord Edited;
};
