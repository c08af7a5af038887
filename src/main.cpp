#include "gui/input/AppWindow.h"

int main() {
    static CAppWindow app;
    return app.Run({.Title = "q7r", .Width = 1024, .Height = 768}, [](Window*) -> int {
        while (app.WaitEvents(Forever) != CAppWindow::Ending) {
            app.Touches.Clear();
            app.Keys.Clear();
        }
        app.FatalQuit();
    }) == CAppWindow::NoDisplay;
}
