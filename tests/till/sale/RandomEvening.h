// Evenings at random: whatever the tills say about them, a ledger of what was touched must say too. One that goes wrong
// is played again, shorter and shorter, and told.
#pragma once

#include "Files.h"
#include "Repeats.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/CardOperations.h"
#include "data/accounts/Accounts.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Cards.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Texts.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "fiscal/archive/PeriodClosure.h"
#include "reports/Books.h"
#include "reports/archive/ReportArchive.h"
#include "reports/run/ReportRun.h"
#include "reports/sections/waiters/WaiterCounters.h"
#include "till/Books.h"
#include "till/Figures.h"
#include "till/sale/RandomGuests.h"

#include <sys/mman.h>
#include <sys/wait.h>

// Counts what the slips say of a dish. A slip with "Canceled" anywhere on it counts against the
// others, so "3 x" on one and "1 x" on a cancelled one make 2. A slip marked TRAINING counts for
// nothing.
inline int PiecesOn(const std::vector<std::string>& slips, const Dish& dish) {
    const std::string line = std::string(" x ") + dish.Name;
    int pieces = 0;
    for (const std::string& slip : slips) {
        if (slip.find("TRAINING") != slip.npos) continue;
        const int sign = slip.find("Canceled") == slip.npos ? 1 : -1;
        // The number stands at the start of the line, before the " x ". On the first line rfind
        // finds no line break and gives npos, and npos + 1 is 0, the start of the slip.
        for (size_t at = slip.find(line); at != slip.npos; at = slip.find(line, at + 1))
            pieces += sign * atoi(slip.c_str() + slip.rfind('\n', at) + 1);
    }
    return pieces;
}

// Adds up the pieces on hold on the open bills. CompareBooks needs them besides the printed slips,
// as the ledger counts a dish as cooked even while it still waits.
inline int Waiting(const Dish& dish) { // for the call of their course
    int pieces = 0;
    for (const TrackRecord& bill : Track_LoadAllOpen()) {
        for (const TrackRow& row : Rows(bill)) {
            if (!ItemRows(row) || row.Item != dish.Item) continue;
            const auto isNamed = [&](const TrackRow& part) { // of a menu, the dish that it is known by
                return part.Item == Dessert && part.LinkGroup == row.LinkGroup;
            };
            // A menu's own row isn't asked whether it waits: hold and course are read from its
            // dessert, while the quantity is that of the menu's row.
            const TrackRow& cooked = dish.Item == SetMenu ? bill.Row[FindRow(bill, isNamed)] : row;
            if (!cooked.OnHold) continue;
            pieces += row.Quantity;
            EXPECT_TRUE(AnyRow(bill,
                               [&](const TrackRow& head) {
                                   return Is(head, RowType::Course) && head.Course == cooked.Course &&
                                          head.Amount != CourseCalled;
                               }))
                << dish.Name << " at table " << +bill.Number;
        }
    }
    return pieces;
}

inline void CompareCards(Ledger& ledger) {
    for (const auto& [card, amount] : ledger.OnCard)
        EXPECT_EQ(Card_FetchBalance(card).value_or(CardBalance{}).Amount, amount) << "card " << card;
    // The firm's balance goes below zero by what it owes: 1200 charged and 500 paid back leave
    // -700.
    EXPECT_EQ(CustomerAccount_Find(Firm).value_or(AccountRecord{}).Balance, ledger.DebtsPaid - ledger.Charged);
}

// Writes the reading of the day and looks for the cash total in its text. Deposits on open bills
// are added here because the ledger's Drawer takes them in only when the bill is paid.
inline void CompareReport(Ledger& ledger) {
    int32_t inDrawer = ledger.Drawer;
    for (const auto& [table, bill] : ledger.Bills) inDrawer += bill.Deposit;
    ReportContext reading(CSetupList::Of(false), ReportPeriod::Day, ReportKind::Reading);
    EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), reading, SectionChoice().set(FinancialSlot)));
    const std::string report = FileText(Report_ScreenFile());
    const Stringx total("|27a|15E", {"Total Drawer", inDrawer});
    EXPECT_TRUE(inDrawer == 0 || report.find(total.View()) != report.npos) << inDrawer << report;
}

