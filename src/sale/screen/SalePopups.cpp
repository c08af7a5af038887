/*
 * Runs the small windows that open over the sale: giving a row away, the sums of the last sale, an
 * item's picture and price, and what is left on a card. The functions at the end build a screen
 * around the Sale and stay in Open() until it is left. What a window shows comes from the sale's
 * event, and the bill it works on is the one in hand, not a copy. The common base lends them the
 * panel's buttons and gives the key page back afterwards.
 */
#include "sale/screen/SalePopups.h"

#include "bill/DrinkCards.h"
#include "bill/TrackPayments.h"
#include "bill/VoidLog.h"
#include "customers/cards/CardOperations.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/Image.h"
#include "gui/input/OperatorKey.h"
#include "gui/input/Touch.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/screen/Modal.h"
#include "gui/screen/WatchedScreen.h"
#include "sale/close/AfterClose.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/OfferedRows.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/SplitOff.h"
#include "zones/CardBalanceZones.h"
#include "zones/Codes.h"
#include "zones/ItemInformationZones.h"
#include "zones/LastSaleZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

class OverTheSale : public Screen {
public:
    explicit OverTheSale(Sale& sale) : TheSale(sale) {}

    // A touch beside it goes to the key page, which has no keys meanwhile.
    void Open() {
        // It lives until Open returns, so it outlasts the run of the popup and the steps that put
        // the event back.
        const Modal shade(StatusBar.Below());
        const bool usedKeys = Screen_UsesPanelButtons();
        // The pointer is null while the popup runs: code called from there must not reach for the
        // key page. It has to be put back before the sale goes on, which uses it without asking.
        KeypadLayoutRecord* const keys = std::exchange(TheSale.Event.KeyLayerPanel, nullptr);
        Screen_UsePanelButtons(true);
        Run(TheSale.Event);
        Screen_UsePanelButtons(usedKeys);
        TheSale.Event.KeyLayerPanel = keys;
    }

protected:
    // A popup that overrides this and still wants keys followed has to call it, as the item's
    // panel does; the one for the last sale does not.
    void Turn(EventRecord& event) override { Screen_FollowKey(event); }
    bool TakesKeys() const override { return true; }

    static void Write(uint8_t zone, const Stringx& text, int size, Colour ink, char align) {
        const TextStyle style{{Face::Impact, size}, ink, Theme::Tray, align, 'C'};
        DrawInBox(ClassCApp::ScreenLayer, ScreenLayout_Zone(zone).Area(), text.View(), style, Breaks::Never);
    }

    Sale& TheSale;
};

// Ends with the first reason chosen or with the way back; other codes leave it open. A refused
// offer closes it too, after the message, and the marks go in each of these cases.
class OfferedRowScreen : public OverTheSale {
    using OverTheSale::OverTheSale;

    void On(EventRecord& event) override {
        TrackRecord& bill = TheSale.Bill;
        if (event.Code != ZoneCode::Choose && event.Code != ZoneCode::Back) return;
        // Asked before Offer, which changes the bill and its promotions; afterwards the answer
        // could be another one.
        const bool wasTold = Promotions_AreShownAtOnce(bill) || Promotions_AreGiven(bill);
        if (event.Code == ZoneCode::Choose && !Offer(bill, event.Arg)) Tell(SaleSays::NotNow);
        Track_ClearMarks(bill);
        if (wasTold) Promotions_Reckon(bill); // a gift earns nothing
        Screen_Leave(event);
    }

