/*
 * Runs the application on its own thread while the first thread turns window events into queued
 * touches and keys. The application sleeps in WaitEvents until one of the queues or Quit wakes it.
 * Quit asks it to end; Parked reports that it has stopped for good without returning. Run waits
 * for either before it gives its result.
 */
#include "gui/input/AppWindow.h"

#include "core/ErrorLog.h"
#include "gui/input/InputRecorder.h"
#include "gui/input/TouchCalibration.h"
#include "platform/Thread.h"

#include <cstdio>

namespace {

constexpr uint32_t ApplicationStack = 0x400000;
// In milliseconds: how long Run waits, once Quit is set, for the application to return or park.
constexpr int MostWaitForEnd = 3000;

TouchPhase PhaseOf(const WindowEvent& event) {
    switch (event.Is) {
    case WindowEvent::Press: return event.Second ? TouchPhase::SecondPress : TouchPhase::Press;
    case WindowEvent::Release: return event.Second ? TouchPhase::SecondRelease : TouchPhase::Release;
    default: return event.Second ? TouchPhase::SecondDrag : TouchPhase::Drag;
    }
}

TouchOptions OptionOf(TouchPhase phase) {
    switch (phase) {
    case TouchPhase::SecondPress: return SecondPresses;
    case TouchPhase::SecondRelease: return SecondReleases;
    case TouchPhase::SecondDrag: return SecondDrags;
    case TouchPhase::Release: return Releases;
    case TouchPhase::Drag: return Drags;
    default: return Presses;
    }
}

} // namespace

CAppWindow::CAppWindow() : Quit(Event_Create(false, true)), Parked(Event_Create(false, true)) {}

CAppWindow::~CAppWindow() {
    Handle_CloseSlot(Parked);
    Handle_CloseSlot(Quit);
}

int CAppWindow::Run(const WindowSettings& settings, Application application) {
    std::shared_ptr<Window> window;
    if (settings.Visible) {
        std::string why;
        window = Window::Open(settings.Title, settings.Width, settings.Height, why);
        if (!window) {
            fprintf(stderr,
                    "q7r: no display: %s\nStart it on a desktop, or on the till's own screen as a user of the groups "
                    "\"video\" and \"input\".\n",
                    why.c_str());
            return NoDisplay;
        }
        // KeyQueue only toggles CapsLock with each press, so it needs the true state before the
        // first key arrives.
        Keys.SetDown(WindowKey::CapsLock, window->CapsLockIsOn());
        Shown = window.get();
    }

    // A parked application keeps its window until the process is gone.
    const auto run = [window, application = std::move(application)] {
        // Without End, the first thread would stay in TakeInput after the application has
        // returned.
        const int result = application(window.get());
        if (window) window->End();
        return static_cast<uint32_t>(result);
    };
    Handle thread = Thread_New(run, ApplicationStack);
    if (thread == NoHandle) return NoThread;

    const Handle ends[] = {thread, Parked, Quit};
    if (window) {
        TakeInput(*window);
    } else {
        Wait_Objects(ends, false, Forever);
    }
    // When a person closed the window, nobody has set Quit yet, and the application may still
    // sleep in WaitEvents.
    Event_Set(Quit);
    // The order in ends counts: 0 is a finished thread, 1 a parked one, -1 neither in time. Only 0
    // gives the application's own result; the others save first and give Closed.
    const int ended = Wait_Objects(std::span(ends).first(2), false, MostWaitForEnd);
    if (ended == -1) ErrorLog().Report(Error::ThreadTerminate);
    if (ended != 0) SaveBeforeEnd();
    uint32_t result = 0;
    if (ended == 0) Thread_WaitExit(thread, &result);
    Handle_CloseSlot(thread);
    return ended == 0 ? static_cast<int>(result) : Closed;
}

void CAppWindow::Close() {
    Event_Set(Quit);
    if (Window* window = Shown) window->End();
}

// A failed wait counts as Ending, like Quit; only a wait that ran out is a TimeOut.
CAppWindow::Waited CAppWindow::WaitEvents(int ms) {
    const Handle handles[] = {Quit, Touches.Handle(), Keys.Handle()};
    int reason = 0;
    const int signalled = Wait_Objects(handles, false, ms, &reason);
    if (signalled > 0) return Input;
    return signalled == -1 && reason == WaitTimedOut ? TimeOut : Ending;
}

// Never returns, so the screens below it on the stack are not unwound. Parked spares Run the full
// wait.
void CAppWindow::FatalQuit() {
    Event_Set(Parked);
    Close();
    for (;;) Thread_Sleep(Forever);
}

void CAppWindow::TakeInput(Window& window) {
    for (;;) {
        const WindowEvent event = window.Next();
        switch (event.Is) {
        case WindowEvent::Closed: return;
        case WindowEvent::KeyDown:
        case WindowEvent::KeyUp: OnKey(event); break;
        default: OnMouse(event);
        }
    }
}

std::optional<Point> CAppWindow::TouchedAt() {
    const Held held(TouchGuard);
    return Touched;
}

void CAppWindow::OnMouse(const WindowEvent& event) {
    const Point at = TouchLib_Correct({event.X, event.Y});
    {
        // Noted before the options are looked at, so TouchedAt also knows of touches that are not
        // queued. The lock is needed because the application thread reads this.
        const Held held(TouchGuard);
        Touched = event.Is == WindowEvent::Release ? std::nullopt : std::optional(at);
    }
    const TouchPhase phase = PhaseOf(event);
    if (!(Options & OptionOf(phase))) return;
    const TouchMessage touch{static_cast<int16_t>(at.X), static_cast<int16_t>(at.Y), phase};
    Touches.Post(touch);
    // Only queued touches are recorded, with their corrected place.
    if (Recorder) Recorder->Append(touch);
}

void CAppWindow::OnKey(const WindowEvent& event) {
    const KeyMessage key{event.Key, event.Is == WindowEvent::KeyUp};
    Keys.Post(key);
    if (Recorder) Recorder->Append(key);
}

// Recorder has no lock and the input thread uses it, hence the call before Run. A new recorder is
// taken over only once its file is open; switching off destroys the old one.
bool CAppWindow::SetRecording(bool on, const Path& file, bool append) {
    if (on == (Recorder != nullptr)) return false;
    auto recorder = on ? std::make_unique<InputRecorder>() : nullptr;
    if (recorder && !recorder->Open(file, append)) return false;
    Recorder = std::move(recorder);
    return true;
}