// Sums a figure of the caller's choice over the rows of period 0. Where a kind has an extra entry
// after its last one, that is added by its Amount(), whatever the caller chose.
template<class F> int32_t SumOf(StatKind kind, F amount) {
    const StatFile file(CSetupList::Of(false).Folder, kind);
    int32_t sum = 0;
    for (const StatRow& row : file.Rows(0)) sum += amount(row);
    return sum + (StatInfo(kind).Extra ? file.Row(Stat_Entries(kind) + 1, 0).Amount() : 0);
}

// Whatever a list of the report sorts the sales by, it comes to the same total.
inline void CompareLists(const Ledger& ledger) {
    const int32_t sold = ledger.Paid;
    constexpr auto amount = [](const StatRow& row) { return row.Amount(); };
    // With VAT on top the groups hold prices without it, so the tax is added to them before they
    // are compared with what was sold.
    const int32_t addedVat = Shop.VatOnTop ? SumOf(StatKind::Tax, amount) : 0;
    const int32_t byDocument = SumOf(StatKind::Document, [](const StatRow& row) {
        int32_t sum = 0;
        for (int code = 0; code <= DocumentUntaxed; code++) sum += row.Amount(code) + row.Quantity(code);
        return sum;
    });
    EXPECT_EQ(byDocument, sold);
    const StatFile charges(CSetupList::Of(false).Folder, StatKind::Discount);
    EXPECT_EQ(SumOf(StatKind::Group, amount) + charges.Row(Covers.Item, 0).Amount() + addedVat, sold);
    EXPECT_EQ(SumOf(StatKind::Tax, [](const StatRow& row) { return row.Quantity(); }), sold);
    EXPECT_EQ(SumOf(StatKind::Terminal, amount), sold);
    // What was put on account is part of the sales. The closed bills count it once more, and the
    // paid debts too, while the waiters haven't cashed it: 3000 sold with 1000 charged and 500 of
    // debts paid give 4500 and 2000.
    EXPECT_EQ(SumOf(StatKind::ClosedBills, amount), sold + ledger.Charged + ledger.DebtsPaid);
    EXPECT_EQ(SumOf(StatKind::Waiter, Waiter_CashedTotal), sold - ledger.Charged);
}

// What the closings will sign is what they will print.
inline void CompareSigned(int32_t sold) {
    const StatFile taxes(CSetupList::Of(false).Folder, StatKind::Tax);
    // Evening compares before it closes a period, so day, month and year still hold the same
    // sales.
    for (const ReportPeriod period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year}) {
        EXPECT_EQ(NF525_TotalSince(period), sold);
        std::map<uint16_t, std::pair<int64_t, int64_t>> counted, inBooks;
        for (const auto& [rate, vat] : NF525_VatSince(period))
            if (rate && vat.Total) inBooks[rate] = {vat.Total, vat.Vat};
        for (const StatRow& row : taxes.Rows(static_cast<int>(period))) {
            const uint16_t rate = Setup().VatRates[row.Key - 1];
            if (rate && row.Quantity()) counted[rate] = {row.Quantity(), row.Amount()};
        }
        EXPECT_EQ(inBooks, counted);
    }
}

constexpr int16_t InStockAtFirst = 5000;

// The level falls with what is sold or refunded, what is available also with pieces on bills still
// open. After 3 sold and 2 on a table, the level is 4997 and 4995 are available.
inline void CompareStock(Ledger& ledger) {
    for (const Dish& dish : Dishes) {
        if (dish.Item == DrinkCard) continue; // nobody counts what is left of them
        int held = 0;
        for (const auto& [table, bill] : ledger.Bills)
            for (const auto& [pieces, count] : bill.Ordered) held += pieces.Item == dish.Item ? count : 0;
        const StockEntry stock = Stock().GetLevel(dish.Item);
        EXPECT_EQ(stock.Level, InStockAtFirst - ledger.Sold[dish.Item] - ledger.Refunded[dish.Item]) << dish.Name;
        EXPECT_EQ(stock.Available, stock.Level - held) << dish.Name;
    }
}

