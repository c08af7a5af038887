// Evenings at random: guests order, change their minds, move and pay as it comes. A ledger that knows only what was
// touched must agree with all that the till says. One that doesn't is played again, shorter and shorter, and told.
//
//     build/release/test_till --gtest_filter='*RandomEvening*' --gtest_random_seed=17   # only this one
#include "Repeats.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/SystemData.h"
#include "reports/Books.h"
#include "till/Books.h"
#include "till/Serving.h"

#include <memory_resource>
#include <random>
#include <sys/mman.h>
#include <sys/wait.h>

namespace {

struct Dish {
    const char* Name;
    uint16_t Item;
    int32_t Price;
};
constexpr Dish Dishes[] = {{"Noisette", 103, 210},          {"Cappuccino", 105, 420},     {"Limonade", 204, 340},
                           {"Kir cassis", 401, 480},        {"Chablis 75 cl", 507, 3400}, {"Terrine maison", 702, 750},
                           {"Confit de canard", 804, 1950}, {"Tarte citron", 1101, 690}};

struct Pieces { // nothing tells them apart
    uint16_t Item;
    int32_t Each;
    bool IsSent; // the kitchen has heard of them
    auto operator<=>(const Pieces&) const = default;
};

struct GuestBill {
    std::pmr::map<Pieces, int> Ordered;

    int32_t Total() const {
        int32_t total = 0;
        for (const auto& [pieces, count] : Ordered) total += count * pieces.Each;
        return total;
    }
    void Add(const Pieces& pieces, int count) {
        if ((Ordered[pieces] += count) == 0) Ordered.erase(pieces);
    }
};

class Ledger {
public:
    static constexpr int Counter = 0;

    GuestBill& InHand() { return Bills[Table]; }
    bool IsEmpty() { return InHand().Ordered.empty(); }

    void TakeBack(Pieces pieces, int count) {
        if (InHand().Ordered[pieces] == count && InHand().Ordered.size() == 1) BillsErased += InHand().Total();
        InHand().Add(pieces, -count);
        TakenBack += count * pieces.Each;
        if (pieces.IsSent) Cooked[pieces.Item] -= count;
        if (IsEmpty()) Leave();
    }
    void EraseAll() {
        BillsErased += InHand().Total();
        TakenBack += InHand().Total();
        for (const auto& [pieces, count] : InHand().Ordered)
            if (pieces.IsSent) Cooked[pieces.Item] -= count;
        Clear();
    }
    void Send() {
        const auto ordered = std::exchange(InHand().Ordered, {});
        for (const auto& [pieces, count] : ordered) {
            if (!pieces.IsSent) Cooked[pieces.Item] += count;
            InHand().Add({pieces.Item, pieces.Each, true}, count);
        }
    }
    void Pay(int32_t inCash) {
        Send();
        Sales.push_back(InHand().Total());
        Drawer += inCash;
        Clear();
    }
    void MoveTo(int table) {
        const GuestBill moved = InHand();
        Clear();
        Table = table;
        for (const auto& [pieces, count] : moved.Ordered) InHand().Add(pieces, count);
    }
    void Leave() {
        if (IsEmpty()) Bills.erase(Table);
        Table = Counter;
    }

    int Table = Counter; // whose bill the waiter has in hand
    std::pmr::map<int, GuestBill> Bills;
    std::pmr::vector<int32_t> Sales;
    std::pmr::map<uint16_t, int> Cooked; // by item
    int32_t Drawer = 0, TakenBack = 0, BillsErased = 0;
    std::pmr::string Story;
    size_t Steps = 0;

private:
    void Clear() {
        Bills.erase(Table);
        Table = Counter;
    }
};

class Guests : public Serving {
public:
    Guests(Till& till, Ledger& ledger) : Serving(till), Own(ledger) {}

    void DoSomething(unsigned seed) {
        Random.seed(seed);
        for (bool isDone = false; !isDone;) {
            int chance = Below(100);
            const Habit* habit = Habits;
            while (chance >= habit->Chance) chance -= (habit++)->Chance;
            isDone = (this->*habit->Do)();
        }
        Compare();
    }
    void EndOrder() {
        if (!Send() && Pay()) Compare();
    }
    void Compare() {
        std::map<Pieces, int> shown;
        for (const TrackRow& row : Rows(Bill())) shown[Shown(row)] += row.Quantity;
        const auto& ordered = Own.InHand().Ordered;
        EXPECT_TRUE(std::ranges::equal(shown, ordered));
        EXPECT_EQ(Bill().RunningTotal, Own.InHand().Total());
        EXPECT_EQ(+Bill().Number, Own.Table);
        EXPECT_FALSE(At.HasBox()) << testing::PrintToString(At.Texts());
    }

private:
    struct Habit {
        int Chance;           // in a hundred
        bool (Guests::*Do)(); // false: nobody does that now
    };
    static const Habit Habits[];

