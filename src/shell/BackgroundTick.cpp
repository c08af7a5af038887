#include "shell/BackgroundTick.h"

#include "shell/Standby.h"

TickResult App_BackgroundTick() {
    Standby_Turn();
    return TickResult::Nothing;
}