// Compares what the till keeps with the ledger: first the signed books and the journal, then,
// inside the till, its counters, reports, cards and stock. Cash that lies in drawers other than
// this till's is passed in, as the ledger has a single Drawer.
inline void CompareBooks(Till& till, Ledger& ledger, int32_t inOtherDrawers = 0) {
    const Books books = Books_Of(till);
    EXPECT_EQ(books.Signed, std::vector(ledger.Signed.begin(), ledger.Signed.end()));
    EXPECT_EQ(books.Journal, std::vector(ledger.InJournal.begin(), ledger.InJournal.end()));
    EXPECT_EQ(books.Paid, ledger.Paid + ledger.Slips + ledger.Tips + ledger.DebtsPaid);
    till.Do([&] {
        EXPECT_EQ(SystemData_Get().DrawerCashTotal + inOtherDrawers, ledger.Drawer);
        CompareFigures();
        CompareReport(ledger);
        CompareLists(ledger);
        CompareSigned(ledger.Paid);
        CompareCards(ledger);
        const StatFile items(CSetupList::Of(false).Folder, StatKind::Item);
        for (const Dish& dish : Dishes)
            EXPECT_EQ(items.Row(dish.Item, 0).Quantity(), ledger.Sold[dish.Item]) << dish.Name;
        CompareStock(ledger);
        if (!ledger.IsEmpty()) return; // the others hear of what is in hand when it is sent

        for (const Dish& dish : Dishes)
            EXPECT_EQ(PiecesOn(books.Kitchen, dish) + PiecesOn(books.Bar, dish) + Waiting(dish),
                      ledger.Cooked[dish.Item])
                << dish.Name;
        StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
        waiters.Add(OpenBills_Count(CSetupList::Of(false)));
        int32_t takenBack = 0, erased = 0;
        for (const StatRow& waiter : waiters.Rows(0)) {
            for (const WaiterItem when : {WaiterItem::QuickErased, WaiterItem::Voided, WaiterItem::VoidedAfterNote})
                takenBack += waiter.Sum(when).Amount;
            erased += waiter.Sum(WaiterItem::BillsVoided).Amount;
        }
        if (Shop.Service) return; // some of it goes with what is taken back
        EXPECT_EQ(takenBack, ledger.TakenBack);
        EXPECT_EQ(erased, ledger.BillsErased);
    });
}

inline void KeepDrawerShut() { // it takes a fifth of a second
    CDocumentCursor receipt;
    CPaymentCursor cash;
    ASSERT_TRUE(receipt.Read(Serving::Receipt) && cash.Read(Serving::Cash));
    receipt.Record.OpenDrawer = cash.Record.OpenDrawer = 0;
    EXPECT_TRUE(receipt.Write() && cash.Write());
}

inline void FillStock() { // once. Who wants his money back brings all back
    constexpr uint16_t left = 2;
    // SetPrices runs at each start of the till. Only a dish without an entry is filled, or a
    // restart would give back what was already sold.
    for (const Dish& dish : Dishes)
        if (Stock().GetLevel(dish.Item).Item == 0) Stock().SetEntry({dish.Item, InStockAtFirst, 0});
    TableCursor<RefundReasonRecord> reason;
    ASSERT_TRUE(reason.Read(left));
    reason.Record.UpdateStock = 1;
    EXPECT_TRUE(Stock().Save() && reason.Write());
}

inline void HireColleague() { // who may do the same
    CWaiterCursor waiter;
    ASSERT_TRUE(waiter.Read(1));
    Stringx("Inès").CopyTo(waiter.Record.Name, '\0');
    Stringx("2222").CopyTo(waiter.Record.KeyCode, '\0');
    EXPECT_TRUE(waiter.Write(2));
}

