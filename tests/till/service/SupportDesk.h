// The servers far away: that of the support desk, and the back office.
#pragma once

#include "FakeFtp.h"
#include "data/records/FtpRecord.h"
#include "platform/Registry.h"
#include "till/Technician.h"

inline FtpRecord AccountOn(const FakeFtp& server) { return {server.Port(), "127.0.0.1", "shop", "right", "", {1}, 0}; }

inline void AddFolders(FakeFtp& server, const std::string& path) {
    for (size_t end = 0; end != path.npos;) server.AddFolder(path.substr(0, end = path.find('/', end + 1)));
}

inline void Finishes(Till& till, const char* text) {
    WaitFor(till, text);
    till.Answer(true);
}

// It grants every lock, and always has new master data.
class FakeBackOffice {
public:
    FakeBackOffice() {
        Registry_Write("Cloud", "Host", "127.0.0.1");
        Registry_Write("Cloud", "Port", std::to_string(Listener.Port()));
        Registry_Write("Cloud", "AuthKey", "k");
    }
    std::string Asked() {
        const std::lock_guard held(Guard);
        return std::exchange(Requests, "");
    }

private:
    void Serve(TcpStream caller) {
        std::string first, line;
        size_t length = 0;
        caller.Line(first, 5000);
        while (caller.Line(line, 5000) && !line.empty()) sscanf(line.c_str(), "Content-Length: %zu", &length);
        Buffer body(length);
        caller.Read(body, 5000);
        const std::lock_guard held(Guard);
        Requests += first + std::string(body.begin(), body.end()) + "\n";
        caller.Write("HTTP/1.1 200 OK\r\n\r\nRESULT:= 1\r\nISANAGPENDING:=257\r\nIPADDRESS:=192.0.2.7\r\n");
        caller.Flush(5000);
    }

    TcpListener Listener{{{127, 0, 0, 1}, 0}};
    std::mutex Guard;
    std::string Requests;
    std::jthread Thread{[this](const std::stop_token& stop) {
        while (!stop.stop_requested())
            if (Socket_Wait(Listener.Handle(), SocketReady::ToRead, 50)) Serve(Listener.Accept());
    }};
};
