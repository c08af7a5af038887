// What a waiter does at the tables, for tests that are about what comes after it.
#pragma once

#include "till/Till.h"

#include "bill/TrackStore.h"
#include "data/keys/KeyPages.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "platform/Disk.h"

#include <csignal>

inline void Table_Touch(Till& till, uint32_t table) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Track, table);
}

inline void Table_Order(Till& till, uint32_t table, std::initializer_list<const char*> items) {
    Table_Touch(till, table);
    for (const char* item : items) till.TouchText(item);
    till.TouchKey(Command::Done);
}

inline void Tables_AreLookedAtFirst() { // by the first waiter, before he opens them; on the till's own thread
    CTrackSetupCursor tables = TrackSetup_Of(0);
    CWaiterCursor waiter;
    EXPECT_TRUE(waiter.Read(1));
    tables.Record.DangerTime = 10;
    waiter.Record.TrackPreview = 1;
    EXPECT_TRUE(tables.Write() && waiter.Write());
}

inline std::optional<TrackHeader> Table_Stored(Till& till, uint16_t table) {
    std::optional<TrackHeader> bill{std::in_place};
    till.Do([&] {
        if (!Track_LoadHeader(0, table, *bill)) bill.reset();
    });
    return bill;
}

inline int32_t Table_Total(Till& till, uint16_t table) {
    return Table_Stored(till, table).value_or(TrackHeader{}).RunningTotal;
}

// For a person to look at: Q7R_GALLERY names the folder.
inline void Picture_Keep(Till& till, const std::string& name) {
    if (const char* folder = getenv("Q7R_GALLERY")) till.SavePng(std::string(folder) + "/" + name + ".png");
}

// The power goes at one of the next changes that would last.
class DiskThatFails : public Disk {
public:
    explicit DiskThatFails(int steps) : StepsLeft(steps) { Disk_Use(this); }
    int Flush(int file) override { return Step(), Disk::Flush(file); }
    int Remove(std::string_view path) override { return Step(), Disk::Remove(path); }
    int Rename(std::string_view from, std::string_view to) override { return Step(), Disk::Rename(from, to); }

private:
    void Step() {
        if (StepsLeft-- <= 0) raise(SIGKILL);
    }
    std::atomic<int> StepsLeft;
};
