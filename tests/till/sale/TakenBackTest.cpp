// Whatever a waiter takes back, the owner reads in the evening by name and amount.
#include "bill/KitchenSplit.h"
#include "bill/SalesDesk.h"
#include "bill/TrackIndex.h"
#include "core/DateTime.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "platform/Paths.h"
#include "reports/Books.h"
#include "reports/closing/EraseBills.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "till/Books.h"
#include "till/ForeignMoney.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/MenuSelectionZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

#include <fstream>

namespace {

// These numbers name records in the till's own setup, so a story can reach an item, a document or
// a key without its label. The amounts are whole cents, and the expected sums are built from them:
// 210 + 420 + 460 gives the 1090 that the test of a cancelled bill looks for.
constexpr uint32_t OnAccount = 12;
constexpr int32_t Noisette = 210, Cappuccino = 420, Viennois = 460, Steak = 1790;
constexpr uint16_t ListUp = 221;
constexpr uint16_t Egg = 701, Duck = 804, Tart = 1101;
constexpr uint16_t HotDrinks = 1;

// These are a waiter's gestures as named steps, so that the stories read like an evening at the
// till. Each step presses keys through the till in At and leaves it on some screen; the next step
// relies on that screen. Lines are counted from 0 as they stand in the list at that moment, so
// taking one back moves those below it up.
class Hand : public Serving {
public:
    using Serving::Serving;

    // The touch marks the line and Clear then acts on what is marked. Without the touch first,
    // Clear would be about something else: pressed twice with nothing marked it erases the bill,
    // as EraseAll does.
    void TakeBackLine(int line) {
        TouchLine(line);
        At.TouchKey(Command::Clear);
    }
    // Nothing is typed in front of the key, which is why the second press means a single piece. On
    // a line of three this takes back two; on a dish in a menu the stories use it to drop the
    // supplement, as with 33.00 becoming 27.00.
    void LowerLine(int line) { // to one piece
        TouchLine(line);
        PressTwice(Command::Quantity);
    }
    // Works only while the till asks for a reason, which the tests switch on with ReasonOnRefund.
    // Until Ok is touched the question stays open and the next key would land in it.
    void SayWhy() {
        At.TouchText("Client parti");
        At.TouchButton(ListSelectionZones::Ok);
    }
    // The carriage return ends the typed text. The stories use this on a line that was already
    // sent, so that it is cooked anew; its pieces must still count as served afterwards.
    void TellCook(int line) {
        TouchLine(line);
        At.TouchKey(Command::InfoLine);
        At.Type("Hurry\r");
    }
    // No line may be marked when this begins, or the first Clear would be for that line alone. The
    // answer confirms the question that the till puts before a whole bill goes.
    void EraseAll() {
        PressTwice(Command::Clear);
        At.Answer(true);
    }
    void Send() { At.TouchKey(Command::Done); }
    // Done sends the order and leaves the table, so it has to be opened again before anything can
    // be keyed or taken back there. Lines that were open before this count as ordered after it.
    void SendAndGoOn() { // at the same table
        Send();
        OpenTable("5");
    }
    // The printer's state is a file that is written before the order goes out. Each stream is a
    // temporary that closes at the end of its statement, so the text is on disk before the next
    // step. The state returns to ready before the table is opened again, or later tickets would
    // meet the same missing paper.
    void SendWithoutPaper(const std::string& printer) {
        const std::string state = Root_Folder() + "/host/devices/" + printer + ".prn.state";
        std::ofstream(state) << "paper end";
        Send();
        EXPECT_TRUE(At.Shows("no paper"));
        At.Answer(true);
        std::ofstream(state) << "ready";
        OpenTable("5");
    }
    void Receive() { At.TouchKey(Command::Document, Receipt); }

    // Left: three Noisettes and a Café viennois. Taken back: a Cappuccino that was ordered, and two that weren't.
    void ServeTable5() {
        OpenTable("5");
        Sell("Coffee", "Noisette", "3");
        Sell("Coffee", "Cappuccino");
        Sell("Coffee", "viennois");
        SendAndGoOn();
        Sell("Coffee", "Cappuccino", "2");
        TakeBackLine(3);
        TakeBackLine(1);
        SendAndGoOn();
    }
    void OrderAtTable5(std::string_view group, std::string_view item, std::string_view quantity = "") {
        OpenTable("5");
        Sell(group, item, quantity);
        SendAndGoOn();
    }
    void OrderTwoCoffees() {
        OpenTable("5");
        Sell("Coffee", "Noisette");
        Sell("Coffee", "viennois");
        SendAndGoOn();
    }
    // The price is typed before the quantity and both before the key that sells. An empty quantity
    // types nothing and gives one piece; "2500" with "4" gives 100.00. The stories expect such
    // menus never to count as ordered, even after they were sent, because nobody cooks them.
    void SellDayMenu(std::string_view price, std::string_view quantity = "") {
        Type(price);
        At.TouchKey(Command::Price);
        Type(quantity);
        Post(Command::DayMenu);
    }
    void SellByDepartment() { // three pieces for 30.00
        Type("3");
        At.TouchKey(Command::Quantity);
        Type("1000");
        At.TouchKey(Command::Price);
        Post(Command::Department, HotDrinks);
    }
    // Both numbers wait for the item key that follows. A price of "0" is expected to leave the
    // item at its own 4.20, while "100" sells it for 1.00 and puts the missing 3.20 into the
    // report.
    void SellCappuccinoFor(std::string_view price, std::string_view quantity = "") { // typed in front of its key
        At.TouchText("Coffee");
        Type(price);
        At.TouchKey(Command::Price);
        Type(quantity);
        At.TouchText("Cappuccino");
    }
    void SellLineFor(const char* price) {
        TouchLine(0);
        Type(price);
        At.TouchKey(Command::Price);
        At.TouchKey(Command::Done);
    }
    // Only the time of day moves, the date stays. Set the hour before selling an item that is
    // charged by the minute, as its start is taken from this clock: sold at 10 and looked at after
    // 12 it has run for 120 minutes.
    void SetHour(uint8_t hour) {
        At.Do([=] {
            PackedClock now = Clock_ReadPacked();
            now.Hour = hour, now.Minute = 0, now.Second = 1;
            Clock_SetPacked(now);
        });
    }
    // A discount of 100 percent is something else than an offer: the line keeps its price and a
    // discount stands beside it. The last key leads back from the page of functions to the items,
    // without which the next item could not be found by its text.
    void GiveAway() {
        Function("100", Command::PercentDiscount);
        At.TouchKey(Command::LinkPage);
    }
    // The mark makes the difference between one line and the whole bill, since OfferAll presses
    // the same keys in both cases. Doing this a second time on a gift makes the guest pay for it
    // again.
    void OfferLine(int line) {
        TouchLine(line);
        OfferAll();
    }
    void OfferAll() { // or what is marked
        Function(Command::Offer);
        At.TouchAt({575, 125}); // the first choice
        At.TouchKey(Command::LinkPage);
    }
    // Unlike OfferLine this writes the dish off, and the report has it as Broken under the name of
    // who did it. Its price is gone from the total, yet taking the line back later must still tell
    // the full price.
    void GiveLineAway(int line) { // for a reason
        TouchLine(line);
        Post(Command::BillRows);
        At.Touch(OfferedRowZones::Reason);
    }
    // Item 103 is the Noisette. From here on its 2.10 is the price of one minute, so an hour costs
    // 60 x 2.10 = 126.00. The record is read first because writing stores the record as a whole,
    // and only one field may change.
    void ChargeNoisetteByTheMinute() {
        At.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(103));
            item.Record.TimerMode = 3;
            EXPECT_TRUE(item.Write());
        });
    }
    // The card costs 20.00 and what the guest orders is counted against it, so the total stays at
    // 20.00 until he has had more than that. The card is programmed each time, which lets a story
    // sell two of them.
    void SellDrinkCard() {
        At.Do(ProgramDrinkCard);
        At.TouchText("Coffee");
        Post(Command::Item, DrinkCard);
    }
    void CountCovers(std::string_view guests) {
        Type(guests);
        Post(Command::Covers);
    }
    // Covers have to be counted before the bread is sold, because the key takes its quantity from
    // them: four guests at 2.50 make 10.00. Counting fewer later lowers that line, so CountCovers
    // alone is enough to take bread back.
    void ServeBread(std::string_view guests) {
        At.Do([] { ProgramCoverCharge(13, "Bread", 250); });
        CountCovers(guests);
        At.TouchText("Bread");
    }
    void SellMenu() { // for 27.00
        constexpr uint16_t menu = 851;
        Post(Command::Item, menu);
        for (const uint32_t part : {701, 805, 1102}) At.TouchKey(Command::Item, part);
        At.TouchKey(Command::Done);
    }
    // The sum is 5.90 + 19.50 + 6.90. Pressing the quantity key with nothing typed turns the three
    // lines into the menu, which is then 5.30 cheaper; that difference is what many stories after
    // the pre-bill look for.
    void OrderParts() { // 32.30 for what the set menu has for 27.00
        OpenTable("5");
        At.TouchText("Starters");
        At.TouchKey(Command::Item, Egg);
        Sell("Mains", "Confit");
        Sell("Desserts", "Tarte citron");
    }
    // One record serves as charge or discount, as amount or percentage. A value of 300 is 3.00 as
    // an amount and 3 % as a percentage, so 21.60 bears 64.8 cents, rounded to 65. The kind picks
    // the group of tables that gets it; kind 2 is the one that MoveToParcel moves to.
    void ChargeForService(uint8_t kind = 0, bool isDiscount = false, bool isPercentage = false) { // 3.00 at each table
        At.Do([=] {
            constexpr uint16_t service = 14;
            CDiscountCursor charge;
            charge.Record.IsAmount = !isPercentage;
            charge.Record.IsDiscount = isDiscount;
            charge.Record.Value = 300;
            EXPECT_TRUE(charge.Write(service));
            CTrackSetupCursor tables = TrackSetup_Of(kind);
            tables.Record.DiscountSurcharge = service;
            EXPECT_TRUE(tables.Write());
        });
    }
    // Printing the pre-bill leaves the table, so it is opened again. What stands on that paper has
    // been read by the guest, and whatever becomes cheaper after this call has to appear in the
    // report.
    void HandOutPreBill() {
        At.TouchKey(Command::Document, PreBill);
        OpenTable("5");
    }
    // Written under number 1 every time, so a later call takes the place of the rule before it and
    // a story has one offer at a time. The value() throws if the rule can't be read, which keeps a
    // mistyped rule from passing as no offer at all.
    void Offer(const char* rule) { // from now on
        At.Do([=] {
            CPromotionCursor promotion;
            promotion.Record = {"Happy hour", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            EXPECT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse(rule).value()}));
        });
    }
    // The order of steps is the point: the paper shows the full 19.50, and only then does the rule
    // begin that takes half of it. Were the offer made first, the guest would have read 9.75 and
    // nothing would be missing.
    void HandOutBeforeHappyHour() { // 19.50 for a Confit, at table 5
        OpenTable("5");
        Sell("Mains", "Confit");
        HandOutPreBill();
        Offer("1;X;P0Q=1;%*50;");
    }
    // The kind of the new place stands in the upper 16 bits of the last number and its own number,
    // 5, in front of it. The till asks before it moves the bill and then wants a text, which the
    // carriage return ends.
    void MoveToParcel() {
        At.Do([&] { Screen_Post(At.Records().Event, SameScreen, uint8_t(Command::Track), 0, 5, 2 << 16); });
        At.Answer(true);
        At.Type("Bob\r");
    }
    // Four menus of the day for 100.00 and three pieces of a department for 30.00, and a Cappuccino that the guest has
    // never read of.
    void HandOutWhatIsNeverCooked() {
        OpenTable("5");
        SellDayMenu("2500", "4");
        SellByDepartment();
        Sell("Coffee", "Cappuccino");
        TakeBackLine(2);
        HandOutPreBill();
    }
    // The line then has five pieces of which two are served and three are new. It is the case
    // where one line has to be divided in the report.
    void AddToServedLine() { // of two Cappuccinos, three more
        OrderAtTable5("Coffee", "Cappuccino", "2");
        ChangeLine(0, "5");
    }
    void ServeSecondGuest() { // where guests pay one by one
        At.Do([] { SetupEdit()->BistrotDocument = 1; });
        Sell("Coffee", "Cappuccino");
        Function(Command::Seat);
        At.TouchKey(Command::Seat);
        At.TouchKey(Command::LinkPage);
        Sell("Coffee", "Noisette");
        Sell("Coffee", "viennois");
    }
    // The till asks how a steak is to be cooked, and goes on asking while there are steaks without
    // an answer. The loop answers until the question is gone; otherwise the order could not be
    // sent.
    void ServeSteaks(std::string_view quantity) {
        OpenTable("5");
        Sell("Mains", "Steak", quantity);
        while (At.Shows("Saignant")) At.TouchText("Bleu");
        SendAndGoOn();
    }
    // The line is chosen first, so the modifier waits on its screen for Ok. ModifyNewest marks
    // nothing and needs no Ok, which is why the two can't stand in for each other.
    void Modify(int line, std::string_view modifier) {
        TouchLine(line);
        Function(Command::Modifier);
        At.TouchText(modifier);
        At.TouchButton(MenuSelectionZones::Ok);
        At.TouchKey(Command::LinkPage);
    }
    // Goes to the newest line that is still on the bill. When a later line was taken back just
    // before, that is an older and perhaps served dish, and several stories sell and take back a
    // coffee for this reason alone.
    void ModifyNewest(std::string_view modifier) {
        Function(Command::Modifier);
        At.TouchText(modifier);
        At.TouchKey(Command::LinkPage);
    }
    // Ends on the page of functions. A caller that wants to sell by an item's text has to press
    // the key back to the items itself.
    void TakeOffModifier() { // of the first line
        TouchLine(0);
        Function(Command::Modifier);
        At.TouchButton(MenuSelectionZones::Delete);
        At.TouchButton(MenuSelectionZones::Ok);
    }
    // The new table has never been sent, so the steak counts as a quickly erased line and not as a
    // whole bill. The bill is empty but still open, and the amount waits to be told until
    // something else closes the table.
    void TakeBackOnlySteak() { // which leaves the table open
        OpenTable("5");
        Sell("Mains", "Steak");
        At.TouchText("Bleu");
        TakeBackLine(0);
        EXPECT_EQ(Bill().RowCount, 0);
    }
    void Hold(int line) {
        TouchLine(line);
        Post(Command::HoldAndFire);
    }
    // Leaves the till on the guest's part, not at the table. The caller either prints his document
    // or orders more for him, and then touches Leave to get back to the others.
    void GiveGuest(const char* item) { // on the screen where a table is divided
        At.TouchKey(Command::Store);
        At.TouchText(item);
        At.TouchButton(SplitKeys::MoveToPart);
    }
    // Part 1 comes before part 0. The number also serves as a condition: after part 1 the table is
    // touched to bring the rest back, and after part 0 nothing is left to open. The part is chosen
    // only where the till shows the choice, as it may have opened one by itself.
    void PayTwoParts() {
        for (const uint16_t part : {1, 0}) {
            if (At.Screen() == Screens::SplitMenu) At.TouchButton(part), At.TouchButton(100);
            Receive();
            if (part) Table_Touch(At, 5);
        }
    }
};

