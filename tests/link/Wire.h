// The other end of a link, for tests that speak frames themselves.
#pragma once

#include "link/protocol/Commands.h"
#include "platform/Thread.h"

#include <gtest/gtest.h>

constexpr int WireMs = 20'000; // only a test that fails waits so long

inline NetAddress Loopback(uint16_t port) { return {{127, 0, 0, 1}, port}; }

struct Wire : _CPosLink {
    void Accept(const TcpListener& listener) {
        ASSERT_TRUE(Socket_Wait(listener.Handle(), SocketReady::ToRead, WireMs));
        Attach(listener.Accept());
    }

    // Command 0: none came.
    LinkFrame Next() {
        for (const uint32_t since = Ticks_Now(); Ticks_Now() - since < WireMs;) {
            const bool isConnected = IsConnected();
            if (auto frame = Poll()) return *frame;
            if (!isConnected) break;
            Socket_Wait(Handle(), SocketReady::ToRead, 10);
        }
        return {};
    }

    void Say(uint16_t command, uint16_t tag, uint32_t param1 = 0, uint32_t param2 = 0, Buffer data = {}) {
        SendFrame({{.Tag = tag, .Command = command, .Param1 = param1, .Param2 = param2}, std::move(data)});
    }
};
