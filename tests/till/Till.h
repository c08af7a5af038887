// The whole till without a window: a finger, a keyboard, and eyes.
//
//     TillFolder folder;                     // a terminal with the demo shop
//     folder.Run([](Till& till) {            // switched on, used, and closed; once more: the next day
//         till.Type("1234\r");
//         EXPECT_EQ(till.Screen(), Screens::Sales);
//     });
//
// Each run is a process of its own, since the program owns its globals. Whoever touches goes on when the till waits for
// a person again. All questions are answered on the till's own thread while it waits.
#pragma once

#include "data/keys/Commands.h"
#include "gui/Hooks.h"
#include "shell/Program.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <thread>

class Till {
public:
    Till();
    ~Till();

    void Touch(uint8_t zone);                       // of the layout on the screen
    void TouchKey(Command, uint32_t value = AnyOf); // of the key page; the value: which item, table, payment ...
    void TouchDigits(std::string_view);             // one key after the other
    void TouchButton(uint16_t value);               // one that the program made
    void Answer(bool yes);                          // a question; a notice is closed by either
    void TouchText(std::string_view text);          // where the program has written it
    void TouchAt(Point);
    void LookAt(Point);                            // before a touch: what has just changed there takes no second tap
    void Type(std::string_view letters);           // on the keyboard, or with a scanner
    void PlaceKey(std::string_view id);            // on the empty reader of operator keys; no id: takes the key away
    void GiveKey(uint16_t waiter, const char* id); // with which all sign on from now on
    void LosePower();                              // once what its waiter has in hand is written; for RunUntilKilled

    int Touches() const { return TouchCount; } // so far

    uint16_t Screen();
    bool HasBox(); // a message waits for an answer
    bool HasButton(uint16_t value);
    std::vector<std::string> Texts();
    bool Shows(std::string_view text);
    void SavePng(const std::string& path);
    void Do(const std::function<void()>&); // on the till's thread
    Session& Records() { return Shared; }

    static constexpr uint32_t AnyOf = 0xFFFFFFFF;

private:
    static TickResult Tick();
    void OnTick();
    template<class F> auto Ask(F question);

    static inline Till* Running = nullptr;
    Session Shared;
    std::mutex Guard;
    std::condition_variable Changed;
    const std::function<void()>* Job = nullptr;
    int QuietTurns = 0;
    int TouchCount = 0;
    std::thread FirstThread;
};

pid_t Till_Fork(); // for a till in a process of its own

enum class WithShop { Demo, None };

class TillFolder {
public:
    explicit TillFolder(WithShop = WithShop::Demo);
    ~TillFolder();
    TillFolder(const TillFolder&) = delete;
    TillFolder& operator=(const TillFolder&) = delete;

    void Run(const std::function<void(Till&)>& day);
    void RunUntilItEnds(); // by itself, before anybody has to touch it
    void RunAndKill(const std::function<void(Till&)>& day, int microseconds); // as if the power went
    void RunUntilKilled(const std::function<void(Till&)>& day);               // the day sees to that itself

    const std::string Root;

private:
    const std::string Outer;
};

template<class Cursor, class F> void ChangeRecord(uint16_t number, F change) { // on the till's own thread
    Cursor cursor;
    ASSERT_TRUE(cursor.Read(number));
    change(cursor.Record);
    EXPECT_TRUE(cursor.Write());
}