// Voided is what had been ordered, AfterNote what stood on a pre-bill without being ordered,
// QuickErased the rest. Late discounts, offers and lost service charges after a pre-bill belong to
// QuickErased too. WholeBills is no fourth share but the value of a bill at the moment it was
// erased, so it overlaps the others: Noisette ordered, Cappuccino new, all erased gives 210, 0,
// 420 and 630.
struct TakenBackStory {
    const char* Name;
    void (*Play)(Hand&);
    int32_t Voided, AfterNote, QuickErased, WholeBills;
};

// The lambdas capture nothing and so become plain function pointers, which lets the table be
// constexpr. Each name also becomes the name of a test after everything but letters and digits is
// removed, so two stories must differ in more than spaces and commas.
constexpr TakenBackStory Stories[] = {
    {"a counter sale, line by line",
     [](Hand& w) {
         for (const char* item : {"Noisette", "Cappuccino", "viennois"}) w.Sell("Coffee", item);
         // The line below moves up to 0 each time. Only the last step empties the sale, so the
         // whole bill is worth the 4.60 of the viennois, while all 10.90 were quickly erased.
         for (int i = 0; i < 3; i++) w.TakeBackLine(0);
     },
     0, 0, Noisette + Cappuccino + Viennois, Viennois},
    {"a menu that was all of a counter sale",
     [](Hand& w) {
         w.SellMenu();
         w.TakeBackLine(0);
     },
     0, 0, 2700, 2700},
    {"a pair that was all of a counter sale",
     [](Hand& w) {
         w.Post(Command::Item, 853);
         w.At.TouchText("Faisselle");
         w.At.TouchText("Tarte citron");
         w.TakeBackLine(0);
     },
     0, 0, 620, 620},
    {"a menu that was all of a table's order",
     [](Hand& w) {
         w.OpenTable("5");
         w.SellMenu();
         w.SendAndGoOn();
         w.TakeBackLine(0);
     },
     2700, 0, 0, 2700},
    {"the only dish of a table, below the head of its course",
     [](Hand& w) {
         w.OpenTable("5");
         w.Post(Command::CourseLevel);
         w.Sell("Mains", "Confit");
         w.SendAndGoOn();
         w.TakeBackLine(1);
     },
     1950, 0, 0, 1950},
    {"a coffee that was taken to guests who have their pre-bill, before it was ordered",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.At.TouchKey(Command::Document, Serving::PreBill);
         w.Sell("Coffee", "Cappuccino");
         w.OpenTable("5");
         w.At.Answer(true);
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 0, Cappuccino, 0},
    {"a table of which the kitchen knows a half",
     [](Hand& w) {
         w.OrderAtTable5("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.EraseAll();
     },
     Noisette, 0, Cappuccino, Noisette + Cappuccino},
    {"fewer pieces of a line",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "3");
         w.LowerLine(0);
         w.Receive();
     },
     0, 0, 2 * Cappuccino, 0},
    {"fewer pieces of a line, with a price typed behind their number",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "3");
         w.TouchLine(0);
         w.Type("1");
         w.At.TouchKey(Command::Quantity);
         w.Type("200");
         w.At.TouchKey(Command::Price);
         w.Send();
         // A price typed after the quantity is not taken over: the remaining piece costs its usual
         // 4.20, and only the two missing pieces are told.
         EXPECT_EQ(w.Bill().RunningTotal, Cappuccino);
         w.Receive();
     },
     0, 0, 2 * Cappuccino, 0},
    {"a served dish, in whose place a child's portion is ordered",
     [](Hand& w) {
         w.OrderTwoCoffees();
         w.TakeBackLine(0);
         w.Sell("Mains", "Entrec");
         w.Function(Command::Modifier);
         w.At.TouchText("Enfant");
         w.Receive();
     },
     Noisette, 0, 0, 0},
    {"fewer pieces of a served line, then the rest",
     [](Hand& w) {
         w.OrderAtTable5("Coffee", "Cappuccino", "5");
         // Four pieces go here for 16.80 and the last one with the whole bill for 4.20. Together
         // that is 5 x 4.20, and the bill is worth only what was still on it.
         w.LowerLine(0);
         w.EraseAll();
     },
     5 * Cappuccino, 0, 0, Cappuccino},
    {"a served dish, before fewer are wanted of those that wait for their course",
     [](Hand& w) {
         w.OrderAtTable5("Coffee", "Cappuccino");
         w.Sell("Coffee", "Cappuccino", "3");
         w.Hold(1);
         w.SendAndGoOn();
         w.TakeBackLine(0);
         w.LowerLine(0);
         w.Receive();
     },
     Cappuccino, 0, 2 * Cappuccino, 0},
    {"four of five served dishes, before the fifth becomes part of a menu",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Starters", "Terrine");
         w.Sell("Mains", "Confit", "5");
         w.Sell("Desserts", "Tarte citron");
         w.SendAndGoOn();
         w.LowerLine(1);
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 2700);
         w.Receive();
     },
     4 * 1950, 0, 0, 0},
    {"fewer pieces of a served dish with what belongs to it",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Entrec", "3");
         w.Function(Command::Modifier);
         w.At.TouchText("Grande faim");
         w.SendAndGoOn();
         // The extra of 3.00 belongs to every piece, so two pieces fewer take 2 x 29.00 with them.
         w.LowerLine(0);
         w.Receive();
     },
     2 * (2600 + 300), 0, 0, 0},
    {"served steaks of which one was taken back and the others are cooked anew",
     [](Hand& w) {
         w.ServeSteaks("3");
         // The one steak is voided here, before the cooking is changed. The new ticket for the
         // other two must reach the kitchen without being counted as a second loss.
         w.ChangeLine(0, "2");
         w.Modify(0, "Saignant");
         w.Send();
         EXPECT_NE(Books_Of(w.At).Kitchen.back().find("Saignant"), std::string::npos);
         w.OpenTable("5");
         EXPECT_EQ(w.Bill().RunningTotal, 2 * Steak);
         w.Receive();
     },
     Steak, 0, 0, 0},
    {"a served steak that is cooked anew, of which more and then fewer are wanted",
     [](Hand& w) {
         w.ServeSteaks("1");
         w.TellCook(0);
         // One piece is served, three are added and two of these go again. They are new, so they
         // are quickly erased, and the ticket asks for the two that remain.
         for (const char* pieces : {"4", "2"}) w.ChangeLine(0, pieces);
         w.Receive();
         EXPECT_NE(Books_Of(w.At).Kitchen.back().find(" 2 x Steak"), std::string::npos);
     },
     0, 0, 2 * Steak, 0},
    {"served steaks of which one was taken back, and more when the others are cooked anew",
     [](Hand& w) {
         w.ServeSteaks("5");
         w.ChangeLine(0, "4");
         w.TellCook(0);
         // Four pieces were left and all of them are served, although the cook was told of them
         // again. Going down to one voids three more, with the earlier one 4 x 17.90. The second
         // ticket has to name the first piece that was taken away before it asks for anything new.
         w.ChangeLine(0, "1");
         w.Receive();
         EXPECT_NE(Books_Of(w.At).Kitchen.at(1).find("-1 x Steak"), std::string::npos);
     },
     4 * Steak, 0, 0, 0},
    {"a served steak that is cooked anew and taken back at once",
     [](Hand& w) {
         w.ServeSteaks("1");
         w.Sell("Coffee", "Noisette");
         w.Modify(0, "Saignant");
         // The change was not sent yet, but the steak itself was. A line that waits to be cooked
         // anew must not pass for a new one, or a served dish could vanish as a slip of the
         // finger.
         w.TakeBackLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette);
         w.Receive();
     },
     Steak, 0, 0, 0},
    {"what was added to a dish that nobody has heard of",
     [](Hand& w) {
         w.Sell("Mains", "Entrec");
         w.ModifyNewest("Grande faim");
         w.TakeOffModifier();
         EXPECT_EQ(w.Bill().RunningTotal, 2600);
         w.Receive();
     },
     0, 0, 300, 0},
    {"fewer guests, after their covers were moved into a course",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.ServeBread("4");
         w.TouchLine(0);
         w.Post(Command::CourseLevel);
         w.CountCovers("2");
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 2 * 250);
         w.Receive();
     },
     0, 0, 2 * 250, 0},
    {"just before the table is divided into equal parts, which waits for the order",
     [](Hand& w) {
         w.OrderAtTable5("Coffee", "Cappuccino", "4");
         w.Sell("Coffee", "Noisette");
         w.TakeBackLine(1);
         w.Type("2");
         // Two presses ask for equal parts, which the till refuses until the order is sent. The
         // Noisette was taken back already, and its 2.10 must survive the refusal and reach the
         // report with the receipt.
         w.PressTwice(Command::Store);
         EXPECT_TRUE(w.At.Shows("Send the order first"));
         w.At.Answer(true);
         w.Receive();
     },
     0, 0, Noisette, 0},
    {"steaks that nobody has heard of, with what stands behind their cooking",
     [](Hand& w) {
         w.Sell("Mains", "Steak", "3");
         while (w.At.Shows("Saignant")) w.At.TouchText("Bleu");
         w.Post(Command::Modifier, 7); // 3.00 more
         w.LowerLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, Steak + 300);
         w.Receive();
     },
     0, 0, 2 * (Steak + 300), 0},
    {"one of two served dishes, with what was added since",
     [](Hand& w) {
         w.OrderAtTable5("Mains", "Entrec", "2");
         w.Sell("Coffee", "Cappuccino");
         w.TakeBackLine(1);
         // The coffee is gone, so the extra goes to the served Entrecôte above it and is not sent.
         // Lowering that line voids one piece with its new extra, 26.00 + 3.00, because the dish
         // it belongs to was served.
         w.ModifyNewest("Grande faim");
         w.LowerLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, 2600 + 300);
         w.Receive();
     },
     2600 + 300, 0, Cappuccino, 0},
    {"a subtotal, of which nothing was sold",
     [](Hand& w) {
         w.Sell("Coffee", "Noisette");
         w.Function(Command::Subtotal);
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 0, 0, 0},
    {"more guests where one pays apart, whom the table never had",
     [](Hand& w) {
         w.OrderTwoCoffees();
         w.GiveGuest("Noisette");
         w.At.TouchKey(Command::LinkPage);
         w.ServeBread("4");
         // The guest's part is joined to the table again with four covers that the table never
         // had. Going from none to four is more, not fewer: 2.10 + 4.60 + 10.00, and nothing to
         // tell.
         w.Send(); // back to the table
         w.At.TouchButton(SplitKeys::Leave);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + Viennois + 4 * 250);
         w.Receive();
     },
     0, 0, 0, 0},
    {"fewer guests after the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.ServeBread("4");
         w.HandOutPreBill();
         // Two covers fewer are 5.00. They stood on the paper and were not ordered from a kitchen,
         // so they belong to what was voided after the note.
         w.CountCovers("2");
         w.Receive();
     },
     0, 2 * 250, 0, 0},
    {"a served dish made cheaper by a modifier",
     [](Hand& w) {
         w.OrderAtTable5("Mains", "Entrec");
         w.Sell("Coffee", "Cappuccino");
         w.TakeBackLine(1);
         w.Function(Command::Modifier);
         // The child's portion takes 30 % off 26.00, which is 7.80. A cheaper modifier on a served
         // dish counts like a piece taken back.
         w.At.TouchText("Enfant");
         w.Receive();
     },
     780, 0, Cappuccino, 0},
    {"served drinks, to which more were added while the bar had no paper",
     [](Hand& w) {
         w.OrderTwoCoffees();
         w.ChangeLine(0, "3");
         w.SendWithoutPaper("bar");
         // The bar printed one Noisette and could not print the two others. All three count as
         // ordered, since the order was sent even if the paper was missing: 6.30.
         w.TakeBackLine(0);
         w.Receive();
     },
     3 * Noisette, 0, 0, 0},
    {"a dish that one of its two printers has printed",
     [](Hand& w) {
         w.At.Do([] {
             CPluCursor duck;
             duck.Read(Duck);
             // Both printers are to get the duck, one bit for each. The kitchen has no paper and
             // the bar prints, so the dish counts as ordered. Its cook never had a ticket, and
             // must not get one that calls back something unknown to him.
             duck.Record.PrinterMask = 3;
             EXPECT_TRUE(duck.Write());
         });
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Sell("Mains", "Confit");
         w.SendWithoutPaper("kitchen");
         w.TakeBackLine(1);
         w.Receive();
         EXPECT_TRUE(Books_Of(w.At).Kitchen.empty()) << "its cook never had it";
     },
     1950, 0, 0, 0},
    {"pieces that were added to a served line",
     [](Hand& w) {
         w.AddToServedLine();
         // Five pieces go down to one. The three new ones go first for 12.60 as quickly erased,
         // then one of the two served for 4.20 as voided. The other way round the owner would read
         // of served drinks that are still on the bill.
         w.LowerLine(0);
         w.Receive();
     },
     Cappuccino, 0, 3 * Cappuccino, 0},
    {"pieces that were added to a served line and sent",
     [](Hand& w) {
         w.AddToServedLine();
         // Once sent, the added pieces are no different from the first two, so all four that go
         // are voided for 16.80. The bar gets three tickets: the first order, the three more, and
         // what was taken back.
         w.Send();
         const Books books = Books_Of(w.At);
         EXPECT_EQ(books.Bar.size(), 2u);
         EXPECT_NE(books.Bar.back().find(" 3 x Cappuccino"), std::string::npos) << books.Bar.back();
         w.OpenTable("5");
         w.LowerLine(0);
         w.Receive();
         EXPECT_EQ(Books_Of(w.At).Bar.size(), 3u) << "told of what was taken back only";
     },
     4 * Cappuccino, 0, 0, 0},
    {"a counter sale that has waited for its waiter",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "5");
         w.Sell("Coffee", "Noisette");
         // Leaving the till sends what the sale has so far, and the waiter logs in again with his
         // code. From then on the coffees count as ordered although there is no table: four go
         // with the quantity and the last with its line.
         w.Function(Command::Quit);
         w.At.Type("1234\r");
         w.LowerLine(0);
         w.TakeBackLine(0);
         w.Receive();
     },
     5 * Cappuccino, 0, 0, 0},
    {"a sale that began with a guest's winnings",
     [](Hand& w) {
         w.At.Do(Serving::WinningsPayWithCard);
         w.Type("300");
         w.At.TouchKey(Command::Payment, Serving::Card);
         w.Sell("Coffee", "Cappuccino", "5");
         w.TakeBackLine(0);
         w.Receive();
         EXPECT_EQ(w.Bill().RowCount, 0);
     },
     0, 0, 5 * Cappuccino, 0},
    {"a sale that the bar has made is no refund",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "5");
         w.Function(Command::Quit);
         w.At.Type("1234\r");
         w.LowerLine(0);
         w.Sell("Coffee", "Noisette");
         // The sale is refused as a refund both with the served coffee still on it and with only
         // the new one left. The last served piece goes between the two tries, so its mark must
         // outlast the line; otherwise the second try would turn a sale the bar made into money
         // paid out.
         for (int line : {1, 0}) { // also when all of that was taken back
             w.Post(Command::Refund);
             EXPECT_TRUE(w.At.Shows("not paid"));
             w.At.Answer(true);
             if (line) w.TakeBackLine(0);
         }
         w.Receive();
     },
     5 * Cappuccino, 0, 0, 0},
    {"a table that is paid by several documents",
     [](Hand& w) {
         w.ServeTable5();
         w.Type("2");
         w.At.TouchKey(Command::Store);
         w.At.TouchText("Receipt");
         w.At.TouchText("Receipt");
     },
     Cappuccino, 0, 2 * Cappuccino, 0},
    {"a table that is divided equally",
     [](Hand& w) {
         w.ServeTable5();
         Open(w.At, Screens::SplitMenu, 2); // as the key does that is pressed twice
         w.PayTwoParts();
     },
     Cappuccino, 0, 2 * Cappuccino, 0},
    {"a table whose guests pay their lines",
     [](Hand& w) {
         w.ServeTable5();
         w.GiveGuest("viennois");
         w.At.TouchButton(SplitKeys::Document);
         w.At.TouchButton(SplitKeys::Leave);
         // Three Noisettes were left after the viennois was paid. Two go here for 4.20, on top of
         // the 4.20 that ServeTable5 voided. The amounts from before the division must be told
         // once, not again with each guest's document.
         w.LowerLine(0); // which the other guests share
         w.Receive();
         EXPECT_EQ(w.Bill().RowCount, 0);
     },
     Cappuccino + 2 * Noisette, 0, 2 * Cappuccino, 0},
    {"what a guest had ordered beside his part of a table",
     [](Hand& w) {
         w.OrderTwoCoffees();
         w.GiveGuest("Noisette");
         w.At.TouchKey(Command::LinkPage);
         w.Sell("Coffee", "Cappuccino", "3");
         w.TakeBackLine(1);
         w.Send();
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
     },
     0, 0, 3 * Cappuccino, 0},
    {"cheese by weight, on the part of a guest who orders more",
     [](Hand& w) {
         constexpr uint32_t grammes = 5;
         w.OpenTable("5");
         w.Sell("Cheese", "Comté");
         w.At.TouchKey(Command::Modifier, grammes);
         w.Type("250");
         w.At.TouchKey(Command::Modifier, grammes);
         w.SendAndGoOn();
         w.GiveGuest("Comté");
         w.At.TouchKey(Command::LinkPage);
         w.Sell("Coffee", "Noisette");
         w.TakeBackLine(0);
         w.Send();
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
     },
     800, 0, 0, 0},
    {"a guest's part, when the log of his table is full",
     [](Hand& w) {
         w.OrderTwoCoffees();
         // One place is left in the log of the table. The till asks before it takes back a line
         // that it could not note any more, and after a "no" every line must still be there: 2.10
         // + 4.60.
         w.At.Do([&] { w.At.Records().Bill.EventCount = EventRoom - 1; });
         w.GiveGuest("Noisette");
         w.At.TouchAt({860, 49});
         w.At.TouchKey(Command::Clear);
         w.At.Answer(true); // not now
         w.At.TouchButton(SplitKeys::Leave);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + Viennois);
         w.Receive();
     },
     0, 0, 0, 0},
    {"all of a new table, before the waiter joins tables",
     [](Hand& w) {
         w.TakeBackOnlySteak();
         // The empty table is never sent or paid. Leaving it for the plan of the room is the last
         // chance to tell of the 17.90.
         w.At.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
         w.At.TouchKey(Command::ViewTrack);
     },
     0, 0, Steak, 0},
    {"all of a new table, before an old receipt is opened at another one",
     [](Hand& w) {
         w.Sell("Coffee", "Noisette");
         w.Receive();
         w.TakeBackOnlySteak();
         w.Reopen("Noisette", "9");
         w.Receive();
     },
     0, 0, Steak, 0},
    {"money that guests had paid in advance: a part of it, the rest, and with a whole bill",
     [](Hand& w) {
         const auto pay = [&] {
             w.Type("5000");
             w.At.TouchKey(Command::Payment, Serving::Cash);
             w.SendAndGoOn();
         };
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         pay();
         w.TouchLine(1);
         w.Type("2000");
         w.At.TouchKey(Command::Price);
         w.SendAndGoOn();
         w.TakeBackLine(1);
         w.Type("2");
         w.At.TouchKey(Command::Quantity);
         pay();
         w.LowerLine(1);
         w.SendAndGoOn();
         EXPECT_EQ(w.Bill().PaidTotal, 2500);
         w.EraseAll();
     },
     Noisette, 0, 3000 + 2000 + 2500 + 2500, Noisette},
    {"a served line that a new order was joined to",
     [](Hand& w) {
         w.OrderAtTable5("Coffee", "Cappuccino");
         w.Send();
         w.Sell("Coffee", "Noisette");
         w.OpenTable("5");
         w.At.Answer(true);
         w.TakeBackLine(0);
         w.Receive();
     },
     Cappuccino, 0, 0, 0},
    {"a served line and what was to be new when the guests moved",
     [](Hand& w) {
         w.OrderTwoCoffees();
         for (int i = 0; i < 2; i++) w.Sell("Coffee", "Cappuccino"), w.Sell("Coffee", "Noisette");
         w.OpenTable("6");
         w.At.Answer(true);
         for (const int line : {5, 4, 3, 2, 0}) w.TakeBackLine(line);
         w.Receive();
     },
     Noisette, 0, 2 * (Cappuccino + Noisette), 0},
    {"served lines of a bill that was nearly shared",
     [](Hand& w) {
         constexpr uint16_t back = 1;
         w.OrderAtTable5("Coffee", "Cappuccino");
         for (const char* item : {"Noisette", "viennois"}) w.Sell("Coffee", item);
         w.Type("2");
         w.At.TouchKey(Command::Store);
         // Going back leaves the bill undivided, but the order had gone out when the division was
         // asked for. Hence the Noisette counts as voided like the Cappuccino, though no Done was
         // pressed for it.
         w.At.TouchButton(back);
         for (int i = 0; i < 2; i++) w.TakeBackLine(0);
         w.Receive();
     },
     Cappuccino + Noisette, 0, 0, 0},
    {"all that was ordered at joined tables",
     [](Hand& w) {
         w.At.Do([] { EXPECT_TRUE(Bills().Link(LinkAction::Link, std::array<uint16_t, 2>{5, 6})); });
         w.TakeBackOnlySteak();
         w.Send();
     },
     0, 0, Steak, 0},
    {"a dish that waits for its course, made cheaper after the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.Hold(0);
         w.HandOutPreBill();
         // The kitchen has never heard of the dish, as it waits on hold, but the guest has read
         // 19.50. The 30 % of the child's portion, 5.85, therefore count as after the note and not
         // as voided.
         w.Modify(0, "Enfant");
         w.Receive();
     },
     0, 585, 0, 0},
    {"a served dish below a new starter, made to wait and then cheaper",
     [](Hand& w) {
         w.OpenTable("5");
         w.Post(Command::CourseLevel);
         w.Sell("Starters", "Oeuf");
         w.Post(Command::CourseLevel);
         w.Sell("Mains", "Confit");
         w.SendAndGoOn();
         w.Sell("Starters", "Terrine");
         w.TouchLine(4);
         w.Type("1");
         w.Post(Command::CourseLevel);
         w.Hold(4);
         EXPECT_FALSE(w.Bill().Row[4].OnHold) << "the kitchen has it";
         w.Modify(4, "Enfant");
         w.Receive();
     },
     585, 0, 0, 0},
    {"a set menu that was keyed by mistake, above the courses that the kitchen has",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Post(Command::CourseLevel);
         w.Sell("Desserts", "Tarte citron");
         w.SendAndGoOn();
         w.Sell("Menus", "Plateau junior");
         // The menu stands above courses that were sent. Taking it out moves these up again, and
         // they must keep their marks, or the kitchen would be sent the dessert a second time.
         w.TakeBackLine(1);
         w.Send();
         EXPECT_EQ(Books_Of(w.At).Kitchen.size(), 1u) << "nobody has heard of it";
         w.OpenTable("5");
         w.Receive();
     },
     0, 0, 1100, 0},
    {"what nobody prepares, keyed by mistake, above the courses that the kitchen has",
     [](Hand& w) {
         w.At.Do([] {
             CPluCursor coffee;
             coffee.Read(105);
             coffee.Record.PrinterMask = 0;
             // With no printer the coffee is never sent to anyone. It is moved in front of the
             // served dessert and erased there, and may neither be taken for the served line nor
             // leave its own mark on it.
             EXPECT_TRUE(coffee.Write());
         });
         w.OpenTable("5");
         w.Post(Command::CourseLevel);
         w.Sell("Desserts", "Tarte citron");
         w.SendAndGoOn();
         w.Sell("Coffee", "Cappuccino");
         w.TouchLine(2);
         w.Type("0");
         w.Post(Command::CourseLevel); // before all others
         w.TakeBackLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, 690);
         w.Receive();
     },
     0, 0, Cappuccino, 0},
    {"menus of one line, one after the other",
     [](Hand& w) {
         w.Sell("Menus", "du chef", "4");
         // The part is the outer loop because the till asks for the same choice of all four menus
         // before it goes on to the next. The twelve choices are then folded into lines of equal
         // ones by hand, so that one line stands for four menus.
         for (const uint16_t part : {Egg, Duck, Tart})
             for (int menu = 0; menu < 4; menu++) w.At.TouchKey(Command::Item, part);
         w.Send();
         w.At.Do([&] {
             TrackRecord& bill = w.At.Records().Bill;
             Track_FoldEqualLines(bill, {});
             bill.ViewTop = 0;
         });
         w.At.TouchKey(static_cast<Command>(EventCode::Button), ListUp);
         for (int i = 0; i < 2; i++) {
             // Each round takes a single menu out of the line of four, which the two buttons
             // choose and confirm. Two menus at 27.00 make 54.00, with the parts that have no
             // price of their own.
             w.TakeBackLine(0);
             w.At.TouchButton(1);
             w.At.TouchButton(100);
         }
         w.Receive();
     },
     0, 0, 2 * 2700, 0},
    {"a served dish whose price is lowered",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.Sell("Coffee", "Cappuccino");
         w.SendAndGoOn();
         w.SellLineFor("100");
         EXPECT_EQ(w.Bill().RunningTotal, 100 + Cappuccino);
         w.Receive();
     },
     1950 - 100, 0, 0, 0},
    {"a line of a table that was given to somebody else",
     [](Hand& w) {
         w.At.Do([] { SetupEdit()->ReportToOwner = 1; });
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.Sell("Coffee", "viennois");
         w.TakeBackLine(0);
         // The first waiter erased 2.10 before the table changed hands and 4.20 after it. Both
         // count for him, as the report is read for waiter 1, though with this setting the sales
         // count for who has the table.
         w.Post(Command::Operator, 2);
         w.At.Answer(true);
         w.TakeBackLine(0);
         w.Receive();
     },
     0, 0, Noisette + Cappuccino, 0},
    {"a served dish whose price is lowered before it gets more pieces",
     [](Hand& w) {
         w.OpenTable("5");
         for (const char* item : {"Cappuccino", "Noisette"}) w.Sell("Coffee", item);
         w.SendAndGoOn();
         w.SellLineFor("210"); // half of it
         w.TakeBackLine(1);
         // The served Cappuccino was made 2.10 cheaper, which is voided like the Noisette. The
         // second piece takes the lowered price along: nobody has ordered it yet, so its missing
         // 2.10 are quickly erased.
         w.ChangeLine(0, "2");
         EXPECT_EQ(w.Bill().RunningTotal, 2 * 210);
         w.Receive();
     },
     Cappuccino - 210 + Noisette, 0, Cappuccino - 210, 0},
    {"what guests order after the happy hour, on a line of it, but not what they take away",
     [](Hand& w) {
         constexpr uint16_t coffee = 105, takenAway = 9;
         w.At.Do([] {
             CPluCursor item;
             item.Read(coffee);
             item.Record.Prices[1] = 210;
             EXPECT_TRUE(item.Write());
             CModifierCursor list;
             list.Record.Type = ModifierType::PriceLevel;
             list.Record.Value = 2;
             EXPECT_TRUE(list.Write(takenAway) && PriceList_SetActive(1));
         });
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.Send();
         w.At.Do([] { PriceList_SetActive(0); });
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.Post(Command::Modifier, takenAway);
         w.SendAndGoOn();
         // Both lines get two more pieces. On the first, two are sold at 2.10 when the price is
         // 4.20 again, which loses 4.20 in all. On the second 2.10 is the proper price of what is
         // taken away, so nothing is lost there.
         for (int line = 0; line < 2; line++) w.ChangeLine(line, "3");
         EXPECT_EQ(w.Bill().RunningTotal, 6 * 210);
         w.Receive();
     },
     0, 0, 2 * (Cappuccino - 210), 0},
    {"a dish for less than its price, typed in front of its key or as its label",
     [](Hand& w) {
         w.SellCappuccinoFor("100");
         // The scanned label asks 1.00 for the Confit that costs 19.50. A price that comes from a
         // label is compared with the item's own in the same way as a typed one: 3.20 for the
         // coffee and 18.50 here.
         w.Type("2000804001005");
         w.Post(Command::Barcode);
         EXPECT_EQ(w.Bill().RunningTotal, 100 + 100);
         w.Receive();
     },
     0, 0, Cappuccino - 100 + 1950 - 100, 0},
    {"a line that was made dearer than the log of the table can tell",
     [](Hand& w) {
         w.OrderTwoCoffees();
         // At 2,621.44 for each of 64 pieces the line is worth 16,777,216 cents, one more than 24
         // bits can hold. The report is to show 16,777,215, the largest amount that fits, and not
         // one that has wrapped round to almost nothing.
         w.SellLineFor("262144");
         w.TouchLine(0);
         w.Type("64"); // 167,772.16
         w.At.TouchKey(Command::Quantity);
         w.Send();
         w.TakeBackLine(0);
         w.Receive();
     },
     16'777'215, 0, 0, 0},
    {"surcharges that go with their line, are lowered, or make room for a discount",
     [](Hand& w) {
         constexpr uint16_t amount = 3;
         const auto charge = [&](const char* typed, Command key) { w.Type(typed), w.Post(key, amount); };
         w.Sell("Coffee", "Noisette");
         w.Post(Command::Subtotal);
         charge("500", Command::FixedSurcharge);
         w.Sell("Coffee", "Cappuccino");
         // The surcharge of 5.00 belongs to the Noisette and goes with it: 7.10. The same charge
         // on the Cappuccino is lowered to 1.00, for 4.00 more, and then gives way to a discount,
         // for the last 1.00. That makes 12.10; the discount of 0.10 itself is no part of it.
         w.TakeBackLine(0);
         charge("500", Command::FixedSurcharge);
         w.TouchLine(1);
         w.Type("100");
         w.At.TouchKey(Command::Price);
         w.Send();
         EXPECT_EQ(w.Bill().RunningTotal, Cappuccino + 100);
         w.TouchLine(1);
         charge("10", Command::FixedDiscount);
         EXPECT_EQ(w.Bill().RunningTotal, Cappuccino - 10);
         w.Receive();
     },
     0, 0, Noisette + 500 + 400 + 100, 0},
    {"a drink card for 20.00, of which the guest has drunk a part",
     [](Hand& w) {
         for (int i = 0; i < 2; i++) {
             w.SellDrinkCard();
             w.Sell("Coffee", "Cappuccino");
             // The card goes while the coffee stays, so the bill falls from 20.00 to 4.20 and
             // 15.80 are told, not the card's full price. The second round erases card and coffee
             // at once, and then all 20.00 are gone.
             if (i == 0) w.TakeBackLine(0), w.Receive();
         }
         w.EraseAll();
     },
     0, 0, 2000 - Cappuccino + 2000, 2000},
    {"nothing of drink cards, of which guests take more",
     [](Hand& w) {
         w.SellDrinkCard();
         w.ChangeLine(0, "3");
         w.Receive();
     },
     0, 0, 0, 0},
    {"a drink card that stood on the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.SellDrinkCard();
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         w.Sell("Coffee", "Cappuccino");
         EXPECT_EQ(w.Bill().RunningTotal, 2000);
         w.TakeBackLine(2);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + Cappuccino);
         w.Receive();
     },
     0, 0, 2000 - Noisette - Cappuccino, 0},
    {"a drink card that stood alone on the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.SellDrinkCard();
         w.HandOutPreBill();
         w.TakeBackLine(1);
     },
     0, 0, 2000, 2000},
    {"what a drink card on the pre-bill was for, by giving it away",
     [](Hand& w) {
         w.OpenTable("5");
         w.SellDrinkCard();
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         w.OfferLine(0);
         w.OfferLine(2);
         EXPECT_EQ(w.Bill().RunningTotal, 0);
         w.Receive();
     },
     0, 0, 2000, 0},
    {"nothing of a drink card, with a charge for service on both papers",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         w.OpenTable("5");
         w.SellDrinkCard();
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         EXPECT_EQ(w.Bill().RunningTotal, 2000 + 60);
         w.Receive();
         EXPECT_EQ(Books_Of(w.At).Journal.back(), 2000 + 60);
     },
     0, 0, 0, 0},
    {"a drink card that stood on the pre-bill, by joining guests who have drunk enough",
     [](Hand& w) {
         w.OpenTable("6");
         w.Sell("Mains", "Confit", "2");
         w.Send();
         w.OpenTable("5");
         w.SellDrinkCard();
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         // Two Confits for 39.00 join a card of which 2.10 were drunk. Together they have had more
         // than 20.00, so the card has nothing left to claim and 17.90 that the paper had asked
         // for disappear.
         Table_Touch(w.At, 6);
         w.At.Answer(true);
         w.Receive();
     },
     0, 0, 2000 - Noisette, 0},
    {"a drink card in a happy hour, with a whole table that has ordered nothing yet",
     [](Hand& w) {
         w.Offer("1;X;P103Q=1;%*50;");
         w.OpenTable("5");
         w.SellDrinkCard();
         w.Sell("Coffee", "Noisette");
         w.EraseAll();
     },
     0, 0, 2000 + Noisette / 2, 2000 + Noisette / 2},
    {"half of the pre-bill, by a happy hour that begins after it, but not what the guest earns with one more",
     [](Hand& w) {
         // Three offers in a row. The first halves 19.50 after the paper and loses 9.75; the half
         // of the later Noisette was never on it. The second gives the third coffee free and the
         // third sets a price of 5.00 for two coffees. There the guest pays for at least all he
         // had read, so nothing is told.
         w.HandOutBeforeHappyHour();
         w.Sell("Coffee", "Noisette");
         EXPECT_EQ(w.Bill().RunningTotal, (1950 + Noisette) / 2);
         w.Receive();
         w.Offer("1;X;P105Q=3;Om1;");
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino", "2");
         w.HandOutPreBill();
         w.Sell("Coffee", "Cappuccino");
         EXPECT_EQ(w.Bill().RunningTotal, 2 * Cappuccino);
         w.Receive();
         w.Offer("1;L;P105_P103_Q=2;FM500;"); // stays given
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.HandOutPreBill();
         w.Sell("Coffee", "Noisette");
         EXPECT_EQ(w.Bill().RunningTotal, 500);
         w.Receive();
     },
     0, 0, 1950 / 2, 0},
    {"half of the pre-bill, by a happy hour, where the guests pay in parts",
     [](Hand& w) {
         constexpr uint16_t allParts = 55;
         w.HandOutBeforeHappyHour();
         w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.Type("2");
         w.At.TouchKey(Command::Store);
         w.At.TouchButton(allParts);
         w.At.TouchText("Receipt");
         EXPECT_EQ(w.At.Screen(), Screens::Sales);
     },
     0, 0, 1950 / 2, 0},
    {"half of two pre-bills, by a happy hour, where one table joins the other after ordering again",
     [](Hand& w) {
         w.OpenTable("6");
         w.Sell("Mains", "Confit");
         w.At.TouchKey(Command::Document, Serving::PreBill);
         w.HandOutBeforeHappyHour();
         w.Sell("Coffee", "Noisette");
         Table_Touch(w.At, 6);
         w.At.Answer(true);
         // Each table has read 19.50, and the offer halves 41.10 in all to 20.55. Only the 19.50
         // that the two papers lose are told, not the 1.05 of the coffee that came after them.
         EXPECT_EQ(w.Bill().RunningTotal, (1950 + 1950 + Noisette) / 2);
         w.Receive();
     },
     0, 0, 1950, 0},
    {"half of the pre-bill, by a happy hour, where others have the same dish on an equal line",
     [](Hand& w) {
         w.HandOutBeforeHappyHour();
         w.Sell("Mains", "Confit");
         // Two presses fold the equal lines into one of two pieces. The line now has a piece that
         // stood on the paper and one that didn't; of the 19.50 the offer takes off, only 9.75
         // belong to the first.
         w.PressTwice(Command::Subtotal);
         EXPECT_EQ(w.Bill().RunningTotal, 1950);
         w.Receive();
     },
     0, 0, 1950 / 2, 0},
    {"half of the pre-bill, by a happy hour, where others have the same dish on its line",
     [](Hand& w) {
         w.HandOutBeforeHappyHour();
         w.ChangeLine(0, "2");
         EXPECT_EQ(w.Bill().RunningTotal, 1950);
         w.Receive();
     },
     0, 0, 1950 / 2, 0},
    {"half of the pre-bill, by a happy hour that begins after its line got more, but not what these earn",
     [](Hand& w) {
         // The first number of pieces is on the paper, the line then gets the rest. In the first
         // round half off is told for one Confit of two. In the second the third coffee comes
         // free, while the two on the paper still cost what they did.
         const auto order = [&](const char* group, const char* item, const char* first, const char* all) {
             w.OpenTable("5");
             w.Sell(group, item, first);
             w.HandOutPreBill();
             w.ChangeLine(0, all);
         };
         order("Mains", "Confit", "1", "2");
         w.Offer("1;X;P0Q=1;%*50;");
         w.Receive();
         w.Offer("1;X;P105Q=3;Om1;");
         order("Coffee", "Cappuccino", "2", "3");
         w.Receive();
     },
     0, 0, 1950 / 2, 0},
    {"half of the pre-bill, by a waiter's discount, but not of what was ordered since",
     [](Hand& w) {
         const auto halve = [&] {
             w.Function("50", Command::PercentDiscount);
             w.At.TouchKey(Command::LinkPage);
         };
         w.At.Do([] { SetupEdit()->BonusTicket = 1; }); // a slip is a discount, too, but not his
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         halve();
         w.HandOutPreBill();
         w.Sell("Coffee", "Noisette");
         // The Cappuccino was already at half when the paper was printed, and the Noisette came
         // after it, so neither discount is told. At the next table the full 19.50 had been read,
         // and halving that loses 9.75.
         halve();
         w.TouchLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, (Cappuccino + Noisette) / 2);
         w.Receive();
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         halve();
         w.Receive();
     },
     0, 0, 1950 / 2, 0},
    {"what a discount is raised by after the pre-bill, with the price key or its own",
     [](Hand& w) {
         for (const Command key : {Command::Price, Command::PercentDiscount}) {
             w.OpenTable("5");
             w.Sell("Mains", "Confit");
             w.Type("10");
             w.Post(Command::PercentDiscount);
             w.HandOutPreBill();
             w.TouchLine(1);
             w.Type("50");
             w.Post(key);
             if (key == Command::Price) w.Send();
             EXPECT_EQ(w.Bill().RunningTotal, 1950 / 2);
             w.Receive();
         }
     },
     0, 0, 2 * (1950 / 2 - 1950 / 10), 0},
    {"what a discount on a child's portion is raised by after the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.ModifyNewest("Enfant"); // 5.85 off
         w.Type("10");
         w.Post(Command::PercentDiscount);
         w.HandOutPreBill();
         // The discount is taken from the full 19.50 and not from the child's price: 1.95 and not
         // 1.37. Raising it to 20 % therefore adds 1.95, while the portion was printed and stays
         // as it was.
         EXPECT_EQ(w.Bill().RunningTotal, 1950 - 585 - 195);
         w.TouchLine(2);
         w.Type("20");
         w.Post(Command::PercentDiscount);
         EXPECT_EQ(w.Bill().RunningTotal, 1950 - 585 - 390);
         w.Receive();
     },
     0, 0, 195, 0},
    {"half of what two guests share, after one has got his pre-bill, or has seen his part on paper",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.SendAndGoOn();
         Open(w.At, Screens::SplitMenu, 2);
         // Button 1 picks the second of two shares and 100 confirms. Only that guest gets his
         // paper; his neighbour's share of the same Confit is halved too, and the 9.75 cover the
         // dish as a whole, not one share of it.
         for (const uint16_t touched : {1, 100}) w.At.TouchButton(touched);
         w.At.TouchKey(Command::Document, Hand::PreBill);
         Table_Touch(w.At, 5);
         for (const uint16_t touched : {0, 1, 100}) w.At.TouchButton(touched);
         w.TouchLine(0);
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.Receive();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Sell("Mains", "Confit", "2");
         w.SendAndGoOn();
         w.GiveGuest("Confit");
         w.At.TouchKey(Command::Store);
         w.Post(Command::Document, Hand::PreBill);
         w.At.TouchButton(1); // back
         w.At.TouchButton(SplitKeys::Leave);
         w.TouchLine(1);
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.Receive();
     },
     0, 0, 1950 / 2 + 1950, 0},
    {"what a happy hour takes off a pre-bill that had less already, where its guests pay apart or share it",
     [](Hand& w) {
         // The first offer had halved the Confit before the paper, the second replaces it and
         // halves the coffee. The Confit is then dearer than printed, but that may not make up for
         // the 2.10 which the coffee loses. Both ways of paying must give the same, hence 2 x
         // 2.10.
         for (const bool paysApart : {true, false}) {
             w.Offer("1;X;P804Q=1;%*50;");
             w.OpenTable("5");
             w.Sell("Mains", "Confit");
             w.Sell("Coffee", "Cappuccino");
             w.HandOutPreBill();
             if (!paysApart) {
                 Open(w.At, Screens::SplitMenu, 2);
                 for (const uint16_t touched : {0, 1, 100}) w.At.TouchButton(touched);
             }
             w.Sell("Coffee", "Noisette");
             w.SendAndGoOn();
             w.Offer("1;X;P105Q=1;%*50;");
             if (paysApart) {
                 w.GiveGuest("Cappuccino");
                 w.At.TouchText("Receipt");
                 w.At.TouchButton(SplitKeys::Leave);
             }
             w.Receive();
         }
     },
     0, 0, 2 * Cappuccino / 2, 0},
    {"nothing, of a happy hour on the pre-bill of a guest who pays apart later",
     [](Hand& w) {
         w.Offer("1;X;P804Q=1;%*50;");
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.Sell("Coffee", "Cappuccino");
         w.HandOutPreBill();
         w.GiveGuest("Confit");
         w.At.TouchText("Receipt");
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
     },
     0, 0, 0, 0},
    {"nothing, of a happy hour on the pre-bill of four guests, the last of whom pays alone",
     [](Hand& w) {
         w.Offer("1;L;P103Q=1;%*50;");
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette", "2");
         w.HandOutPreBill();
         Open(w.At, Screens::SplitMenu, 4);
         // Half of two coffees is 2.10, and four guests can't share that evenly in whole cents.
         // What rounding moves from one share to another must not be told as taken off, neither
         // for the first three nor for the last, who pays alone.
         for (const uint16_t touched : {0, 1, 2, 100}) w.At.TouchButton(touched);
         w.Receive();
         w.OpenTable("5");
         w.Receive();
     },
     0, 0, 0, 0},
    {"a coffee, where a guest pays apart and his dessert still waits for its call",
     [](Hand& w) {
         w.At.Do([] { SetupEdit()->AutoLevelCourse = 1; });
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.TakeBackLine(1);
         w.Type("1");
         w.Post(Command::CourseLevel);
         w.Sell("Desserts", "Tarte citron");
         w.GiveGuest("Tarte");
         w.At.TouchKey(Command::Store);
         w.At.TouchText("Receipt");
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
     },
     Noisette, 0, 0, 0},
    {"nothing, where a guest pays apart what he has had since the pre-bill",
     [](Hand& w) {
         w.Offer("1;X;P0Q=1;%*50;");
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         w.Sell("Coffee", "Noisette");
         w.GiveGuest("Noisette");
         w.At.TouchText("Receipt");
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
         // The totals are one for each document, the guest's 1.05 first and then the table's 9.75.
         // The offer ran before the paper was printed, so each pays what he could expect.
         Books_Of(w.At).ExpectTotals({Noisette / 2, 1950 / 2});
     },
     0, 0, 0, 0},
    {"nothing, by guests with a discount who are joined by others after their pre-bill",
     [](Hand& w) {
         w.OpenTable("6");
         w.Sell("Mains", "Confit");
         w.Post(Command::Subtotal);
         w.Type("10");
         w.Post(Command::PercentDiscount);
         w.Send();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         Table_Touch(w.At, 6);
         w.At.Answer(true);
         EXPECT_EQ(w.Bill().RunningTotal, 1950 - 195 + Noisette);
         w.Receive();
     },
     0, 0, 0, 0},
    {"nothing, of a discount on a pre-bill that an older version has printed",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.Function("50", Command::PercentDiscount);
         w.At.TouchKey(Command::LinkPage);
         w.At.TouchKey(Command::Document, Hand::PreBill);
         w.At.Do([] {
             TrackRecord bill{};
             EXPECT_TRUE(Track_Load(0, 5, bill) && bill.MarksDiscounts);
             // Takes the marks off all rows but the lines themselves and clears the flag, so the
             // bill no longer knows which discounts the guest had read. In that state the half
             // can't be called late, and the report must stay silent. The check before it makes
             // sure that the till sets the flag by itself.
             for (TrackRow& row : Rows(bill)) row.OnPreBill &= LineRows(row);
             bill.MarksDiscounts = 0;
             EXPECT_TRUE(Track_Save(0, 5, bill));
         });
         w.OpenTable("5");
         w.Receive();
     },
     0, 0, 0, 0},
    {"a tenth of two pre-bills, by joining them to a large one",
     [](Hand& w) {
         w.Offer("1;X;P0A]3000;%@10;");
         w.OpenTable("6");
         w.Sell("Mains", "Confit");
         w.At.TouchKey(Command::Document, Serving::PreBill);
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         Table_Touch(w.At, 6);
         // Neither table has enough for the offer with its 19.50, but together they have 39.00.
         // Both papers lose a tenth, 3.90 in all. The Noisette sold after that gets its tenth as
         // well, which nobody had read of.
         w.At.Answer(true);
         w.Sell("Coffee", "Noisette");
         w.Receive();
     },
     0, 0, 2 * 1950 / 10, 0},
    {"what a regular's pre-bill has less, by joining him to others",
     [](Hand& w) {
         Table_Order(w.At, 6, {"Noisette"});
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino", "5");
         w.Function(Command::Customer);
         w.At.TouchText("Aubert"); // 5 % less
         w.At.TouchAt({850, 730});
         w.At.TouchKey(Command::LinkPage);
         w.HandOutPreBill();
         w.OpenTable("6");
         w.At.Answer(true);
         // Five coffees for 21.00 are 19.95 for this customer. His 5 % have to come along to the
         // other table and not be taken for a discount given late; the Noisette there stays at its
         // full price.
         EXPECT_EQ(w.Bill().RunningTotal, 1995 + Noisette);
         w.Receive();
     },
     0, 0, 0, 0},
    {"half of a dish, by a discount while it is a gift, which another pre-bill doesn't hide",
     [](Hand& w) {
         for (const bool hasReadPrice : {true, false}) {
             w.OpenTable("5");
             w.Sell("Mains", "Confit");
             w.Sell("Coffee", "Noisette");
             if (hasReadPrice) w.HandOutPreBill();
             w.OfferLine(0);
             w.TouchLine(0);
             w.Type("50");
             // While the dish is a gift, a discount on it moves no money. It shows when the gift
             // is withdrawn at the end, and then only in the round where the guest had read the
             // full price. The pre-bill in between shows neither price nor half, so it must not
             // count as having told him.
             w.Post(Command::PercentDiscount);
             w.HandOutPreBill();
             w.OfferLine(0); // he pays for it after all
             w.Receive();
         }
     },
     0, 0, 1950 / 2, 0},
    {"a dish that was half off on a second pre-bill, once",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.HandOutPreBill();
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 1950 / 2);
         // The guest had read 19.50 and then 9.75 for the same dish. When it goes, the first price
         // is told once, and not the half again on top of it.
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 1950, 0, 0},
    {"half of a dessert, not of the dish to whose course or guest its discount is to go",
     [](Hand& w) {
         w.OpenTable("5");
         w.Post(Command::CourseLevel);
         w.Sell("Mains", "Confit");
         w.Post(Command::CourseLevel);
         w.Sell("Desserts", "Tarte citron");
         w.HandOutPreBill();
         w.TouchLine(3);
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.HandOutPreBill(); // which tells of it
         for (const Command to : {Command::CourseLevel, Command::Seat}) {
             w.TouchLine(4);
             w.Type("1");
             w.Post(to);
             EXPECT_EQ(w.Bill().RunningTotal, 1950 + 690 / 2);
             EXPECT_EQ(w.Bill().Row[4].Seat, 0);
         }
         w.Receive();
     },
     0, 0, 690 / 2, 0},
    {"nothing, by half off a drink card, which is settled with the bill",
     [](Hand& w) {
         w.Sell("Mains", "Confit", "2");
         w.SellDrinkCard();
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.Receive();
         EXPECT_EQ(Books_Of(w.At).Journal.back(), 2 * 1950);
     },
     0, 0, 0, 0},
    {"the charge for service that stood on the pre-bill, by a move to where there is none",
     [](Hand& w) {
         w.ChargeForService();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 300);
         w.Sell("Coffee", "Cappuccino");
         w.MoveToParcel();
         w.Receive();
     },
     0, 0, 300, 0},
    {"the charge for service of one of two pre-bills, by joining their tables, but not that of guests without one",
     [](Hand& w) {
         w.ChargeForService();
         for (const bool hasNote : {false, true}) {
             w.OpenTable("6");
             w.Sell("Coffee", "Noisette");
             w.At.TouchKey(Command::Document, Serving::PreBill);
             w.OpenTable("5");
             w.Sell("Coffee", "Cappuccino");
             if (hasNote)
                 w.HandOutPreBill();
             else
                 w.SendAndGoOn();
             // Each table bears 3.00, and joined they bear it once: 2.10 + 4.20 + 3.00. The charge
             // that falls away is told only in the second round, when both sets of guests had read
             // it. With one paper the amount on it is still being paid.
             Table_Touch(w.At, 6);
             w.At.Answer(true);
             w.Receive();
             EXPECT_EQ(Books_Of(w.At).Journal.back(), Noisette + Cappuccino + 300);
         }
     },
     0, 0, 300, 0},
    {"what a discount, a modifier or a happy hour takes off the service when it makes a meal on a pre-bill cheaper",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         w.Type("20");
         w.Post(Command::PercentDiscount);
         w.Receive();
         // The service falls with the meal and is told with it, as 3 % of what is lost. A discount
         // of 3.90 takes 12 cents along, the child's 5.85 take 18, and the 9.75 of the happy hour
         // take 29. Only the portion itself counts as after the note; its service is quickly
         // erased like the others.
         EXPECT_EQ(Books_Of(w.At).Journal.back(), 1560 + 47);
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         w.Modify(0, "Enfant"); // 30 % off
         EXPECT_EQ(w.Bill().RunningTotal, 1365 + 41);
         w.Receive();
         w.HandOutBeforeHappyHour();
         w.Sell("Coffee", "Noisette");
         w.Receive();
     },
     0, 585, 390 + 12 + 18 + 975 + 29, 0},
    {"the service on a dish, or a whole table, that is given away or lost after the pre-bill",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         const auto handOut = [&] {
             w.OpenTable("5");
             w.Sell("Coffee", "Noisette");
             w.Sell("Mains", "Confit");
             w.HandOutPreBill();
             // Together 21.60 bear 65 cents, the Confit alone 59 and the Noisette 6. Giving the
             // dish away or writing it off loses 59, giving away everything loses 65. The dishes
             // themselves are reported as gifts or losses elsewhere, so just the service stands
             // here.
             EXPECT_EQ(w.Bill().RunningTotal, 2160 + 65);
         };
         handOut();
         w.OfferLine(1);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 6);
         w.Receive();
         handOut();
         w.GiveLineAway(1);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 6);
         w.Receive();
         handOut();
         w.OfferAll();
         EXPECT_EQ(w.Bill().RunningTotal, 0);
         w.Receive();
     },
     0, 0, 59 + 59 + 65, 0},
    {"the service on a dish that was cheaper for a moment before it was given away or lost",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         const auto handOutWithDiscount = [&] {
             w.OpenTable("5");
             w.Sell("Coffee", "Noisette");
             w.Sell("Mains", "Confit");
             w.HandOutPreBill();
             w.TouchLine(1);
             w.Function("50", Command::PercentDiscount);
             w.At.TouchKey(Command::LinkPage);
             // The half had already lowered the service from 65 to 36. When the dish is then given
             // away, the report shows the 59 that belong to it in full, not 29 for the discount
             // and 59 again. The last round takes it back, which adds its full 19.50 as after the
             // note.
             EXPECT_EQ(w.Bill().RunningTotal, 1185 + 36);
         };
         handOutWithDiscount();
         w.OfferLine(1);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 6);
         w.Receive();
         handOutWithDiscount();
         w.GiveLineAway(1);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 6);
         w.Receive();
         handOutWithDiscount();
         w.OfferAll();
         EXPECT_EQ(w.Bill().RunningTotal, 0);
         w.Receive();
         handOutWithDiscount();
         w.TakeBackLine(1);
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 6);
         w.Receive();
     },
     0, 1950, 59 + 59 + 65 + 59, 0},
    {"the service on guests who have left, and on lines that become a menu, after the pre-bill",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.ServeBread("4");
         w.HandOutPreBill();
         EXPECT_EQ(w.Bill().RunningTotal, 2950 + 89);
         w.CountCovers("2");
         // Two covers fewer lower the service from 89 to 74, and these 15 are quickly erased. In
         // the menu below, 97 falls to 81; there the 16 count as after the note together with the
         // 5.30, because the lines themselves were exchanged.
         EXPECT_EQ(w.Bill().RunningTotal, 2450 + 74);
         w.Receive();
         w.OrderParts();
         w.HandOutPreBill();
         EXPECT_EQ(w.Bill().RunningTotal, 3230 + 97);
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 2700 + 81);
         w.Receive();
     },
     0, 2 * 250 + 530 + 16, 15, 0},
    {"the service on what the newest dish of a pre-bill costs less with a modifier",
     [](Hand& w) {
         w.ChargeForService(0, false, true);
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.HandOutPreBill();
         w.Sell("Coffee", "Noisette");
         w.TakeBackLine(1);
         // The Noisette was sold and erased after the paper, with 6 cents of service. The child's
         // portion goes to the printed Confit and not to the erased line: 5.85 after the note, and
         // 18 cents of service beside the 6.
         w.ModifyNewest("Enfant");
         EXPECT_EQ(w.Bill().RunningTotal, 1365 + 41);
         w.Receive();
     },
     0, 585, Noisette + 6 + 18, 0},
    {"a part of the pre-bill, by a move to where there is a discount",
     [](Hand& w) {
         w.ChargeForService(2, true);
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         w.Sell("Coffee", "Cappuccino");
         w.MoveToParcel();
         w.Receive();
     },
     0, 0, 300, 0},
    {"a pre-bill with its charge for service",
     [](Hand& w) {
         w.ChargeForService();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         w.EraseAll();
     },
     0, Noisette + 300, 0, Noisette + 300},
    {"a line, and with it a part of what is charged on all of them",
     [](Hand& w) {
         w.Sell("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.Post(Command::Subtotal);
         w.Type("10");
         w.Post(Command::PercentSurcharge);
         EXPECT_EQ(w.Bill().RunningTotal, 693);
         // The surcharge of 10 % stands on all lines. With the Cappuccino the bill falls from 6.93
         // to 2.31, and the report has to show these 4.62 and not just the 4.20 of the coffee.
         w.TakeBackLine(1);
         EXPECT_EQ(w.Bill().RunningTotal, 231);
         w.Receive();
     },
     0, 0, 693 - 231, 0},
    {"pieces, and with them a part of what is charged on all",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "3");
         w.Post(Command::Subtotal);
         w.Type("10");
         w.Post(Command::PercentSurcharge);
         w.LowerLine(0);
         EXPECT_EQ(w.Bill().RunningTotal, 462);
         w.Receive();
     },
     0, 0, 2 * 462, 0},
    {"all of a table, before somebody wants to practise there",
     [](Hand& w) {
         constexpr uint16_t training = 2;
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Function(Command::Subtotal);
         w.TakeBackLine(0);
         EXPECT_EQ(w.Bill().RowCount, 0);
         // The bill has no lines left, yet 2.10 wait to be told. Going over to training now would
         // lose them or count them as practice, so the till must refuse until the table is closed.
         w.Post(Command::Flag, training);
         EXPECT_TRUE(w.At.Shows("Not possible now"));
         w.At.Answer(true);
         w.Send();
     },
     0, 0, Noisette, 0},
    {"extras that are taken off a served dish by their own key",
     [](Hand& w) {
         constexpr uint16_t minus = 2, iceCream = 9;
         w.At.Do([] {
             CModifierCursor without;
             without.Read(minus);
             // The value is in hundredths of a percent, so this is the whole price of the extra.
             // Keying the ice cream with it takes 2.00 off each time. The tart was served, so both
             // times count as voided: 6.90 becomes 2.90.
             without.Record.Value = 10000; // of the extra's price
             EXPECT_TRUE(without.Write());
         });
         w.OpenTable("5");
         w.Sell("Desserts", "Tarte citron");
         w.SendAndGoOn();
         w.At.Do([&] { w.At.Records().Entry.Modifier = minus; });
         for (int i = 0; i < 2; i++) w.Post(Command::Condiment, iceCream);
         EXPECT_EQ(w.Bill().RunningTotal, 690 - 2 * 200);
         w.Receive();
     },
     2 * 200, 0, 0, 0},
    {"a child's portion that is keyed three times",
     [](Hand& w) {
         constexpr uint16_t child = 8;
         w.Sell("Mains", "Confit");
         for (int i = 0; i < 3; i++) w.Post(Command::Modifier, child);
         // The first of the three is a proper child's portion and not told. Each further one takes
         // another 5.85 off a dish that is already a child's, and those two are.
         EXPECT_EQ(w.Bill().RunningTotal, 1950 - 3 * 585);
         w.Receive();
     },
     0, 0, 2 * 585, 0},
    {"one that is keyed twice at a table with service, beside one of two coffees on the house",
     [](Hand& w) {
         constexpr uint16_t child = 8;
         w.ChargeForService();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette", "2");
         w.HandOutPreBill();
         w.TouchLine(0);
         w.Type("1");
         w.Post(Command::Offer);
         w.At.TouchAt({575, 125});
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + 300);
         w.Sell("Mains", "Confit");
         for (int i = 0; i < 2; i++) w.Post(Command::Modifier, child);
         w.Receive();
     },
     0, 0, 585, 0},
    {"a dish for its own price, after a price of nothing",
     [](Hand& w) {
         w.SellCappuccinoFor("0");
         EXPECT_EQ(w.Bill().RunningTotal, Cappuccino);
         w.Receive();
     },
     0, 0, 0, 0},
    {"a dish for less than its price, typed in front of its quantity",
     [](Hand& w) {
         w.SellCappuccinoFor("100", "1");
         EXPECT_EQ(w.Bill().RunningTotal, 100);
         w.Receive();
     },
     0, 0, Cappuccino - 100, 0},
    {"the supplement of a dish in a menu, after the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.At.TouchText("Menus");
         for (const char* key : {"du chef", "Oeuf", "Entrec", "Tarte"}) w.At.TouchText(key);
         w.Send(); // the menu is complete
         w.HandOutPreBill();
         w.LowerLine(2);
         EXPECT_EQ(w.Bill().RunningTotal, 2700);
         w.Receive();
     },
     0, 600, 0, 0},
    {"a line at the counter whose price is lowered before it is erased",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino");
         // Down to one cent, which tells of 4.19 at once. Erasing the line adds the last cent, so
         // the owner reads the full 4.20, but the bill that was erased was worth no more than 1.
         w.SellLineFor("1");
         w.TakeBackLine(0);
     },
     0, 0, Cappuccino, 1},
    {"a dish whose price is lowered after the pre-bill",
     [](Hand& w) {
         w.OrderParts();
         w.HandOutPreBill();
         w.SellLineFor("100");
         w.Receive();
     },
     0, 590 - 100, 0, 0},
    {"a line that is taken back after the pre-bill, and another one that is counted again",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino", "5");
         w.Sell("Coffee", "Noisette");
         w.HandOutPreBill();
         w.TakeBackLine(0);
         w.Sell("Coffee", "Cappuccino");
         w.TouchLine(1);
         w.Type("1");
         w.At.TouchKey(Command::Quantity);
         w.Send(); // the marked line gets its quantity
         w.Receive();
     },
     0, 5 * Cappuccino, 0, 0},
    {"a bill that is given away after the pre-bill, and then erased",
     [](Hand& w) {
         w.OrderParts();
         w.HandOutPreBill();
         w.At.TouchKey(Command::Subtotal);
         // The bill is down to nothing when it is erased. Both amounts must be what the guest had
         // read, 32.30, and not the zero that is left; giving away first would otherwise hide a
         // whole bill.
         w.GiveAway();
         w.EraseAll();
     },
     0, 3230, 0, 3230},
    {"a menu on the house that is taken apart before its other dishes are chosen",
     [](Hand& w) {
         w.OpenTable("5");
         w.Post(Command::Item, 851);
         w.At.TouchKey(Command::Item, Egg);
         w.At.TouchKey(Command::Done);
         w.At.Answer(true); // without them
         w.HandOutPreBill();
         w.OfferLine(0);
         w.TouchLine(1);
         // The menu has just one dish when it is taken apart, and the guest had read 27.00. What
         // remains is a starter for 5.90, so 21.10 are gone, although the menu was on the house by
         // then.
         w.At.TouchKey(Command::Quantity);
         w.Receive();
     },
     0, 2700 - 590, 0, 0},
    {"a line that is given away, and then taken back",
     [](Hand& w) {
         w.Sell("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.GiveAway();
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 0, Cappuccino, 0},
    {"served dishes that are given away and then taken back",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Entrec");
         w.ModifyNewest("Grande faim");
         w.Sell("Coffee", "Cappuccino");
         w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.GiveLineAway(0);
         w.TakeBackLine(0);
         // The first line is gone and the Cappuccino has moved up to 0. It is given away and sent
         // in that state before it is taken back, and both ways the full price must be told: 29.00
         // and 4.20.
         w.GiveLineAway(0);
         w.SendAndGoOn();
         w.TakeBackLine(0);
         w.Receive();
     },
     2600 + 300 + Cappuccino, 0, 0, 0},
    {"new lines that are given away and then taken back, and a bill of them that is erased",
     [](Hand& w) {
         w.Sell("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.GiveLineAway(1);
         w.TakeBackLine(1);
         w.GiveLineAway(0);
         w.EraseAll();
     },
     0, 0, Cappuccino + Noisette, Noisette},
    {"two hours of an item that is charged by the minute",
     [](Hand& w) {
         w.ChargeNoisetteByTheMinute();
         w.SetHour(10);
         w.Sell("Coffee", "Noisette");
         w.Sell("Coffee", "Cappuccino");
         w.SetHour(12);
         // Two hours have run at 2.10 a minute, 252.00. The amount has to be worked out when the
         // line is taken back and not when it was sold, as it was worth nothing at that moment. At
         // table 5 one hour had run since the order, hence 126.00 voided.
         w.TakeBackLine(0);
         w.Receive();
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.Send();
         w.SetHour(13);
         w.OpenTable("5");
         w.EraseAll();
     },
     60 * Noisette, 0, 120 * Noisette, 60 * Noisette},
    {"two hours that are charged by the minute, made cheaper while they run",
     [](Hand& w) {
         w.ChargeNoisetteByTheMinute();
         w.SetHour(10);
         w.OpenTable("5");
         for (int game = 0; game < 2; game++) w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.SetHour(11);
         w.Modify(0, "Enfant");
         w.Sell("Coffee", "Cappuccino");
         w.TakeBackLine(3);
         w.ModifyNewest("Enfant");
         for (const int game : {0, 2}) {
             w.TouchLine(game);
             w.At.TouchKey(Command::Done);
         }
         EXPECT_EQ(w.Bill().RunningTotal, 2 * 60 * Noisette * 7 / 10);
         w.Receive();
     },
     2 * 60 * Noisette * 3 / 10, 0, Cappuccino, 0},
    {"all that the second guest had ordered, line by line, when the first has paid",
     [](Hand& w) {
         w.ServeSecondGuest();
         for (int i = 0; i < 2; i++) w.TakeBackLine(2);
         w.Function(Command::Quit);
     },
     0, 0, Noisette + Viennois, 0},
    {"all that the second guest had ordered, at once, when the first has paid",
     [](Hand& w) {
         w.ServeSecondGuest();
         w.ServeBread("2");
         EXPECT_EQ(w.Bill().RunningTotal, Noisette + Viennois + 2 * 250);
         // The bill that is erased has the bread on it and is worth 11.70. As quickly erased only
         // the two coffees are expected, 6.70.
         w.EraseAll();
     },
     0, 0, Noisette + Viennois, Noisette + Viennois + 2 * 250},
    {"what the third guest had ordered, when the others have paid and their waiter was away",
     [](Hand& w) {
         w.ServeSecondGuest();
         w.At.TouchKey(Command::Payment, Serving::Card);
         w.Function(Command::Seat);
         w.At.TouchKey(Command::LinkPage);
         w.Sell("Coffee", "Cappuccino");
         w.Function(Command::Quit);
         w.At.Type("1234\r");
         w.At.Do([&] {
             // The sale has no table number that the story could know, so it is looked up as the
             // first open bill of any kind. Number and kind then go to the till in the form that
             // MoveToParcel uses as well.
             const TrackSummary open = TrackIndex_CollectKinds(AllKinds).at(0);
             Screen_Post(w.At.Records().Event, SameScreen, uint8_t(Command::Track), 0, open.Number, open.Kind << 16);
         });
         w.EraseAll();
     },
     Cappuccino, 0, 0, Cappuccino},
    {"what the eighth waiter who looks at a table erases",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Noisette");
         w.At.Do([&] {
             uint16_t other = 2;
             // Fills every slot with other waiters, so that the one who erases finds none for his
             // own number. What he takes back must still be told under his name, not under that of
             // a waiter who happens to have a slot.
             for (auto& waiter : w.At.Records().Bill.WaiterSlots) waiter = other++;
         });
         w.SendAndGoOn();
         w.Sell("Coffee", "Cappuccino");
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 0, Cappuccino, 0},
    {"three of four menus of the day that were served",
     [](Hand& w) {
         w.OpenTable("5");
         w.SellDayMenu("2500", "4");
         w.SendAndGoOn();
         // The line was sent, but no cook has anything to do for it. The three menus at 25.00 are
         // therefore quickly erased and not voided.
         w.LowerLine(0);
         w.Receive();
     },
     0, 0, 7500, 0},
    {"a menu of the day behind the only dish, which stays",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.SellDayMenu("3000");
         w.TakeBackLine(1);
         EXPECT_EQ(w.Bill().RunningTotal, 1950);
         w.Receive();
     },
     0, 0, 3000, 0},
    {"menus of the day and a department after the pre-bill, and what was typed since",
     [](Hand& w) {
         w.HandOutWhatIsNeverCooked();
         w.LowerLine(0);
         w.TakeBackLine(1);
         w.Sell("Coffee", "Cappuccino");
         w.TakeBackLine(1);
         w.Receive();
     },
     0, 7500 + 3000, 2 * Cappuccino, 0},
    {"all that the kitchen never gets, at once, after the pre-bill",
     [](Hand& w) {
         w.HandOutWhatIsNeverCooked();
         w.Sell("Coffee", "Cappuccino");
         w.EraseAll();
     },
     0, 13000, 2 * Cappuccino, 13000 + Cappuccino},
    {"a served dish together with a menu of the day, in a guest's part",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Mains", "Confit");
         w.SellDayMenu("3000");
         w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.At.TouchKey(Command::Store);
         for (int line = 0; line < 2; line++) w.TouchLine(line);
         w.At.TouchButton(SplitKeys::MoveToPart);
         // The rows of a guest's part are 28 points apart, so this marks the first two. One press
         // of Clear then takes both back, and each must be told in its own way: the Confit as
         // voided, the menu of the day as quickly erased.
         for (int line = 0; line < 2; line++) w.At.TouchAt({860, 49 + 28 * line});
         w.At.TouchKey(Command::Clear);
         w.At.TouchButton(SplitKeys::Leave);
         w.Receive();
     },
     1950, 0, 3000, 0},
    {"a menu of which the kitchen has a part",
     [](Hand& w) {
         constexpr uint32_t later = 1003;
         w.OpenTable("5");
         w.Sell("Menus", "du chef");
         for (const uint16_t part : {Egg, Duck}) w.At.TouchKey(Command::Item, part);
         // This puts off the choice of the dessert, so the kitchen gets two dishes of three. The
         // dessert is chosen later and sent with its own order; the menu has one price, and taking
         // it back voids all 27.00.
         w.At.TouchKey(static_cast<Command>(EventCode::Button), later);
         w.Send(); // the menu is complete for now
         w.Sell("Coffee", "Noisette");
         w.SendAndGoOn();
         w.TouchLine(3);
         w.Send();
         w.At.TouchKey(Command::Item, Tart);
         w.Send();
         w.TakeBackLine(0);
         w.Receive();
     },
     2700, 0, 0, 0},
    {"two of three pieces that were typed on a department",
     [](Hand& w) {
         w.SellByDepartment();
         w.LowerLine(0);
         w.Receive();
     },
     0, 0, 2000, 0},
    {"pieces of a line that was kept from the kitchen",
     [](Hand& w) {
         w.Sell("Coffee", "Cappuccino", "5");
         w.TouchLine(0);
         // Keeps the line from being printed for the kitchen. Its pieces are new to everybody, so
         // four of them go as quickly erased.
         w.Function(Command::KitchenReprint);
         w.At.TouchKey(Command::LinkPage);
         w.LowerLine(0);
         w.Receive();
     },
     0, 0, 4 * Cappuccino, 0},
    {"all of a counter sale, below the head of its course",
     [](Hand& w) {
         w.At.Do([] { SetupEdit()->PresetLevelCourse = 1; });
         w.Sell("Desserts", "Tarte citron");
         w.TakeBackLine(1);
         EXPECT_EQ(w.Bill().RowCount, 0);
     },
     0, 0, 690, 690},
    {"fewer covers than were on the bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino");
         w.ServeBread("4");
         w.CountCovers("2");
         EXPECT_EQ(w.Bill().RunningTotal, Cappuccino + 2 * 250);
         w.TouchLine(0);
         w.PressTwice(Command::Quantity);
         w.Receive();
     },
     0, 0, 3 * 250, 0},
    {"served lines that become a menu, and lines again, on a cheaper price list",
     [](Hand& w) {
         w.OrderParts();
         w.Send();
         w.At.Do([] {
             for (const uint16_t part : {Egg, Duck, Tart}) {
                 CPluCursor item;
                 item.Read(part);
                 item.Record.Prices[1] = 100;
                 item.Write();
             }
             PriceList_SetActive(1);
         });
         w.OpenTable("5");
         w.At.TouchKey(Command::Quantity);
         // Once the lines are a menu, touching one of its dishes and pressing the same key takes
         // it apart again. The dishes then get the prices of the list that is active now, 1.00
         // each. A served order of 32.30 has become 3.00 that way, and the missing 29.30 must be
         // voided.
         w.TouchLine(1);
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 300);
         w.Receive();
     },
     3230 - 300, 0, 0, 0},
    {"lines that become a menu after the pre-bill",
     [](Hand& w) {
         w.OrderParts();
         w.HandOutPreBill();
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 2700);
         w.Receive();
     },
     0, 3230 - 2700, 0, 0},
    {"nothing of a new menu at half price, one dish of which is another piece of a line on the pre-bill",
     [](Hand& w) {
         w.OpenTable("5");
         w.At.TouchText("Starters");
         w.At.TouchKey(Command::Item, Egg);
         w.HandOutPreBill();
         w.ChangeLine(0, "2");
         w.Sell("Mains", "Confit", "2");
         w.Sell("Desserts", "Tarte citron", "2");
         // Turns two of each dish into two menus, which saves 2 x 5.30. One egg was on the paper
         // before the others were added. The half price then given on one menu is for something
         // new and must not be told.
         w.At.TouchKey(Command::Quantity);
         w.TouchLine(1);
         w.Type("50");
         w.Post(Command::PercentDiscount);
         EXPECT_EQ(w.Bill().RunningTotal, 2700 + 2700 / 2);
         w.Receive();
     },
     0, 2 * (3230 - 2700), 0, 0},
    {"lines that become a menu after the pre-bill, one of them ordered anew, and half of that menu",
     [](Hand& w) {
         w.OrderParts();
         w.HandOutPreBill();
         w.TakeBackLine(0);
         w.At.TouchText("Starters");
         w.At.TouchKey(Command::Item, Egg);
         // The egg that was read is gone for 5.90, and another one takes its place in the menu.
         // The menu still costs 5.30 less than the lines, and the discount takes 13.50 of its
         // 27.00; three different losses on the same dishes, each told once.
         w.At.TouchKey(Command::Quantity);
         w.Type("50");
         w.Post(Command::PercentDiscount);
         w.Receive();
     },
     0, 590 + 3230 - 2700, 2700 / 2, 0},
    {"lines that become a menu after the pre-bill, and half of a dish beside it, by a happy hour",
     [](Hand& w) {
         w.OrderParts();
         w.Sell("Mains", "Confit");
         w.PressTwice(Command::Subtotal); // one line of both
         w.HandOutPreBill();
         // Two Confits were on the paper and a third is added. One goes into the menu, which
         // leaves two beside it; of these one had been read, so the offer loses 9.75 and not
         // 19.50.
         w.ChangeLine(1, "3");
         w.At.TouchKey(Command::Quantity);
         w.Offer("1;X;P804Q=1;%*50;");
         w.SendAndGoOn();
         w.Receive();
     },
     0, 3230 - 2700, 1950 / 2, 0},
    {"lines that become a menu after the pre-bill, on the guest's part",
     [](Hand& w) {
         w.OrderParts();
         w.HandOutPreBill();
         w.At.TouchKey(Command::Store);
         for (int line = 0; line < 3; line++) w.TouchLine(line);
         w.At.TouchAt({850, 200});
         w.At.TouchAt({845, 728}); // more for this part
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 2700);
         w.Receive();
     },
     0, 3230 - 2700, 0, 0},
    {"lines that become a menu after the pre-bill, at the table of others",
     [](Hand& w) {
         w.OpenTable("6");
         w.Sell("Coffee", "Noisette");
         w.Send();
         w.OrderParts();
         w.HandOutPreBill();
         w.OpenTable("6");
         w.At.Answer(true);
         w.At.TouchKey(Command::Quantity);
         EXPECT_EQ(w.Bill().RunningTotal, 2700 + Noisette);
         w.Receive();
     },
     0, 3230 - 2700, 0, 0},
};

