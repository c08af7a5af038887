#include "platform/Window.h"

#include <SDL.h>

#include <chrono>
#include <cstdlib>
#include <thread>

namespace {

enum WakeCode { PictureChanged, WindowEnds };

void Push(uint32_t type, WakeCode code) {
    SDL_Event event{};
    event.type = type;
    event.user.code = code;
    SDL_PushEvent(&event);
}

// On a panel of another size the picture stands in the middle.
SDL_Point CornerOn(const SDL_Surface* panel, int width, int height) {
    return {std::max(0, (panel->w - width) / 2), std::max(0, (panel->h - height) / 2)};
}

} // namespace

Window::Area Window::Area::Common(const Area& other) const {
    return {std::max(X0, other.X0), std::max(Y0, other.Y0), std::min(X1, other.X1), std::min(Y1, other.Y1)};
}

std::unique_ptr<Window> Window::Open(const char* title, int width, int height, std::string& why) {
    // SDL otherwise falls back to a driver that shows nothing. Wayland's library complains aloud without its folder.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, getenv("XDG_RUNTIME_DIR") ? "x11,wayland,kmsdrm" : "x11,kmsdrm");
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_TIMER) != 0) {
        why = SDL_GetError();
        return nullptr;
    }
    const std::string driver = SDL_GetCurrentVideoDriver();
    // Without a graphics chip the accelerated way takes 20 times as long for a small rectangle.
    if (driver == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    const bool isBareScreen = driver == "KMSDRM";
    SDL_Window* window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                          isBareScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!window) {
        why = SDL_GetError();
        SDL_Quit();
        return nullptr;
    }
    if (isBareScreen) SDL_ShowCursor(SDL_DISABLE);
    return std::unique_ptr<Window>(new Window(window, width, height, isBareScreen));
}

Window::Window(SDL_Window* window, int width, int height, bool isBareScreen)
    : Shown(window), Width(width), Height(height), IsBareScreen(isBareScreen), Wake(SDL_RegisterEvents(1)),
      Picture(static_cast<size_t>(width) * static_cast<size_t>(height)) {}

Window::~Window() {
    SDL_DestroyWindow(Shown);
    SDL_Quit();
}

void Window::Present(std::span<const uint32_t> pixels, int stride, int x, int y, int width, int height) {
    const Area area = Area{x, y, x + width, y + height}.Common({0, 0, Width, Height});
    if (area.IsEmpty()) return;
    const std::lock_guard held(Guard);
    for (int line = area.Y0; line < area.Y1; line++) {
        const uint32_t* from = pixels.data() + static_cast<size_t>(line) * static_cast<size_t>(stride);
        std::copy(from + area.X0, from + area.X1, Picture.begin() + line * Width + area.X0);
    }
    NoteChange(area);
}

// Under the lock. One wake-up for all changes until they are shown.
void Window::NoteChange(const Area& area) {
    if (area.IsEmpty()) return;
    if (Changed.IsEmpty()) {
        Changed = area;
        Push(Wake, PictureChanged);
    } else {
        Changed = {std::min(Changed.X0, area.X0), std::min(Changed.Y0, area.Y0), std::max(Changed.X1, area.X1),
                   std::max(Changed.Y1, area.Y1)};
    }
}

void Window::Flash(int x, int y, int width, int height, uint32_t ms) {
    constexpr uint32_t white = 0xFFFFFF;
    const Area area = Area{x, y, x + width, y + height}.Common({0, 0, Width, Height});
    const std::lock_guard held(Guard);
    NoteChange(Key.Where); // of a key touched just before
    Key = {.Where = area, .Inverted = {}, .Until = SDL_GetTicks() + ms};
    for (int line = area.Y0; line < area.Y1; line++) {
        const auto from = Picture.begin() + line * Width;
        std::transform(from + area.X0, from + area.X1, std::back_inserter(Key.Inverted),
                       [](uint32_t pixel) { return pixel ^ white; });
    }
    NoteChange(area);
    SDL_AddTimer(ms, EndFlash, this);
}

uint32_t Window::EndFlash(uint32_t, void* window) {
    Window& self = *static_cast<Window*>(window);
    const std::lock_guard held(self.Guard);
    if (SDL_GetTicks() >= self.Key.Until) self.NoteChange(std::exchange(self.Key.Where, {}));
    return 0; // no further call; a key touched since has its own
}

bool Window::CapsLockIsOn() const { return (SDL_GetModState() & KMOD_CAPS) != 0; }

void Window::End() { Push(Wake, WindowEnds); }

void Window::ShowChanges() {
    SDL_Surface* panel = SDL_GetWindowSurface(Shown);
    if (!panel) return;
    const SDL_Point corner = CornerOn(panel, Width, Height);
    const auto show = [&](const Area& part, const std::vector<uint32_t>& picture, const Area& all) {
        if (part.IsEmpty()) return;
        for (int line = part.Y0; line < part.Y1; line++) {
            const auto from = picture.begin() + (line - all.Y0) * (all.X1 - all.X0) + part.X0 - all.X0;
            auto* row = static_cast<uint8_t*>(panel->pixels) + (corner.y + line) * panel->pitch;
            std::copy(from, from + part.X1 - part.X0, reinterpret_cast<uint32_t*>(row) + corner.x + part.X0);
        }
    };
    Area area;
    {
        const std::lock_guard held(Guard);
        area = std::exchange(Changed, {}).Common({0, 0, panel->w - corner.x, panel->h - corner.y});
        if (area.IsEmpty()) return;
        show(area, Picture, {0, 0, Width, Height});
        show(area.Common(Key.Where), Key.Inverted, Key.Where);
    }
    const SDL_Rect shown{corner.x + area.X0, corner.y + area.Y0, area.X1 - area.X0, area.Y1 - area.Y0};
    SDL_UpdateWindowSurfaceRects(Shown, &shown, 1);
}

