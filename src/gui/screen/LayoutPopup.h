// A dialog that has a layout of its own, over the screen that opens it.
#pragma once

#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"

template<class R> class LayoutPopup : Popup<R> {
public:
    enum Cover { Window = -100, WholeScreen = 0 }; // what stays in sight of the screen below is darkened

    // Widgets of the dialog find their zones loaded.
    LayoutPopup(uint16_t screen, Cover cover)
        : Popup<R>(WholeArea, cover), HasLayout(Screen_LoadLayout(Event, screen)) {}

    // Without its layout there would be no way out: then it answers as if it had been cancelled.
    R Run() {
        if (!HasLayout) return R{};
        Enter();
        return Popup<R>::Run();
    }

protected:
    virtual void Enter() = 0;
    virtual void Touched(const EventRecord&) = 0;
    virtual void Turn() {} // once each round of the loop

    using Popup<R>::Close;
    using Popup<R>::Event;

private:
    void On(EventRecord& event) final {
        if (OperatorKey_WasTaken()) return Close({});
        event.Code == EventCode::None ? Turn() : Touched(event);
    }

    const bool HasLayout;
};
