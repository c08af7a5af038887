// Changes of the statistics as one step: after a power cut all of them are there, or none.
#pragma once

#include "reports/stats/ItemModifiers.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatKinds.h"

#include <map>
#include <optional>
#include <set>
#include <span>

// Cash that a till took for bills which others closed, on one day. The server adds it up and tells the till.
struct [[gnu::packed]] DepositSum {
    uint32_t Day; // the last one that was closed
    int32_t Amount;
    bool operator==(const DepositSum&) const = default;
};

class StatBatch {
public:
    // What has no counter is left out.
    void Add(StatPlace, int32_t quantity, int32_t amount);
    void AddNumber(uint16_t documentType, uint32_t number); // the first and the last one are kept
    void AddModifier(uint16_t item, uint16_t modifier, int32_t quantity, int32_t amount);
    void AddArrival(uint16_t waiter, int32_t moment);   // unless the waiter is at work already
    void AddLeave(uint16_t waiter, int32_t moment);     // the minutes since he came are counted
    void AddDrawer(int32_t amount);                     // money in this till's drawer
    void AddDeposit(uint8_t till, int32_t amount);      // money in the drawer of the till that took it
    void HearDeposits(DepositSum told, bool isOfToday); // in this till's; what it knows doesn't count again
    void AddCashLog(StatSite, Bytes record);            // behind the other cash movements
    void MarkMoney(uint32_t mark) { MoneyMark = mark; } // by it money without a bill is known again
    void MarkSeats(uint32_t mark) { SeatsMark = mark; } // and the end of a bill that was paid seat by seat
    void Negate();                                      // a bill is taken back; refunds have happened

    // False: nothing was counted. What one bill changes carries a mark of its own, by which it is known again.
    bool Commit(const CSetupList&, uint8_t terminal, uint32_t mark = 0) const;
    bool CommitNews(const CSetupList&, uint8_t terminal, uint32_t mark = 0) const; // that a report is worth
    void AddTo(std::span<StatRecord>, StatKind, uint16_t waiter) const; // the same in memory, for all periods
    std::set<uint16_t> WaitersOf(StatKind) const;                       // who have a file each

private:
    void ChangeFolder(StatStep&, const Path&) const;
    void AddUpDeposits(StatStep&) const;

    std::map<StatPlace, StatSum> Places;
    ItemModifierSums Modifiers;
    std::map<uint16_t, std::pair<uint32_t, uint32_t>> Numbers; // first and last by document type
    std::map<uint16_t, int32_t> Arrivals, Leaves;              // of waiters
    std::map<StatSite, Buffer> CashLogs;
    int32_t Drawer = 0;
    std::map<uint8_t, int32_t> Deposits; // in the drawers of other tills
    std::optional<DepositSum> Told;
    bool IsToldOfToday = false;
    uint32_t MoneyMark = 0, SeatsMark = 0;
};

bool Statistics_Rest(const Held&); // all is in the files, and these may be changed in other ways

bool Statistics_Start(); // finishes what a power cut has interrupted; before the first sale
void Statistics_Stop();
bool Statistics_Have(uint32_t mark);      // was this the last step that was marked?
bool Statistics_HaveMoney(uint32_t mark); // one of the last
bool Statistics_HaveSeats(uint32_t mark);

std::optional<DepositSum> Deposits_Of(uint8_t till); // today; kept by the server