class TakenBack : public testing::TestWithParam<TakenBackStory> {};

// Each story is played in a fresh folder, and then the report of waiter 1 is read. All four
// amounts are compared every time, also where zero is expected, so an amount that lands in a wrong
// column fails twice.
TEST_P(TakenBack, StandsInTheOwnersReport) {
    TillFolder().Run([](Till& till) {
        const TakenBackStory& story = GetParam();
        Hand waiter(till);
        story.Play(waiter);
        // The result isn't needed here, but the call has to come before the statistics are read.
        Books_Of(till);
        till.Do([&] {
            const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
            const StatRow camille = waiters.Row(1, 0);
            const auto amount = [&](WaiterItem item) { return camille.Sum(item).Amount; };
            EXPECT_EQ(amount(WaiterItem::Voided), story.Voided);
            EXPECT_EQ(amount(WaiterItem::VoidedAfterNote), story.AfterNote);
            EXPECT_EQ(amount(WaiterItem::QuickErased), story.QuickErased);
            EXPECT_EQ(amount(WaiterItem::BillsVoided), story.WholeBills);
        });
    });
}

INSTANTIATE_TEST_SUITE_P(Till, TakenBack, testing::ValuesIn(Stories), [](const auto& info) {
    std::string name = info.param.Name;
    // Google Test accepts only letters, digits and underscores in the name of a test, so spaces,
    // commas and signs are dropped. Two stories whose names become equal this way would be
    // rejected.
    std::erase_if(name, [](char letter) { return !isalnum(letter); });
    return name;
});

