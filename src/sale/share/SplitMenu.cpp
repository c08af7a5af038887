/*
 * Lets the waiter pick parts of a divided table, and opens the one chosen or joins several into
 * one first. Enter cuts the bill if asked to, loads the parts still stored and skips the cards
 * when fewer than two remain. On checks the parts again before acting, because other tills can
 * change them while the cards are shown. Open then puts the current bill away and leads back to
 * the sales screen with the part.
 */
#include "sale/share/ShareScreens.h"

#include "bill/BillDesk.h"
#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "data/keys/Commands.h"
#include "data/system/Dictionary.h"
#include "gui/input/Macros.h"
#include "gui/screen/WatchedScreen.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/WaiterRights.h"
#include "sale/share/CardPicker.h"
#include "sale/table/OpenTable.h"
#include "sale/table/OwnBillDesk.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/SplitMenuZones.h"

namespace {

class SplitMenu : public Screen {
public:
    explicit SplitMenu(Sale& sale) : TheSale(sale) {}

private:
    void Enter(EventRecord& event) override {
        // Taken out and zeroed, so that a later visit through ListAnew doesn't cut the table a
        // second time. Only the low byte counts.
        const int wanted = std::exchange(event.ScreenParam, 0) & 0xFF;
        Table = wanted ? BillKey{TheSale.Bill.Kind, TheSale.Bill.Number} : BillKey{event.TrackKind, event.TrackNumber};
        if (wanted && !Bills().Split(Table, wanted)) {
            const bool hasDeposit = TheSale.Bill.PaidTotal != 0; // which may be more than a share
            Tell(SaleSays::NotNow, {hasDeposit ? Word("a deposit was paid") : Stringx("")});
            return Screen_GoTo(event, Screens::Sales);
        }
        // Each index is tried, since parts that are gone leave gaps: with 1 and 3 stored, card 1
        // shows part 3. A record that fails to load is removed again at once.
        for (int index = 1; index <= MostSplitParts; ++index) {
            if (!Track_LoadSplit(Parts.emplace_back(), Table.Kind, Table.Number, index)) Parts.pop_back();
        }
        if (Parts.empty()) return Screen_GoTo(event, Screens::Sales); // all have paid meanwhile
        if (Parts.size() == 1) return Open(Parts[0].Number);
        SaleView().Hide();
        const TouchZone all = ScreenLayout_Zone(SplitMenuZones::All);
        const TriStateSpec allButton{SplitMenuZones::All, {all.X0, all.Y0, 0, 0}, all.Value, uint16_t(all.Value + 1)};
        Cards.emplace(CardPickerLook{"SplitMenu", SplitMenuZones::Colours, 100, allButton}, std::ssize(Parts),
                      [this](BillCard& card, Point at, uint16_t n) { card.Draw(at, Parts[n], {.Value = n}); });
    }

    void Turn(EventRecord& event) override { Screen_FollowKey(event); }
    bool TakesKeys() const override { return true; }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return GoBack();
        if (!Cards->On(event)) return;
        if (!std::ranges::all_of(Parts, [](auto& part) { return Track_Exists(part.Kind, part.Number); }))
            return ListAnew(event);
        const std::vector<int> chosen = Cards->Chosen();
        if (chosen.size() > 1 && !std::ranges::all_of(chosen, [this](int card) { return MayTake(Parts[card]); }))
            return void(TellNotAllowed(TheSale, Right::AllTables));
        // Rejoin gives the number of the joined bill, or 0 when it failed, which leaves the cards
        // up with a message.
        if (const uint16_t number = chosen.size() == 1 ? +Parts[chosen[0]].Number : Rejoin(chosen)) return Open(number);
        Tell(SaleSays::NotNow);
    }

    // One of them may have been given to a colleague.
    bool MayTake(const TrackHeader& part) const {
        const uint16_t waiter = TheSale.Bill.CurrentOperator;
        return Waiter_MayOpen(waiter, part) || Waiter_MayClear(waiter, part);
    }

    // What is ordered for a guest who has paid at another till would be on a bill that no list shows.
    void ListAnew(EventRecord& event) {
        Tell(SaleSays::NotNow, {Word("another till has changed it")});
        // Enter finds a parameter of 0 next time and so takes the table from these two fields.
        event.TrackKind = Table.Kind;
        event.TrackNumber = Table.Number;
        Screen_GoTo(event, Screens::SplitMenu);
    }

    uint16_t Rejoin(std::span<const int> chosen) {
        uint16_t mask = 0;
        // The top four bits of a number hold the part, counted from 1. Parts 1 and 3 set bits 0
        // and 2, a mask of 5.
        for (const int card : chosen) mask |= 1 << ((Parts[card].Number >> 12) - 1);
        // A copy, so that the sale's own bill stays as it is until Open puts it away.
        TrackRecord joined = TheSale.Bill;
        return Bills().Rejoin(Table, mask, joined);
    }

    void GoBack() {
        Macro_End();
        if (TheSale.Bill.RowCount == 0) return Screen_GoTo(TheSale.Event, Screens::Sales);
        Reg_LeaveTable(TheSale.Event, TheSale.Bill, TheSale.Entry);
    }

    // The current bill has to be put away before Track_New replaces it. If an empty one can't be,
    // nothing is opened.
    void Open(uint16_t number) {
        if (TheSale.Bill.RowCount)
            Table_Leave(TheSale.Bill);
        else if (!Table_PutAway(TheSale.Bill))
            return Tell(KeySays::ServerBusy), Screen_GoTo(TheSale.Event, Screens::Sales);
        Track_New(TheSale.Bill, TheSale.Entry);
        TheSale.Entry.Number = number;
        // Set before the table is opened: if NextScreen differs afterwards, opening has led
        // elsewhere and no page may be posted.
        Screen_GoTo(TheSale.Event, Screens::Sales);
        if (!Reg_OpenTypedTable(TheSale, Table.Kind)) return Macro_End();
        if (TheSale.Event.NextScreen != Screens::Sales) return;
        // Taken out, so that the page is followed once only.
        const uint16_t page = std::exchange(TheSale.Event.FollowUpPage, 0);
        Screen_Post(TheSale.Event, Screens::Sales, static_cast<uint8_t>(Command::LinkPage), 0, page, page);
    }

    Sale& TheSale;
    BillKey Table;
    std::deque<TrackRecord> Parts;
    std::optional<CardPicker> Cards;
};

} // namespace

void SplitMenu_Screen(Sale& sale) { SplitMenu(sale).Run(sale.Event); }