// Switches drawn from the seed, so each start of the till sets them alike. The order of the draws
// is part of the evening: one more in the middle changes those after it, and a seed that failed
// before plays differently.
inline void SetHabits() { // that change no sum
    std::mt19937 random(Shop.Habits);
    const auto has = [&]() -> uint8_t { return random() % 2; };
    SetupEdit settings;
    settings->EcrInputMode = has();
    settings->AbsolutePriceChange = has();
    settings->KpCompacting = has();
    settings->KpStockWarning = has();
    settings->LevelCourseDetail = has();
    settings->NoTaxOnCommissions = has();
    settings->WidePrinting = has();
    settings->PresetLevelCourse = has();

    CTrackSetupCursor tables;
    ASSERT_TRUE(tables.Read(1));
    tables.Record.AutoCompacting = Shop.FoldsMenus = has();
    tables.Record.KpSortByPlu = has();
    tables.Record.KpCutOnLevel = has();
    EXPECT_TRUE(tables.Write());

    CDocumentCursor receipt;
    ASSERT_TRUE(receipt.Read(Serving::Receipt));
    receipt.Record.Consolidate = random() % 4;
    receipt.Record.SortByDept = has();
    receipt.Record.GroupCategories = has();
    receipt.Record.ItemsOnly = has();
    receipt.Record.NoZeroPrice = has();
    receipt.Record.BillPerGuest = has();
    receipt.Record.ShortMode = has();
    EXPECT_TRUE(receipt.Write());

    const bool isTaxFree = !Shop.VatOnTop && !Shop.OtherVat && has(), hasCommission = has();
    CPluCursor item;
    for (const Dish& dish : Dishes) {
        ASSERT_TRUE(item.Read(dish.Item));
        if (dish.Item == Bottle) item.Record.TaxFree = isTaxFree;
        if (hasCommission) item.Record.Commission = 500;
        EXPECT_TRUE(item.Write());
    }
}

