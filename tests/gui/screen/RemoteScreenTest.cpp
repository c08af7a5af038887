#include "gui/screen/RemoteScreen.h"

#include "gui/TestScreen.h"

#include <rfb/rfbclient.h>

namespace {

void SayNothing(const char*, ...) {}

// A person who looks on from elsewhere.
class Viewer {
public:
    Viewer(int port, const char* password) {
        rfbClientLog = rfbClientErr = SayNothing;
        Password = password;
        Client = rfbGetClient(8, 3, 4);
        Client->GetPassword = [](rfbClient*) { return strdup(Password); };
        free(Client->serverHost);
        Client->serverHost = strdup("127.0.0.1");
        Client->serverPort = port;
        if (!rfbInitClient(Client, nullptr, nullptr)) Client = nullptr; // it frees itself then
    }
    ~Viewer() {
        if (!Client) return;
        free(Client->frameBuffer);
        rfbClientCleanup(Client);
    }
    bool IsConnected() const { return Client != nullptr; }
    void Touch(int x, int y) {
        SendPointerEvent(Client, x, y, 1);
        SendPointerEvent(Client, x, y, 0);
    }
    // Looks until the colour stands there.
    bool Sees(int x, int y, Colour wanted) {
        for (int messages = 0; messages < 1000; messages++) {
            const uint8_t* pixel = Client->frameBuffer + (y * Client->width + x) * 4;
            const rfbPixelFormat& format = Client->format;
            const uint32_t value = pixel[0] | pixel[1] << 8 | pixel[2] << 16;
            const Colour seen = (value >> format.redShift & 255) << 16 | (value >> format.greenShift & 255) << 8 |
                                (value >> format.blueShift & 255);
            if (seen == wanted) return true;
            if (WaitForMessage(Client, 20'000'000) <= 0 || !HandleRFBServerMessage(Client)) return false;
        }
        return false;
    }

private:
    static inline const char* Password = "";
    rfbClient* Client;
};

class RemoteScreens : public TestScreen {
protected:
    RemoteScreens() {
        std::filesystem::copy_file(REMOTE_VIEW, Root.Folder + "/Flash Disk/Remote.dll");
        App.FillRect(0, WholeArea, 0x112233);
    }
    RemoteScreen Remote;
};

TEST_F(RemoteScreens, AreSeenAndTouchedFromAfar) {
    ASSERT_TRUE(Remote.Start("\\Flash Disk\\Remote.dll", "POS 1", "geheim12"));
    EXPECT_FALSE(Viewer(Remote.Port(), "geheim13").IsConnected());
    Viewer viewer(Remote.Port(), "geheim12");
    ASSERT_TRUE(viewer.IsConnected());
    EXPECT_TRUE(viewer.Sees(700, 500, 0x112233));
    App.FillRect(0, {100, 100, 199, 199}, 0xC86432);
    EXPECT_TRUE(viewer.Sees(199, 199, 0xC86432));

    viewer.Touch(321, 123);
    while (!App.Touches.HasEvents()) ASSERT_EQ(App.WaitEvents(20'000), ClassCApp::Input);
    TouchMessage touch;
    ASSERT_TRUE(App.Touches.Get(touch));
    EXPECT_TRUE((touch == TouchMessage{321, 123, TouchPhase::Press}));
    Remote.Stop();
    EXPECT_EQ(Remote.Port(), 0);
}

TEST_F(RemoteScreens, WithoutTheLibraryNothingRuns) {
    EXPECT_FALSE(Remote.Start("\\Flash Disk\\Other.dll", "POS 1", "geheim12"));
    EXPECT_EQ(Remote.Port(), 0);
}

} // namespace
