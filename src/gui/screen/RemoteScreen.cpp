#include "gui/screen/RemoteScreen.h"

namespace {

enum ButtonFlags { LeftDown = 0x02, LeftUp = 0x04, RightDown = 0x08, RightUp = 0x10 };
enum Callback { Connect, Disconnect, Mouse, Keyboard };
constexpr int KeyUp = 0x02, FirstFunctionKey = 0x70, FunctionKeys = 12;
constexpr int Depth = 32, PixelBytes = 4;

bool IsWanted(TouchPhase phase) {
    const uint8_t options = App.GetTouchOptions();
    return phase == TouchPhase::Press || (phase == TouchPhase::Release && options & Releases) ||
           (phase == TouchPhase::SecondPress && options & SecondPresses) ||
           (phase == TouchPhase::SecondRelease && options & SecondReleases);
}

} // namespace

void RemoteScreen::SetLayout(ViewMode first, Point panelSize, int stripHeight) {
    const Held held(Guard);
    Shown = first;
    PanelSize = panelSize;
    StripHeight = stripHeight;
}

int RemoteScreen::ScreenRows() const {
    return Shown == ViewMode::Panel ? 0 : IsHalf() ? ScreenSize.Y / 2 : ScreenSize.Y;
}

Point RemoteScreen::FrameSize() const {
    if (Shown == ViewMode::Panel) return PanelSize;
    int strip = 0;
    if (Shown == ViewMode::FullWithStrip) strip = 2 * StripHeight;
    if (Shown == ViewMode::HalfWithStrip) strip = StripHeight;
    return {IsHalf() ? ScreenSize.X / 2 : ScreenSize.X, ScreenRows() + strip};
}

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
    const auto set = [&](auto* function, Callback index) {
        return setCallback(reinterpret_cast<void*>(function), this, index);
    };
    const auto onConnect = [](void* self, int, int) { return static_cast<RemoteScreen*>(self)->OnViewer(true), 1; };
    const auto onDisconnect = [](void* self, int, int) { return static_cast<RemoteScreen*>(self)->OnViewer(false), 1; };
    if (!set(+onConnect, Connect) || !set(+onDisconnect, Disconnect) || !set(OnMouse, Mouse) || !set(OnKey, Keyboard))
        return false;

    ScreenSize = {App.Width(), App.Height()};
    Frame.assign(std::max(ScreenSize.X * (ScreenSize.Y + 2 * StripHeight), PanelSize.X * PanelSize.Y), 0);
    const Point size = FrameSize();
    ListensOn = start(Frame.data(), name.CStr(), password.c_str(), size.X, size.Y, Depth, size.X * PixelBytes);
    return ListensOn != 0;
}

void RemoteScreen::Stop() {
    if (!ListensOn) return;
    App.Watch(nullptr);
    if (const auto stop = Code->Find<int()>("Dll_StopServer")) stop();
    const Held held(Guard);
    ListensOn = 0;
    Code.reset();
}

bool RemoteScreen::ConnectTo(const std::string& host, int port, int ms) {
    const auto connect = ListensOn ? Code->Find<int(const char*, int, int)>("Dll_ReverseConnect") : nullptr;
    return connect && connect(host.c_str(), port, ms);
}

ViewMode RemoteScreen::Mode() {
    const Held held(Guard);
    return Shown;
}

void RemoteScreen::SetMode(ViewMode mode) {
    {
        const Held held(Guard);
        const auto change = Code ? Code->Find<int(void*, int, int, int, int)>("Dll_ChangeScreenRes") : nullptr;
        if (mode == Shown || !change) return;
        const ViewMode before = std::exchange(Shown, mode);
        const Point size = FrameSize();
        if (!change(Frame.data(), size.X, size.Y, Depth, size.X * PixelBytes)) Shown = before;
    }
    App.Present(WholeArea);
}

void RemoteScreen::Changed(const Surface& screen, Rect area) {
    const Held held(Guard);
    if (Shown == ViewMode::Panel) return;
    const int step = IsHalf() ? 2 : 1, width = FrameSize().X;
    const Rect to{area.X0 / step, area.Y0 / step, std::min(area.X1 / step, width - 1),
                  std::min(area.Y1 / step, ScreenRows() - 1)};
    for (int y = to.Y0; y <= to.Y1; y++) {
        const uint32_t* from = screen.Row(y * step);
        uint32_t* row = &Frame[static_cast<size_t>(y) * width];
        for (int x = to.X0; x <= to.X1; x++) row[x] = from[x * step];
    }
    UpdateArea(to.X0, to.Y0, to.X1, to.Y1);
}

void RemoteScreen::ShowOverlay(const Surface& overlay) {
    const Held held(Guard);
    const Point size = FrameSize();
    const int top = ScreenRows(), zoom = Shown == ViewMode::FullWithStrip ? 2 : 1;
    if (!Code || size.X != overlay.Width() * zoom || size.Y - top != overlay.Height() * zoom) return;
    for (int y = top; y < size.Y; y++)
        for (int x = 0; x < size.X; x++)
            Frame[static_cast<size_t>(y) * size.X + x] = overlay.Row((y - top) / zoom)[x / zoom];
    UpdateArea(0, top, size.X - 1, size.Y - 1);
}

void RemoteScreen::OnPointer(Point at, TouchPhase phase) {
    std::unique_lock held(Guard);
    const int top = ScreenRows(), step = IsHalf() ? 2 : 1, zoom = Shown == ViewMode::FullWithStrip ? 2 : 1;
    held.unlock();
    if (at.Y >= top) return OnOverlayPointer({at.X / zoom, (at.Y - top) / zoom}, phase);
    if (IsWanted(phase))
        App.Touches.Post({static_cast<int16_t>(at.X * step), static_cast<int16_t>(at.Y * step), phase});
}

int RemoteScreen::OnMouse(void* self, int flags, int x, int y) {
    constexpr std::pair<ButtonFlags, TouchPhase> phases[] = {{LeftDown, TouchPhase::Press},
                                                             {LeftUp, TouchPhase::Release},
                                                             {RightDown, TouchPhase::SecondPress},
                                                             {RightUp, TouchPhase::SecondRelease}};
    for (const auto& [flag, phase] : phases)
        if (flags & flag) static_cast<RemoteScreen*>(self)->OnPointer({x, y}, phase);
    return 1;
}

// What is typed may be a code: it is never traced.
int RemoteScreen::OnKey(void* self, int key, int, int flags, int) {
    const bool isUp = flags & KeyUp;
    const int function = key - FirstFunctionKey;
    if (function < 0 || function >= FunctionKeys) {
        if (static_cast<RemoteScreen*>(self)->Mode() == ViewMode::Panel) return 1; // he doesn't see the till
        App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(key)}, isUp});
    } else if (isUp || !static_cast<RemoteScreen*>(self)->OnFunctionKey(function + 1)) {
        App.Keys.Post({{static_cast<WindowKey::Name>(WindowKey::F1 + function)}, isUp});
    }
    return 1;
}