TEST(Trust, AWaiterWithoutTheRightErasesOnlyWhatWasNeverOrdered) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till, "3333");
        const auto order = [&] {
            waiter.Sell("Mains", "Entrec");
            waiter.Function(Command::Modifier);
            till.TouchText("Grande faim");
        };
        // Tells by the empty bill whether the line could be erased. A box that refuses it is
        // answered first, or it would swallow the next key and spoil the rest of the test.
        const auto eraseOnlyLine = [&] {
            waiter.TakeBackLine(0);
            if (till.HasBox()) till.Answer(true);
            return waiter.Bill().RowCount == 0;
        };
        order();
        ASSERT_EQ(waiter.Bill().RowCount, 2);
        EXPECT_TRUE(eraseOnlyLine());
        order();
        // Sets the mark directly instead of sending the order, which would leave the sale. The
        // extra stands in Row[1] and stays unmarked: one served row is enough to protect the dish
        // with it.
        till.Do([&] { till.Records().Bill.Row[0].Sent = 1; });
        EXPECT_FALSE(eraseOnlyLine());
        waiter.Receive();

        waiter.OrderAtTable5("Wines", "Sancerre 75");
        waiter.Sell("Coffee", "Noisette");
        waiter.TakeBackLine(1);
        waiter.ModifyNewest("Grande faim"); // the bottle, and off again
        waiter.TakeOffModifier();
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Noisette");
        waiter.TakeBackLine(0);
        EXPECT_TRUE(till.HasBox()) << "the bottle was served";
        till.Answer(true);
        // One bottle was served and the rest is typed. Down from 22 to 2 and from 2 to 1 touches
        // only pieces that were never ordered, so no right is needed. Going below one is what had
        // just been refused.
        waiter.ChangeLine(0, "22");
        waiter.ChangeLine(0, "2");
        EXPECT_FALSE(till.HasBox()) << "he had mistyped";
        waiter.ChangeLine(0, "1");
        EXPECT_FALSE(till.HasBox());
        waiter.Send();

        waiter.OpenTable("7");
        order();
        waiter.Send();
        waiter.OpenTable("7");
        waiter.TakeOffModifier();
        // The same two steps were allowed on the bottle, where the extra had not been ordered yet.
        // Here the order has gone out, so the 3.00 are refused and the total stays at 29.00.
        EXPECT_TRUE(till.HasBox()) << "the extra was ordered";
        till.Answer(true);
        till.TouchButton(MenuSelectionZones::Cancel);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2600 + 300);
        waiter.Send();

        waiter.OpenTable("6");
        till.TouchText("Menus");
        for (const char* key : {"du chef", "Oeuf", "Entrec", "Tarte"}) till.TouchText(key);
        waiter.Send(); // the menu is complete
        waiter.Send();
        waiter.OpenTable("6");
        waiter.LowerLine(2);
        EXPECT_TRUE(till.HasBox()) << "the dish was served with its supplement";
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700 + 600);
        till.Answer(true);
        till.Do([] {
            CWaiterCursor waitress;
            EXPECT_TRUE(waitress.Read(3));
            waitress.Record.ChangePrice = 1;
            EXPECT_TRUE(waitress.Write());
        });
        waiter.TouchLine(0);
        waiter.Type("2000");
        waiter.Post(Command::Price);
        waiter.Post(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000) << "the price of the whole menu";
    });
}

