// What opens over a screen: it saves what it covers and puts everything back.
#pragma once

#include "gui/Hooks.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/News.h"
#include "gui/screen/SavedArea.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusBar.h"

#include <optional>

TickResult BackgroundTurn(); // one step of the shell's background services
void Pace();                 // waits for input, 11 ms at most

// step answers a result when it is done.
template<class Step> auto RunModal(Step step) {
    for (;;) {
        BackgroundTurn();
        if (auto result = step()) return *result;
        Pace();
    }
}

class Modal {
public:
    // Unless it keeps the touches, nothing of the screen below can be touched.
    explicit Modal(Rect area = WholeArea, int shade = -100, bool keepsTouches = false);
    ~Modal();
    Modal(const Modal&) = delete;
    Modal& operator=(const Modal&) = delete;

private:
    SavedArea Below;
    ScreenLayout Layout;
    ScreenOrigin Place;
    const bool KeepsTouches;
    size_t CoveredBefore = 0;
    bool WindowsWereHit;
};

// A dialog with an event record of its own.
template<class R> class Popup : Modal {
public:
    using Modal::Modal;
    virtual ~Popup() = default;

    R Run() {
        std::optional<PersonAsked> waits(std::in_place);
        return RunModal([&] {
            const bool hasActed = Event_Poll(Event);
            if (hasActed)
                waits.reset(); // what he asks for may take a while
            else
                Event.Code = EventCode::None;
            On(Event);
            if (hasActed) waits.emplace();
            return Result;
        });
    }

protected:
    virtual void On(EventRecord&) = 0; // also when nothing happened: Code is None then
    void Close(R result) { Result = std::move(result); }

    EventRecord Event;

private:
    std::optional<R> Result;
};