SDL_Point Window::PlaceOf(int x, int y) const {
    const SDL_Surface* panel = SDL_GetWindowSurface(Shown);
    const SDL_Point corner = panel ? CornerOn(panel, Width, Height) : SDL_Point{};
    return {x - corner.x, y - corner.y};
}

std::optional<WindowEvent> Window::InputOf(const SDL_Event& event) const {
    switch (event.type) {
    case SDL_QUIT: return WindowEvent{WindowEvent::Closed};
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        const auto button = event.button.button;
        if (button != SDL_BUTTON_LEFT && button != SDL_BUTTON_RIGHT) return {};
        const auto is = event.type == SDL_MOUSEBUTTONDOWN ? WindowEvent::Press : WindowEvent::Release;
        const SDL_Point place = PlaceOf(event.button.x, event.button.y);
        return WindowEvent{is, button == SDL_BUTTON_RIGHT, place.x, place.y};
    }
    case SDL_MOUSEMOTION: {
        const auto buttons = event.motion.state;
        if (buttons != SDL_BUTTON_LMASK && buttons != SDL_BUTTON_RMASK) return {};
        const SDL_Point place = PlaceOf(event.motion.x, event.motion.y);
        return WindowEvent{WindowEvent::Drag, buttons == SDL_BUTTON_RMASK, place.x, place.y};
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        const auto is = event.type == SDL_KEYDOWN ? WindowEvent::KeyDown : WindowEvent::KeyUp;
        const WindowKey key = Key_Translate(event.key.keysym);
        if (event.key.repeat && key.Is != WindowKey::Character) return {}; // it is down already
        return WindowEvent{is, false, 0, 0, key};
    }
    default: return {};
    }
}

// On the bare screen SDL looks for input a thousand times a second, which costs more than all that the till does while
// it waits for a person.
bool Window::TakeEvent(SDL_Event& event) const {
    constexpr auto pace = std::chrono::milliseconds(5);
    if (!IsBareScreen) return SDL_WaitEvent(&event);
    while (!SDL_PollEvent(&event)) std::this_thread::sleep_for(pace);
    return true;
}

WindowEvent Window::Next() {
    for (SDL_Event event; TakeEvent(event);) {
        if (event.type == Wake && event.user.code == WindowEnds) break;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_EXPOSED) {
            const std::lock_guard held(Guard);
            Changed = {0, 0, Width, Height};
        }
        if (event.type == Wake || event.type == SDL_WINDOWEVENT) ShowChanges();
        if (const auto input = InputOf(event)) return *input;
    }
    return {WindowEvent::Closed};
}

WindowKey Key_Translate(const SDL_Keysym& pressed) {
    using enum WindowKey::Name;
    static const std::unordered_map<int32_t, WindowKey::Name> withoutCharacter = {
        {SDLK_LCTRL, Control},       {SDLK_RCTRL, Control}, {SDLK_LALT, Alt},          {SDLK_RALT, Alt},
        {SDLK_LSHIFT, Shift},        {SDLK_RSHIFT, Shift},  {SDLK_CAPSLOCK, CapsLock}, {SDLK_DELETE, Delete},
        {SDLK_BACKSPACE, Backspace}, {SDLK_UP, Up},         {SDLK_DOWN, Down},         {SDLK_RIGHT, Right},
        {SDLK_LEFT, Left},           {SDLK_INSERT, Insert}, {SDLK_END, End},           {SDLK_HOME, Home},
        {SDLK_ESCAPE, Escape},       {SDLK_PAGEUP, PageUp}, {SDLK_PAGEDOWN, PageDown}};
    static const std::unordered_map<int32_t, char> keypad = {
        {SDLK_KP_0, '0'},     {SDLK_KP_1, '1'},      {SDLK_KP_2, '2'},        {SDLK_KP_3, '3'},
        {SDLK_KP_4, '4'},     {SDLK_KP_5, '5'},      {SDLK_KP_6, '6'},        {SDLK_KP_7, '7'},
        {SDLK_KP_8, '8'},     {SDLK_KP_9, '9'},      {SDLK_KP_MULTIPLY, '*'}, {SDLK_KP_PLUS, '+'},
        {SDLK_KP_MINUS, '-'}, {SDLK_KP_PERIOD, '.'}, {SDLK_KP_DIVIDE, '/'}};

    // The row above the letters types digits, whatever signs a country's keyboard has there.
    if (pressed.scancode >= SDL_SCANCODE_1 && pressed.scancode <= SDL_SCANCODE_0)
        return {Character, static_cast<uint8_t>('0' + (pressed.scancode - SDL_SCANCODE_1 + 1) % 10)};
    const SDL_Keycode code = pressed.sym;
    if (code >= SDLK_F1 && code <= SDLK_F12) return {static_cast<WindowKey::Name>(F1 + code - SDLK_F1)};
    if (const auto named = withoutCharacter.find(code); named != withoutCharacter.end()) return {named->second};
    if (const auto digit = keypad.find(code); digit != keypad.end())
        return {Character, static_cast<uint8_t>(digit->second)};
    if (code == SDLK_RETURN || code == SDLK_KP_ENTER)
        return {Character, static_cast<uint8_t>(pressed.mod & KMOD_SHIFT ? 10 : 13)};
    if (code < 0 || code > 0xFF) return {Character, 0};
    return {Character, static_cast<uint8_t>(code >= 'a' && code <= 'z' ? code - 'a' + 'A' : code)};
}
