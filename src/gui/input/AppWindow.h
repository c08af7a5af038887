// The till's window, its input, and its two threads: the first one takes the input, the application thread runs every
// screen. Tests leave the window out and post the input themselves.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"
#include "gui/input/KeyQueue.h"
#include "gui/input/Touch.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>

struct TouchMessage {
    int16_t X = 0, Y = 0;
    TouchPhase Phase = TouchPhase::None;
    bool operator==(const TouchMessage&) const = default;
};

// Which touches are queued
enum TouchOptions : uint8_t {
    Presses = 0x01,
    Releases = 0x02,
    Drags = 0x04,
    SecondPresses = 0x08,
    SecondReleases = 0x10,
    SecondDrags = 0x20
};

struct WindowSettings {
    const char* Title = "";
    int Width = 800, Height = 600;
    bool Visible = true; // false: no window at all
};

// Called when the program ends while a screen still runs: stores and journal are flushed and stay locked.
inline Hook<void> SaveBeforeEnd;

class InputRecorder;

class CAppWindow {
public:
    CAppWindow();
    ~CAppWindow();
    CAppWindow(const CAppWindow&) = delete;
    CAppWindow& operator=(const CAppWindow&) = delete;

    // On the first thread: opens the window and runs the application on a thread of its own, until that returns or the
    // window is closed. Gives the application's result, or one of these.
    enum ExitCode : int { Closed = -1, NoDisplay = -2, NoThread = -3 };
    using Application = std::function<int(Window*)>;
    int Run(const WindowSettings&, Application);
    void Close(); // as a person does it; from any thread

    enum Waited { Input = 0, TimeOut = 1, Ending = 2 };
    Waited WaitEvents(int ms);     // Ending: leave by FatalQuit
    [[noreturn]] void FatalQuit(); // on the application thread

    void SetTouchOptions(uint8_t options) { Options = options; }
    uint8_t GetTouchOptions() const { return Options; }

    // Before Run. False: it is recorded already, or not, or the file can't be written.
    bool SetRecording(bool on, const Path& file = "", bool append = false);

    std::optional<Point> TouchedAt(); // now; nothing: nobody touches the screen

    CEventQueue<TouchMessage> Touches;
    KeyQueue Keys;

private:
    void TakeInput(Window&);
    void OnMouse(const WindowEvent&);
    void OnKey(const WindowEvent&);

    std::atomic<uint8_t> Options = Presses;
    std::atomic<Window*> Shown = nullptr;
    std::unique_ptr<InputRecorder> Recorder;
    Lock TouchGuard;
    std::optional<Point> Touched;
    int Quit;   // set: the program ends
    int Parked; // set: the application thread does nothing any more
};
