#include "core/net/Http.h"

#include "core/net/TcpStream.h"

std::optional<std::string> Http_Exchange(const std::string& host, uint16_t port, bool tls, std::string_view request,
                                         size_t most) {
    constexpr int stepMs = 30000;
    TcpStream server = TcpStream::Connect(host, port, stepMs, tls);
    if (!server.IsOpen()) return {};
    server.Write(request);
    if (!server.Flush(stepMs)) return {};
    std::string reply;
    for (uint8_t next; reply.size() < most && server.Read({&next, 1}, stepMs);) {
        reply += static_cast<char>(next);
        const Bytes more = server.Arrived();
        reply.append(more.begin(), more.end());
    }
    reply.resize(std::min(reply.size(), most));
    return reply;
}