    // Gives the typed quantity of the marked row away for this reason, or leaves the bill as it
    // was. Promotions are taken off first, then the row is changed, the menus are composed again
    // and the promotions given back; the card's charge comes last, when the sums stand.
    bool Offer(TrackRecord& bill, uint8_t reason) const {
        // Serves twice: to undo a refusal, and later to compare the bill with what it was.
        const TrackRecord before = bill;
        const auto quantity = static_cast<uint16_t>(TheSale.Entry.Number);
        const auto lost = Promotions_FreeMarked(bill);
        if (!Row_OfferQuantity(bill, quantity, reason)) {
            // The whole bill goes back, not only the row, because the promotions were already
            // freed.
            bill = before;
            return false;
        }
        bill.KeepBill = 0; // the guest owes something else now
        Menu_ComposeRest(bill, before);
        Promotions_GiveAgain(bill, lost);
        if (bill.Provisional) Track_TellLowerCharges(bill, before); // the gift is told without its service
        if (bill.Provisional) Track_TellLostCards(bill, before);
        Track_RenewCardCharge(bill);
        return true;
    }
};

// The only row of a counter sale needs no mark, as there is nothing to choose: one unmarked item
// there is row 0. The same bill at a table has to have it marked. Without a mark the row is
// negative, so that is tested before the bill is indexed.
bool HasRowToOffer(const TrackRecord& bill) {
    const int row = bill.RowCount == 1 && !IsTableBill(bill) ? 0 : Track_FirstMarkedRow(bill);
    // A row that already has a reason can't be offered a second time.
    return row >= 0 && Is(bill.Row[row], RowType::Item) && bill.Row[row].OfferReason == 0;
}

class LastSaleScreen : public OverTheSale {
    using OverTheSale::OverTheSale;
    static constexpr uint8_t SumTouched = 216;

    void Enter(EventRecord& event) override {
        Write(LastSaleZones::TotalText, Word("Total "), 32, Theme::Soft, 'L');
        Write(LastSaleZones::Total, {"|E", {event.ClosedTotal}}, 52, Theme::White, 'R');
        Write(LastSaleZones::ChangeText, Word("Change  "), 32, Theme::Soft, 'L');
        Write(LastSaleZones::Change, {"|E", {event.ClosedChange}}, 52, Theme::Gold, 'R');
    }

    void On(EventRecord& event) override {
        if (event.Code != SumTouched) return;
        Write(LastSaleZones::LastTwo, {"|E", {Bill_LastTotals()}}, 40, Theme::White, 'R');
        Bill_ShowLastTotals(Bill_LastTotals());
    }

    // Replaces the common turn without calling it: a touch that hits no zone ends the popup, while
    // one on the sums comes with a code and leaves it open. Something being read in ends it as
    // well.
    void Turn(EventRecord& event) override {
        const bool goesOn = (event.TouchSeen && event.Code == EventCode::None) || event.Capturing;
        // Polled on its own line, so it is asked even when a touch already ends the popup; joined
        // to the test above, a changed key could go unnoticed.
        const bool keyChanged = OperatorKey_Poll() == KeyChange::Changed;
        if (!goesOn && !keyChanged) return;
        if (keyChanged) OperatorKey_Reset(); // the sale sees the change, too
        // Without a table being split the usual screen follows. Otherwise the way leads back to
        // the split, and the key's follow-up page is dropped.
        if (SystemData.PendingTable == 0) return TrackSetup_PostScreen(event);
        event.FollowUpPage = 0;
        Screen_GoTo(event, Screens::TableSplit);
    }
};

class ItemInformationScreen : public OverTheSale {
    using OverTheSale::OverTheSale;

    // An item that can't be read closes the panel before anything is drawn. The price is that of
    // the level now active, so it agrees with what the sale would take.
    void Enter(EventRecord& event) override {
        CPluCursor item;
        if (!item.Read(event.KeyId)) return Screen_Leave(event);
        const Stringx price("|t |E", {Currency_Text(), +item.Record.Prices[SystemData.PriceLevel]});
        Write(ItemInformationZones::Name, item.Name, 32, Theme::Soft, 'C');
        Write(ItemInformationZones::Price, price, 40, Theme::White, 'C');
        const TouchZone place = ScreenLayout_Zone(ItemInformationZones::Photo);
        // Without a picture the name and the price stand alone.
        if (const CImage photo(ItemPhoto_File(item.Number)); photo)
            App.DrawImage(ClassCApp::ScreenLayer, photo, place.X0, place.Y0);
    }

