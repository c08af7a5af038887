#include "platform/Window.h"

#include <cstdio>

int main() {
    std::string why;
    const auto window = Window::Open("q7r", 1024, 768, why);
    if (!window) {
        fprintf(stderr,
                "q7r: no display: %s\nStart it on a desktop, or on the till's own screen as a user of the groups "
                "\"video\" and \"input\".\n",
                why.c_str());
        return 1;
    }
    while (window->WaitForEvent()) {
    }
    return 0;
}
