// Diagnostic lines such as "ERR |_CSocket::Create : ...". A switched-off line costs two tests.
#pragma once

#include "core/Template.h"

enum class TraceLevel : uint8_t { Call = 1, Error = 2, Warning = 4, Info = 8 };
enum class TraceClass : uint8_t {
    Core,
    Socket,
    BaseStation,
    Multiplexer,
    Display,
    Printer,
    Data,
    Link,
    Bluetooth,
    Count
};

void Trace(TraceClass, TraceLevel, const char* method, const char* form, Args = {});
