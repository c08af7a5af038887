#include "core/net/DebugServer.h"

#include "core/file/KeyValue.h"

_CDebugServer::_CDebugServer(const NetAddress& local) : Listener(local) { Open("", false); }

bool _CDebugServer::Write(const char* context, std::string_view line) {
    const Held held(Sending);
    if (!Console.Flush(0)) return true; // a console that doesn't read must not fill the memory
    if (context) Console.Write(context);
    Console.Write(line);
    return true;
}

void _CDebugServer::Look() {
    const Held held(Sending);
    Console.Arrived(); // and dropped
    if (Console.IsOpen()) return;
    Console = Listener.Accept();
    Console.Write("\r\nDEBUG SERVER   -***DEBUG SERVER CONNECTION ACTIVE***\r\n\r\n");
}

void DebugServer_Start(const Path& traceSettings) {
    const auto settings = File_ReadKeyValues(traceSettings).value_or(KeyValueList());
    const auto port = static_cast<uint16_t>(KeyValueList_Get(settings, "CONSOLE_PORT").value_or("").ToLong());
    if (port != 0 && !Tracing.Server) Tracing.Server = new _CDebugServer({{127, 0, 0, 1}, port}); // until the very end
}
