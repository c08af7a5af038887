// The library "Tight_VNC_CE.dll": shows the till's screen to one viewer at a time and tells the till what is touched.
#include <rfb/rfb.h>

#include <memory>
#include <string>

namespace {

enum ButtonFlags { LeftDown = 0x02, LeftUp = 0x04, RightDown = 0x08, RightUp = 0x10 };
enum Callback { Mouse = 2, CallbackCount = 4 };
using MouseFunction = int (*)(void* context, int flags, int x, int y);

struct Server {
    rfbScreenInfoPtr Screen = nullptr;
    std::string Name, Password;
    char* Passwords[2] = {};
    int Buttons = 0; // as the viewer held them last
};
std::unique_ptr<Server> Running;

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
    rfbRunEventLoop(Running->Screen, 20'000, TRUE);
    return Running->Screen->port;
}

int Dll_UpdateArea(int left, int top, int right, int bottom) {
    if (!Running) return 0;
    rfbMarkRectAsModified(Running->Screen, left, top, right + 1, bottom + 1);
    return 1;
}

const char* Dll_GetVersion() { return "1"; }
}
