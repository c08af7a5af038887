/*
 * Shows one card for each seat that pays for an item and turns the chosen cards into row marks on
 * the real bill. The constructor works out the payers on a copy, the cards are drawn from that
 * copy, and confirming carries the choice back by row index. Both ways out lead to the table
 * split, with the number of chosen seats or 0.
 */
#include "sale/share/ShareScreens.h"

#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "gui/screen/WatchedScreen.h"
#include "sale/screen/OrderView.h"
#include "sale/share/CardPicker.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/SeatSplitZones.h"

#include <set>

namespace {

class SeatSplit : public Screen {
public:
    explicit SeatSplit(TrackRecord& bill) : Bill(bill), Shown(bill) {
        std::set<uint8_t> seats;
        for (int i = 0; i < bill.RowCount; ++i) {
            TrackRow& row = Shown.Row[i];
            // Overwritten in the copy only, so the real rows keep the seat they were ordered for.
            // Seat 0 gets no card.
            row.Seat = Row_SeatOfPayer(bill, i);
            if (Is(row, RowType::Item) && row.Seat) seats.insert(row.Seat);
        }
        Seats.assign(seats.begin(), seats.end());
    }

private:
    void Enter(EventRecord& event) override {
        // Going back leaves this 0 as the answer.
        event.ScreenParam = 0;
        SaleView().Hide();
        Cards.emplace(CardPickerLook{"SeatSplit", SeatSplitZones::Colours, 200}, std::ssize(Seats),
                      [this](BillCard& card, Point at, uint16_t n) { Draw(card, at, n); });
    }

    void Draw(BillCard& card, Point at, uint16_t n) {
        // Cards count from 0 without gaps, seats may not: with seats 2 and 5, card 1 is seat 5.
        const uint8_t seat = Shown.ShownSeat = Seats[n];
        card.Draw(at, Shown, {.Value = n, .Rows = [seat](const TrackRow& row) { return row.Seat == seat; }});
    }

    void Turn(EventRecord& event) override { Screen_FollowKey(event); }
    bool TakesKeys() const override { return true; }

    void On(EventRecord& event) override {
        if (Cards->On(event))
            event.ScreenParam = MarkChosen();
        else if (event.Code != ZoneCode::Back)
            return;
        Screen_GoTo(event, Screens::TableSplit);
    }

    uint16_t MarkChosen() {
        std::set<uint8_t> chosen;
        for (const int card : Cards->Chosen()) chosen.insert(Seats[card]);
        Track_ClearMarks(Bill);
        // Row i is the same row in both records, as neither gains or loses rows while the screen
        // runs.
        for (int i = 0; i < Bill.RowCount; ++i) Track_Mark(Bill, i, chosen.contains(Shown.Row[i].Seat));
        return static_cast<uint16_t>(chosen.size());
    }

    TrackRecord& Bill;
    TrackRecord Shown; // with the seats of those who pay
    std::vector<uint8_t> Seats;
    std::optional<CardPicker> Cards;
};

} // namespace

void SeatSplit_Screen(Sale& sale) { SeatSplit(sale.Bill).Run(sale.Event); }
