// Hands the request of a handheld to its service. It runs behind every screen, so none of them may ask the operator.
#pragma once

#include "handheld/protocol/FrameLink.h"

#include <functional>

enum class HxuServed { Nothing, Bills, WantsTables, WantsChanges }; // the last two are left to the caller

struct HxuDispatch {
    HxuServed Result = HxuServed::Nothing;
    HxuFrameHeader Request{};
    std::function<void()> Delivery{}; // takes its time, and belongs on a thread of its own
};
HxuDispatch HxuLink_DispatchRequest(_CHxuFrameLink&); // returns at once when nobody asks