    static Pieces Shown(const TrackRow& row) { return {row.Item, UnitAmount(row), row.Sent != 0}; }

    int Below(size_t count) { return static_cast<int>(Random() % count); }
    void Tell(const std::string& what) { Own.Story += (std::to_string(Own.Table) + ": " + what + '\n').c_str(); }

    bool Order() {
        const Dish& dish = Dishes[Below(std::size(Dishes))];
        const int count = std::max(1, Below(8) - 2);
        Tell("orders " + std::to_string(count) + " x " + dish.Name);
        if (count > 1) Type(std::to_string(count));
        Post(Command::Item, dish.Item);
        Own.InHand().Add({dish.Item, dish.Price, false}, count);
        return true;
    }
    bool TakeBack() {
        constexpr int seen = 9;
        if (Own.IsEmpty()) return false;
        const int line = Below(std::min(Bill().RowCount - Bill().ViewTop, seen));
        const TrackRow& row = Bill().Row[Bill().ViewTop + line];
        const Pieces pieces = Shown(row);
        const int count = row.Quantity, left = Below(static_cast<size_t>(count));
        Tell("takes back " + std::to_string(count - left) + " of " + std::to_string(count) + " x " +
             std::ranges::find(Dishes, pieces.Item, &Dish::Item)->Name);
        TouchLine(line);
        if (left) {
            Type(std::to_string(left));
            PressTwice(Command::Quantity);
        } else {
            At.TouchKey(Command::Clear);
        }
        Own.TakeBack(pieces, count - left);
        return true;
    }
    bool EraseAll() {
        if (Own.IsEmpty()) return false;
        Tell("wants nothing any more");
        PressTwice(Command::Clear);
        At.Answer(true);
        Own.EraseAll();
        return true;
    }
    bool Send() {
        if (Own.Table == Ledger::Counter) return false;
        Tell("has ordered");
        At.TouchKey(Command::Done);
        Own.Send();
        Own.Leave();
        return true;
    }
    bool AskForBill() {
        if (Own.Table == Ledger::Counter || Own.IsEmpty()) return false;
        Tell("asks for the bill");
        At.TouchKey(Command::Document, PreBill);
        Own.Send();
        Own.Leave();
        return true;
    }
    bool GoToTable() { // with what is in hand
        const int table = 1 + Below(4);
        if (table == Own.Table) return false;
        Tell("goes to table " + std::to_string(table));
        Post(Command::Track, static_cast<uint16_t>(table));
        if (!Own.IsEmpty()) At.Answer(true);
        Own.MoveTo(table);
        return true;
    }
    bool Pay() {
        if (Own.IsEmpty()) return false;
        const int32_t total = Own.InHand().Total();
        const struct {
            const char* What;
            int32_t Typed;
            uint32_t With;
            int32_t InCash;
        } ways[] = {{"pays in cash", 0, Cash, total},
                    {"pays with a note", total + 500, Cash, total},
                    {"pays by card", 0, Card, 0},
                    {"pays partly by card", 100, Card, total - 100}};
        const auto& way = ways[Below(std::size(ways))];
        Tell(way.What);
        if (way.Typed) Type(std::to_string(way.Typed));
        At.TouchKey(Command::Payment, way.With);
        At.TouchKey(Command::Document, Receipt);
        Own.Pay(way.InCash);
        return true;
    }

