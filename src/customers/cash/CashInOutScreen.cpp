/*
 * Lets a waiter type an amount, pick a reason from a list and book it as cash in or out.
 * CashInOut_Screen checks the feature and the waiter's right before it runs the screen. Enter
 * builds the list and the buttons, On handles an event and redraws unless the screen is left, and
 * Record passes amount and reason to the cash desk functions.
 */
#include "core/Colours.h"
#include "customers/AmountPad.h"
#include "customers/CustomerMessages.h"
#include "customers/DeskScreen.h"
#include "customers/cash/CashDesk.h"
#include "customers/cash/CashScreens.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Rights.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "zones/CashInOutZones.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t FreeText = 0; // as a label

class CashInOut : public DeskScreen {
public:
    explicit CashInOut(uint16_t waiter) : Waiter(waiter) {}

private:
    using Zones = CashInOutZones;
    enum ButtonValue : uint16_t { UpKey = 5, DownKey = 6, OutKey = 217, InKey = 218 };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void CreateList();
    void Record(int32_t amount);
    void Draw();

    const uint16_t Waiter;
    AmountPad Amount;
    Gridx Reasons{1};
    CButton In, Out, Up, Down;
    GridPager Pager{Reasons, Up, Down};
};

void CashInOut::Enter(EventRecord&) {
    CreateList();
    In.Create(Button_AtZone(Zones::In, InKey));
    Out.Create(Button_AtZone(Zones::Out, OutKey));
    Up.Create(Button_AtZone(Zones::Up, UpKey));
    Down.Create(Button_AtZone(Zones::Down, DownKey));
    Draw();
}

void CashInOut::CreateList() {
    const TouchZone place = ScreenLayout_Zone(Zones::Reasons), inks = ScreenLayout_Zone(Zones::Inks);
    // Zone fields serve as settings here: X1 is the column's width, Y1 the row height unless it is
    // 0, Value the number of visible rows and Code the background.
    Reasons.Columns = {{.Title = "", .Field = {}, .H = static_cast<char>(inks.Arg), .Width = place.X1}};
    Reasons.VisibleRows = static_cast<uint8_t>(place.Value);
    if (place.Y1) Reasons.RowHeight = place.Y1;
    Reasons.SetBackColour(Color_FromIndex(place.Code));
    Reasons.SelectedBack = Theme::Accent;
    Reasons.SelectedInk = Theme::White;
    Reasons.SetTextColour(Zone_Colour(inks.Code, inks.Value, Packing::HighLow));
    Reasons.SetRow(0, {Dict_Text({Diz_DrawerManager, "Free Text"})}).Number = FreeText;
    const DrawerTextLabel labels = DrawerTextLabel_Load();
    for (uint8_t label = 1; label <= DrawerLabels; label++) {
        const Stringx text = Text(labels.Labels[label - 1]);
        // Empty labels are skipped, so a row's place can differ from its label, and Number carries
        // the label: with 1 and 3 filled, label 3 is in row 2.
        if (!text.IsEmpty()) Reasons.SetRow(Reasons.Rows.size(), {text}).Number = label;
    }
    Reasons.Create({place.X0, place.Y0});
}

void CashInOut::Draw() {
    const TouchZone place = ScreenLayout_Zone(Zones::Amount);
    WriteIn(Zones::Amount, {"|E", {Amount.Value}},
            {{static_cast<Face>(place.Arg), place.Value}, 0xFFFFFF, Theme::Night, 'R', 'C'});
    Reasons.Draw(false);
    Pager.Filled();
    // Both buttons need an amount and a chosen reason. Record relies on this when it takes the
    // first selected row without looking whether there is one.
    for (CButton* button : {&In, &Out}) Show(*button, Amount.Value != 0 && Reasons.SelectedCount() != 0);
}

void CashInOut::Record(int32_t amount) {
    const GridxRow& reason = Reasons.Rows[Reasons.Selected().front()];
    if (reason.Number == FreeText) {
        const auto text = AskText(reason.Cells[0].Text.CStr(), "", sizeof CashMovementRecord::Text - 1);
        // Cancelled or failed, it returns before the reset below, so amount and reason stay for
        // another try.
        if (!text || !CashInOut_RecordFreeText(Waiter, amount, *text)) return;
    } else if (!CashInOut_Record(Waiter, amount, static_cast<uint8_t>(reason.Number))) {
        return;
    }
    Amount.Value = 0;
    Reasons.ClearSelection();
}

void CashInOut::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return Screen_Leave(event);
    case ZoneCode::Keypad: Amount.Press(event.Arg); break;
    case ZoneCode::Choose:
        Reasons.SelectRow();
        Amount.IsComplete = true;
        break;
    case EventCode::Button:
        // The pager takes its own keys first; what it leaves is booked, an amount of 2000 as 2000
        // for InKey and as -2000 for OutKey.
        if (!Pager.On(event)) Record(event.KeyId == InKey ? Amount.Value : -Amount.Value);
    }
    Draw();
}

} // namespace

void CashInOut_Screen(EventRecord& event, uint16_t number) {
    CWaiterCursor waiter;
    const bool isThere = SysMode_FeatureEnabled(Feature::CashInOut);
    if (isThere && waiter.Read(number) && May(waiter.Record, Right::CashInOut)) return CashInOut(number).Run(event);
    // Without the feature the way leads back in silence; a waiter who can't be read or lacks the
    // right is told so first.
    if (isThere) Tell(CustomerSays::NotAllowed, {Waiter_Lacking(waiter, Right::CashInOut)});
    Screen_GoTo(event, event.CurScreen);
}
