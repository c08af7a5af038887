// The library "Tight_VNC_CE.dll": shows the till's screen to one viewer at a time and tells the till what is touched.
#include <rfb/keysym.h>
#include <rfb/rfb.h>

#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace {

enum ButtonFlags { LeftDown = 0x02, LeftUp = 0x04, RightDown = 0x08, RightUp = 0x10 };
enum Callback { Connect, Disconnect, Mouse, Keyboard, CallbackCount };

struct Area {
    int Left, Top, Right, Bottom;
};

// One thread serves the viewers and touches what belongs to them; the till only leaves word of what has changed.
struct Server {
    rfbScreenInfoPtr Screen = nullptr;
    std::string Name, Password;
    char* Passwords[2] = {};
    rfbClientPtr Viewer = nullptr; // the one that was let in
    int Buttons = 0;               // as it held them last
    std::mutex Guard;
    std::vector<Area> Changed;
    std::vector<std::function<void()>> Jobs;
    std::jthread Thread;
};
std::unique_ptr<Server> Running;

void Serve(const std::stop_token& stop, Server& server) {
    constexpr long wait = 20'000; // microseconds
    while (!stop.stop_requested()) {
        std::vector<Area> changed;
        std::vector<std::function<void()>> jobs;
        {
            const std::lock_guard held(server.Guard);
            changed.swap(server.Changed);
            jobs.swap(server.Jobs);
        }
        for (const auto& job : jobs) job();
        for (const Area& area : changed)
            rfbMarkRectAsModified(server.Screen, area.Left, area.Top, area.Right + 1, area.Bottom + 1);
        rfbProcessEvents(server.Screen, wait);
    }
}

struct {
    void* Function = nullptr;
    void* Context = nullptr;
} Callbacks[CallbackCount];

template<class... A> void Call(Callback which, A... values) {
    const auto& [function, context] = Callbacks[which];
    if (function) reinterpret_cast<int (*)(void*, A...)>(function)(context, values...);
}

void Later(std::function<void()> job) {
    const std::lock_guard held(Running->Guard);
    Running->Jobs.push_back(std::move(job));
}

// Whoever comes second waits until the first one has gone.
rfbNewClientAction Receive(rfbClientPtr) { return Running->Viewer ? RFB_CLIENT_ON_HOLD : RFB_CLIENT_ACCEPT; }

void GoOnWithWaiting() {
    const rfbClientIteratorPtr all = rfbGetClientIterator(Running->Screen);
    while (const rfbClientPtr client = rfbClientIteratorNext(all))
        if (client->onHold) rfbStartOnHoldClient(client);
    rfbReleaseClientIterator(all);
}

void LetIn(rfbClientPtr client) {
    Running->Viewer = client;
    client->clientGoneHook = [](rfbClientPtr) {
        Running->Viewer = nullptr;
        Running->Buttons = 0;
        Later(GoOnWithWaiting);
        Call(Disconnect, 0, 0);
    };
    Call(Connect, 0, 0);
}

rfbBool CheckPassword(rfbClientPtr client, const char* answer, int length) {
    if (Running->Viewer || !rfbCheckPasswordByList(client, answer, length)) return FALSE;
    LetIn(client);
    return TRUE;
}

// The till knows keys by their capitals, and the function keys from 0x70 on.
void OnKey(rfbBool isDown, rfbKeySym symbol, rfbClientPtr) {
    constexpr int firstFunctionKey = 0x70, keyUp = 2;
    int key = 0;
    if (symbol >= XK_F1 && symbol <= XK_F12) key = firstFunctionKey + static_cast<int>(symbol - XK_F1);
    if (symbol >= ' ' && symbol <= 'z') key = toupper(static_cast<int>(symbol));
    if (symbol == XK_Return || symbol == XK_BackSpace || symbol == XK_Escape) key = symbol & 0xFF;
    if (symbol >= XK_KP_Multiply && symbol <= XK_KP_9) key = symbol & 0x7F;
    if (key) Call(Keyboard, key, 0, isDown ? 0 : keyUp, 0);
}

void UseTillColours(rfbScreenInfoPtr screen) {
    screen->serverFormat.redShift = 16;
    screen->serverFormat.blueShift = 0;
}

void OnPointer(int buttons, int x, int y, rfbClientPtr client) {
    constexpr int left = 1, right = 4;
    const int changed = buttons ^ Running->Buttons;
    Running->Buttons = buttons;
    int flags = 0;
    if (changed & left) flags |= buttons & left ? LeftDown : LeftUp;
    if (changed & right) flags |= buttons & right ? RightDown : RightUp;
    if (flags) Call(Mouse, flags, x, y);
    rfbDefaultPtrAddEvent(buttons, x, y, client);
}

// The till's log is for the till.
void SayNothing(const char*, ...) {}

bool Listen(Server& server, void* frame) {
    rfbScreenInfoPtr screen = server.Screen;
    screen->frameBuffer = static_cast<char*>(frame);
    UseTillColours(screen);
    screen->cursor = nullptr; // it would be drawn into the till's own picture
    screen->desktopName = server.Name.c_str();
    server.Passwords[0] = server.Password.data();
    screen->authPasswdData = server.Passwords;
    screen->passwordCheck = CheckPassword;
    screen->neverShared = screen->dontDisconnect = TRUE;
    screen->autoPort = TRUE; // 5900, or the next free one
    screen->newClientHook = Receive;
    screen->ptrAddEvent = OnPointer;
    screen->kbdAddEvent = OnKey;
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

// The frame must stay until the server is stopped.
int Dll_ChangeScreenRes(void* frame, int width, int height, int depth, int) {
    if (!Running || depth != 32) return 0;
    Later([=] {
        rfbNewFramebuffer(Running->Screen, static_cast<char*>(frame), width, height, 8, 3, 4);
        UseTillColours(Running->Screen);
        if (Running->Viewer) rfbSetTranslateFunction(Running->Viewer);
    });
    return 1;
}

int Dll_ReverseConnect(const char* host, int port, int ms) {
    if (!Running) return 0;
    const auto result = std::make_shared<std::promise<bool>>();
    std::future<bool> connected = result->get_future();
    Later([=, name = std::string(host)]() mutable {
        const rfbClientPtr client =
            Running->Viewer ? nullptr : rfbReverseConnection(Running->Screen, name.data(), port);
        if (client) LetIn(client);
        result->set_value(client != nullptr);
    });
    return connected.wait_for(std::chrono::milliseconds(ms)) == std::future_status::ready && connected.get();
}

const char* Dll_GetVersion() { return "1"; }
}