// Programs the till to match Shop. It runs at each start, so it writes fixed record numbers and
// can be repeated; anything added here must bear that too.
inline void SetPrices() {
    HireColleague();
    CPluCursor item;
    for (const Dish& dish : Dishes) {
        ASSERT_TRUE(item.Read(dish.Item));
        item.Record.ShareOnBill = dish.Item == Bottle;
        item.Record.Prices[1] = dish.Price / 2;
        if (Shop.OtherVat) item.Record.SetTaxIndex(1, OtherVat);
        item.Record.Stock = 1;
        EXPECT_TRUE(item.Write());
    }
    FillStock();
    if (Shop.Cards) {
        ASSERT_TRUE(item.Read(DrinkCard));
        item.Record.Type = PluType::DrinkCard;
        item.Record.Prices[0] = LeastDrunk;
        EXPECT_TRUE(item.Write());
        for (const auto& [number, code] : {std::pair{21, "70030033"}, {22, "70040044"}}) {
            CCardCursor card;
            card.Record.Type = CardType::CashLess;
            Stringx(code).CopyTo(card.Record.Code, '\0');
            EXPECT_TRUE(card.Write(static_cast<uint16_t>(number)));
        }
    }
    if (Shop.Covers) Serving::ProgramCoverCharge(Covers.Item, Covers.Name, Covers.Price);
    if (Shop.Habits) SetHabits();
    SetupEdit settings;
    settings->TaxExcluded = Shop.VatOnTop;
    settings->TruncationUnit = Shop.Coins;
    settings->AutoLevelCourse = Shop.Courses;
    settings->BistrotDocument = Serving::Receipt;
    CTrackSetupCursor tables;
    ASSERT_TRUE(tables.Read(1));
    if (Shop.Service) {
        constexpr uint16_t service = 31;
        CDiscountCursor charge;
        Stringx("Service").CopyTo(charge.Record.Name, '\0');
        charge.Record.Value = 1000;
        EXPECT_TRUE(charge.Write(service));
        tables.Record.DiscountSurcharge = service;
    }
    // Tables 3 and 4 get the second price list in one of two ways, by hour or by table range, not
    // by both. Evening passes its seed as Habits: of the terrace evenings, 7 goes by hour and 4 by
    // range.
    const bool isCheapByHour = Shop.Terrace && Shop.Habits % 2;
    if (isCheapByHour) { // at any
        CTimeRangeCursor hours;
        hours.Record.TableRanges[1] = {3, 4};
        TimeSlot& slot = hours.Record.Slots[0];
        slot.End = 2359, slot.PriceList2 = 1, slot.Weekdays = 0x7F, slot.On = 1;
        EXPECT_TRUE(hours.Write(1));
    }
    tables.Record.PriceListByRange = Shop.Terrace && !isCheapByHour;
    tables.Record.TableRanges[0] = {1, 2};
    tables.Record.TableRanges[1] = {3, 4};
    EXPECT_TRUE(tables.Write());
    if (Shop.Slips) settings->BonusTicket = Shop.SlipsLower ? 1 : 2;
    if (!Shop.HappyHour) return;
    CPromotionCursor promotion;
    promotion.Record = {"Happy hour", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
    ASSERT_TRUE(promotion.Write(1) && promotion.Write(2));
    ASSERT_TRUE(PromotionRules_Save(
        {PromotionRule_Parse("1;L;P103Q=1;%*50;").value(), PromotionRule_Parse("2;L;P204Q=3;Om1;").value()}));
}

// What one till of an evening writes here, the next one finds: each is a process of its own.
class SharedMemory {
public:
    // Containers of std::pmr made from here on take their room from the arena, so what a child
    // process puts into the ledger is there for the next one.
    SharedMemory() { std::pmr::set_default_resource(Arena); }
    ~SharedMemory() {
        // Before the room goes, so that later containers don't reach into it. A nullptr brings
        // back the plain heap.
        std::pmr::set_default_resource(nullptr);
        munmap(Room, Size);
    }
    template<class T> T& Make() { return *new (Arena->allocate(sizeof(T))) T; }

private:
    using Resource = std::pmr::monotonic_buffer_resource;
    static constexpr size_t Size = 64 << 20;
    // Shared and anonymous: forked processes see it at the same address, so pointers into it stay
    // valid, and each sees what the others write. Room must stay declared before Arena, which is
    // built inside it.
    void* const Room = mmap(nullptr, Size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    // The resource itself lies at the start of the room. Thus how far it is filled is shared too,
    // and the next process goes on behind what the last one wrote.
    Resource* const Arena = new (Room) Resource(static_cast<Resource*>(Room) + 1, Size - sizeof(Resource));
};

// In a process of its own. Gives the number of steps until something is wrong, 0: all is well.
template<class Evening> size_t FindFault(unsigned seed, const std::vector<int>& steps) {
    const pid_t process = Till_Fork();
    if (process == 0) {
        if (!freopen("/dev/null", "w", stdout)) _exit(1);
        const size_t played = Evening(seed, steps).StepsPlayed();
        // _exit skips the exit handlers inherited from the parent. A failure before any step still
        // gives 1, as 0 means well. An exit status has eight bits, so an evening must stay below
        // 256 steps.
        _exit(testing::Test::HasFailure() ? static_cast<int>(std::max<size_t>(played, 1)) : 0);
    }
    int status = 0;
    waitpid(process, &status, 0);
    // A child that crashed can't tell its step, so all of them count.
    return WIFEXITED(status) ? static_cast<size_t>(WEXITSTATUS(status)) : steps.size();
}

// Leaves out a stretch at a time, half the steps at first, then ever shorter ones down to a single
// step, and keeps each shorter evening that still goes wrong. For 50 steps the stretches are 25,
// 12, 6, 3 and 1 long.
template<class Evening> std::vector<int> Shortened(unsigned seed, std::vector<int> steps) {
    for (size_t length = steps.size() / 2; length > 0; length /= 2) {
        for (size_t at = 0; at < steps.size();) {
            std::vector<int> fewer;
            for (size_t i = 0; i < steps.size(); i++)
                if (i < at || i >= at + length) fewer.push_back(steps[i]);
            if (fewer.empty()) return steps;
            // The fault came after so many steps, so those behind are cut too. The place stays the
            // same, as the steps that follow have moved up to it.
            if (const size_t needed = FindFault<Evening>(seed, fewer))
                steps.assign(fewer.begin(), fewer.begin() + static_cast<int>(needed));
            else
                at += length;
        }
    }
    return steps;
}

// How many tests share the seeds among them: from 1, 2 and 3 each goes on in steps of 3, so one
// plays 1, 4, 7 and another 2, 5, 8.
constexpr int SideBySide = 3;

template<class Evening> void PlayEvenings(int first, size_t length, int inLongCheck) {
    const int wanted = GTEST_FLAG_GET(random_seed);
    const int last = wanted ? wanted : Repeats(SideBySide, inLongCheck);
    for (int number = wanted ? wanted : first; number <= last && !testing::Test::HasFailure(); number += SideBySide) {
        const auto seed = static_cast<unsigned>(number);
        std::vector<int> steps(length);
        std::iota(steps.begin(), steps.end(), 0);
        steps.resize(FindFault<Evening>(seed, steps));
        // Played once more in this process, for its story and its failures. Evening keeps a
        // reference to the shortened steps, which live until the end of this statement.
        if (!steps.empty())
            ADD_FAILURE() << "evening " << seed << '\n' << Evening(seed, Shortened<Evening>(seed, steps)).Story();
    }
}
