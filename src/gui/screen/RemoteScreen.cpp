#include "gui/screen/RemoteScreen.h"

namespace {

enum ButtonFlags { LeftDown = 0x02, LeftUp = 0x04, RightDown = 0x08, RightUp = 0x10 };
constexpr int MouseCallback = 2;

} // namespace

bool RemoteScreen::Start(const Path& library, const Stringx& name, const std::string& password) {
    if (ListensOn) return false;
    Code = std::make_unique<Library>(library.View());
    UpdateArea = Code->Find<int(int, int, int, int)>("Dll_UpdateArea");
    if (!UpdateArea || !StartServer(name, password)) {
        Code.reset();
        return false;
    }
    App.Watch(this);
    App.Present(WholeArea); // the viewer's first picture
    return true;
}

bool RemoteScreen::StartServer(const Stringx& name, const std::string& password) {
    const auto setCallback = Code->Find<int(void*, void*, int)>("Dll_SetCallBackFunctions");
    const auto start = Code->Find<int(void*, const char*, const char*, int, int, int, int)>("Dll_StartServer");
    if (!setCallback || !start) return false;
    const int width = App.Width(), height = App.Height();
    Frame.assign(static_cast<size_t>(width) * height, 0);
    if (!setCallback(reinterpret_cast<void*>(&OnMouse), this, MouseCallback)) return false;
    ListensOn = start(Frame.data(), name.CStr(), password.c_str(), width, height, 32, width * 4);
    return ListensOn != 0;
}

void RemoteScreen::Stop() {
    if (!ListensOn) return;
    App.Watch(nullptr);
    if (const auto stop = Code->Find<int()>("Dll_StopServer")) stop();
    ListensOn = 0;
    Code.reset();
}

void RemoteScreen::Changed(const Surface& screen, Rect area) {
    for (int y = area.Y0; y <= area.Y1; y++) {
        const size_t row = static_cast<size_t>(y) * screen.Width();
        std::copy(screen.Row(y) + area.X0, screen.Row(y) + area.X1 + 1,
                  Frame.begin() + static_cast<ptrdiff_t>(row) + area.X0);
    }
    UpdateArea(area.X0, area.Y0, area.X1, area.Y1);
}

int RemoteScreen::OnMouse(void*, int flags, int x, int y) {
    const auto post = [&](TouchPhase phase) {
        App.Touches.Post({static_cast<int16_t>(x), static_cast<int16_t>(y), phase});
    };
    if (flags & LeftDown) post(TouchPhase::Press);
    if (flags & LeftUp && App.GetTouchOptions() & Releases) post(TouchPhase::Release);
    if (flags & RightDown && App.GetTouchOptions() & SecondPresses) post(TouchPhase::SecondPress);
    if (flags & RightUp && App.GetTouchOptions() & SecondReleases) post(TouchPhase::SecondRelease);
    return 1;
}