    Ledger& Own;
    std::mt19937 Random;
};

constexpr Guests::Habit Guests::Habits[] = {
    {45, &Guests::Order},     {10, &Guests::TakeBack},  {2, &Guests::EraseAll}, {12, &Guests::Send},
    {5, &Guests::AskForBill}, {14, &Guests::GoToTable}, {12, &Guests::Pay},
};

int PiecesOn(const std::vector<std::string>& slips, const Dish& dish) {
    const std::string line = std::string(" x ") + dish.Name;
    int pieces = 0;
    for (const std::string& slip : slips) {
        const int sign = slip.find("Canceled") == slip.npos ? 1 : -1;
        for (size_t at = slip.find(line); at != slip.npos; at = slip.find(line, at + 1))
            pieces += sign * atoi(slip.c_str() + slip.rfind('\n', at) + 1);
    }
    return pieces;
}

void CompareBooks(Till& till, Ledger& ledger) {
    const Books books = Books_Of(till);
    books.ExpectTotals({ledger.Sales.begin(), ledger.Sales.end()});
    for (const Dish& dish : Dishes)
        EXPECT_EQ(PiecesOn(books.Kitchen, dish) + PiecesOn(books.Bar, dish), ledger.Cooked[dish.Item]) << dish.Name;
    till.Do([&] {
        EXPECT_EQ(SystemData_Get().DrawerCashTotal, ledger.Drawer);
        StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
        waiters.Add(OpenBills_Count(false));
        const StatRow camille = waiters.Row(1, 0);
        int32_t takenBack = 0; // whenever that was
        for (const auto item : {WaiterItem::QuickErased, WaiterItem::Voided, WaiterItem::VoidedAfterNote})
            takenBack += camille.Sum(item).Amount;
        EXPECT_EQ(takenBack, ledger.TakenBack);
        EXPECT_EQ(camille.Sum(WaiterItem::BillsVoided).Amount, ledger.BillsErased);
    });
}

void KeepDrawerShut() { // it takes a fifth of a second
    CDocumentCursor receipt;
    CPaymentCursor cash;
    ASSERT_TRUE(receipt.Read(Serving::Receipt) && cash.Read(Serving::Cash));
    receipt.Record.OpenDrawer = cash.Record.OpenDrawer = 0;
    EXPECT_TRUE(receipt.Write() && cash.Write());
}

// What one till of an evening writes here, the next one finds: each is a process of its own.
class SharedMemory {
public:
    SharedMemory() { std::pmr::set_default_resource(Arena); }
    ~SharedMemory() {
        std::pmr::set_default_resource(nullptr);
        munmap(Arena, Size);
    }
    template<class T> T& Make() { return *new (Arena->allocate(sizeof(T))) T; }

private:
    using Resource = std::pmr::monotonic_buffer_resource;
    static constexpr size_t Size = 64 << 20;
    void* const Room = mmap(nullptr, Size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Resource* const Arena = new (Room) Resource(static_cast<Resource*>(Room) + 1, Size - sizeof(Resource));
};

constexpr int StepsBetweenStarts = 25;

struct Evening {
    std::string Story;
    size_t Steps; // until something was wrong
};

Evening Play(unsigned seed, const std::vector<int>& steps) {
    SharedMemory memory;
    Ledger& ledger = memory.Make<Ledger>();
    TillFolder folder;
    while (ledger.Steps < steps.size() && !testing::Test::HasFailure()) {
        folder.Run([&](Till& till) {
            till.Do(KeepDrawerShut);
            ledger.Story += "The till starts.\n";
            Guests guests(till, ledger);
            guests.Compare();
            const int start = steps[ledger.Steps] / StepsBetweenStarts;
            while (ledger.Steps < steps.size() && steps[ledger.Steps] / StepsBetweenStarts == start) {
                guests.DoSomething(seed * 1000 + static_cast<unsigned>(steps[ledger.Steps++]));
                if (testing::Test::HasFailure()) return;
            }
            guests.EndOrder();
            CompareBooks(till, ledger);
        });
    }
    return {ledger.Story.c_str(), ledger.Steps};
}

// The number of steps until something is wrong, 0: all is well. In a process of its own.
size_t FindFault(unsigned seed, const std::vector<int>& steps) {
    const pid_t process = Till_Fork();
    if (process == 0) {
        const size_t played = freopen("/dev/null", "w", stdout) ? Play(seed, steps).Steps : 0;
        _exit(testing::Test::HasFailure() ? static_cast<int>(std::max<size_t>(played, 1)) : 0);
    }
    int status = 0;
    waitpid(process, &status, 0);
    return WIFEXITED(status) ? static_cast<size_t>(WEXITSTATUS(status)) : steps.size();
}

std::vector<int> Shortened(unsigned seed, std::vector<int> steps) {
    for (size_t length = steps.size() / 2; length > 0; length /= 2) {
        for (size_t at = 0; at < steps.size();) {
            std::vector<int> fewer(steps.begin(), steps.begin() + static_cast<int>(at));
            fewer.insert(fewer.end(), steps.begin() + static_cast<int>(std::min(at + length, steps.size())),
                         steps.end());
            if (const size_t needed = FindFault(seed, fewer)) {
                fewer.resize(needed);
                steps = fewer;
            } else {
                at += length;
            }
        }
    }
    return steps;
}

constexpr int Tests = 3; // they run side by side

class RandomEvening : public testing::TestWithParam<int> {};

TEST_P(RandomEvening, EndsAsALedgerSays) {
    const int wanted = GTEST_FLAG_GET(random_seed);
    const int last = wanted ? wanted : Repeats(Tests, 150);
    for (int number = wanted ? wanted : GetParam(); number <= last; number += Tests) {
        const auto seed = static_cast<unsigned>(number);
        std::vector<int> steps(2 * StepsBetweenStarts);
        std::iota(steps.begin(), steps.end(), 0);
        steps.resize(FindFault(seed, steps));
        if (!steps.empty()) ADD_FAILURE() << "evening " << seed << '\n' << Play(seed, Shortened(seed, steps)).Story;
    }
}

INSTANTIATE_TEST_SUITE_P(Till, RandomEvening, testing::Range(1, Tests + 1));

} // namespace
