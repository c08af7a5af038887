/*
 * Connects to a VNC server on this machine through libvncclient, sends touches to it and reads the
 * picture back. The constructor makes the connection, and IsConnected must be asked before
 * anything else is used, since a failed one leaves Client null. The picture changes only while
 * messages are handled, in Listen or Sees.
 */
#pragma once

#include "core/Types.h"

#include <rfb/rfbclient.h>

// A person who looks on from elsewhere.
class Viewer {
public:
    Viewer(int port, const char* password) {
        rfbClientLog = rfbClientErr = SayNothing;
        // Static, because the library takes a plain function, which can't capture anything.
        Password = password;
        Client = rfbGetClient(8, 3, 4);
        Client->canHandleNewFBSize = TRUE;
        Client->GetPassword = [](rfbClient*) { return strdup(Password); };
        free(Client->serverHost);
        Client->serverHost = strdup("127.0.0.1");
        Client->serverPort = port;
        if (!rfbInitClient(Client, nullptr, nullptr)) Client = nullptr; // it frees itself then
    }
    ~Viewer() {
        if (!Client) return;
        // rfbClientCleanup leaves the picture's memory to its caller.
        free(Client->frameBuffer);
        rfbClientCleanup(Client);
    }
    bool IsConnected() const { return Client != nullptr; }
    int Width() const { return Client->width; }
    // Silence for 50 ms is no failure, only a message that can't be handled is.
    bool Listen() { return !HasMessage(50) || HandleRFBServerMessage(Client); }
    void Touch(int x, int y) {
        SendPointerEvent(Client, x, y, 1);
        SendPointerEvent(Client, x, y, 0);
    }
    // Looks until the colour stands there.
    bool Sees(int x, int y, Colour wanted) {
        for (int messages = 0; messages < 1000; messages++) {
            // Found anew each time, as a message may have changed the picture's size.
            const uint8_t* pixel = Client->frameBuffer + (y * Client->width + x) * 4;
            const rfbPixelFormat& format = Client->format;
            const uint32_t value = pixel[0] | pixel[1] << 8 | pixel[2] << 16;
            const Colour seen = (value >> format.redShift & 255) << 16 | (value >> format.greenShift & 255) << 8 |
                                (value >> format.blueShift & 255);
            if (seen == wanted) return true;
            if (!HasMessage(20'000) || !HandleRFBServerMessage(Client)) return false;
        }
        return false;
    }

private:
    // Messages that came together were read together: the socket tells only of the first.
    bool HasMessage(unsigned waitMs) { return Client->buffered > 0 || WaitForMessage(Client, waitMs * 1000) > 0; }
    static void SayNothing(const char*, ...) {}

    static inline const char* Password = "";
    rfbClient* Client;
};
