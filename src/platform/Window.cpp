#include "platform/Window.h"

#include <SDL.h>

#include <cstring>

std::unique_ptr<Window> Window::Open(const char* title, int width, int height, std::string& why) {
    // SDL otherwise falls back to a driver that shows nothing.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,kmsdrm");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) {
        why = SDL_GetError();
        return nullptr;
    }
    // Without a graphics chip the accelerated way takes 20 times as long for a small rectangle.
    if (strcmp(SDL_GetCurrentVideoDriver(), "x11") == 0) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_Window* window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, 0);
    if (!window) {
        why = SDL_GetError();
        SDL_Quit();
        return nullptr;
    }
    return std::unique_ptr<Window>(new Window(window));
}

Window::~Window() {
    SDL_DestroyWindow(Shown);
    SDL_Quit();
}

void Window::Present(std::span<const uint32_t> pixels, int stride, int x, int y, int width, int height) {
    SDL_Surface* to = SDL_GetWindowSurface(Shown);
    if (!to) return;
    for (int line = y; line < y + height; line++) {
        uint8_t* row = static_cast<uint8_t*>(to->pixels) + static_cast<size_t>(line) * to->pitch + x * 4;
        memcpy(row, &pixels[static_cast<size_t>(line) * stride + x], static_cast<size_t>(width) * 4);
    }
    const SDL_Rect changed{x, y, width, height};
    SDL_UpdateWindowSurfaceRects(Shown, &changed, 1);
}

bool Window::WaitForEvent() {
    SDL_Event event;
    return SDL_WaitEvent(&event) && event.type != SDL_QUIT;
}
