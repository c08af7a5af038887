// Random evenings at one till.
//
//     build/release/test_till --gtest_filter='*RandomEvening*/0' --gtest_random_seed=17   # only this one
#include "till/sale/RandomEvening.h"

#include "till/handheld/RandomTerminals.h"
#include "till/reports/Manager.h"

namespace {

constexpr int StepsOfATill = 25; // then it is switched off, or its power goes

// Plays the whole evening in its constructor. Each start of the till is a process of its own, so
// the ledger and the count of steps played lie in shared memory.
template<class Guests> class Evening {
public:
    Evening(unsigned seed, const std::vector<int>& steps) : Seed(seed), Steps(steps) {
        // The remainders of the seed decide what shop it is. 17 gives VatOnTop and Slips, but as
        // 17 % 5 is 2, Service then takes the place of VatOnTop.
        Shop = {.VatOnTop = seed % 2 == 1,
                .HappyHour = seed % 3 == 0,
                .Cards = seed % 4 == 2,
                .Slips = seed % 4 == 1 || seed % 8 == 4,
                .SlipsLower = seed % 8 == 4,
                .Coins = seed % 5 == 0,
                .Courses = seed % 3 == 1,
                .Covers = seed % 7 < 3,
                .Terrace = seed % 3 == 1,
                .OtherVat = seed % 4 == 0,
                .Habits = seed};
        if (seed % 5 == 2) // where what is charged or taken off besides would have its own cent
            Shop.Service = true, Shop.VatOnTop = Shop.Cards = Shop.SlipsLower = false;
        while (Played < Steps.size() && !testing::Test::HasFailure()) {
            const bool losesPower = std::mt19937(Seed + Steps[Played])() % 3 == 0;
            const auto use = [&](Till& till) { Use(till, losesPower); };
            losesPower ? Terminal.RunUntilKilled(use) : Terminal.Run(use);
        }
        if (!testing::Test::HasFailure()) Terminal.Run([&](Till& till) { CloseDay(till); });
    }

    std::string Story() const { return Own.Story.c_str(); }
    size_t StepsPlayed() const { return Played; }

private:
    void Use(Till& till, bool losesPower) {
        Own.Story += "The till starts.\n";
        till.Do(KeepDrawerShut);
        till.Do(SetPrices);
        Guests guests(till, Own);
        guests.GoOn();
        // A step keeps its number when others are left out, and the number tells its start: 3 and
        // 24 belong to the first, 26 to the second.
        const int start = Steps[Played] / StepsOfATill;
        while (Played < Steps.size() && Steps[Played] / StepsOfATill == start) {
            // Counted before it is done, so that a step that fails is among those played. Step 26
            // of evening 17 has the seed 17026.
            guests.DoSomething(Seed * 1000 + static_cast<unsigned>(Steps[Played++]));
            if (testing::Test::HasFailure()) return;
        }
        // Before the power goes the order stays in hand, for GoOn to find at the next start.
        if (!losesPower) guests.EndOrder();
        CompareBooks(till, Own);
        if (losesPower && !testing::Test::HasFailure()) till.LosePower();
    }
    void CloseDay(Till& till) {
        Guests guests(till, Own);
        guests.GoOn();
        guests.EndOrder();
        CompareBooks(till, Own);
        if (Own.Signed.empty()) return; // a day without sales has no report
        SignOff(till);
        OpenReportMenu(till);
        ClosePeriod(till);
        EXPECT_EQ(Audited(till).Closed, Own.Paid);
    }

    const unsigned Seed;
    const std::vector<int>& Steps;
    // Before Own and Played, which lie in it and are set up in this order.
    SharedMemory Memory;
    Ledger& Own = Memory.Make<Ledger>();
    size_t& Played = Memory.Make<size_t>();
    TillFolder Terminal;
};

class RandomEvening : public testing::TestWithParam<int> {};

TEST_P(RandomEvening, EndsAsALedgerSays) { PlayEvenings<Evening<RandomGuests>>(GetParam(), 2 * StepsOfATill, 150); }
TEST_P(RandomEvening, WithHandheldsEndsSoToo) {
    PlayEvenings<Evening<RandomTerminals>>(GetParam(), 2 * StepsOfATill, 60);
}

// One test for each of 1, 2 and 3; with fewer, some seeds would not be played.
INSTANTIATE_TEST_SUITE_P(Till, RandomEvening, testing::Range(1, SideBySide + 1));

} // namespace