TEST(Trust, WhatWasServedStaysSoWhateverIsTypedAndTakenBackAboveIt) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till, "3333"); // who has no right to void
        waiter.OpenTable("5");
        waiter.Post(Command::CourseLevel);
        for (const char* pieces : {"1", "2"}) waiter.Sell("Desserts", "Tarte citron", pieces);
        waiter.SendAndGoOn();
        // Each coffee is put in front of the served desserts and erased there, which moves all
        // lines down and up again. After three rounds the marks must still sit on the desserts. If
        // one had slipped, the waiter could erase a tart that he has no right to void.
        for (int coffee = 0; coffee < 3; coffee++) {
            waiter.Sell("Coffee", "Cappuccino");
            waiter.TouchLine(waiter.Bill().RowCount - 1);
            waiter.Type("0");
            waiter.Post(Command::CourseLevel); // before all others
            waiter.TakeBackLine(0);
        }
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 690);
        waiter.TakeBackLine(waiter.Bill().RowCount - 1);
        EXPECT_TRUE(till.HasBox());
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 690);

        till.Answer(true);
        // The customer's 5 % come and go again below the served lines, the same trial from the
        // other side. The coffee that was keyed after it may be erased freely; the next line up is
        // a served tart and may not.
        waiter.Post(Command::Customer, 12); // has 5 % off
        waiter.SendAndGoOn();
        waiter.Type("0");
        waiter.Post(Command::Customer);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.TakeBackLine(waiter.Bill().RowCount - 1);
        EXPECT_FALSE(till.HasBox()) << "he had mistyped";
        EXPECT_EQ(waiter.Bill().RunningTotal, 3 * 690);
        waiter.TakeBackLine(waiter.Bill().RowCount - 1);
        EXPECT_TRUE(till.HasBox());
    });
}

