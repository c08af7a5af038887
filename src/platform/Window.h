// The till's window: on a desk a window, on a till the bare screen.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

struct SDL_Window;

class Window {
public:
    // Nothing when there is no display; why then says so.
    static std::unique_ptr<Window> Open(const char* title, int width, int height, std::string& why);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Copies a rectangle of 0x00RRGGBB pixels, stride pixels a line, and shows it.
    void Present(std::span<const uint32_t> pixels, int stride, int x, int y, int width, int height);
    bool WaitForEvent(); // false: the window was closed

private:
    explicit Window(SDL_Window* window) : Shown(window) {}
    SDL_Window* Shown;
};
