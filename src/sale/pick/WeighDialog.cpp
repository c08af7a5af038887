/*
 * Gets the weight of an item from the scale. Weigh_Dialog checks that the scale answers and that
 * its unit is a known measure, resets it, and for automatic items tries one reading before any
 * window opens. Otherwise the dialog asks the scale at each turn and shows weight and amount,
 * until Ok confirms them or, in automatic mode, the first positive weight closes it. Last holds
 * the weight on show and is what Ok returns.
 */
#include "sale/pick/WeighDialog.h"

#include "core/Money.h"
#include "data/records/Modifiers.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "gui/screen/LayoutPopup.h"
#include "gui/screen/Messages.h"
#include "gui/widgets/ButtonSet.h"
#include "print/devices/Scale.h"
#include "sale/screen/SaleMessages.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/Theme.h"
#include "zones/WeighingZones.h"

namespace {

constexpr Msg NoReply{103, "No Reply from device_|t", 124};
constexpr Msg Incorrect{103, "Incorrect weighing", 208};

enum WeighingMode { Confirmed = 1, Automatic = 2 }; // PluRecord::Balance
constexpr int32_t Overloaded = 0x7FFFFFFF;          // as the weight shown

// No weight and a busy scale are not readings; a negative weight is one, and is shown as such.
bool IsReading(int32_t weight) { return weight != 0 && weight != ScaleBusy; }

// The scale gets the price of the current level and the tare too, or 0 where the item has no tare.
int32_t ReadWeightOf(const PluRecord& item) {
    return ScalePlugin_ReadWeight(item.Prices[SystemData.PriceLevel], item.Tare ? item.TareValue : 0);
}

CTextField Figure(Point at, uint16_t width, uint16_t height, uint8_t size) {
    CTextField text;
    text.X = static_cast<uint16_t>(Origin.X + at.X);
    text.Y = static_cast<uint16_t>(Origin.Y + at.Y);
    text.Width = width;
    text.Height = height;
    text.Size = size;
    text.Typeface = Face::Impact;
    text.TextColour = 0xFFFFFF;
    text.BackColour = Theme::Night;
    text.H = 'R';
    text.V = 'C';
    return text;
}

class WeighDialog : public LayoutPopup<int32_t> {
public:
    explicit WeighDialog(const PluRecord& item) : LayoutPopup(Screens::Weighing, Window), Item(item) {}

private:
    static constexpr ButtonPlace Places[] = {{WeighingZones::Cancel, ZoneCode::Back, ButtonPlace::Area},
                                             {WeighingZones::Ok, ZoneCode::Confirm}};
    // Bits in the order of Places: 1 is Cancel, and 1 + 2 = 3 adds Ok.
    enum Shown { CancelOnly = 1, WithOk = 3 };

    void Enter() override {
        if (CModifierCursor unit; unit.Read(ScalePlugin_Modifier())) Factor = unit.Record.Value;
        Buttons.Show(CancelOnly);
        Weight.SetText("0.000");
        Figure({300, 120}, 100, 40, 32).SetText(Stringx("|E", {UnitPrice}));
    }

    void Touched(const EventRecord& event) override {
        // Last needs no check here: Ok is on show only for a positive weight in Confirmed mode,
        // and an overload takes it away.
        if (event.Code == EventCode::Button) Close(event.KeyId == ZoneCode::Confirm ? Last : 0);
    }

    void Turn() override {
        const int32_t weight = ReadWeightOf(Item);
        if (ScalePlugin_IsOverFlow()) return ShowOverload(); // or the weight before it could still be sold
        // An unchanged weight is not drawn again. After an overload Last differs from any normal
        // weight, so even the same weight as before comes back on the screen.
        if (!IsReading(weight) || weight == Last) return;
        if (Mode == Automatic && weight > 0) return Close(weight);
        Show(weight);
    }

    void ShowOverload() {
        // Drawn once when the overload begins; further turns find the value already set.
        if (std::exchange(Last, Overloaded) == Overloaded) return;
        Weight.SetText("-.-");
        Amount.SetText("-");
        Buttons.Show(CancelOnly);
    }

    void Show(int32_t weight) {
        Last = weight;
        // Widened first, as the lowest 32-bit number has no positive counterpart. The sign is
        // written apart because it would be lost below one unit: -50 gives 0 and 50, shown as
        // -0.050.
        const int64_t size = std::abs(int64_t{weight});
        Weight.SetText(Stringx(weight < 0 ? "-|i.|3#" : "|i.|3#", {int32_t(size / 1000), int32_t(size % 1000)}));
        int64_t product = 0;
        // Weight and factor are both in thousandths, hence the division by a million: price 1000,
        // weight 1250 and factor 1000 give 1,250,000,000 and so 1250. Price times weight fits in
        // 64 bits; only the factor can overflow, and then a dash is shown.
        const bool isTooMuch = __builtin_mul_overflow(int64_t{UnitPrice} * weight, Factor, &product);
        Amount.SetText(isTooMuch ? "-" : Stringx("|E", {static_cast<int32_t>(Amount_DivRound(product, 1'000'000))}));
        Buttons.Show(Mode == Confirmed && weight > 0 ? WithOk : CancelOnly);
    }

    // Item has to stay first, since Mode and UnitPrice are read from it. It is a reference, so the
    // record must outlive the dialog.
    const PluRecord& Item;
    const int Mode = Item.Balance;
    const int32_t UnitPrice = Item.Prices[SystemData.PriceLevel];
    int64_t Factor = 0; // in thousandths
    int32_t Last = 0;
    ButtonSet Buttons{Places};
    CTextField Weight = Figure({300, 40}, 350, 70, 64), Amount = Figure({410, 120}, 240, 40, 32);
};

} // namespace

int32_t Weigh_Dialog(const CPluCursor& item) {
    if (!ScalePlugin_Hello()) {
        Tell(NoReply, {Word("Scale")});
        return 0;
    }
    if (!Modifier_IsMeasure(ScalePlugin_Modifier())) { // or the item would cost nothing, or a kilo
        Tell(SaleSays::CannotFind, {Word("Modifier")});
        return 0;
    }
    ScalePlugin_Reset();

    if (item.Record.Balance == Automatic) {
        const int32_t weight = ReadWeightOf(item.Record);
        if (weight < 0) Tell(Incorrect);
        // A negative weight has been told by now and ends as 0, nothing weighed. Without a reading
        // the dialog opens and goes on asking.
        if (IsReading(weight)) return std::max(weight, 0);
    }
    return WeighDialog(item.Record).Run();
}
