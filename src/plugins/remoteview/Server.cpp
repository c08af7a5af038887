// The library "Tight_VNC_CE.dll": shows the till's screen to one viewer at a time and tells the till what is touched.
#include <rfb/rfb.h>

#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace {

enum ButtonFlags { LeftDown = 0x02, LeftUp = 0x04, RightDown = 0x08, RightUp = 0x10 };
enum Callback { Mouse = 2, CallbackCount = 4 };
using MouseFunction = int (*)(void* context, int flags, int x, int y);

struct Area {
    int Left, Top, Right, Bottom;
};

// One thread serves the viewers and touches what belongs to them; the till only leaves word of what has changed.
struct Server {
    rfbScreenInfoPtr Screen = nullptr;
    std::string Name, Password;
    char* Passwords[2] = {};
    int Buttons = 0; // as the viewer held them last
    std::mutex Guard;
    std::vector<Area> Changed;
    std::jthread Thread;
};
std::unique_ptr<Server> Running;

void Serve(const std::stop_token& stop, Server& server) {
    constexpr long wait = 20'000; // microseconds
    while (!stop.stop_requested()) {
        std::vector<Area> changed;
        {
            const std::lock_guard held(server.Guard);
            changed.swap(server.Changed);
        }
        for (const Area& area : changed)
            rfbMarkRectAsModified(server.Screen, area.Left, area.Top, area.Right + 1, area.Bottom + 1);
        rfbProcessEvents(server.Screen, wait);
    }
}

struct {
    void* Function = nullptr;
    void* Context = nullptr;
} Callbacks[CallbackCount];

void OnPointer(int buttons, int x, int y, rfbClientPtr client) {
    constexpr int left = 1, right = 4;
    const int changed = buttons ^ Running->Buttons;
    Running->Buttons = buttons;
    int flags = 0;
    if (changed & left) flags |= buttons & left ? LeftDown : LeftUp;
    if (changed & right) flags |= buttons & right ? RightDown : RightUp;
    const auto& [function, context] = Callbacks[Mouse];
    if (flags && function) reinterpret_cast<MouseFunction>(function)(context, flags, x, y);
    rfbDefaultPtrAddEvent(buttons, x, y, client);
}

// The till's log is for the till.
void SayNothing(const char*, ...) {}

bool Listen(Server& server, void* frame) {
    rfbScreenInfoPtr screen = server.Screen;
    screen->frameBuffer = static_cast<char*>(frame);
    screen->serverFormat.redShift = 16;
    screen->serverFormat.blueShift = 0;
    screen->desktopName = server.Name.c_str();
    server.Passwords[0] = server.Password.data();
    screen->authPasswdData = server.Passwords;
    screen->passwordCheck = rfbCheckPasswordByList;
    screen->neverShared = screen->dontDisconnect = TRUE;
    screen->autoPort = TRUE; // 5900, or the next free one
    screen->ptrAddEvent = OnPointer;
    rfbInitServer(screen);
    return screen->listenSock >= 0;
}

} // namespace

extern "C" {

int Dll_StopServer() {
    if (!Running) return 0;
    Running->Thread = {}; // waits for its end
    if (Running->Screen->listenSock >= 0) rfbShutdownServer(Running->Screen, TRUE);
    rfbScreenCleanup(Running->Screen);
    Running.reset();
    return 1;
}

int Dll_SetCallBackFunctions(void* function, void* context, int index) {
    if (index < 0 || index >= CallbackCount) return 0;
    Callbacks[index] = {function, context};
    return 1;
}

// Gives the port that it listens on. Pixels are 0x00RRGGBB.
int Dll_StartServer(void* frame, const char* name, const char* password, int width, int height, int depth, int) {
    if (Running || depth != 32 || !password || !*password) return 0;
    rfbLog = rfbErr = SayNothing;
    Running = std::make_unique<Server>();
    Running->Name = name;
    Running->Password = password;
    Running->Screen = rfbGetScreen(nullptr, nullptr, width, height, 8, 3, 4);
    if (!Running->Screen) {
        Running.reset();
        return 0;
    }
    if (!Listen(*Running, frame)) {
        Dll_StopServer();
        return 0;
    }
    Running->Thread = std::jthread([server = Running.get()](const std::stop_token& stop) { Serve(stop, *server); });
    return Running->Screen->port;
}

int Dll_UpdateArea(int left, int top, int right, int bottom) {
    if (!Running) return 0;
    const std::lock_guard held(Running->Guard);
    Running->Changed.push_back({left, top, right, bottom});
    return 1;
}

const char* Dll_GetVersion() { return "1"; }
}
