// A child at the keys: whatever is pressed in whatever order, the bill stays one.
#include "sale/screen/SaleDesk.h"

#include "bill/TrackTotals.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "gui/Hooks.h"
#include "gui/draw/Display.h"
#include "gui/screen/Ask.h"

#include <random>

namespace {

class RandomKeys : public SaleDesk, public testing::WithParamInterface<int> {
protected:
    RandomKeys() {
        Shop.Put<PaymentRecord>(1, "Cash", [](auto& payment) { payment.IsCash = 1; });
        // Two times in three a number from 0 to 1999 is typed, otherwise the question gets no
        // answer.
        TypeAnswer = [this](const char*) { return Pick(3) ? std::optional(Stringx(Pick(2000))) : std::nullopt; };
        // Whatever opens over the screen is closed by a touch beside it, and not where the one before was.
        BackgroundTick.Call = [] {
            static int16_t y = 1;
            y = y == 1 ? 50 : 1;
            for (const TouchPhase phase : {TouchPhase::Press, TouchPhase::Release}) App.Touches.Post({1, y, phase});
            return TickResult::Nothing;
        };
    }
    // Both hooks outlive the fixture and TypeAnswer holds its address, so they are unset here;
    // touches still waiting would reach the next test.
    ~RandomKeys() override {
        TypeAnswer = nullptr;
        BackgroundTick.Call = nullptr;
        App.Touches.Clear();
    }

    // The result runs from 0 to below - 1, and below must not be 0.
    int Pick(int below) { return static_cast<int>(Random() % static_cast<unsigned>(below)); }

    // Item stands here four times and each other key once, so the bill keeps filling.
    Command PickCommand() {
        constexpr Command keys[] = {
            Command::Item,           Command::Item,          Command::Item,         Command::Item,
            Command::Department,     Command::Payment,       Command::Modifier,     Command::CookingInstruction,
            Command::Condiment,      Command::Digit,         Command::DecimalPoint, Command::Clear,
            Command::Quantity,       Command::Price,         Command::Subtotal,     Command::PercentDiscount,
            Command::FixedSurcharge, Command::FixedDiscount, Command::Covers,       Command::Equalizer,
            Command::PriceList,      Command::HoldAndFire,   Command::CourseLevel,  Command::DayMenu,
            Command::InfoLine,       Command::Seat,          Command::Tips,         Command::ItemInfo,
            Command::MealVoucher,    Command::Barcode,       Command::Flag};
        return keys[Pick(std::size(keys))];
    }

    void PressOne() {
        // One time in four a single random row is left marked. The row count is asked first
        // because an empty bill would mean Pick(0).
        if (Bill.RowCount && Pick(4) == 0) Track_MarkAll(Bill, false), Track_Mark(Bill, Pick(Bill.RowCount), true);
        const Command command = PickCommand();
        // Eleven values from '0' on: the ten digits and the character behind '9', which is no
        // digit.
        const uint16_t keyId = command == Command::Digit ? '0' + Pick(11) : Pick(25);
        Event.DoublePress = Pick(10) == 0;
        Press(command, keyId, Pick(5) ? 0 : Random());
        // With nobody signed on the sale would stand still, so Anna starts a new bill; otherwise
        // that happens about once in 300 keys.
        if (Bill.CurrentOperator == 0 || Pick(300) == 0) Begin(Anna);
    }

    // The test parameter is the seed, so a failing run can be repeated key by key.
    std::mt19937 Random{static_cast<unsigned>(GetParam())};
};

TEST_P(RandomKeys, KeepTheBillWhole) {
    for (int i = 0; i < 1500; ++i) {
        PressOne();
        ASSERT_LE(Bill.RowCount, RowRoom);
        ASSERT_EQ(Bill.MarkedCount, std::ranges::count_if(Rows(Bill), [](const TrackRow& row) { return row.Marked; }));
        // The copy is recomputed, so the bill itself goes on with the total its keys have built
        // up.
        TrackRecord again = Bill;
        Track_Recompute(again);
        ASSERT_EQ(Bill.RunningTotal, again.RunningTotal) << "key " << i << ": " << static_cast<int>(Event.Code);
    }
}
INSTANTIATE_TEST_SUITE_P(, RandomKeys, testing::Range(0, 8));

} // namespace
