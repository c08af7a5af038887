// The trace for a console on the network, one at a time. What is traced while none listens is lost.
#pragma once

#include "core/Trace.h"
#include "core/net/TcpStream.h"
#include "core/sync/Worker.h"

class _CDebugServer : public _CLogChannel {
public:
    explicit _CDebugServer(const NetAddress& local);
    uint16_t Port() const { return Listener.Port(); }

private:
    bool OpenTarget(const Path&, bool) override { return Listener.IsOpen(); }
    bool Write(const char* context, std::string_view line) override;
    void Look();

    const TcpListener Listener;
    Lock Sending;
    TcpStream Console;
    Worker Thread{[this] { Look(); }, 100};
};

void DebugServer_Start(const Path& traceSettings); // when they name a CONSOLE_PORT; only this machine can call it
