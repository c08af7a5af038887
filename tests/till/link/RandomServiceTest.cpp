// Random guests are served at a server and its client in turns, whatever the cable and the power do.
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "till/sale/RandomEvening.h"

namespace {

// Step 13 is at place 1 of turn 2, as 13 / 6 = 2 and 13 % 6 = 1.
constexpr int StepsOfATurn = 6;

// Each till process has its own, so a till that is killed loses it and has to go through SignOn
// again.
std::optional<RandomGuests> Guests; // of this till

std::string SalesOfClient() { // it keeps a copy of each
    std::string sales;
    for (const std::string& document : Figures_Journal())
        if (document.starts_with('d') && document.find(" at 2 by ") != document.npos) sales += document + '\n';
    return sales;
}

// A step is a number from which its turn, its place and its random seed are derived, so it keeps
// its seed when others are left out of the list. Ledger, count and copies lie in shared memory,
// where the test and both tills reach them.
class SharedEvening {
public:
    // The list is kept by reference and must outlive the evening. Seed 6, for example, gives happy
    // hour and cards, as 6 % 3 = 0 and 6 % 4 = 2, and no other setting.
    SharedEvening(unsigned seed, const std::vector<int>& steps) : Seed(seed), Steps(steps) {
        Shop = {.VatOnTop = seed % 2 == 1,
                .HappyHour = seed % 3 == 0,
                .Cards = seed % 4 == 2,
                .Slips = seed % 4 == 1,
                .Courses = seed % 3 == 1,
                .Terrace = seed % 3 == 2,
                .OtherVat = seed % 4 == 0};
        LinkedTills shop;
        for (TillProcess* at : {&shop.Server, &shop.Client}) at->Do([] { KeepDrawerShut(), SetPrices(); });
        while (Played < Steps.size() && !testing::Test::HasFailure()) TakeTurn(shop);
        if (testing::Test::HasFailure()) return;
        const int32_t atClient = shop.Client.Ask([](Till& till) {
            Books_Of(till);
            int32_t inDrawer = 0;
            till.Do([&] { inDrawer = SystemData_Get().DrawerCashTotal; });
            return inDrawer;
        });
        // The client has to write its copies before the server compares them with its own journal.
        shop.Client.Do([copies = &Copies] { *copies = SalesOfClient(); });
        shop.Server.Do([own = &Own, atClient](Till& till) { CompareBooks(till, *own, atClient); });
        shop.Server.Do([copies = &Copies] { EXPECT_EQ(copies->c_str(), SalesOfClient()); });
    }

    std::string Story() const { return Own.Story.c_str(); }
    size_t StepsPlayed() const { return Played; }

private:
    void SignOn(TillProcess& at) {
        at.Do([own = &Own](Till& till) { Guests.emplace(till, *own).GoOn(); });
    }
    // Plays the steps of one turn, which must stand together in the list. With seed 2, turn 2
    // draws from 202 and its step 13 plays from 2013.
    void TakeTurn(LinkedTills& shop) {
        const int turn = Steps[Played] / StepsOfATurn;
        std::mt19937 random(Seed * 100 + static_cast<unsigned>(turn));
        const bool isAtClient = random() % 3 != 0, isAlone = !isAtClient && random() % 2;
        const auto disturbed = static_cast<int>(random() % StepsOfATurn);
        TillProcess& at = isAtClient ? shop.Client : shop.Server;
        Own.Story += isAtClient ? "At the client\n"
                     : isAlone  ? "At the server, without the cable\n"
                                : "At the server\n";
        if (isAlone) shop.Unplug(true);
        SignOn(at);
        while (Played < Steps.size() && Steps[Played] / StepsOfATurn == turn) {
            // The disturbance comes just before the step at the drawn place, and not at all if the
            // list lacks that step.
            if (isAtClient && Steps[Played] % StepsOfATurn == disturbed) Disturb(shop, random() % 4);
            // Played moves on before the step runs, so a step that fails is counted too.
            const unsigned seed = Seed * 1000 + static_cast<unsigned>(Steps[Played++]);
            at.Do([seed](Till&) { Guests->DoSomething(seed); });
            if (testing::Test::HasFailure()) return;
        }
        at.Do([](Till& till) {
            Guests->EndOrder();
            Books_Of(till);
            SignOff(till);
        });
        if (isAlone) shop.Unplug(false);
        // The next turn may be at the other till, which needs what this one has done.
        Staff::WaitForLink(shop.Client);
        Own.LastSale.reset(); // the other till lists its own above those of the same minute
    }
    void Disturb(LinkedTills& shop, unsigned how) { // while the client has an order in hand
        if (how == 0) {
            Own.Story += "The cable is out for a moment.\n";
            shop.Unplug(true);
            shop.Unplug(false);
        } else if (how == 1) {
            Own.Story += "The server's power goes.\n";
            shop.Server.Kill();
            shop.Server.Start();
        } else if (how == 2) {
            Own.Story += "The client's power goes.\n";
            shop.Client.DoUntilKilled([](Till& till) { till.LosePower(); });
            shop.Client.Start();
        }
        Staff::WaitForLink(shop.Client);
        // The guests went with the process, so new ones carry on from the ledger, which outlives
        // it.
        if (how == 2) SignOn(shop.Client);
    }

    const unsigned Seed;
    const std::vector<int>& Steps;
    // It must be declared before the references below: members are initialised in this order, and
    // those are made in it.
    SharedMemory Memory;
    Ledger& Own = Memory.Make<Ledger>();
    size_t& Played = Memory.Make<size_t>();
    std::pmr::string& Copies = Memory.Make<std::pmr::string>(); // of its documents that the client keeps
};

class RandomService : public testing::TestWithParam<int> {};

TEST_P(RandomService, EndsAsALedgerSays) { PlayEvenings<SharedEvening>(GetParam(), 5 * StepsOfATurn, 60); }

// Range leaves out its end, so the parameters run from 1 to SideBySide.
INSTANTIATE_TEST_SUITE_P(TwoTills, RandomService, testing::Range(1, SideBySide + 1));

} // namespace
