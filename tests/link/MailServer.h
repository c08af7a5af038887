#pragma once

#include "core/net/TcpStream.h"
#include "link/Wire.h"

// Answers each command with the next reply, and gives all that it was told.
inline std::string MailServer(const TcpListener& door, std::vector<std::string> replies) {
    Socket_Wait(door.Handle(), SocketReady::ToRead, WireMs);
    TcpStream peer = door.Accept();
    std::string heard, line;
    for (const std::string& reply : replies) {
        peer.Write(reply + "\r\n");
        do {
            if (!peer.Line(line, WireMs)) return heard;
            heard += line + "\n";
        } while (reply == "354 go" && line != ".");
    }
    return heard;
}
