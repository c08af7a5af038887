/*
 * Asks how a closed bill was really paid and works out whether the answer can stand.
 * TenderDialog_Run makes one PaymentChange from the bill, and the helpers and the dialog edit that
 * object in place. New amounts go through SetLineAmount, which settles the change again before the
 * dialog draws its figures. The caller gets the object only if Ok closes the dialog.
 */
#include "history/TenderDialog.h"

#include "customers/PaymentPick.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/lists/ChoiceGrid.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonSet.h"
#include "sale/screen/SaleMessages.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/TenderZones.h"

namespace {

void SetLineAmount(PaymentChange& change, PaymentChangeLine& line, int32_t amount) {
    line.NewAmount = amount;
    // AddsUp, LacksSlip and Draw read the sums in Head, so Settle has to follow each new amount.
    change.Settle();
}

// Another payment takes over what the shop has kept of this one. False: the line is as it was.
bool AskLinePayment(PaymentChange& change, PaymentChangeLine& line) {
    const PaymentRecord before = PaymentOfLine(line.Payment());
    // What went back to the guest comes off before another payment takes over: 5000 in cash with
    // 800 change hands on 4200. The clamp keeps the result between 0 and the line's amount.
    const int32_t back = before.IsCash ? +change.Head.NewChange : before.Company ? +change.Head.NewSlipChange : 0;
    int32_t amount = line.NewAmount - std::clamp(back, 0, +line.NewAmount);
    const auto picked = PaymentPick_Run(amount);
    if (!picked || *picked == line.Payment()) return false;
    const PaymentRecord payment = PaymentOfLine(*picked);
    uint16_t number = *picked;
    if (CCompanyCursor company; payment.Company && company.Read(payment.Company)) {
        if (before.Company) amount = line.NewAmount; // it is another company's
        if (!Setup().NoSaveMealVoucher) number = company.GetVoucherPayment(static_cast<uint32_t>(amount));
    }
    if (number == 0 || payment.Gift) {
        Tell(SaleSays::ValueRefused);
        return false;
    }
    // Nothing is written before this, so each return above leaves the line untouched. The payment
    // goes in first, because SetLineAmount settles at once.
    line.NewPayment = number;
    SetLineAmount(change, line, amount);
    return true;
}

// Foreign money is typed as it was counted.
void AskLineAmount(PaymentChange& change, PaymentChangeLine& line) {
    constexpr int32_t mostTyped = 99'999'999;
    const PaymentRecord payment = PaymentOfLine(line.Payment());
    const Stringx title = payment.Currency ? Text(payment.Name) : Word("Amount");
    if (const auto amount = AskNumber(title.CStr(), 0, mostTyped, 2))
        SetLineAmount(change, line, Currency_ConvertBack(*amount, payment.Currency));
}

// The bill is still paid, and no more change comes of anything but cash than before.
bool AddsUp(const PaymentChange& change) {
    // Change less the cash given: what is above 0 came of other payments. 5000 in cash for a bill
    // of 4200 makes 800 - 5000, which counts as 0 below; if a card now stands for the 5000, 800 is
    // left and the change is refused.
    int32_t before = change.Head.OldChange, now = change.Head.NewChange;
    for (const PaymentChangeLine& line : change.Lines) {
        if (PaymentOfLine(line.OldPayment).IsCash) before -= line.OldAmount;
        if (PaymentOfLine(line.Payment()).IsCash) now -= line.NewAmount;
    }
    return change.Head.NewChange >= 0 && now <= std::max(before, 0);
}

// What a voucher leaves is given back as a slip, which only a sale prints: the bill is opened again for that.
bool LacksSlip(const PaymentChange& change) {
    const auto mayLeaveOne = [](const PaymentChangeLine& line) {
        const PaymentRecord payment = PaymentOfLine(line.Payment());
        return payment.IsCash || payment.Company || line.Payment() == PaymentCoupon;
    };
    // One line that is neither cash, a company's nor the coupon is enough for false.
    return Setup().BonusTicket && change.Head.NewTips > change.Head.OldTips &&
           std::ranges::all_of(change.Lines, mayLeaveOne);
}

// Edits the caller's object directly: after Back the edits are still in it, and the caller has to
// drop them. It needs at least one line, as the first is selected at once.
class TenderDialog : public Popup<bool> {
public:
    explicit TenderDialog(PaymentChange& change) : Change(change) {
        Screen_LoadLayout(Event, Screens::Tender);
        List.Lay(Zones::Lines, {{CellType::Text, 220}, {CellType::Text, 110, 'R'}});
        // The zones of the three keys must be numbered one after another in this order.
        for (uint8_t zone = Zones::Payment; ZoneButton * key : {&PaymentKey, &AmountKey, &Ok}) key->Place(zone++);
        Draw(0);
    }

private:
    using Zones = TenderZones;

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Close(false);
        if (List.On(event)) return Draw(List.SelectedRow());
        if (event.Code != EventCode::Button) return;
        if (event.KeyId == Zones::Ok) return Close(true);
        const std::optional<size_t> row = List.SelectedRow();
        if (!row) return;
        // Kept whole, because an edit changes the sums in Head as well as the line.
        const PaymentChange before = Change;
        PaymentChangeLine& line = Change.Lines[*row];
        if (event.KeyId == Zones::Payment)
            AskLinePayment(Change, line);
        else
            AskLineAmount(Change, line);
        if (LacksSlip(Change)) {
            Tell(SaleSays::NotNow, {Word("open the bill again for a slip")});
            Change = before;
        }
        Draw(row);
    }

    void Draw(std::optional<size_t> row) {
        int32_t given = 0;
        List.Clear();
        for (const PaymentChangeLine& line : Change.Lines) {
            List.Add({Text(PaymentOfLine(line.Payment()).Name), Stringx("|E", {line.NewAmount})});
            given += line.NewAmount;
        }
        List.ShowSelected(row);
        for (uint8_t zone = Zones::Figure; const int32_t figure : {+Change.Head.Due, given, +Change.Head.NewChange})
            Zone_DrawValue(zone++, Stringx("|E", {figure}));
        PaymentKey.ShowIf(row.has_value());
        AmountKey.ShowIf(row && HasFreeAmount(PaymentOfLine(Change.Lines[*row].Payment())));
        // On closes with true without a check of its own, so hiding Ok is what holds back a change
        // that alters nothing or does not add up.
        Ok.ShowIf(std::ranges::any_of(Change.Lines, &PaymentChangeLine::Changes) && AddsUp(Change));
    }

    // Only vouchers on paper are worth what they say.
    static bool HasFreeAmount(const PaymentRecord& payment) { return !payment.Company || !payment.Price; }

    PaymentChange& Change;
    ChoiceGrid List;
    ZoneButton PaymentKey, AmountKey, Ok;
};

} // namespace

std::optional<PaymentChange> TenderDialog_Run(const TrackRecord& bill, uint16_t waiter) {
    PaymentChange change = PaymentChange::Of(bill, waiter);
    if (change.Lines.empty()) return {};
    // The result is not needed: after a refusal the line is as it was, and the dialog opens either
    // way.
    if (change.Lines.size() == 1) AskLinePayment(change, change.Lines[0]); // mostly it is the wrong one
    return TenderDialog(change).Run() ? std::optional(change) : std::nullopt;
}