// Adds up every reason, so the tests don't depend on the place of the one that SayWhy picks.
int32_t ToldWithReason() { // by the first waiter
    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::WaiterVoids);
    const StatRow reasons = waiters.Row(1, 0);
    int32_t told = 0;
    for (int reason = 0; reason < 30; reason++) told += reasons.Amount(reason);
    return told;
}

TEST(Trust, WhoTakesBackAllThatATableHadSaysWhy) {
    static constexpr int32_t terrine = 750;
    for (const bool waits : {false, true}) { // for the call of its course
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                SetupEdit settings;
                settings->ReasonOnRefund = 1;
                settings->PresetLevelCourse = settings->AutoLevelCourse = waits;
            });
            Hand waiter(till);
            waiter.OrderAtTable5("Starters", "Terrine");
            waiter.TakeBackLine(waits);
            waiter.SayWhy();
            Books_Of(till);
            till.Do([] { EXPECT_EQ(ToldWithReason(), terrine); });
        });
    }
}

TEST(Trust, TheReasonIsToldOfEachDishThatWaitsForItsCourse) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->ReasonOnRefund = settings->PresetLevelCourse = settings->AutoLevelCourse = 1;
        });
        Hand waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Starters", "Terrine", "3");
        waiter.Sell("Starters", "Oeuf");
        waiter.SendAndGoOn();
        waiter.LowerLine(1);
        waiter.SayWhy();
        for (int line = 0; line < 2; line++) {
            waiter.TakeBackLine(1);
            waiter.SayWhy();
        }
        Books_Of(till);
        till.Do([] {
            EXPECT_EQ(ToldWithReason(), 3 * 750 + 590);
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::Voided)), "4 x 2840");
        });
    });
}

