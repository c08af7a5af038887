// A device at the other end of a serial line or a TCP connection, for tests. Its port stands in the port table of the
// test's root: a pseudo terminal as COM1, a connection as LAN1.
#pragma once

#include "platform/Paths.h"

#include <arpa/inet.h>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <netinet/in.h>
#include <optional>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

class FakeDevice {
public:
    // Gets what has arrived and isn't used yet; takes from it what it understands. Without an answer it hangs up.
    using Answer = std::function<std::optional<std::string>(std::string& arrived)>;

    static void Connect(const std::string& port, const std::string& target) {
        std::filesystem::create_directories(Root_Folder() + "/host");
        std::ofstream(Root_Folder() + "/host/ports.txt", std::ios::app) << port << ' ' << target << '\n';
    }

    FakeDevice(bool serial, Answer answer) : Serial(serial), Reply(std::move(answer)) {
        if (Serial) {
            Line = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
            grantpt(Line);
            unlockpt(Line);
            Connect("COM1", ptsname(Line));
            Listener =
                open(ptsname(Line), O_RDWR | O_NOCTTY | O_CLOEXEC); // or the line hangs up whenever the till does
        } else {
            Listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
            socklen_t size = sizeof address;
            bind(Listener, reinterpret_cast<sockaddr*>(&address), size);
            getsockname(Listener, reinterpret_cast<sockaddr*>(&address), &size);
            listen(Listener, 5);
            Connect("LAN1", "127.0.0.1:" + std::to_string(ntohs(address.sin_port)));
        }
        if (pipe2(Stop, O_CLOEXEC) == 0) Thread = std::thread([this] { Run(); });
    }
    ~FakeDevice() { Unplug(); }

    // Everything that came in, in order. The device is gone after that.
    std::string Unplug() {
        if (Thread.joinable()) {
            if (write(Stop[1], "", 1) == 1) Thread.join();
            for (const int file : {Line, Listener, Stop[0], Stop[1]}) {
                if (file != -1) close(file);
            }
        }
        return All;
    }

private:
    void Run() {
        std::string arrived;
        for (;;) {
            pollfd wanted[] = {{Stop[0], POLLIN, 0}, {Line, POLLIN, 0}, {Serial ? -1 : Listener, POLLIN, 0}};
            poll(wanted, 3, -1);
            char bytes[4096];
            ssize_t count = 0;
            if (Line != -1 && wanted[1].revents) count = read(Line, bytes, sizeof bytes);
            if (count > 0) {
                All.append(bytes, static_cast<size_t>(count));
                arrived.append(bytes, static_cast<size_t>(count));
                const auto answer = Reply(arrived);
                if (!answer) HangUp();
                if (answer && !answer->empty() && write(Line, answer->data(), answer->size()) < 0) HangUp();
            } else if (wanted[0].revents) {
                return;
            } else if (wanted[2].revents) {
                if (Line != -1) close(Line);
                Line = accept4(Listener, nullptr, nullptr, SOCK_CLOEXEC);
            } else {
                HangUp();
            }
        }
    }
    void HangUp() {
        close(Line);
        Line = -1;
    }

    const bool Serial;
    const Answer Reply;
    int Line = -1, Listener = -1, Stop[2] = {-1, -1};
    std::string All;
    std::thread Thread;
};
