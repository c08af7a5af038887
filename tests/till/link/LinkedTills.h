// A server and a client: two whole tills, each a process of its own, and the cable between them.
//
//     LinkedTills shop;
//     shop.Client.Do([](Till& till) { till.Type("1234\r"); });
//
// What a till is to do goes to its process as it lies in memory: it may capture numbers and literal texts, by value.
#pragma once

#include "Eventually.h"
#include "link/protocol/Frame.h"
#include "till/Till.h"

#include <sys/types.h>

class LinkedTills;

class TillProcess {
public:
    TillProcess(LinkedTills&, uint8_t number);
    ~TillProcess() { Kill(); }

    void Start();
    void Kill(); // as if the power went
    bool IsOn() const { return Process != 0; }
    void FillDisk(const char* name); // there is no room for files with this in their names
    void MakeRoom();

    template<class F> void Do(F job) { // one that asks for no Till: on the till's own thread
        Ask([job](Till& till) {
            if constexpr (std::is_invocable_v<const F&>)
                till.Do(job);
            else
                job(till);
            return 0;
        });
    }
    template<class F> int Ask(F question) { return Run(OrderOf(question)); }
    template<class F> void DoUntilKilled(F job) { // the job sees to that itself
        Send(OrderOf([job](Till& till) {
            job(till);
            return 0;
        }));
        Kill();
    }
    template<class F> void Until(F holds) { // asked on the till's own thread
        Do([holds](Till& till) {
            EXPECT_TRUE(Eventually([&] {
                bool isSo = false;
                till.Do([&] { isSo = holds(); });
                return isSo;
            }));
        });
    }

    TillFolder Folder;

private:
    friend class LinkedTills;
    struct Order {
        int (*Call)(const void*, Till&);
        alignas(8) char Closure[64];
    };
    struct Report {
        int Value;
        bool HasFailed;
    };
    template<class F> static Order OrderOf(F question) {
        static_assert(std::is_trivially_copyable_v<F> && sizeof(F) <= sizeof(Order::Closure));
        Order order{[](const void* closure, Till& till) -> int { return (*static_cast<const F*>(closure))(till); }, {}};
        std::memcpy(order.Closure, static_cast<const void*>(&question), sizeof question);
        return order;
    }
    void Send(const Order&); // and waits until it is done
    int Run(const Order&);
    [[noreturn]] void Live(int line);

    LinkedTills& Shop;
    const uint8_t Number;
    pid_t Process = 0;
    int Line = -1;
};

class LinkedTills {
public:
    // Sees each frame on the cable, and may change it. False: it is not delivered.
    using Meddler = bool (*)(LinkFrame&);
    explicit LinkedTills(Meddler = nullptr); // both have started, and the client has logged on

    // So many frames still go through, in either direction; the next one is lost, and so is the connection.
    void CutAfter(int frames, bool killsServer = false);
    void UnplugAfter(int frames);
    void CutAtAnswerTo(uint16_t command, bool killsServer = false);
    void UnplugAtAnswerTo(uint16_t command);
    bool WasCut();           // and no cut is due any more
    void Unplug(bool isOut); // the client notices before this returns

    uint16_t ServerPort() const { return Port; }

private:
    friend class TillProcess;
    void Carry(const TillProcess&, pid_t asked); // until it has something to say, or is another one
    bool CarryFrames(_CPosLink& from, _CPosLink& to);
    void PlanCut(int frames, std::optional<uint16_t> lastRequest, bool killsServer, bool staysOut);
    void Cut();

    std::mutex Cable;                  // another thread may carry frames while a test cuts it
    std::optional<TcpListener> Socket; // where the client believes its server to be
    _CPosLink ToClient, ToServer;
    const uint16_t Port, CablePort;
    int FramesLeft = -1;
    std::optional<uint16_t> LastRequest; // that goes through
    bool KillsServer = false, StaysOut = false, IsUnplugged = false;

public:
    Meddler Meddles;
    TillProcess Server, Client;
};
