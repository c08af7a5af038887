#include "shell/BackgroundTick.h"

#include "shell/Standby.h"
#include "shell/StatusItems.h"

TickResult App_BackgroundTick() {
    Standby_Turn();
    StatusItems_Turn();
    return TickResult::Nothing;
}
