// For what happens beside the test. False: not within 20 s.
#pragma once

#include "core/ports/Deadline.h"
#include "core/sync/Sync.h"

template<class F> bool Eventually(F happens) {
    for (const Deadline deadline(20000); !happens(); Thread_Sleep(2))
        if (deadline.IsOver()) return false;
    return true;
}