TEST(Trust, ADepositIsLoweredOnlyByWhoMayTakeItBack) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till, "3333");
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("5000");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.SendAndGoOn();
        waiter.TouchLine(1);
        waiter.Type("100");
        // Lowering a deposit of 50.00 to 1.00 would put 49.00 back into somebody's pocket. It
        // needs the same right as taking back the line, and the amount must be untouched after the
        // refusal.
        till.TouchKey(Command::Price);
        waiter.Send();
        EXPECT_TRUE(till.Shows("(needs: Void)"));
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().PaidTotal, 5000);
        waiter.Send();

        till.Do([] { ForeignMoney_ForCards(2000); });
        waiter.OpenTable("6");
        waiter.Sell("Coffee", "Noisette");
        // Keys an amount in the foreign money of that card and returns what the bill then has as
        // paid. Until the order is sent a second count corrects the first; after that the money
        // lies in the drawer, and a smaller count may not lower it.
        const auto count = [&](const char* notes) {
            waiter.Type(notes);
            till.TouchKey(Command::Payment, Serving::Card);
            return +waiter.Bill().PaidTotal;
        };
        count("4000"); // wrongly
        const int32_t paid = count("5000");
        waiter.Send();
        waiter.OpenTable("6");
        EXPECT_EQ(count("100"), paid) << "it lies in the drawer";
    });
}

TEST(Trust, ADepositStaysOnASaleThatCouldNotBePaidBack) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till, "3333"); // may not
        waiter.Sell("Coffee", "Noisette");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        // Handing the sale on to another waiter and back makes it wait, so the first 1.00 counts
        // as taken before. The 0.50 paid after that can still be dropped by the one who keyed it,
        // which is why 1.00 and not nothing is left in the end.
        for (const uint16_t next : {1, 3}) waiter.Post(Command::Operator, next); // it waits for her
        waiter.Type("50");
        till.TouchKey(Command::Payment, Serving::Cash);
        ASSERT_EQ(waiter.Bill().PaidTotal, 150);
        waiter.Function(Command::Refund);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().PaidTotal, 100);
    });
}

TEST(Trust, WhatWasOfferedStaysInTheReportWhenItsBillIsOpenedAgain) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        waiter.OfferLine(0);
        waiter.Receive();
        Books_Of(till);
        waiter.Reopen("Noisette", "0");
        ASSERT_EQ(waiter.Bill().RunningTotal, Noisette);
        waiter.Receive();
        EXPECT_EQ(Books_Of(till).Paid, Noisette);
        // The Cappuccino was offered once, though its bill was closed twice. Opening it again
        // takes the sale out and puts it in anew, and the gift must neither vanish in between nor
        // be counted a second time.
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::RowsOffered)), "1 x 420"); });
    });
}

TEST(Trust, AGiftBearsTheNameOfWhoGaveIt) { // not of who had sold it, or has the table
    // Each way starts with the manager at table 5, where the waitress has sold a Noisette, and
    // ends with a bill that he closes. He gives that coffee away in all of them, and only the
    // events around it differ.
    const struct {
        const char* Name;
        void (*Play)(Hand&);
    } ways[] = {{"the guest has another coffee",
                 [](Hand& w) {
                     w.OfferAll();
                     w.Sell("Coffee", "Cappuccino");
                 }},
                {"he sits down with others",
                 [](Hand& w) {
                     w.OfferAll();
                     w.Send();
                     w.OpenTable("6");
                     w.OpenTable("5");
                     w.At.Answer(true);
                 }},
                {"somebody else gets the table",
                 [](Hand& w) {
                     w.At.Do([] { SetupEdit()->ReportToOwner = 1; });
                     w.Sell("Coffee", "Cappuccino");
                     w.OfferLine(0);
                     w.Post(Command::Operator, 3);
                     w.At.Answer(true);
                 }},
                {"he has sat down with a colleague's guests",
                 [](Hand& w) {
                     w.Send();
                     w.OpenTable("7");
                     w.Sell("Coffee", "Noisette");
                     w.OpenTable("6");
                     w.At.Answer(true);
                     w.OfferLine(1);
                 }},
                {"he has paid already",
                 [](Hand& w) {
                     w.Receive();
                     Books_Of(w.At);
                     w.Reopen("Noisette", "0");
                     w.At.TouchKey(Command::LinkPage); // back to the items
                     w.OfferLine(0);
                 }},
                {"he pays apart", [](Hand& w) {
                     w.Sell("Coffee", "Cappuccino");
                     w.OfferLine(0);
                     w.GiveGuest("Noisette");
                     w.At.TouchText("Receipt");
                     w.At.TouchButton(SplitKeys::Leave);
                 }}};
    for (const auto& way : ways)
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(way.Name);
            Hand waitress(till, "3333");
            Table_Order(till, 6, {"Cappuccino"});
            Table_Order(till, 5, {"Noisette"});
            waitress.Function(Command::Quit);
            Hand manager(till);
            manager.OpenTable("5");
            way.Play(manager);
            manager.Receive();
            Books_Of(till);
            till.Do([] {
                const auto given = [](uint16_t waiter) {
                    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                    const StatRow row = waiters.Row(waiter, 0);
                    // A gift may be filed as a line or as a whole bill, depending on the way it
                    // was given. The sum of both shows whose name it bears without asking for the
                    // form.
                    return row.Sum(WaiterItem::RowsOffered).Amount + row.Sum(WaiterItem::BillsOffered).Amount;
                };
                EXPECT_EQ(given(1), Noisette);
                EXPECT_EQ(given(3), 0);
            });
        });
}

