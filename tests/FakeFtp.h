// An FTP server with its files in memory, for one client at a time.
#pragma once

#include "core/net/TcpStream.h"

#include <atomic>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>

class FakeFtp {
public:
    FakeFtp() : Listener({{127, 0, 0, 1}, 0}), Worker([this](const std::stop_token& stop) { Run(stop); }) {}

    uint16_t Port() const { return Listener.Port(); }
    std::atomic<bool> ListsLikeDos = false;
    void HangUp() { CutOff = true; } // the client's next command finds the connection closed
    // Of what is being sent then, half has arrived. Gives how many commands the last such call had left, -1: none.
    int HangUpAfter(int commands, bool staysAway = false) {
        StaysAway = staysAway;
        return Left.exchange(commands);
    }
    std::string File(const std::string& path) {
        const std::lock_guard held(Guard);
        return Files.contains(path) ? Files[path] : "(missing)";
    }
    std::vector<std::string> Names(const std::string& begin) {
        const std::lock_guard held(Guard);
        std::vector<std::string> names;
        for (const auto& [name, content] : Files)
            if (name.starts_with(begin)) names.push_back(name);
        return names;
    }
    void Put(const std::string& path, const std::string& content) {
        const std::lock_guard held(Guard);
        Files[path] = content;
    }
    void AddFolder(const std::string& path) {
        const std::lock_guard held(Guard);
        Folders.insert(path);
    }

private:
    static constexpr int Patience = 5000;

    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            if (!Socket_Wait(Listener.Handle(), SocketReady::ToRead, 50)) continue;
            TcpStream control = Listener.Accept();
            Here = "/home";
            CutOff = false;
            control.Write("220 ready\r\n");
            for (std::string line; !stop.stop_requested() && !CutOff && control.IsOpen();) {
                if (!control.Line(line, 50)) continue;
                if (Left == 0) CutOff = true;
                if (Left > 0 || (Left == 0 && !StaysAway)) --Left;
                Answer(control, line.substr(0, line.find(' ')), Rest(line));
                if (!CutOff) control.Flush(0);
            }
        }
    }
    static std::string Rest(const std::string& line) {
        const size_t blank = line.find(' ');
        return blank == std::string::npos ? "" : line.substr(blank + 1);
    }
    std::string Whole(const std::string& name) const { return name.starts_with('/') ? name : Here + "/" + name; }

    void Answer(TcpStream& control, const std::string& command, const std::string& name) {
        const std::lock_guard held(Guard);
        const std::string path = Whole(name.ends_with('/') && name.size() > 1 ? name.substr(0, name.size() - 1) : name);
        const auto reply = [&](bool done, const char* good) { control.Write(done ? good : "550 no\r\n"); };
        if (command == "USER") {
            control.Write("331 and the password\r\n");
        } else if (command == "PASS") {
            control.Write(name == "right" ? "230 welcome\r\n" : "530 no\r\n");
        } else if (command == "PWD") {
            control.Write("257 \"" + Here + "\"\r\n");
        } else if (command == "CWD") {
            if (Folders.contains(path)) Here = path;
            reply(Folders.contains(path), "250 there\r\n");
        } else if (command == "EPSV") {
            Data.emplace(NetAddress{{127, 0, 0, 1}, 0});
            control.Write("229 here (|||" + std::to_string(Data->Port()) + "|)\r\n");
        } else if (command == "SIZE") {
            control.Write(Files.contains(path) ? "213 " + std::to_string(Files[path].size()) + "\r\n" : "550 no\r\n");
        } else if (command == "DELE") {
            reply(Files.erase(path) > 0, "250 gone\r\n");
        } else if (command == "MKD") {
            reply(Folders.insert(path).second, "257 made\r\n");
        } else if (command == "RNFR") {
            Old = path;
            reply(Files.contains(path), "350 to what\r\n");
        } else if (command == "RNTO") {
            Files[path] = Files[Old];
            reply(Files.erase(Old) > 0, "250 renamed\r\n");
        } else if (command == "LIST") {
            Hand(control, Listing());
        } else if (command == "RETR") {
            if (!Files.contains(path)) return reply(false, "");
            Hand(control, Files[path]);
        } else if (command == "STOR") {
            Files[path] = Take(control);
            if (CutOff) Files[path].resize(Files[path].size() / 2);
        } else {
            control.Write("200 fine\r\n");
        }
    }

    std::string Listing() const {
        std::string text;
        const auto add = [&](const std::string& path, const char* rights, size_t size) {
            if (path.rfind('/') != Here.size() || !path.starts_with(Here)) return;
            if (ListsLikeDos) {
                text += "01-31-26  12:00PM  " + (*rights == 'd' ? "<DIR>" : std::to_string(size)) + "  " +
                        path.substr(Here.size() + 1) + "\r\n";
                return;
            }
            text += std::string(rights) + " 1 shop shop " + std::to_string(size) + " Jan 01 12:00 " +
                    path.substr(Here.size() + 1) + "\r\n";
        };
        for (const std::string& folder : Folders) add(folder, "drwxr-xr-x", 0);
        for (const auto& [path, content] : Files) add(path, "-rw-r--r--", content.size());
        return text;
    }
    TcpStream DataStream(TcpStream& control) {
        control.Write("150 coming\r\n");
        control.Flush(Patience);
        Socket_Wait(Data->Handle(), SocketReady::ToRead, Patience);
        return Data->Accept();
    }
    void Hand(TcpStream& control, const std::string& content) {
        TcpStream stream = DataStream(control);
        stream.Write(content);
        stream.Flush(Patience);
        stream.Close();
        control.Write("226 done\r\n");
    }
    std::string Take(TcpStream& control) {
        TcpStream stream = DataStream(control);
        std::string content;
        while (stream.IsOpen()) {
            const Bytes bytes = stream.Arrived();
            content.append(bytes.begin(), bytes.end());
            Socket_Wait(stream.Handle(), SocketReady::ToRead, 50);
        }
        if (!CutOff) control.Write("226 done\r\n");
        return content;
    }

    std::mutex Guard;
    std::map<std::string, std::string> Files;
    std::set<std::string> Folders{"/", "/home"};
    std::string Here, Old;
    std::atomic<bool> CutOff = false, StaysAway = false;
    std::atomic<int> Left = -1;
    TcpListener Listener;
    std::optional<TcpListener> Data;
    std::jthread Worker;
};
