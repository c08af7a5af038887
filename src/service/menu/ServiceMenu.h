// The technician's menu. It is open for as long as a disk with the service marker is in the till.
#pragma once

#include "gui/screen/EventRecord.h"
#include "service/Interval.h"

void ServiceMenu_Run(EventRecord&);

// What the start screen does about disks that are plugged in, and about data that wait to come or go.
class ServiceWatch {
public:
    void Enter(EventRecord&);
    void Turn(EventRecord&);

private:
    Interval Look{2000};
    bool HasDisk = false; // a clone on it is offered once
};