TEST(Trust, ALateDiscountBearsTheNameOfWhoGaveIt) { // also where orders count for who has the table
    static constexpr auto giveHalf = [](Hand& w) {
        w.Type("50");
        w.Post(Command::PercentDiscount);
    };
    const struct {
        const char* Name;
        void (*Play)(Hand&);
        // True where the waiter had given 10 % himself after the pre-bill and the manager raises
        // them to 50 %. The whole 2.10 then count for the manager, and the waiter's 0.42 must be
        // gone from his own row.
        bool IsBegun; // by who has the table
    } ways[] = {{"on a colleague's table", [](Hand& w) { giveHalf(w); }, false},
                {"before somebody else gets the table",
                 [](Hand& w) {
                     giveHalf(w);
                     w.Post(Command::Operator, 3);
                     w.At.Answer(true);
                 },
                 false},
                {"before the guest sits down with others",
                 [](Hand& w) {
                     giveHalf(w);
                     w.OpenTable("6");
                     w.At.Answer(true);
                 },
                 false},
                {"in place of a smaller one",
                 [](Hand& w) {
                     w.TouchLine(1);
                     w.Type("50");
                     w.At.TouchKey(Command::Price);
                     w.Send();
                 },
                 true}};
    for (const auto& way : ways)
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(way.Name);
            till.Do([] { SetupEdit()->ReportToOwner = 1; });
            Hand waiter(till, "2222");
            Table_Order(till, 6, {"Noisette"});
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            waiter.HandOutPreBill();
            if (way.IsBegun) waiter.Type("10"), waiter.Post(Command::PercentDiscount);
            waiter.Send();
            waiter.Function(Command::Quit);
            Hand manager(till);
            manager.OpenTable("5");
            way.Play(manager);
            // Some ways end with the till away from the table. An empty bill shows this, and the
            // receipt would have nothing to print without opening it again.
            if (manager.Bill().RowCount == 0) manager.OpenTable("5");
            manager.Receive();
            Books_Of(till);
            till.Do([] {
                EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "1 x 210");
                EXPECT_EQ(Counted(StatOf(2, WaiterItem::QuickErased)), "0 x 0");
            });
        });
}

TEST(Trust, ALateDiscountOrPromotionIsToldThoughItsTableIsNeverPaid) {
    for (const Command late : {Command::PercentDiscount, Command::Promotion})
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(static_cast<int>(late));
            const bool isPromotion = late == Command::Promotion;
            Hand waiter(till);
            waiter.OpenTable("5");
            waiter.Sell("Coffee", "Cappuccino");
            waiter.HandOutPreBill();
            if (isPromotion)
                waiter.Offer("1;X;P105Q=1;%*50;");
            else
                waiter.Type("50");
            waiter.Post(late, isPromotion);
            waiter.Send();
            till.Do([] {
                StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                // Adds what lies on the open bills to the figures in the file, which is how a late
                // discount can be read before anyone has paid. The bill is erased next, and then
                // the same 2.10 have to be in the file itself, exactly once.
                waiters.Add(OpenBills_Count(CSetupList::Of(false)));
                EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::QuickErased).Amount, 210);
                EXPECT_TRUE(OpenBills_Erase(0, 3));
                EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "1 x 210");
            });
        });
}

TEST(Trust, WhoMakesAGiftDearerGivesItAwayHimself) {
    const auto newest = [](Hand& w) {
        w.Sell("Coffee", "Noisette");
        w.TakeBackLine(1);
        w.Function(Command::Modifier);
        w.At.TouchText("Grande faim");
    };
    const auto chosen = [](Hand& w) {
        w.TouchLine(0);
        w.Function(Command::Modifier);
        w.At.TouchText("Grande faim");
        w.At.TouchButton(MenuSelectionZones::Ok);
    };
    const auto repriced = [](Hand& w) {
        w.TouchLine(0);
        w.Type("2900");
        w.At.TouchKey(Command::Price);
        w.At.TouchKey(Command::Done);
    };
    // The plus turns each lambda into a function pointer, so that the three share one type and fit
    // in one list. Every way is played with and without the right to offer.
    for (void (*add)(Hand&) : {+newest, +chosen, +repriced})
        for (const bool mayOffer : {false, true})
            TillFolder().Run([&](Till& till) {
                till.Do([&] {
                    CWaiterCursor waitress;
                    waitress.Read(3);
                    waitress.Record.Offer = mayOffer;
                    waitress.Record.ChangePrice = 1;
                    waitress.Write();
                });
                Hand waitress(till, "3333");
                waitress.OpenTable("5");
                waitress.Sell("Mains", "Entrec");
                waitress.Send();
                waitress.Function(Command::Quit);
                Hand manager(till);
                manager.OpenTable("5");
                manager.OfferAll();
                manager.Send();
                manager.Function(Command::Quit);
                till.Type("3333\r");
                waitress.OpenTable("5");
                add(waitress);
                EXPECT_EQ(till.Shows("Offer"), !mayOffer);
                if (!mayOffer) till.Answer(true);
                if (till.HasButton(MenuSelectionZones::Cancel)) till.TouchButton(MenuSelectionZones::Cancel);
                waitress.SendAndGoOn();
                // The value of the gift, not what is paid. With the right, she makes it 29.00 and
                // answers for all of it; without it, the change is refused and the manager keeps
                // his 26.00.
                EXPECT_EQ(waitress.Bill().SecondTotal, mayOffer ? 2900 : 2600);
                till.Do([=] {
                    StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                    waiters.Add(OpenBills_Count(CSetupList::Of(false)));
                    const auto given = [&](uint16_t waiter) {
                        const StatRow row = waiters.Row(waiter, 0);
                        return row.Sum(WaiterItem::RowsOffered).Amount + row.Sum(WaiterItem::BillsOffered).Amount;
                    };
                    EXPECT_EQ(given(1), mayOffer ? 0 : 2600);
                    EXPECT_EQ(given(3), mayOffer ? 2900 : 0);
                });
            });
}

TEST(Trust, TheSupplementOfADishInAMenuThatSomebodyElseGaveAwayIsPaid) {
    TillFolder().Run([](Till& till) {
        Hand hugo(till, "2222");
        hugo.OpenTable("5");
        till.TouchText("Menus");
        for (const char* key : {"du chef", "Oeuf", "Confit", "Tarte"}) till.TouchText(key);
        hugo.Send(); // the menu is complete
        hugo.Send();
        hugo.Function(Command::Quit);
        Hand manager(till);
        manager.OpenTable("5");
        manager.OfferAll();
        manager.Send();
        manager.Function(Command::Quit);
        till.Type("2222\r");
        hugo.OpenTable("5");
        hugo.TakeBackLine(2);
        // The menu stays a gift for its 27.00, but the new dish costs 6.00 more, which the manager
        // never gave away. That supplement is paid and not added to his gift.
        till.TouchText("Entrec"); // in its place
        hugo.Send();
        EXPECT_EQ(hugo.Bill().RunningTotal, 600);
        EXPECT_EQ(hugo.Bill().SecondTotal, 2700);
    });
}

TEST(Trust, EachAnswersForWhatHeGaveOfABill) { // also while its guests still sit there
    const auto lineByLine = [](Hand& manager) {
        manager.OpenTable("5");
        for (const char* coffee : {"Noisette", "Café crème"}) manager.Sell("Coffee", coffee);
        manager.OfferLine(1);
        manager.OfferLine(2);
    };
    const auto theRest = [](Hand& manager) {
        manager.OpenTable("5");
        for (const char* coffee : {"Noisette", "Café crème"}) manager.Sell("Coffee", coffee);
        manager.OfferAll();
    };
    const auto twoTables = [](Hand& manager) {
        manager.OpenTable("6");
        for (const char* coffee : {"Noisette", "Café crème"}) manager.Sell("Coffee", coffee);
        manager.OfferAll();
        manager.Send();
        manager.OpenTable("6");
        manager.OpenTable("5");
        manager.At.Answer(true);
    };
    // The bill has gifts of two people on it: a Cappuccino for 4.20 by the waiter, and 5.90 by the
    // manager. The manager gives his part line by line, as the rest of the bill, or at a table
    // that is joined afterwards.
    for (void (*play)(Hand&) : {+lineByLine, +theRest, +twoTables})
        TillFolder().Run([&](Till& till) {
            till.Do([] {
                CWaiterCursor hugo;
                hugo.Read(2);
                hugo.Record.Offer = 1;
                hugo.Write();
            });
            Hand hugo(till, "2222");
            hugo.OpenTable("5");
            hugo.Sell("Coffee", "Cappuccino");
            hugo.OfferLine(0);
            hugo.Send();
            hugo.Function(Command::Quit);
            Hand manager(till);
            play(manager);
            manager.Send();
            // Reads both shares with the open bills added, so the same figures must come out while
            // the guests sit there, after another coffee, and when the bill is closed and in the
            // file.
            const auto expectGifts = [&](const char* when) {
                till.Do([=] {
                    StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
                    waiters.Add(OpenBills_Count(CSetupList::Of(false)));
                    EXPECT_EQ(waiters.Row(1, 0).Sum(WaiterItem::RowsOffered).Amount, 590) << when;
                    EXPECT_EQ(waiters.Row(2, 0).Sum(WaiterItem::RowsOffered).Amount, 420) << when;
                });
            };
            expectGifts("open");
            manager.OpenTable("5");
            manager.Sell("Coffee", "Noisette");
            manager.Send();
            expectGifts("more ordered");
            manager.OpenTable("5");
            manager.Receive();
            Books_Of(till);
            expectGifts("closed");
        });
}

TEST(Trust, AGiftIsNotPaidBack) { // or it would hide another one in the report
    TillFolder().Run([](Till& till) {
        Hand waiter(till);
        waiter.Sell("Coffee", "Noisette");
        waiter.OfferLine(0);
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RowCount, 1);
    });
}

TEST(Trust, WhoWritesADishOffIsNamed) {
    TillFolder().Run([](Till& till) {
        Hand waitress(till, "3333");
        waitress.OrderAtTable5("Coffee", "Cappuccino");
        waitress.Function(Command::Quit);
        Hand manager(till);
        manager.OpenTable("5");
        manager.GiveLineAway(0);
        // The coffee was sold by the waitress, and the receipt is printed by the manager. The loss
        // must bear the name of who wrote it off, which is waiter 1.
        manager.Receive();
        Books_Of(till);
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::Broken)), "1 x 420"); });
    });
}

TEST(Trust, WhatWasClearedIsToldThoughThePowerWentAndAnotherComesFirst) {
    for (const bool isGuestsPart : {false, true}) {
        TillFolder folder;
        // The folder is a variable here and not a temporary, because the second run has to find
        // the files that the first left behind when it was cut off. The erased coffee was never
        // sent or paid, so it must have been saved the moment it was taken back.
        folder.RunUntilKilled([=](Till& till) {
            Hand waiter(till);
            waiter.OrderTwoCoffees();
            if (isGuestsPart) {
                waiter.GiveGuest("Noisette");
                till.TouchKey(Command::LinkPage);
            }
            waiter.Sell("Coffee", "Cappuccino");
            waiter.TakeBackLine(isGuestsPart ? 1 : 2);
            till.LosePower();
        });
        folder.Run([](Till& till) {
            Hand waitress(till, "3333");
            Books_Of(till);
            till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "1 x 420"); });
        });
    }
}

TEST(Trust, WhatWasOfferedStaysInTheReportWhenItsBillIsCancelled) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till);
        for (const char* item : {"Noisette", "Cappuccino", "viennois"}) waiter.Sell("Coffee", item);
        waiter.GiveLineAway(1);
        waiter.OfferLine(2);
        EXPECT_EQ(waiter.Bill().RunningTotal, Noisette);
        waiter.Receive();
        Books_Of(till);
        waiter.Cancel("Noisette");
        Books_Of(till);
        // The guest paid just 2.10, as the Cappuccino was written off and the viennois offered.
        // The cancelled bill is told with all three, 2.10 + 4.20 + 4.60, so that a gift can't make
        // a large bill look small.
        till.Do([] { EXPECT_EQ(Counted(StatOf(1, WaiterItem::LastBillVoided)), "1 x 1090"); });
    });
}

TEST(Trust, ACancelledBillIsToldWithWhatWasTakenOffIt) {
    TillFolder().Run([](Till& till) {
        Hand waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Function("50", Command::PercentDiscount);
        till.TouchKey(Command::LinkPage);
        ASSERT_EQ(waiter.Bill().RunningTotal, Cappuccino / 2);
        waiter.Receive();
        Books_Of(till);
        waiter.Cancel("Cappuccino");
        Books_Of(till);
        till.Do([] {
            // Half of the coffee was taken off before it was paid, but the owner reads its full
            // price. The same amount has to stand in the list of reasons, or the two reports would
            // contradict each other.
            EXPECT_EQ(Counted(StatOf(1, WaiterItem::LastBillVoided)), "1 x 420");
            EXPECT_EQ(Counted(StatOfReason(StatKind::WaiterVoids, 1, 2)), "1 x 420");
        });
    });
}

TEST(Trust, AnAccountIsChargedWithTheCustomersPrice) {
    TillFolder().Run([](Till& till) {
        till.Do([] { // whose document doesn't ask by itself
            CDocumentCursor document;
            EXPECT_TRUE(document.Read(OnAccount));
            document.Record.AlwaysCustomer = 0;
            EXPECT_TRUE(document.Write());
        });
        Hand waiter(till);
        waiter.Sell("Coffee", "Cappuccino", "5");
        waiter.Function(Command::Document, OnAccount);
        // The customer is chosen only after the document was asked for, so the price has to be
        // worked out again before it is printed: 21.00 less 5 % is 19.95. There must be one
        // receipt, not one for each price.
        till.TouchText("Aubert"); // 5 % less
        till.TouchAt({850, 730});
        const Books books = Books_Of(till);
        books.ExpectTotals({1995});
        EXPECT_EQ(books.Receipts.size(), 1u);
    });
}

} // namespace
