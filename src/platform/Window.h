// The till's window: on a desk a window, on a till the bare screen. Only the thread that opened it takes its events;
// any thread may show pictures.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct SDL_Window;
struct SDL_Point;
struct SDL_Keysym;
union SDL_Event;

struct WindowKey {
    // Keys without a character; all others are Character.
    enum Name : uint8_t {
        Control,
        Alt,
        Shift,
        CapsLock,
        F1,
        F12 = F1 + 11,
        Delete,
        Backspace,
        Up,
        Down,
        Right,
        Left,
        Insert,
        End,
        Home,
        Escape,
        PageUp = 27,
        PageDown,
        Character
    } Is = Character;
    uint8_t Letter = 0; // a capital; 0: none that the terminal knows
    bool operator==(const WindowKey&) const = default;
};
WindowKey Key_Translate(const SDL_Keysym&);

struct WindowEvent {
    enum Kind { Press, Release, Drag, KeyDown, KeyUp, Closed } Is;
    bool Second = false; // the other mouse button
    int X = 0, Y = 0;
    WindowKey Key{};
};

class Window {
public:
    // Nothing when there is no display; why then says so.
    static std::unique_ptr<Window> Open(const char* title, int width, int height, std::string& why);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Shows a rectangle of 0x00RRGGBB pixels, stride pixels a line.
    void Present(std::span<const uint32_t> pixels, int stride, int x, int y, int width, int height);
    // A rectangle stands inverted for so long, whatever is shown there meanwhile. One at a time.
    void Flash(int x, int y, int width, int height, uint32_t ms);
    WindowEvent Next(); // waits; pictures are shown meanwhile
    void End();         // the next event is Closed
    bool CapsLockIsOn() const;

private:
    struct Area {
        int X0, Y0, X1, Y1; // without right and bottom
        bool IsEmpty() const { return X0 >= X1 || Y0 >= Y1; }
        Area Common(const Area&) const;
    };
    struct Flashing {
        Area Where{};
        std::vector<uint32_t> Inverted;
        uint32_t Until = 0;
    };

    Window(SDL_Window* window, int width, int height, bool isBareScreen);
    bool TakeEvent(SDL_Event&) const;
    void NoteChange(const Area&);
    static uint32_t EndFlash(uint32_t, void* window);
    void ShowChanges();
    SDL_Point PlaceOf(int x, int y) const; // in the picture
    std::optional<WindowEvent> InputOf(const SDL_Event&) const;

    SDL_Window* Shown;
    const int Width, Height;
    const bool IsBareScreen;
    const uint32_t Wake; // number of the event that tells of changes
    std::mutex Guard;
    std::vector<uint32_t> Picture;
    Area Changed{};
    Flashing Key;
};
