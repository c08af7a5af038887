// Where nobody listens. Below the ports that the system hands out, so that nobody takes it before the test does.
#pragma once

#include "core/net/TcpStream.h"
#include "core/ports/Route.h"

#include <unistd.h>

inline uint16_t FreePort() {
    for (auto port = static_cast<uint16_t>(12'000 + getpid() * 7 % 18'000);; port++)
        if (TcpListener(OwnHost(port)).IsOpen()) return port;
}