    void Turn(EventRecord& event) override {
        if (event.Capturing) return Screen_Leave(event); // the next item is scanned, to be sold
        OverTheSale::Turn(event);
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) Screen_Leave(event);
    }
};

class CardBalanceScreen : public OverTheSale {
    using OverTheSale::OverTheSale;

    void Enter(EventRecord& event) override {
        // The number is taken out of the event, so it isn't left there for a later step, and kept
        // here because On and PaysNextSale compare with it.
        const uint16_t number = Shown = std::exchange(event.CardNumber, 0);
        const auto balance = Card_FetchBalance(number);
        // Only a client gives up without a balance; another till goes on and treats the card as
        // empty.
        if (!balance && Till_IsClient()) { // "Empty" would be said of a card with money on it
            Tell(KeySays::ServerBusy);
            return Screen_Leave(event);
        }
        // Zero and less read the same: 500 is shown as an amount, 0 and -200 both as "Empty".
        const int32_t left = balance.value_or(CardBalance{}).Amount;
        Write(CardBalanceZones::Balance, left > 0 ? Stringx("|t |E", {Currency_Text(), left}) : Word("Empty   "), 52,
              Theme::White, 'L');
        CCardCursor card;
        CCustomerCursor holder;
        // Both reads must succeed; a card without a known holder shows its balance only.
        if (card.Read(number) && holder.Read(card.Record.Holder))
            Write(CardBalanceZones::Customer, {"|i |t", {holder.Number, holder.Name}}, 28, Theme::Soft, 'L');
        if (PaysNextSale())
            Write(CardBalanceZones::NextSale,
                  {"|t, |t", {Word("It pays the next sale"), Word("if not: its line, then CL")}}, 20, Theme::Warn, 'L');
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) Screen_Leave(event);
        const bool isNext = event.Code == EventCode::Captured &&
                            CCardCursor().FindByCode(event.CaptureText) != Shown; // it may still lie on its reader
        if (isNext) Event_KeepScanned(event);
    }

    // Its guest may only have asked what is left on it, and the next one buys something.
    bool PaysNextSale() const {
        const TrackRecord& bill = TheSale.Bill;
        // All three must hold: a sale at the counter, nothing sold in it yet, and this card
        // already standing there as a payment. The search answers with a row, and 0 is a valid
        // one.
        return IsCounterSale(bill) && Track_HasNoSaleRows(bill) && Track_FindCardPayment(bill, Shown) >= 0;
    }

    uint16_t Shown = 0;
};

} // namespace

// Nobody signed on is sent back without a word, and the right is asked only of a waiter. If the
// right is missing, MayOrTell has said so, hence the second test before the message. The hint to
// touch an item is added only when no row is marked. Whoever is refused loses his marks and enters
// the screen anew.
void OfferedRow_Screen(Sale& sale) {
    const bool mayOffer = sale.Bill.CurrentOperator != 0 && MayOrTell(sale, Right::VoidRefund);
    if (mayOffer && HasRowToOffer(sale.Bill)) return OfferedRowScreen(sale).Open();
    if (mayOffer) Tell(SaleSays::NotNow, {sale.Bill.MarkedCount ? Stringx("") : Word("touch the item first")});
    Track_ClearMarks(sale.Bill);
    Screen_GoTo(sale.Event, sale.Event.CurScreen);
}

// The window exists only during this call, so nothing it remembers reaches the next opening.
void LastSale_Screen(Sale& sale) { LastSaleScreen(sale).Open(); }
void ItemPhoto_Panel(Sale& sale) { ItemInformationScreen(sale).Open(); }
void CardBalance_Popup(Sale& sale) { CardBalanceScreen(sale).Open(); }
