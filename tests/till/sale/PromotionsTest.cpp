// Happy hour and the like, as the guest sees them on every road to his bill.
#include "Eventually.h"
#include "FakeDevice.h"
#include "Files.h"
#include "bill/KitchenSplit.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "print/devices/CustomerDisplay.h"
#include "reports/Books.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/TableHand.h"
#include "till/Technician.h"
#include "zones/ListSelectionZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/OfferedRowZones.h"
#include "zones/SplitKeys.h"

namespace {

// Sells dishes under promotion rules and compares running totals, receipts and statistics with
// sums worked out by hand. A test stores a promotion and its rule, lets a waiter order, and then
// changes something: the hour ends, a card is shown, a line goes back, guests pay apart or a
// receipt is opened again. Calling Offer a second time with no weekdays ends the offer while a
// bill is open, and that order of calls is what many tests are about. Most sums come from a
// cappuccino at 4,20 and a noisette at 2,10.
constexpr const char* Table = "6";

// Overwrites promotion 1 and replaces the whole list of rules by this single one, so a later call
// also removes rules that a test has added. Seven weekday bits make the offer valid on each day,
// and 0 on none, which the tests use for an hour that is over.
void Offer(Till& till, const char* rule, uint32_t weekdays = 0x7F) {
    till.Do([=] {
        CPromotionCursor promotion;
        promotion.Record = {"Happy hour", 1, 1, 0, weekdays, 101, 1231, 0, 2359, 0, 0, {}, 0};
        // The rules are saved if the promotion could be written. A failing ASSERT leaves just this
        // lambda, and the test goes on behind it.
        ASSERT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse(rule).value()}));
    });
}

// Limits the offer to card level 1, which card 12 gets. The customer's own discount is set to 0,
// so that a lower total can come from the offer alone. With holder 0 the card belongs to no
// customer.
void OfferToMembers(Till& till, const char* rule, uint16_t holder = 12) { // of card 12
    Offer(till, rule);
    till.Do([=] {
        // Must come after Offer, which writes the whole record and would undo the level.
        ChangeRecord<CPromotionCursor>(1, [](auto& offer) { offer.CardLevel = 1; });
        ChangeRecord<CCustomerCursor>(12, [](auto& customer) { customer.Discount = 0; });
        ChangeRecord<CCardCursor>(12, [=](auto& card) { card.Rank = 1, card.Holder = holder; });
        CCardCursor other; // which earns points only
        other.Record.Type = CardType::Fidelity;
        Stringx("07003033").CopyTo(other.Record.Code, '\0');
        EXPECT_TRUE(MasterEdit<CardRecord>::Store(13, other.Record));
    });
}

// Leaves the table open with lines that have already been sent, the starting point for tests that
// change a served order. Without a number one piece is ordered.
void SendCappuccinos(Serving& waiter, const char* pieces = "") { // and opens their table again
    waiter.OpenTable(Table);
    waiter.Sell("Coffee", "Cappuccino", pieces);
    waiter.At.TouchKey(Command::Done);
    waiter.OpenTable(Table);
}

// Two ways to lose the member's price: another card takes the place of the first, or customer 0 is
// entered. The first one needs card 13 from OfferToMembers.
void TakeCardOff(Serving& waiter, bool isForOther) { // it was somebody else's
    if (isForOther) return waiter.At.Type("$07003033\r");
    waiter.Type("0");
    waiter.Post(Command::Customer);
}

// Three cappuccinos cost 8,40, and ten percent off makes 7,56. That sum has to survive the end of
// the hour, whether the order was sent or not. A piece ordered afterwards adds its full 4,20,
// which gives 11,76.
TEST(Promotions, ATableSeesItsPriceAtOnceAndKeepsItWhenTheHourIsOver) {
    for (const auto& [isSent, isMore] : {std::pair(true, true), {false, true}, {false, false}}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(testing::Message() << isSent << isMore);
            Offer(till, "1;X;P105Q=3;Om1;");
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "3");
            EXPECT_EQ(waiter.Bill().RunningTotal, 840);
            waiter.Function("10", Command::PercentDiscount); // on all three
            EXPECT_EQ(waiter.Bill().RunningTotal, 756);
            if (isSent) till.TouchKey(Command::Done);
            // Ends the hour while the bill is in hand, or stored if it was sent, so either way the
            // price has to come from the bill and not from the rules.
            Offer(till, "1;X;P105Q=3;Om1;", 0);
            if (isSent) waiter.OpenTable(Table);
            if (isMore) waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 756 + isMore * 420);
            waiter.Post(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({756 + isMore * 420});
        });
    }
}

// Two cost 7,00 by the second rule and four cost 12,00 by the first. The subtotal settles on 7,00
// for two, but this must not be final: with two more the bill costs 12,00, not twice 7,00.
TEST(Promotions, WhoWantsMoreAfterTheSubtotalPaysWhatAllCostTogether) {
    for (const bool isAtTable : {false, true}) {
        TillFolder().Run([=](Till& till) {
            Offer(till, "1;L;P105Q=4;FM1200;");
            till.Do([] {
                CPromotionCursor first;
                // Writes promotion 1 again under number 2, so the second rule has a promotion that
                // is valid at the same times.
                ASSERT_TRUE(first.Read(1) && first.Write(2));
                PromotionRuleList rules = *PromotionRules();
                rules.push_back(PromotionRule_Parse("2;L;P105Q=2;FM700;").value());
                ASSERT_TRUE(PromotionRules_Save(rules));
            });
            Serving waiter(till);
            if (isAtTable) waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "2");
            waiter.Post(Command::Subtotal);
            EXPECT_EQ(waiter.Bill().RunningTotal, 700);
            waiter.Sell("Coffee", "Cappuccino", "2");
            waiter.Post(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({1200});
        });
    }
}

// Sixty pieces still earn the price of 3,00, which makes 180,00. Twenty don't, and go back to 4,20
// each, 84,00. The line was sent with 70, so the price has to be worked out again when a served
// line is lowered.
TEST(Promotions, ALargeOrderThatIsLoweredTwicePaysTheFullPriceOnceItIsTooSmallForTheOffer) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;L;P105Q]50;Z*300;");
        Serving waiter(till);
        SendCappuccinos(waiter, "70");
        for (const auto& [pieces, total] : {std::pair("60", 60 * 300), {"20", 20 * 420}}) {
            waiter.ChangeLine(0, pieces);
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
    });
}

TEST(Promotions, WhatAnErasedOneHasGivenIsNamedOnTheReceipt) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=3;Om1;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino", "3");
        till.TouchKey(Command::Done);
        // Removes both the rules and the promotion with its name while the bill is stored. The
        // receipt still has to explain the lower total and falls back on a general word.
        till.Do([] { EXPECT_TRUE(PromotionRules_Save({}) && CPromotionCursor().Delete(1)); });
        waiter.OpenTable(Table);
        waiter.Post(Command::Document, Serving::Receipt);
        const std::string receipt = Books_Of(till).Receipts.back();
        EXPECT_NE(receipt.find("Promotion "), receipt.npos) << receipt;
    });
}

// The card pays 8,40 before the offer changes, once to another reduction and once to a rule for
// another dish. If the bill were worked out again, the guest would owe more than he has already
// paid.
TEST(Promotions, AnOrderThatWasPaidCostsNoMoreWhenItsOfferChanges) {
    TillFolder().Run([](Till& till) {
        constexpr const char* after[] = {"1;X;P105Q=3;$@100;", "1;X;P103Q=3;Om1;"};
        Serving waiter(till);
        for (const char* rule : after) {
            // Each round starts from the first offer again, since the round before has replaced
            // it.
            Offer(till, "1;X;P105Q=3;Om1;");
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "3");
            till.TouchKey(Command::Payment, Serving::Card);
            till.TouchKey(Command::Done);
            Offer(till, rule);
            waiter.OpenTable(Table);
            waiter.Post(Command::Document, Serving::Receipt);
        }
        Books_Of(till).ExpectTotals({840, 840});
    });
}

// Two pieces are sent, and four more make the six that the offer asks for, on a table that also
// carries a fee of 2,50. The offer and the fee concern the old pieces too, yet taking back a new
// one must not count as voiding what was sent. This waiter lacks that right, so a box would mean a
// refusal.
TEST(Promotions, WhatIsNewOnABillWithAFeeIsCorrectedWithoutTheRightToVoidThoughItCompletesAnOffer) {
    constexpr uint16_t fee = 20;
    TillFolder().Run([](Till& till) {
        Offer(till, "1;L;P105Q=6;FM2000;");
        till.Do([] {
            CDiscountCursor charge;
            charge.Record.IsAmount = 1;
            charge.Record.Value = 250;
            ASSERT_TRUE(charge.Write(fee));
            ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.DiscountSurcharge = fee; });
        });
        Serving waiter(till, "3333");
        SendCappuccinos(waiter, "2");
        waiter.Sell("Coffee", "Cappuccino", "4");
        // Clears twice, because the first correction breaks the offer up and the second then meets
        // a bill without it.
        for (int times = 0; times < 2; times++) {
            waiter.TouchLine(1);
            till.TouchKey(Command::Clear);
            EXPECT_FALSE(till.HasBox()) << testing::PrintToString(till.Texts());
        }
    });
}

// Two bottles cost 68,00, less 10,00 for the offer. Each guest pays 34,00 - 5,00 = 29,00. The
// second one shows a card of his own, which must not take away the half that the first card earned
// for the remaining bottle.
TEST(Promotions, AMemberWhoPaysApartKeepsWhatHeHasEarnedWithAnotherOne) {
    constexpr uint16_t bottle = 507; // 34,00
    for (const char* rule : {"1;X;P507Q=2;$@1000;", "1;L;P507Q=2;$@1000;"}) {
        TillFolder().Run([=](Till& till) {
            Offer(till, rule);
            till.Do([] {
                ChangeRecord<CPromotionCursor>(1, [](auto& offer) { offer.CardLevel = 1; });
                for (const auto& [number, code] : {std::pair(31, "07009031"), {32, "07009032"}}) {
                    // A fresh record for each card, so nothing of the first one is left in the
                    // second. Both have the level that the offer asks for.
                    CCardCursor card;
                    card.Record.Type = CardType::Fidelity;
                    card.Record.Rank = 1;
                    Stringx(code).CopyTo(card.Record.Code, '\0');
                    EXPECT_TRUE(card.Write(static_cast<uint16_t>(number)));
                }
            });
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Type("2");
            waiter.Post(Command::Item, bottle);
            till.Type("$07009031\r");
            till.TouchKey(Command::Done);
            waiter.OpenTable(Table);
            till.TouchKey(Command::Store);
            waiter.TouchLine(0);
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchButton(SplitKeys::Document);
            till.TouchButton(SplitKeys::Leave);
            waiter.OpenTable(Table);
            till.Type("$07009032\r");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({2900, 2900});
        });
    }
}

// Three noisettes cost as much as two, 4,20. The guests then pay one by one, each part naming
// customer 12 again. That must neither lose nor repeat the reduction, so what they pay has to add
// up to 4,20.
TEST(Promotions, WhoIsNamedWhereGuestsPayApartKeepsWhatHeHasEarnedWithThem) {
    constexpr int32_t noisette = 210;
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P103Q=3;Om1;");
        till.Do([] {
            SetupEdit()->AutoFrenchMenu = 1;
            ChangeRecord<CCustomerCursor>(12, [](auto& customer) { customer.Discount = 0; });
        });
        Serving waiter(till);
        waiter.OpenTable(Table);
        for (int guest = 0; guest < 3; guest++) waiter.Post(Command::Item, 103);
        waiter.Post(Command::Customer, 12);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * noisette);
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 3; guest++) {
            waiter.TouchLine(0);
            till.TouchButton(SplitKeys::MoveToPart);
            waiter.Type("12");
            waiter.Post(Command::Customer);
            till.TouchButton(SplitKeys::Document);
        }
        EXPECT_EQ(Books_Of(till).Paid, 2 * noisette);
    });
}

// The line is charged by the minute. Stopped at once, it counts the minimum of 15 minutes at 2,10,
// and half of 31,50 is 15,75. The offer can't be worked out before the game stops, as the amount
// isn't known until then.
TEST(Promotions, AGameCostsLessAsSoonAsItIsStopped) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P103Q=1;%*50;");
        till.Do([] {
            CPluCursor game;
            EXPECT_TRUE(game.Read(103));
            game.Record.TimerMode = 2; // a quarter of an hour at least
            EXPECT_TRUE(game.Write());
        });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Noisette");
        // Touching the line and then Done stops the game.
        waiter.TouchLine(0);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 15 * 210 / 2);
    });
}

// Half price makes 2,10, and 20 % off that is 1,68. Changed to 30 % it is 1,47, and without the
// discount 2,10 again. The sums must not depend on whether the discount was given during the hour
// or after it, nor on the form of the rule.
TEST(Promotions, ADiscountCostsTheSameBeforeTheHourIsOverAndAfterIt) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        constexpr const char *each = "1;X;P105Q=1;%*50;", *all = "1;X;P105Q=1;%@50;";
        for (const auto& [rule, isBefore] : {std::pair(each, true), {each, false}, {all, true}, {all, false}}) {
            SCOPED_TRACE(testing::Message() << rule << isBefore);
            const int discount = rule == each ? 2 : 1; // its line
            const auto giveDiscount = [&] {
                waiter.TouchLine(0);
                waiter.Post(Command::PercentDiscount, 11); // 20 %
            };
            Offer(till, rule);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino");
            if (isBefore) giveDiscount();
            till.TouchKey(Command::Done);
            Offer(till, rule, 0);
            waiter.OpenTable(Table);
            if (!isBefore) giveDiscount();
            EXPECT_EQ(waiter.Bill().RunningTotal, 168);
            waiter.TouchLine(discount);
            waiter.Type("30");
            till.TouchKey(Command::Price);
            till.TouchKey(Command::Done);
            EXPECT_EQ(waiter.Bill().RunningTotal, 147);
            waiter.TouchLine(discount);
            till.TouchKey(Command::Clear); // it was a mistake
            EXPECT_EQ(waiter.Bill().RunningTotal, 210);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Books_Of(till).ExpectTotals({210, 210, 210, 210});
    });
}

// The pre-bill fixes what the guests were told, but the waiter may still change his own discount.
// Going from 20 % to 30 % has to start from the 2,10 of the offer and give 1,47, not from the 4,20
// of the dish.
TEST(Promotions, StayBesideADiscountThatIsChangedAfterThePreBill) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=1;%*50;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::PercentDiscount, 11); // 20 %
        EXPECT_EQ(waiter.Bill().RunningTotal, 168);
        waiter.Post(Command::Document, Serving::PreBill);
        waiter.OpenTable(Table);
        waiter.TouchLine(2);
        waiter.Type("30");
        till.TouchKey(Command::Price);
        till.TouchKey(Command::Done);
        EXPECT_EQ(waiter.Bill().RunningTotal, 147);
    });
}

// The child's portion takes 30 % off. Applied to the half price it gives 2,10 x 0,7 = 1,47, also
// when the hour ends between the order and the change.
TEST(Promotions, ADishIsChangedAtTheSamePriceBeforeTheHourIsOverAndAfterIt) {
    constexpr uint16_t child = 8; // 30 % off
    for (const bool isOver : {false, true}) {
        TillFolder().Run([=](Till& till) {
            Offer(till, "1;X;P105Q=1;%*50;");
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino");
            if (isOver) Offer(till, "1;X;P105Q=1;%*50;", 0);
            waiter.Post(Command::Modifier, child);
            EXPECT_EQ(waiter.Bill().RunningTotal, 147) << isOver;
        });
    }
}

// The rule sets the dish to 3,00, and the extra adds its own 3,00. If the rule's price covered the
// whole line, the extra would be free.
TEST(Promotions, AnExtraCostsItsOwnPriceBesideADishAtThatOfTheHour) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=1;Z*300;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.TouchLine(0);
        waiter.Post(Command::Modifier, 7);
        till.TouchText("Grande faim"); // 3.00
        till.TouchButton(MenuSelectionZones::Ok);
        EXPECT_EQ(waiter.Bill().RunningTotal, 300 + 300);
    });
}

// Plays a day at the counter and follows what was paid. The first receipt is 8,40 and the second
// 2,10 + 8,40. The refund takes 8,40 back, and a drink card is sold and refunded for nothing in
// the end. That leaves the 10,50 expected below.
TEST(Promotions, TheCounterTellsThemWithTheSubtotalAndARefundGivesBackWhatWasPaid) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Offer(till, "1;X;P105Q=3;Om1;");
        Serving waiter(till);
        // This table waits with one noisette until the last step, where it has to get a subtotal
        // line although other bills have come and gone in between.
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Done);
        waiter.Sell("Coffee", "Cappuccino", "3");
        EXPECT_TRUE(till.Shows("   8")) << "he counts his coins by this total";
        EXPECT_TRUE(till.Shows("Promotion   -4,20")) << "and reads why it is less than his lines";
        till.TouchKey(Command::Subtotal);
        EXPECT_EQ(waiter.Bill().RunningTotal, 840);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Sell("Coffee", "Noisette");
        // The money is keyed before the three cappuccinos are ordered, so the offer has to work on
        // a bill that already holds a payment.
        waiter.Type("2000");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Sell("Coffee", "Cappuccino", "3"); // he wants these, too
        EXPECT_EQ(waiter.Bill().RunningTotal, 210 + 840);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Subtotal);
        // The third piece completes the offer after the subtotal. The total falls from 12,60 to
        // 8,40 without a second touch of the key.
        waiter.ChangeLine(0, "3");
        EXPECT_EQ(waiter.Bill().RunningTotal, 840) << "the clerk reads it to the guest";
        waiter.Function(Command::Refund);
        till.Answer(true); // he had it with the offer
        till.Do(Serving::ProgramDrinkCard);
        for (const Command end : {Command::Document, Command::Refund}) {
            waiter.Post(Command::Item, Serving::DrinkCard);
            waiter.Post(end, Serving::Receipt);
        }
        EXPECT_EQ(Books_Of(till).Paid, 210 + 840);
        till.Do([] { EXPECT_EQ(Counted(StatOfReason(StatKind::Refund, Serving::DrinkCard, 1)), "1 x 2000"); });
        constexpr uint16_t cheaper = 107;
        till.Do([] {
            // Copies the drink card to item 107 at 10,00. With two cards of different prices in
            // one refund, the statistics have to count each under its own number and amount.
            CPluCursor card;
            card.Read(Serving::DrinkCard);
            card.Record.Prices[0] = 1000;
            EXPECT_TRUE(card.Write(cheaper));
        });
        for (const uint16_t card : {Serving::DrinkCard, cheaper}) waiter.Post(Command::Item, card);
        waiter.Function(Command::Refund);
        till.Do([] { EXPECT_EQ(Counted(StatOfReason(StatKind::Refund, cheaper, 1)), "1 x 1000"); });
        waiter.OpenTable(Table);
        waiter.Function(Command::Subtotal);
        EXPECT_TRUE(AnyRow(waiter.Bill(), RowTypes{RowType::Subtotal})) << "the next guests have one, too";
    });
}

// The customer display shows the total, so it has to follow changes of the bill. It goes from
// 10,50 to 8,40 when the noisette is cleared, and to 16,65 when the chicken at half of 16,50 joins
// by key.
TEST(Promotions, TheCounterTellsWhatIsPaidAlsoWhenALineGoesBackOrAKeyGivesOneMore) {
    constexpr uint16_t chicken = 806;
    TillFolder().Run([=](Till& till) {
        till.Do([] {
            // The first promotion applies by itself and the second waits for its key, so the
            // chicken costs its full price until then.
            for (const auto& [number, isAutomatic] : {std::pair(1, uint8_t{1}), {2, uint8_t{0}}}) {
                CPromotionCursor promotion;
                promotion.Record = {"Offer", 1, isAutomatic, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
                EXPECT_TRUE(promotion.Write(static_cast<uint16_t>(number)));
            }
            EXPECT_TRUE(PromotionRules_Save(
                {PromotionRule_Parse("1;X;P105Q=3;Om1;").value(), PromotionRule_Parse("2;X;P806Q=1;%*50;").value()}));
            FakeDevice::Connect("COM6", "display.prn");
            SetupEdit settings;
            settings->CustomerDisplayPort = 6;
            settings->CustomerDisplayMode = DisplayedOn::TotalOnly;
        });
        // Polls the end of the display's file, because the text may arrive after the key has
        // returned. Looking at the end makes sure that the total is the latest one.
        const auto told = [](const char* total) {
            return Eventually([=] { return FileText("\\host\\devices\\display.prn").ends_with(total); });
        };
        Serving clerk(till);
        clerk.Sell("Coffee", "Cappuccino", "3");
        clerk.Sell("Coffee", "Noisette");
        EXPECT_TRUE(told("10,50"));
        clerk.TouchLine(1);
        till.TouchKey(Command::Clear);
        EXPECT_TRUE(told("Total           8,40"));
        clerk.Post(Command::Item, chicken);
        clerk.Post(Command::Promotion, 2);
        EXPECT_TRUE(told("16,65"));
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({840 + 825});
        CustomerDisplay_Stop();
    });
}

// A counter has no pre-bill, so the total on the screen is what the guest was told. Each sale
// starts within the hour and is finished after it. The first two cost 2,10, one of them with the
// cash already keyed.
TEST(Promotions, WhoWasToldHisTotalAtTheCounterPaysItThoughTheHourIsOverSince) {
    constexpr const char* half = "1;X;P105Q=1;%*50;";
    TillFolder().Run([=](Till& till) {
        Serving clerk(till);
        for (const bool isCounted : {false, true}) { // his money
            Offer(till, half);
            clerk.Sell("Coffee", "Cappuccino");
            Offer(till, half, 0);
            if (isCounted) clerk.Type("210"), till.TouchKey(Command::Payment, Serving::Cash);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Offer(till, half);
        clerk.Sell("Coffee", "Cappuccino");
        Offer(till, half, 0);
        // The first round adds a late coffee to one that was seen at half price, 2,10 + 4,20 =
        // 6,30. The second is a new bill after the hour and costs 4,20.
        for (int guest = 0; guest < 2; guest++) { // the next one wants the same
            clerk.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Offer(till, half);
        clerk.Sell("Coffee", "Cappuccino");
        clerk.Sell("Coffee", "Infusion");
        Offer(till, half, 0);
        // Touching another key must leave the reduction on the screen. The cappuccino stays at
        // 2,10 and the infusion costs 3,60, together 5,70.
        clerk.Post(Command::Drawer);
        EXPECT_TRUE(till.Shows("Happy hour")) << "who touches a line takes back the one that he sees";
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({210, 210, 210 + 420, 420, 210 + 360});
    });
}

// Nobody but the clerk knows whether the guest bought within the offer, so the refund asks. Yes
// gives back 2,10 and no gives back 4,20, and a subtotal before it must not change the question or
// the sum.
TEST(Promotions, WhoBoughtBeforeAnOfferBeganGetsAllHisMoneyBack) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;L;P105Q=1;%*50;");
        Serving clerk(till);
        int32_t paid = 0;
        for (const bool hadIt : {true, false}) {
            for (const bool sawTotal : {true, false}) {
                clerk.Sell("Coffee", "Cappuccino");
                if (sawTotal) till.TouchKey(Command::Subtotal);
                clerk.Function(Command::Refund);
                EXPECT_TRUE(till.Shows("Today's offers : 2,10"));
                till.Answer(hadIt);
                // Refunds lower the day's takings, so the sum runs to -2,10, -4,20, -8,40 and
                // -12,60.
                paid -= hadIt ? 210 : 420;
                EXPECT_EQ(Books_Of(till).Paid, paid);
            }
        }
        constexpr uint16_t creditNote = 8;
        int32_t noted = 0;
        // Puts the refund on a credit note: with no amount typed, with the full amount typed, and
        // with totals cut to whole euros. That makes 4,20 twice and then 4,00, so the note stands
        // at -12,40 in the end.
        for (const auto& [typed, coins] : {std::pair("", 0), {"420", 0}, {"", 5}}) { // 5: whole euros
            till.Do([=] { SetupEdit()->TruncationUnit = coins; });
            clerk.Sell("Coffee", "Cappuccino");
            clerk.Type(typed);
            clerk.Post(Command::Payment, creditNote);
            clerk.Function(Command::Refund);
            till.Answer(false);
            noted -= coins ? 400 : 420;
            till.Do([=] {
                const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
                EXPECT_EQ(payments.Row(creditNote, 0).Amount(), noted) << "no part of it comes out of the drawer";
            });
        }
        // This offer gives a further piece for nothing instead of lowering the price. The guest
        // paid 4,20 either way, so the answer can't change what he gets back.
        Offer(till, "1;X;P105Q=1;Dm1;");
        till.Do([] { SetupEdit()->TruncationUnit = 0; });
        paid = Books_Of(till).Paid;
        clerk.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Subtotal);
        clerk.Function(Command::Refund);
        // Answers if there is a question and passes if there is none. Both ways must end with the
        // same sum.
        if (till.HasBox()) till.Answer(false);
        EXPECT_EQ(Books_Of(till).Paid, paid - 420) << "the one more costs nothing";
    });
}

// The confit is sent at 19,00 instead of 19,50. When a starter and a dessert complete the menu,
// its price of 27,00 replaces all three, and the earlier reduction must neither remain beside it
// nor keep the menu from being made.
TEST(Promotions, ADishThatBecomesPartOfAMenuCostsNoMoreForHavingHadOne) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P804Q=1;Z*1900;");
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Mains", "Confit");
        EXPECT_EQ(waiter.Bill().RunningTotal, 1900);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        waiter.Sell("Starters", "mayonnaise");
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2700});
    });
}

// Without the card the confit is in the menu at 27,00 and the other main dish costs 18,90. With
// the card the confit costs 9,75 or 15,60 alone, and the other one takes its place in the menu.
// For half price that is 9,75 + 27,00 = 36,75.
TEST(Promotions, AMemberWhoPaysHisDishAloneLeavesItsPlaceInTheMenuToAnother) {
    for (const auto& [guests, rule, alone] :
         {std::tuple(1, "1;L;P804Q=1;%*50;", 1950 / 2), {1, "1;L;P804Q=1;%*20;", 1560}, {2, "1;L;P804Q=1;%*20;", 1560}})
        for (const bool showsCardFirst : {false, true})
            TillFolder().Run([=](Till& till) {
                OfferToMembers(till, rule);
                till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
                Serving waiter(till);
                waiter.OpenTable(Table);
                // The card may come before the dishes or after them. In the second case a menu
                // that has been made already has to be taken apart and built with the other dish.
                if (showsCardFirst) till.Type("$07002022\r");
                for (int guest = 0; guest < guests; ++guest)
                    for (const uint16_t dish : {701, 804, 1101, 805}) waiter.Post(Command::Item, dish);
                if (!showsCardFirst) {
                    EXPECT_EQ(waiter.Bill().RunningTotal, guests * (2700 + 1890));
                    till.Type("$07002022\r");
                }
                EXPECT_EQ(waiter.Bill().RunningTotal, guests * (alone + 2700));
            });
}

// The three dishes cost 5,90 + 6,90 + 9,75 = 22,55 with the offer, less than the menu at 27,00.
// They have to stay apart in each of these situations, also when the card comes late and a
// finished menu has to be undone.
TEST(Promotions, DishesThatCostLessThanTheirMenuMakeNoneByThemselves) {
    // The order matters: whoever stands at ForMember or behind it gets the offer for members and
    // shows a card. PaidInCash is also the one whose card has no holder.
    enum { AtCounter, AtTable, ForMember, WithOrder, AfterPreBill, WithDeposit, PaidByCard, PaidInCash };
    for (int who = AtCounter; who <= PaidInCash; ++who) {
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(who);
            constexpr int32_t alone = 590 + 690 + 1950 / 2, menu = 2700;
            const bool isForMembers = who >= ForMember;
            constexpr const char* half = "1;L;P804Q=1;%*50;";
            isForMembers ? OfferToMembers(till, half, who == PaidInCash ? 0 : 12) : Offer(till, half);
            till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
            Serving waiter(till);
            if (who != AtCounter) waiter.OpenTable(Table);
            for (const uint16_t dish : {701, 1101, 804}) waiter.Post(Command::Item, dish);
            if (who == AfterPreBill) till.TouchKey(Command::Document, Serving::PreBill), waiter.OpenTable(Table);
            if (who == WithDeposit) {
                waiter.Type("500");
                till.TouchKey(Command::Payment, Serving::Cash);
                till.TouchKey(Command::Done);
                waiter.OpenTable(Table);
            }
            if (who == PaidByCard) till.TouchKey(Command::Payment, Serving::Card);
            // Pays while the menu still costs 27,00. The card that follows lowers the bill
            // although there is money on it.
            if (who == PaidInCash) waiter.Type("5000"), till.TouchKey(Command::Payment, Serving::Cash);
            if (isForMembers) {
                EXPECT_EQ(waiter.Bill().RunningTotal, menu);
                till.Type("$07002022\r");
                EXPECT_EQ(waiter.Bill().RunningTotal, alone);
                if (who == WithOrder) {
                    till.TouchKey(Command::Done);
                    waiter.OpenTable(Table);
                }
                // Takes the card off in both ways. The dishes have to form their menu again, and
                // the card typed at the end of the round brings back 22,55 for the next check.
                for (const bool isForOther : {false, true}) {
                    TakeCardOff(waiter, isForOther);
                    EXPECT_EQ(waiter.Bill().RunningTotal, menu);
                    till.Type("$07002022\r");
                }
            }
            waiter.Post(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({alone});
        });
    }
}

// The confit was sent at 17,00. The other main dish can make the menu with the starter and the
// dessert, which gives 17,00 + 27,00 = 44,00. Using the confit for it would cost 27,00 + 18,90 =
// 45,90.
TEST(Promotions, ADishOnOfferStaysOutOfTheMenuThatAnotherOneCanMake) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P804Q=1;Z*1700;");
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, 804);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        for (const uint16_t dish : {805, 701, 1101}) waiter.Post(Command::Item, dish);
        EXPECT_EQ(waiter.Bill().RunningTotal, 1700 + 2700);
    });
}

// The coffee from price list 3 costs 2,00, and the offer's 3,00 must not raise it. The one from
// list 1 falls from 4,20 to 3,00. The second card has a better level and a price of 2,50 for it,
// so the total goes from 5,00 to 4,50.
TEST(Promotions, AMemberPaysThePriceOfHisLevelUnlessThatOfTheHourIsLower) {
    TillFolder().Run([](Till& till) {
        OfferToMembers(till, "1;L;P105Q=1;Z*300;");
        till.Do([] {
            ChangeRecord<CPluCursor>(105, [](auto& cappuccino) { cappuccino.Prices[2] = 200; });
            ChangeRecord<CCardCursor>(13, [](auto& card) { card.Rank = 2; });
            CPromotionCursor better;
            ASSERT_TRUE(better.Read(1));
            better.Record.CardLevel = 2;
            EXPECT_TRUE(better.Write(2));
            PromotionRuleList rules = *PromotionRules();
            // Puts the rule of the higher level in front of the other one.
            rules.insert(rules.begin(), PromotionRule_Parse("2;L;P105Q=1;Z*250;").value());
            EXPECT_TRUE(PromotionRules_Save(rules));
        });
        Serving waiter(till);
        for (const bool isPrinted : {false, true}) {
            waiter.OpenTable(Table);
            waiter.Post(Command::PriceList, 3);
            waiter.Post(Command::Item, 105);
            till.Type("$07002022\r");
            EXPECT_EQ(waiter.Bill().RunningTotal, 200);
            waiter.Post(Command::PriceList, 1);
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 200 + 300);
            // Once with a pre-bill and once with a stored order. The better card has to work in
            // both cases.
            isPrinted ? till.TouchKey(Command::Document, Serving::PreBill) : till.TouchKey(Command::Done);
            waiter.OpenTable(Table);
            till.Type("$07003033\r"); // his wife's
            EXPECT_EQ(waiter.Bill().RunningTotal, 200 + 250);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Books_Of(till).ExpectTotals({450, 450});
    });
}

// Two cards are read one after the other on a bill that has a deposit of 1,00. Both earn the ten
// percent, but it comes off once, 4,20 - 0,42 = 3,78. When the customer is taken off, neither card
// may leave its reduction behind.
TEST(Promotions, ACardThatWasReadAfterAnotherOneAndADepositGivesNothingOnceItIsTakenOff) {
    TillFolder().Run([](Till& till) {
        OfferToMembers(till, "1;X;P0A]100;%@10;");
        till.Do([] { ChangeRecord<CCardCursor>(13, [](auto& card) { card.Rank = 1; }); });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        till.Type("$07002022\r$07003033\r");
        EXPECT_EQ(waiter.Bill().RunningTotal, 378);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        TakeCardOff(waiter, false);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({420});
    });
}

// At the counter the three dishes are a menu at 27,00. Joined to the table of a member, they cost
// 22,55 with his half price for the confit, so the menu has to be undone. With the noisette the
// bill comes to 24,65.
TEST(Promotions, WhoJoinsAMemberHasNoMenuThatCostsMoreThanItsDishes) {
    TillFolder().Run([](Till& till) {
        OfferToMembers(till, "1;L;P804Q=1;%*50;");
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Noisette");
        till.Type("$07002022\r");
        till.TouchKey(Command::Done);
        for (const uint16_t dish : {701, 1101, 804}) waiter.Post(Command::Item, dish);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2700);
        waiter.OpenTable(Table);
        till.Answer(true);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({210 + 590 + 690 + 1950 / 2});
    });
}

// The second starter is free, which leaves 5,90 + 2 x 19,50 + 2 x 6,90 = 58,70 for the dishes. Two
// menus cost 54,00 and are cheaper, so the offer has to give way to them.
TEST(Promotions, GuestsWhoseDishesAreOnOfferForTwoHaveTheirMenusWhereThoseCostLess) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;L;P701Q=2;Om1;");
        till.Do([] { SetupEdit()->AutoFrenchMenu = 1; });
        Serving waiter(till);
        for (const uint16_t dish : {701, 701, 804, 804, 1101, 1101}) waiter.Post(Command::Item, dish);
        waiter.Post(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2 * 2700});
    });
}

// Taken along, a noisette costs 1,90, and two of them at half price cost 1,90. One guest stays
// after all, so his falls back to half of 2,10 while the other keeps 0,95. The bill is 1,05 + 0,95
// = 2,00.
TEST(Promotions, WhoTakesHisDrinkAlongInTheHappyHourMayStillStay) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ProgramTakeAway({103}, 190); });
        Offer(till, "1;L;P103Q=1;%*50;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Noisette", "2");
        waiter.Post(Command::Modifier, TakeAwayModifier);
        EXPECT_EQ(waiter.Bill().RunningTotal, 190);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        // Removes the modifier from one of the two pieces. The line has to be divided for it, with
        // the reduction of each part worked out from its own price.
        waiter.TouchLine(0);
        waiter.Post(Command::Modifier);
        till.TouchButton(MenuSelectionZones::Delete);
        till.TouchButton(MenuSelectionZones::Ok);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({105 + 95});
    });
}

// Five cappuccinos cost 21,00 at full price, more than the 20,00 of the drink card, but 10,50
// within the hour. The guest therefore owes the card and nothing on top of it, at the counter as
// well as at a table.
TEST(Promotions, ADrinkCardCountsWhatTheDrinksCostInTheHappyHour) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=1;%*50;");
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        for (const bool isAtTable : {false, true}) {
            if (isAtTable) waiter.OpenTable(Table);
            waiter.Post(Command::Item, Serving::DrinkCard);
            waiter.Sell("Coffee", "Cappuccino", "5");
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        Books_Of(till).ExpectTotals({2000, 2000});
    });
}

// The card is charged in full although this customer has a discount. VAT that is added on top must
// not raise the price of the card either, so both bills come to 20,00.
TEST(Promotions, ADrinkCardCostsARegularNoLessAndIncludesVatThatComesOnTop) {
    constexpr uint16_t regular = 12;
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        for (const bool isOnTop : {false, true}) {
            till.Do([=] { SetupEdit()->TaxExcluded = isOnTop; });
            waiter.Post(Command::Item, Serving::DrinkCard);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Post(Command::Customer, regular);
            till.TouchKey(Command::Document, Serving::Receipt);
        }
        // The loop has left VAT on top switched on, and this bill depends on it. It mixes two
        // rates, where rounding may cost a cent.
        waiter.Post(Command::Item, Serving::DrinkCard);
        waiter.Sell("Aperitifs", "Kir"); // with 20 %: what is left can't come to 14,24 with 10 % on top
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2000, 2000, 1999});
    });
}

// One card was ordered earlier and two more come with the receipt. The second order at the bar has
// to name these two alone, although they belong to the same item as the first.
TEST(Promotions, TheBarHearsOfDrinkCardsThatGuestsTakeLater) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        waiter.Type("2");
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Document, Serving::Receipt);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Bar.size(), 2u);
        EXPECT_NE(books.Bar[1].find("2 x Café viennois"), std::string::npos) << books.Bar[1];
    });
}

// A large cappuccino costs 7,20 and is covered by the card of 20,00, which is on a printed bill
// already. With six more the seven come to 50,40, less two free ones at 4,20 each, 42,00. That is
// more than the card, so it is used up.
TEST(Promotions, ALargeDrinkUsesUpACardThatIsOnThePreBill) {
    constexpr uint16_t largePortion = 7;
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Document, Serving::PreBill);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Modifier, largePortion);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        // The offer starts after the first drink, so the six new ones earn it twice.
        Offer(till, "1;X;P105Q=3;Om1;");
        waiter.Type("6");
        waiter.Post(Command::Item, 105);
        waiter.Post(Command::Modifier, largePortion);
        EXPECT_EQ(waiter.Bill().RunningTotal, 7 * 720 - 2 * 420) << "all are large, also what is free";
    });
}

// The noisette is covered by the card, so giving it away leaves the 20,00 owed. Giving away the
// whole bill counts 20,00 as the gift and not the value of the drink. A drink ordered after that
// is owed on its own, with no card left to cover it.
TEST(Promotions, APreBillWithADrinkCardIsGivenAwayAtWhatItsGuestsOwed) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, Serving::DrinkCard);
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::PreBill);
        waiter.OpenTable(Table);
        const auto offer = [&] {
            waiter.Post(Command::Offer);
            till.TouchAt({575, 125}); // on the house
        };
        // The second round touches the same key on the same line and takes the gift back, which
        // brings the given amount from 2,10 to 0.
        for (const int32_t given : {210, 0}) {
            waiter.TouchLine(0);
            offer();
            EXPECT_EQ(waiter.Bill().SecondTotal, given);
            EXPECT_EQ(waiter.Bill().RunningTotal, 2000) << "a coffee alone doesn't pay for the card";
        }
        // No line is touched before this one, so it gives away the bill as a whole.
        offer();
        EXPECT_EQ(waiter.Bill().SecondTotal, 2000);
        waiter.Sell("Coffee", "Cappuccino");
        EXPECT_EQ(waiter.Bill().SecondTotal, 2000) << "also when somebody orders again";
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
    });
}

// The card tops up what was drunk to 20,00. Giving away one of three cappuccinos divides their
// line, and the other two are then given for a reason. The charge has to adapt both times, so that
// the bill stays at 20,00.
TEST(Promotions, WhatADrinkCardChargesStaysWholeWhenTheDrinksBeforeItAreDividedOrSpilt) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, Serving::DrinkCard);
        waiter.Sell("Coffee", "Cappuccino", "3");
        till.TouchKey(Command::Document, Serving::PreBill);
        waiter.OpenTable(Table);
        waiter.TouchLine(0);
        waiter.Type("1");
        waiter.Post(Command::Offer);
        till.TouchAt({575, 125}); // on the house
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        waiter.TouchLine(0);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        // The two pieces left on the line are given at their full price, 8,40, independent of the
        // card that covers them.
        EXPECT_EQ(waiter.Bill().Row[0].OfferedAmount, 2 * 420);
    });
}

// Three cards cost 60,00. Shared by two guests, each receipt is for 30,00, although no single
// drink is on the bill that could be divided.
TEST(Promotions, WhoHaveOnlyDrinkCardsMayPayByThemselves) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Type("3");
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        waiter.Type("2");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Receipt");
        Books_Of(till).ExpectTotals({3000, 3000});
    });
}

// Three bills of 20,00: a card with nothing drunk, one with a drink given away, and one at a table
// with a gift and a dessert of a later course. Gifts must not lower what the card costs.
TEST(Promotions, ADrinkCardIsOwedByWhoHasDrunkNothingOrOnTheHouse) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.Post(Command::Item, Serving::DrinkCard);
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Post(Command::Item, Serving::DrinkCard);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        const auto offer = [&](int line) {
            waiter.TouchLine(line);
            waiter.Post(Command::Offer);
            till.TouchAt({575, 125}); // on the house
        };
        offer(2);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.OrderOnDrinkCard(Table);
        offer(1);
        waiter.Type("1");
        waiter.Post(Command::CourseLevel); // the others stand above it
        waiter.Sell("Desserts", "Tarte citron");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2000, 2000, 2000});
        till.Do([] {
            // The first bill was paid by bank card, so the drawer holds the cash of the other two,
            // 40,00.
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 4000);
            constexpr uint16_t desserts = 11;
            const StatFile groups(CSetupList::Of(false).Folder, StatKind::Group);
            EXPECT_EQ(groups.Row(desserts, 0).Amount(), 2000) << "what he has not drunk up is no gift";
        });
    });
}

// A coffee that joins a printed bill with a card on it is covered by that card, and the total
// stays at 20,00. When another table with a card joins, the two cards add up.
TEST(Promotions, WhoJoinsATableDrinksUpTheCardOnItsPreBill) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        const auto askForBill = [&](const char* table) {
            waiter.OrderOnDrinkCard(table);
            till.TouchKey(Command::Document, Serving::PreBill);
        };
        askForBill(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.OpenTable(Table);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2000);
        till.TouchKey(Command::Done);
        till.Do([] {
            CPluCursor card;
            card.Read(Serving::DrinkCard);
            // The second card costs 25,00, so the joined bill has two cards of one item at
            // different prices.
            card.Record.Prices[0] = 2500; // for the next guests
            EXPECT_TRUE(card.Write());
        });
        askForBill("7");
        waiter.OpenTable("7");
        waiter.OpenTable(Table);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RunningTotal, 4500);
        // Joining equal lines must keep these two apart. Made into one line at one price they
        // would come to 40,00 or 50,00 and not to 45,00.
        till.Do([&] { Track_FoldEqualLines(till.Records().Bill); });
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({4500});
    });
}

// With the card given away, no charge for unused credit may remain. The cappuccino is then owed at
// 4,20, as nothing covers it any more.
TEST(Promotions, ADrinkCardThatIsGivenAwayForAReasonCostsNothing) {
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Post(Command::Item, Serving::DrinkCard);
        waiter.TouchLine(1);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        EXPECT_FALSE(till.Shows(",00")) << "the total, 20,00";
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({420});
    });
}

// Three points are worth 3,00 and come off the pre-bill. The test compares the receipt with what
// the pre-bill left to pay, so a discount taken twice or dropped between the two papers shows.
TEST(Promotions, PointsPayForADrinkCardOnEachPaper) {
    constexpr uint16_t fidelity = 12;
    constexpr int32_t points = 300;
    TillFolder().Run([](Till& till) {
        till.Do(Serving::ProgramDrinkCard);
        till.Do([] { Card_AddPoints(fidelity, points / 100); });
        Serving waiter(till);
        waiter.OrderOnDrinkCard(Table);
        waiter.Function("07002022", Command::Customer);
        till.Answer(true);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Document, Serving::PreBill);
        till.Answer(true); // the discount
        waiter.OpenTable(Table);
        const int32_t told = waiter.Bill().RunningTotal;
        // Asks for at least the value of the points, not for an exact total.
        EXPECT_LE(told, 2000 - points);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({told});
    });
}

// The offer brings 12,60 down to 8,40, and the key then sets the bill to 7,00. If the 4,20 came
// off after that, the guest would pay 2,80.
TEST(Promotions, AreTakenOffBeforeTheTotalIsSet) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=3;Om1;");
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino", "3");
        waiter.Function("700", Command::Equalizer);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({700});
    });
}

// The offer starts after the pre-bill was printed at 4,20. The card is accepted, but it must not
// give an old order a price that is open to everybody and began later. That differs from an offer
// for members, where the card itself earns the price.
TEST(Promotions, OfThisHourAreNotForWhoReadHisBillBeforeAndShowsHisCard) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CCustomerCursor>(12, [](auto& regular) { regular.Discount = 0; }); });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::PreBill);
        Offer(till, "1;X;P105Q=1;%*50;");
        waiter.OpenTable(Table);
        till.Type("$07002022\r");
        EXPECT_EQ(waiter.Bill().PromotionCard, 12);
        EXPECT_EQ(waiter.Bill().RunningTotal, 420);
    });
}

// The bill is printed before the card is shown, as a pre-bill or as a receipt that is opened
// again. The card lowers 4,20 to 2,10, and taking it off brings 4,20 back, also when the lower
// price has been printed in between.
TEST(Promotions, ForMembersAreAlsoForWhoShowsHisCardAfterHisBillWasPrinted) {
    constexpr uint16_t regular = 12, nobody = 0;
    for (const uint32_t printed : {Serving::PreBill, Serving::Receipt})
        for (const uint16_t holder : {regular, nobody})
            TillFolder().Run([=](Till& till) {
                OfferToMembers(till, "1;L;P105Q=1;%*50;", holder);
                Serving waiter(till);
                waiter.OpenTable(Table);
                waiter.Sell("Coffee", "Cappuccino");
                till.TouchKey(Command::Document, printed);
                printed == Serving::Receipt ? waiter.Reopen("4,20", Table) : waiter.OpenTable(Table);
                // The rounds are: not printed again, printed again with the customer taken off,
                // and printed again with another card read. Each one starts at 4,20, which the
                // round before has restored.
                for (const auto& [isPrintedAgain, isForOther] :
                     {std::pair(false, false), {true, false}, {true, true}}) {
                    till.Type("$07002022\r");
                    EXPECT_EQ(waiter.Bill().RunningTotal, 210);
                    if (isPrintedAgain) till.TouchKey(Command::Document, Serving::PreBill), waiter.OpenTable(Table);
                    TakeCardOff(waiter, isForOther);
                    EXPECT_EQ(waiter.Bill().RunningTotal, 420);
                }
                till.Type("$07002022\r");
                till.TouchKey(Command::Document, Serving::PreBill);
                waiter.OpenTable(Table);
                // Gives card 13 a holder of the same number, so a customer can be named below who
                // owns a card but has not shown it.
                till.Do([] { ChangeRecord<CCardCursor>(13, [](auto& other) { other.Holder = 13; }); });
                waiter.Type("13");
                waiter.Post(Command::Customer); // named without his card
                EXPECT_EQ(waiter.Bill().RunningTotal, 420);
                till.Type("$07002022\r");
                till.TouchKey(Command::Document, Serving::Receipt);
                // Whether or not a first receipt of 4,20 was paid, the takings end at 2,10,
                // because opening a receipt again gives its money back.
                EXPECT_EQ(Books_Of(till).Paid, 210);
            });
}

// A paid bill keeps its member's price of 2,10 when it is opened again. As soon as somebody else
// is named or the customer is taken off, the price has to return to 4,20.
TEST(Promotions, ForMembersAreNotForWhoIsNamedOnceTheirBillIsOpenedAgain) {
    constexpr uint16_t other = 13;
    for (const char* rule : {"1;L;P105Q=1;%*50;", "1;L;P105Q=1;L*2;"})
        for (const bool isNamed : {false, true})
            TillFolder().Run([=](Till& till) {
                SCOPED_TRACE(testing::Message() << rule << isNamed);
                OfferToMembers(till, rule);
                // The second rule works with this price list instead of a percentage. Its 2,10
                // equals half of 4,20, so one set of sums fits both rules.
                till.Do([] { ChangeRecord<CPluCursor>(105, [](auto& cappuccino) { cappuccino.Prices[1] = 210; }); });
                Serving waiter(till);
                waiter.Sell("Coffee", "Cappuccino");
                till.Type("$07002022\r");
                till.TouchKey(Command::Document, Serving::Receipt);
                Books_Of(till).ExpectTotals({210});
                waiter.Reopen("Cappuccino", "7");
                EXPECT_EQ(waiter.Bill().RunningTotal, 210);
                isNamed ? waiter.Post(Command::Customer, other) : TakeCardOff(waiter, false);
                EXPECT_EQ(waiter.Bill().RunningTotal, 420);
            });
}

// The card is shown for one part of a printed bill and lowers its cappuccino to 2,10. If the guest
// pays for the whole table after all, the reduction stays and the bill is 2,10 + 2,10.
TEST(Promotions, ForMembersAreAlsoForWhoPaysHisPartOfAPreBill) {
    for (const bool paysAllAfterAll : {false, true})
        TillFolder().Run([=](Till& till) {
            OfferToMembers(till, "1;L;P105Q=1;%*50;");
            Serving waiter(till);
            Table_Order(till, 5, {"Cappuccino", "Noisette"});
            waiter.OpenTable("5");
            till.TouchKey(Command::Document, Serving::PreBill);
            waiter.OpenTable("5");
            till.TouchKey(Command::Store);
            till.TouchText("Cappuccino");
            till.TouchButton(SplitKeys::MoveToPart);
            till.Type("$07002022\r");
            till.TouchButton(paysAllAfterAll ? SplitKeys::Leave : SplitKeys::Document);
            if (paysAllAfterAll) till.TouchKey(Command::Document, Serving::Receipt);
            const Books books = Books_Of(till);
            books.ExpectTotals({paysAllAfterAll ? 210 + 210 : 210});
            const std::string receipt = books.Receipts.back();
            // The reduction has to stand before the noisette, with the dish that earned it. On a
            // receipt without a noisette find gives npos, which is larger than any position, so
            // the check holds there too.
            EXPECT_LT(receipt.find("Happy hour"), receipt.find("Noisette")) << "it would lower the VAT of that one";
        });
}

// One of three becomes a gift. The two that are left are too few for the offer, so they cost 8,40.
// If the gift still counted, the guest would get a second piece for nothing.
TEST(Promotions, AGiftEarnsNothingAndTheGuestIsToldWhatHePays) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=3;Om1;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino", "3");
        waiter.TouchLine(0);
        waiter.Post(Command::BillRows);
        till.Touch(OfferedRowZones::Reason);
        EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 420);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({2 * 420});
    });
}

// The same with guests who pay apart and with a bill that was printed. The three cappuccinos cost
// 8,40 after the gift, and the undivided bill has the noisette at 2,10 besides.
TEST(Promotions, AGiftToWhoPaysApartOrWasToldEarnsNothing) {
    for (const bool isApart : {false, true}) {
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(isApart);
            Offer(till, "1;X;P105Q=3;Om1;");
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "3");
            waiter.Sell("Coffee", "Noisette");
            isApart ? till.TouchKey(Command::Done) : till.TouchKey(Command::Document, Serving::PreBill);
            waiter.OpenTable(Table);
            if (isApart) {
                till.TouchKey(Command::Store);
                // Each touch moves one piece, so it takes three to bring the whole line to the
                // part.
                for (int piece = 0; piece < 3; piece++) {
                    till.TouchText("Cappuccino");
                    till.TouchButton(SplitKeys::MoveToPart);
                }
                till.TouchKey(Command::LinkPage);
            }
            waiter.TouchLine(0);
            waiter.Post(Command::BillRows);
            till.Touch(OfferedRowZones::Reason);
            EXPECT_EQ(waiter.Bill().RunningTotal, 2 * 420 + (isApart ? 0 : 210));
        });
    }
}

// Three cappuccinos earn 1,00 off each. The noisette leaves with its own receipt, and that must
// not freeze or lose the offer: a fourth cappuccino gets it too, 4 x 3,20 = 12,80.
TEST(Promotions, AFriendWhoPaysApartLeavesTheOthersTheirPriceForMany) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q]3;$*100;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Noisette");
        waiter.Sell("Coffee", "Cappuccino", "3");
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        till.TouchKey(Command::Store);
        till.TouchText("Noisette");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        till.TouchButton(SplitKeys::Leave);
        waiter.OpenTable(Table);
        waiter.Post(Command::Item, 105);
        EXPECT_EQ(waiter.Bill().RunningTotal, 4 * 320);
    });
}

// The two pieces of the first guest are too few for the offer and get his 5 %, 8,40 - 0,42 = 7,98.
// The next guest's three earn it by themselves and cost 8,40. Neither the customer nor the pieces
// may pass from one to the other.
TEST(Promotions, WhoPaysForHimselfHasHisOwn) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q=3;Om1;");
        till.Do([] {
            SetupEdit settings;
            settings->BistrotDocument = Serving::Receipt;
        });
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino", "2");
        waiter.Function(Command::Seat);
        till.Type("$07002022\r"); // always gets 5 % off
        EXPECT_EQ(waiter.Bill().Customer, 12);
        till.TouchKey(Command::Seat);
        EXPECT_EQ(waiter.Bill().Customer, 0) << "the next one is somebody else";
        till.TouchKey(Command::LinkPage);
        waiter.Sell("Coffee", "Cappuccino", "3");
        waiter.Function(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({840 - 42, 840});
    });
}

// The line is a template argument so that each use is a plain function of the same type. That lets
// a table of cases hold it as a pointer, here and in the tests further down.
template<int Line> void TakeBack(Serving& waiter, Till& till) {
    waiter.TouchLine(Line);
    till.TouchKey(Command::Clear);
}

template<int Line> void GiveAway(Serving& waiter, Till& till) {
    waiter.TouchLine(Line);
    waiter.Function(Command::Offer);
    till.TouchAt({575, 125});
}

// Here the waiter chooses the promotion by key. Ten percent off makes 3,78 a piece, and with one
// taken back or given away the other two keep it, 7,56. Where the offer depends on three pieces it
// ends, and where it is a fixed 1,00 it comes off once, 7,40.
TEST(Promotions, WhatTheWaiterGaveStaysOnThePiecesThatStay) {
    struct Case {
        const char* Rule;
        void (*Changes)(Serving&, Till&);
        int32_t Total;
    };
    const Case cases[] = {{"1;X;P105Q]1;%*10;", TakeBack<0>, 2 * 378},
                          {"1;X;P105Q]1;%*10;", TakeBack<1>, 2 * 378 + 420},
                          {"1;X;P105Q]1;%*10;", GiveAway<0>, 2 * 378},
                          {"1;X;P105Q=3;Om1;", TakeBack<0>, 2 * 420},
                          {"1;X;P105Q]2;$@100;", TakeBack<0>, 2 * 420 - 100}};
    for (const bool isSent : {false, true}) {
        for (const Case& c : cases) {
            TillFolder().Run([&](Till& till) {
                SCOPED_TRACE(std::string(c.Rule) + (isSent ? ", sent" : ""));
                Offer(till, c.Rule);
                till.Do([] {
                    CPromotionCursor promotion;
                    promotion.Read(1);
                    // Switches the promotion to manual. If it applied by itself, it would come
                    // back after each change and hide whether the waiter's choice was kept.
                    promotion.Record.Automatic = 0;
                    EXPECT_TRUE(promotion.Write());
                });
                Serving waiter(till);
                waiter.OpenTable(Table);
                waiter.Sell("Coffee", "Cappuccino", "3");
                waiter.Function(Command::Promotion);
                till.TouchKey(Command::LinkPage);
                const int32_t given = waiter.Bill().RunningTotal;
                // Makes sure that the key has done something, or the later sums could be right for
                // the wrong reason.
                EXPECT_LT(given, 3 * 420);
                if (isSent) {
                    till.TouchKey(Command::Done);
                    waiter.OpenTable(Table);
                    EXPECT_EQ(waiter.Bill().RunningTotal, given);
                }
                c.Changes(waiter, till);
                EXPECT_EQ(waiter.Bill().RunningTotal, c.Total);
            });
        }
    }
}

// One cappuccino goes to the part and two more are ordered there, which makes three for 8,40. If
// the bill was printed, the first keeps its 4,20 and three new ones earn the offer among
// themselves, 4,20 + 8,40 = 12,60. Both pages from which he can pay must show and charge this.
TEST(Promotions, WhoPaysApartSeesWhatHeEarnsAndPaysItOnEachPage) {
    for (const auto& [onPaymentPage, wasTold] : {std::pair(false, false), {true, false}, {false, true}}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(testing::Message() << onPaymentPage << wasTold);
            Offer(till, "1;L;P105Q=3;Om1;");
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Coffee", "Noisette");
            wasTold ? till.TouchKey(Command::Document, Serving::PreBill) : till.TouchKey(Command::Done);
            waiter.OpenTable(Table);
            till.TouchKey(Command::Store);
            till.TouchText("Cappuccino");
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchKey(Command::LinkPage);
            waiter.Sell("Coffee", "Cappuccino", wasTold ? "3" : "2"); // the one on the pre-bill keeps its price
            const int32_t total = wasTold ? 420 + 840 : 840;
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
            till.TouchKey(Command::Done);
            EXPECT_TRUE(till.Shows(wasTold ? "   12" : "    8")) << "euros";
            if (onPaymentPage) till.TouchKey(Command::Store);
            till.TouchText("Receipt");
            Books_Of(till).ExpectTotals({total});
        });
    }
}

// Two of three sent pieces go to the part before the money is keyed. With the free piece among
// them they cost 4,20. With ten percent off they cost 7,56, although two alone would not reach the
// amount that the rule asks for.
TEST(Promotions, WhoPaysApartKeepsWhatTheTableEarnedWhenHisMoneyIsKeyed) {
    for (const auto& [rule, due] : {std::pair("1;X;P105Q=3;Om1;", 420), {"1;X;P105A>1000;%@10;", 756}}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(rule);
            Offer(till, rule);
            Serving waiter(till);
            SendCappuccinos(waiter, "3");
            till.TouchKey(Command::Store);
            for (int piece = 0; piece < 2; piece++) {
                till.TouchText("Cappuccino");
                till.TouchButton(SplitKeys::MoveToPart);
            }
            till.TouchKey(Command::Payment, Serving::Cash);
            till.TouchText("Receipt");
            Books_Of(till).ExpectTotals({due});
        });
    }
}

// Six cappuccinos cost 25,20, less ten percent 22,68. Divided by three, each guest pays 7,56. A
// part alone is below the limit of the offer, so the reduction has to be shared and not worked out
// for each guest.
TEST(Promotions, GuestsWhoShareHaveTheirPartOfWhatWasTakenOff) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Offer(till, "1;X;P105A>1000;%@10;"); // ten percent off a large bill
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino", "6");
        EXPECT_EQ(waiter.Bill().RunningTotal, 2268);
        till.TouchKey(Command::Done);
        till.Do([] { EXPECT_EQ(SoldOnOpenBills(false)[1], 2268) << "as when they have paid"; });
        waiter.OpenTable(Table);
        waiter.Type("3");
        till.TouchKey(Command::Store);
        for (int guest = 0; guest < 3; guest++) {
            EXPECT_TRUE(till.Shows("7,56"));
            till.TouchText("Receipt");
        }
        Books_Of(till).ExpectTotals({756, 756, 756});
    });
}

// Ten percent off 34,00 makes 30,60 a bottle, of which 25,50 is net and 5,10 is VAT. Four bottles
// make 102,00 and 20,40. The coffee has another rate, so a reduction spread over the whole bill
// would show in these figures.
TEST(Promotions, TenPercentOffTheWineLowerNeitherTheVatNorTheSalesOfCoffee) {
    const struct {
        const char* Rule;
        int Bottles;
        const char* Vat; // 20 % in 30.60 each
    } cases[] = {{"1;X;P507A]3000;%@10;", 1, "25,50        5,10"}, {"1;X;P507Q=2;%@10;", 4, "102,00       20,40"}};
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.Rule);
            Offer(till, c.Rule);
            Serving waiter(till);
            // Runs twice, the second time after the receipt was opened again. The sales of the
            // group must come to the same amount, which shows that the first receipt was taken out
            // of the statistics before the second went in.
            const auto pay = [&] {
                till.TouchKey(Command::Document, Serving::Receipt);
                const std::string receipt = Books_Of(till).Receipts.back();
                EXPECT_NE(receipt.find(c.Vat), receipt.npos) << receipt;
                till.Do([&] {
                    constexpr uint16_t wines = 5;
                    const StatFile groups(CSetupList::Of(false).Folder, StatKind::Group);
                    EXPECT_EQ(groups.Row(wines, 0).Amount(), c.Bottles * 3060);
                });
            };
            waiter.Sell("Coffee", "Cappuccino");
            for (int bottle = 0; bottle < c.Bottles; bottle++) waiter.Post(Command::Item, 507); // Chablis
            pay();
            waiter.Reopen("Cappuccino", "7");
            pay();
        });
    }
}

TEST(Promotions, WhatComesOffALargeBillComesOffOnceWhenItIsOpenedAgain) {
    const struct {
        const char* Rule;
        int32_t Rest; // when the first line is taken back: no large bill any more
    } cases[] = {{"1;X;P105A]1000;$@126;", 2 * 420}, {"1;X;P105A]1000;%@10;", 420}};
    for (const auto& c : cases) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(c.Rule);
            Offer(till, c.Rule);
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino", "3");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({1134});
            waiter.Reopen("Cappuccino", "7");
            EXPECT_EQ(waiter.Bill().RunningTotal, 1134);
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Rest);
        });
    }
}

// Two lines of 40 and 20 reach the price for many together, 60 x 3,00 = 180,00. With the 40 taken
// back, the other line has too few by itself and returns to 4,20 a piece, 84,00.
TEST(Promotions, WhatIsLeftOfALargeOrderCostsItsOwnPriceWhenTheBillIsOpenedAgain) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;X;P105Q]50;Z*300;");
        Serving waiter(till);
        for (const char* pieces : {"40", "20"}) waiter.Sell("Coffee", "Cappuccino", pieces);
        till.TouchKey(Command::Document, Serving::Receipt);
        waiter.Reopen("Cappuccino", "7");
        EXPECT_EQ(waiter.Bill().RunningTotal, 60 * 300);
        waiter.TouchLine(0);
        till.TouchKey(Command::Clear);
        EXPECT_EQ(waiter.Bill().RunningTotal, 20 * 420);
    });
}

// Three cost 4,20 + 2,10 + 4,20 = 10,50, with one left over that has no partner. A fourth ordered
// within the hour is its second one and costs 2,10. After the hour it costs 4,20, and the old
// total stays as it was.
TEST(Promotions, OneMoreOnABillThatIsOpenedAgainMakesAPairWithTheOddOneThere) {
    constexpr const char* rule = "1;X;P105Q=2;%m50;"; // the second one at half price
    for (const bool isOver : {false, true}) {
        TillFolder().Run([=](Till& till) {
            Offer(till, rule);
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino", "3");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({1050});
            if (isOver) Offer(till, rule, 0);
            waiter.Reopen("Cappuccino", "7");
            EXPECT_EQ(waiter.Bill().RunningTotal, 1050);
            waiter.Post(Command::Item, 105);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, 1050 + (isOver ? 420 : 210));
        });
    }
}

// Twenty percent off 4,20 is 3,36, and 180 pieces make 604,80. The test uses large lines to see
// that the sum holds through sending, paying and opening again, for a percentage as well as for a
// set price.
TEST(Promotions, AFullHouseHasItsHappyHourAndKeepsItWhenTheBillIsOpenedAgain) {
    for (const char* rule : {"1;X;P105Q]1;%*20;", "1;X;P105Q=1;Z*336;"}) {
        TillFolder().Run([&](Till& till) {
            SCOPED_TRACE(rule);
            Offer(till, rule);
            Serving waiter(till);
            waiter.OpenTable(Table);
            for (const char* pieces : {"90", "90"}) waiter.Sell("Coffee", "Cappuccino", pieces);
            till.TouchKey(Command::Done);
            waiter.OpenTable(Table);
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till).ExpectTotals({180 * 336});
            waiter.Reopen("Cappuccino", "7");
            EXPECT_EQ(waiter.Bill().RunningTotal, 180 * 336);
            till.TouchKey(Command::Document, Serving::Receipt);
            EXPECT_EQ(Books_Of(till).Paid, 180 * 336);
        });
    }
}

// Fills the bill from one line that was sold in the usual way. The line is copied first, because
// the rows are changed while the copies go in behind it.
void SellMoreThanHasRoom(Till& till, Serving& waiter, int lines) {
    waiter.Sell("Coffee", "Cappuccino");
    till.Do([&] {
        TrackRecord& bill = till.Records().Bill;
        TrackRow line = bill.Row[0];
        for (int i = 1; i < lines; i++) {
            line.Amount++; // or they would become one
            InsertRows(bill, bill.RowCount, {&line, 1});
        }
    });
}

// With 110 lines there is no room left for a reduction under each. The till has to refuse the
// promotion, the receipt and the refund, as charging the full price would be wrong. Storing the
// table must still work, so that no order is lost.
TEST(Promotions, ABillThatHasNoRoomForThemIsNotPaidInFullButItsTableIsStored) {
    TillFolder().Run([](Till& till) {
        constexpr int lines = 110;
        Offer(till, "1;X;P105Q]1;%*20;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        SellMoreThanHasRoom(till, waiter, lines);
        waiter.Function(Command::Promotion);
        EXPECT_TRUE(till.Shows("The list is full"));
        till.Answer(true);
        till.TouchKey(Command::LinkPage);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_TRUE(till.Shows("The list is full"));
        till.Answer(true);
        till.TouchKey(Command::Done);
        till.Answer(true);
        EXPECT_EQ(waiter.Bill().RowCount, 0);
        waiter.OpenTable(Table);
        // The stored table comes back with its 110 lines and without a half-finished set of
        // reductions among them.
        EXPECT_EQ(waiter.Bill().RowCount, lines);
        till.TouchKey(Command::Done);
        till.Answer(true);
        SellMoreThanHasRoom(till, waiter, lines);
        waiter.Function(Command::Refund);
        EXPECT_TRUE(till.Shows("The list is full"));
        till.Answer(true);
    });
}

// The first promotion applies by itself and makes 2,10 + 2,10 = 4,20 on the pre-bill. Choosing the
// third gives nothing, because its dish is not there. Choosing the second halves the noisette,
// 2,10 + 1,05 = 3,15, and the printed reduction stays beside it.
TEST(Promotions, WhatIsChosenAfterThePreBillComesOnTopOfWhatStandsThere) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            PromotionRuleList rules;
            CPromotionCursor promotion;
            promotion.Record = {"", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            for (const char* rule : {"1;X;P105Q=1;%*50;", "2;X;P103Q=1;%*50;", "3;X;P804Q=1;%*50;"}) {
                rules.push_back(PromotionRule_Parse(rule).value());
                ASSERT_TRUE(promotion.Write(rules.back().Number));
                // Takes effect from the second record on, as the first has been written by then.
                // So just promotion 1 is automatic.
                promotion.Record.Automatic = 0;
            }
            ASSERT_TRUE(PromotionRules_Save(rules));
        });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, Serving::PreBill);
        waiter.OpenTable(Table);
        for (const auto& [chosen, total] : {std::pair<uint16_t, int32_t>(3, 420), {2, 315}}) {
            waiter.Post(Command::Promotion, chosen);
            if (till.HasBox()) till.Answer(true); // it gives nothing
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({315});
    });
}

// One cappuccino is too few for the first offer, and the waiter is told so while the total stays
// at 4,20. The second applies to a single piece and halves it to 2,10 without a message.
TEST(Promotions, TheKeyOffersThemAndSaysWhenTheChosenOneGivesNothing) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CPromotionCursor promotion;
            promotion.Record = {"", 1, 0, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
            for (const auto& [number, name] : {std::pair(1, "Third one free"), std::pair(2, "Staff")}) {
                Stringx(name).CopyTo(promotion.Record.Name, '\0');
                ASSERT_TRUE(promotion.Write(static_cast<uint16_t>(number)));
            }
            ASSERT_TRUE(PromotionRules_Save(
                {PromotionRule_Parse("1;X;P105Q=3;Om1;").value(), PromotionRule_Parse("2;X;P105Q=1;%*50;").value()}));
        });
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino");
        for (const auto& [name, total] : {std::pair("Third one free", 420), std::pair("Staff", 210)}) {
            waiter.Function(Command::Promotion);
            till.TouchText(name);
            till.TouchButton(ListSelectionZones::Ok);
            EXPECT_EQ(till.Shows("Nothing on this bill"), total == 420);
            if (total == 420) till.Answer(true);
            till.TouchKey(Command::LinkPage);
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
    });
}

// Two of them would cost less if they had been ordered together.
void JoinTwoPreBills(Till& till, Serving& waiter) {
    // The offer asks for two on one bill, 5,00 instead of 8,40. Each table has one and has read
    // 4,20 on its pre-bill. Joining the tables and their equal lines must not create an offer out
    // of prices that were told, so the total is 8,40.
    Offer(till, "1;X;P105Q=2;FM500;");
    for (const char* table : {"6", "7"}) {
        waiter.OpenTable(table);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::PreBill);
    }
    waiter.OpenTable("6");
    waiter.OpenTable("7");
    till.Answer(true);
    waiter.PressTwice(Command::Subtotal); // equal lines become one
    EXPECT_EQ(waiter.Bill().RunningTotal, 840);
}

// After the receipt the bill is opened at another table, where the two pieces look like an
// ordinary pair. They keep their 8,40, also when the guests pay in two amounts, 5,00 + 3,40.
TEST(Promotions, WhatGuestsWereToldAndHavePaidHoldsWhenTheirBillIsOpenedAgain) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        JoinTwoPreBills(till, waiter);
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till).ExpectTotals({840});
        waiter.Reopen("Cappuccino", "8");
        EXPECT_EQ(waiter.Bill().RunningTotal, 840);
        till.TouchKey(Command::Subtotal);
        for (const char* amount : {"500", "340"}) {
            waiter.Type(amount);
            till.TouchKey(Command::Payment, Serving::Card);
        }
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Paid, 840);
    });
}

// One cappuccino is on a pre-bill and another joins it. At 20 % off both cost 3,36, together 6,72.
// If the hour has ended in between, the new one costs 4,20 and the sum is 7,56. Where the second
// is at half price, the new one completes the pair, 4,20 + 2,10 = 6,30.
TEST(Promotions, WhatJoinsGuestsWithAPreBillCostsWhatItDoesWhenTheyOrderIt) {
    struct Case {
        const char* Rule;
        bool IsOver; // since they have their pre-bill
        int32_t Total;
    };
    for (const Case& c :
         {Case{"1;X;P105Q=1;%*20;", false, 672}, {"1;X;P105Q=1;%*20;", true, 756}, {"1;X;P105Q=2;%m50;", false, 630}}) {
        for (const bool isAtTable : {true, false}) {
            TillFolder().Run([=](Till& till) {
                SCOPED_TRACE(testing::Message() << c.Rule << c.IsOver << isAtTable);
                Offer(till, c.Rule);
                Serving waiter(till);
                waiter.OpenTable("6");
                waiter.Sell("Coffee", "Cappuccino");
                till.TouchKey(Command::Document, Serving::PreBill);
                if (c.IsOver) Offer(till, c.Rule, 0);
                // Without a table the coffee comes from the counter. It has to be priced like one
                // that moves over from another table.
                if (isAtTable) waiter.OpenTable("7");
                waiter.Sell("Coffee", "Cappuccino");
                waiter.OpenTable("6");
                till.Answer(true);
                EXPECT_EQ(waiter.Bill().RunningTotal, c.Total);
                till.TouchKey(Command::Done);
                waiter.OpenTable("6");
                till.TouchKey(Command::Document, Serving::Receipt);
                Books_Of(till).ExpectTotals({c.Total});
            });
        }
    }
}

// Gives a line a new number of pieces. The number is a char because a string literal can't be a
// template argument. Done changes the line here, and the subtotal then makes the till work out the
// offers again.
template<int line, char pieces> void BringTo(Serving& waiter, Till& till) {
    waiter.TouchLine(line);
    waiter.Type(std::string{pieces});
    till.TouchKey(Command::Quantity);
    till.TouchKey(Command::Done);
    till.TouchKey(Command::Subtotal);
}

// The bill is 14,70, less ten percent 13,23. Without the noisette it is 11,34 whether the hour is
// over or not. More pieces cost their full price after the hour, 13,23 + 2,10, and the reduced one
// within it, 11,34 + 2 x 1,89 = 15,12.
TEST(Promotions, WhatChangesAfterAPreBillKeepsTheRestAsCheap) {
    struct Case {
        bool IsOver; // the hour
        void (*Changes)(Serving&, Till&);
        int32_t Total;
    };
    const Case cases[] = {{true, TakeBack<1>, 1134},           {true, GiveAway<1>, 1134},
                          {false, GiveAway<1>, 1134},          {true, BringTo<1, '2'>, 1323 + 210},
                          {true, BringTo<0, '4'>, 1323 + 420}, {false, BringTo<1, '2'>, 1134 + 2 * 189}};
    for (const Case& c : cases) {
        TillFolder().Run([&](Till& till) {
            // The distance from the start of the table is the number of the case. This needs the
            // loop to go by reference, as a copy would have an address of its own.
            SCOPED_TRACE(&c - cases);
            constexpr const char* rule = "1;X;P0A]1000;%@10;"; // ten percent off a large bill
            Offer(till, rule);
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "3");
            waiter.Sell("Coffee", "Noisette");
            till.TouchKey(Command::Document, Serving::PreBill);
            if (c.IsOver) Offer(till, rule, 0);
            waiter.OpenTable(Table);
            EXPECT_EQ(waiter.Bill().RunningTotal, 1323);
            c.Changes(waiter, till);
            EXPECT_EQ(waiter.Bill().RunningTotal, c.Total);
        });
    }
}

// Three pieces at two for the price of one cost 8,40. Whichever goes back, two remain, and they
// are a pair for 4,20. The offer has to move to another piece when the free one or the one that
// earned it is cleared. One more after the hour costs 4,20.
TEST(Promotions, WhoGivesOneOfThreeBackWhenTheHourIsOverStillHasTwoForOne) {
    constexpr const char* rule = "1;L;P105Q=2;Om1;";
    // The free one, the one that earned it, the odd one
    for (const auto& [line, isPaid] : {std::pair(0, false), {2, false}, {3, false}, {2, true}}) {
        TillFolder().Run([line, isPaid](Till& till) {
            SCOPED_TRACE(testing::Message() << line << isPaid);
            Offer(till, rule);
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", "3");
            waiter.Post(isPaid ? Command::Document : Command::Done, isPaid ? Serving::Receipt : 0);
            Offer(till, rule, 0);
            isPaid ? waiter.Reopen("Cappuccino", Table) : waiter.OpenTable(Table);
            EXPECT_EQ(waiter.Bill().RunningTotal, 840);
            waiter.TouchLine(line);
            till.TouchKey(Command::Clear);
            EXPECT_EQ(waiter.Bill().RunningTotal, 420);
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 840) << "what he orders now costs its price";
        });
    }
    // Four pieces and five both end at 8,40 once one is cleared. Three left are a pair and an odd
    // one, and four left are two pairs.
    for (const char pieces : {'4', '5'}) {
        TillFolder().Run([=](Till& till) {
            SCOPED_TRACE(pieces);
            constexpr const char* ordinary = "1;X;P105Q=2;Om1;"; // which earn their pairs from one line
            Offer(till, ordinary);
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino", std::string{pieces});
            till.TouchKey(Command::Done);
            Offer(till, ordinary, 0);
            waiter.OpenTable(Table);
            waiter.TouchLine(0);
            till.TouchKey(Command::Clear);
            EXPECT_EQ(waiter.Bill().RunningTotal, 840);
        });
    }
    // Two pieces were ordered at half price and a third after the hour, 2,10 + 2,10 + 4,20 = 8,40.
    // When one of the cheap ones is lost, the late one must not inherit its price, so 6,30
    // remains.
    const std::pair<const char*, void (*)(Serving&, Till&)> cases[] = {
        {"1;L;P105Q=1;%*50;", TakeBack<0>}, {"1;L;P105Q=1;%*50;", GiveAway<0>}, {"1;X;P105Q]1;%*50;", TakeBack<0>}};
    for (const auto& [half, lose] : cases) {
        TillFolder().Run([half, lose](Till& till) {
            Offer(till, half);
            Serving waiter(till);
            waiter.OpenTable(Table);
            waiter.Sell("Coffee", "Cappuccino");
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Done);
            Offer(till, half, 0);
            waiter.OpenTable(Table);
            waiter.Post(Command::Item, 105);
            EXPECT_EQ(waiter.Bill().RunningTotal, 840);
            lose(waiter, till);
            EXPECT_EQ(waiter.Bill().RunningTotal, 630) << "the one that was ordered late costs its price";
            // Returns from this case's till only, so the loop goes on with the next case.
            if (lose == TakeBack<0>) return; // the next one is the one that went back
            // Each round adds one piece at 4,20, 6,30 + 4,20 = 10,50 and then 14,70.
            for (const int32_t total : {1050, 1470}) {
                waiter.ChangeLine(1, "2");
                EXPECT_EQ(waiter.Bill().RunningTotal, total) << "and so does one more";
            }
        });
    }
}

// Three pieces cost 8,40, and one of them has no partner. After the hour each round adds one at
// 4,20, so 12,60 and 16,80 follow. Pairing the odd one with a later piece would carry the offer
// beyond its end.
TEST(Promotions, TheOddBeerOfTheHourMakesNoPairWithOneThatIsAddedLater) {
    TillFolder().Run([](Till& till) {
        constexpr const char* twoForOne = "1;X;P105Q=2;Om1;";
        Offer(till, twoForOne);
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino", "3");
        till.TouchKey(Command::Done);
        Offer(till, twoForOne, 0);
        waiter.OpenTable(Table);
        for (const int32_t total : {1260, 1680}) {
            waiter.ChangeLine(0, "2");
            EXPECT_EQ(waiter.Bill().RunningTotal, total);
        }
    });
}

// The offer needs a cappuccino and a noisette together, and the noisette is missing. The three
// cappuccinos must not be kept apart for a partner that has not come, so one line is left when the
// table is opened again.
TEST(Promotions, EqualLinesBecomeOneAlsoWhereTheirOfferLacksItsOtherHalf) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.AutoCompacting = 1; }); });
        Offer(till, "1;X;P105Q=1;P103Q=1;FM500;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        for (int i = 0; i < 3; i++) waiter.Post(Command::Item, 105);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        EXPECT_EQ(waiter.Bill().RowCount, 1);
    });
}

// Three pieces start at 8,40. A fourth makes a second pair within the hour and leaves the total as
// it is, but adds 4,20 after it. The line that is changed, free, paid or odd, must not make a
// difference.
TEST(Promotions, WhatChangesCostsWhatItsHourSaysOnWhicheverLine) {
    struct Case {
        void (*Changes)(Serving&, Till&);
        int32_t Within, After; // the hour in which three were ordered for the price of two
    };
    // Constants, so that they can be template arguments below and be used in lambdas that capture
    // nothing. A lambda with a capture could not become the function pointer that Case holds.
    constexpr int freeOne = 0, paidOne = 2, oddOne = 3; // their lines
    const Case cases[] = {{[](auto& waiter, auto&) { waiter.ChangeLine(freeOne, "2"); }, 840, 1260},
                          {[](auto& waiter, auto&) { waiter.ChangeLine(paidOne, "2"); }, 840, 1260},
                          {[](auto& waiter, auto&) {
                               waiter.ChangeLine(oddOne, "2");
                               waiter.ChangeLine(freeOne, "2");
                           },
                           1260, 1680},
                          {TakeBack<oddOne>, 420, 420},
                          {GiveAway<freeOne>, 420, 420}};
    for (const Case& c : cases) {
        for (const bool isOver : {false, true}) {
            TillFolder().Run([&](Till& till) {
                SCOPED_TRACE(testing::Message() << &c - cases << isOver);
                constexpr const char* twoForOne = "1;L;P105Q=2;Om1;";
                Offer(till, twoForOne);
                Serving waiter(till);
                waiter.OpenTable(Table);
                waiter.Sell("Coffee", "Cappuccino", "3");
                till.TouchKey(Command::Done);
                if (isOver) Offer(till, twoForOne, 0);
                waiter.OpenTable(Table);
                c.Changes(waiter, till);
                EXPECT_EQ(waiter.Bill().RunningTotal, isOver ? c.After : c.Within);
                waiter.Post(Command::Document, Serving::Receipt);
                Books_Of(till).ExpectTotals({isOver ? c.After : c.Within});
            });
        }
    }
}

// The served line goes from one piece to three. The bar must be told about the two new ones and
// not about three, although the line also carries a reduction.
TEST(Promotions, TheBarHearsWhenAServedLineGetsMorePieces) {
    TillFolder().Run([](Till& till) {
        Offer(till, "1;L;P105Q=1;%*20;");
        Serving waiter(till);
        SendCappuccinos(waiter);
        waiter.TouchLine(0);
        waiter.Type("3");
        till.TouchKey(Command::Quantity);
        // The first Done finishes the change of the line, and the second sends the order.
        till.TouchKey(Command::Done); // changes the line
        till.TouchKey(Command::Done);
        const Books books = Books_Of(till);
        ASSERT_EQ(books.Bar.size(), 2u);
        EXPECT_NE(books.Bar[1].find("2 x Cappuccino"), std::string::npos) << books.Bar[1];
    });
}

// The two cappuccinos have become one line, though each was told at 4,20. Moving them to a part
// one by one must not let them pass for a new pair at 5,00, so the part pays 8,40.
TEST(Promotions, WhatGuestsWereToldHoldsForWhoPaysTheirLines) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        JoinTwoPreBills(till, waiter);
        till.TouchKey(Command::Store);
        for (int line = 0; line < 2; line++) {
            till.TouchText("Cappuccino");
            till.TouchButton(SplitKeys::MoveToPart);
        }
        till.TouchButton(SplitKeys::Document);
        Books_Of(till).ExpectTotals({840});
    });
}

// The offer takes ten percent off the cappuccinos, 25,20 to 22,68, and nothing off the noisette.
// When the noisette is paid apart, both receipts together have to come to 24,78. A difference
// would mean that the reduction was lost or moved to the wrong part.
TEST(Promotions, WhatComesOffALargeBillIsSharedByItsLines) {
    TillFolder folder;
    folder.Run([](Till& till) {
        Offer(till, "1;X;P105A>1000;%@10;");
        Serving waiter(till);
        waiter.OpenTable(Table);
        waiter.Sell("Coffee", "Cappuccino", "6");
        waiter.Sell("Coffee", "Noisette");
        EXPECT_EQ(waiter.Bill().RunningTotal, 2268 + 210);
        till.TouchKey(Command::Done);
        waiter.OpenTable(Table);
        till.TouchKey(Command::Store);
        till.TouchText("Noisette");
        till.TouchButton(SplitKeys::MoveToPart);
        till.TouchButton(SplitKeys::Document);
        Books_Of(till);
        till.TouchButton(SplitKeys::Leave);
        // The table may still be in hand after leaving the parts. It is opened here just when the
        // bill is empty.
        if (waiter.Bill().RowCount == 0) waiter.OpenTable(Table);
        till.TouchKey(Command::Document, Serving::Receipt);
        EXPECT_EQ(Books_Of(till).Paid, 2268 + 210);
    });
}

// Names a customer for the bill in hand and goes back to the page of keys. Customer 0 takes the
// name off again.
void IsFor(Serving& waiter, const char* customer) {
    waiter.Function(customer, Command::Customer);
    waiter.At.TouchKey(Command::LinkPage);
}

// The confit at 19,50 and the other dish at 26,00 make 45,50. The customer, if there is one, is
// named before the order is sent, and the table is open again at the end. A null pointer leaves
// the table without a name.
void Serve(Serving& waiter, const char* table, const char* customer) { // for 45.50
    waiter.OpenTable(table);
    waiter.Sell("Mains", "Confit");
    waiter.Sell("Mains", "Entrec");
    if (customer) IsFor(waiter, customer);
    waiter.At.TouchKey(Command::Done);
    waiter.OpenTable(table);
}

// Moves the confit to a part and names the customer for that part alone. It stops there, so the
// caller decides whether the part is paid or the guests go back to one bill.
void ConfitIsFor(Serving& waiter, const char* customer) {
    waiter.At.TouchKey(Command::Store);
    waiter.At.TouchText("Confit");
    waiter.At.TouchButton(SplitKeys::MoveToPart);
    waiter.Type(customer);
    waiter.Post(Command::Customer);
}

// Claire collects on card 12, the town hall on card 14, the studio on none.
TEST(Promotions, PointsGoToWhoeverPays) {
    // Play leaves a bill in hand, which the loop at the end pays. The expected points are what the
    // two cards have after that.
    struct Case {
        const char* What;
        void (*Play)(Serving&);
        int OfClaire, OfTownHall;
    };
    const Case cases[] = {
        {"a receipt that is opened again for somebody else",
         [](Serving& w) {
             w.Sell("Mains", "Confit");
             IsFor(w, "12");
             w.At.TouchKey(Command::Document, Serving::Receipt);
             w.Reopen("Confit", "9");
             IsFor(w, "11");
         },
         0, 0},
        {"guests who join those of a customer",
         [](Serving& w) {
             Serve(w, "5", "11");
             w.At.TouchKey(Command::Done);
             Serve(w, "6", "14");
             w.OpenTable("5");
             w.At.Answer(true);
         },
         0, 0},
        {"a customer who joined others, and pays apart after all",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             w.At.TouchKey(Command::Done);
             Serve(w, "6", "12");
             w.OpenTable("5");
             w.At.Answer(true);
             EXPECT_TRUE(w.At.Shows("Aubert")) << "whose points are offered to them";
             IsFor(w, "0");
             EXPECT_FALSE(w.At.Shows("Aubert"));
             EXPECT_EQ(w.Bill().RunningTotal, 2 * 4550) << "without what he always gets off";
             EXPECT_FALSE(AnyRow(w.Bill(), RowTypes{RowType::Subtotal})) << "of which nothing is taken any more";
         },
         0, 0},
        {"a customer at whose table a dish of others was noted",
         [](Serving& w) {
             Serve(w, "6", nullptr);
             w.At.TouchKey(Command::Done);
             Serve(w, "5", "14");
             w.At.TouchKey(Command::Store);
             w.At.TouchText("Confit");
             w.At.TouchButton(SplitKeys::MoveToPart);
             w.Type("6");
             w.At.TouchButton(SplitKeys::ToTable);
             w.At.Answer(true);
             w.At.TouchButton(SplitKeys::Leave);
             w.At.TouchKey(Command::Document, Serving::Receipt);
             // Opens the other table, which has no customer. Its dishes are paid last and earn
             // nobody points, while the town hall has had 26 for the 26,00 left on its own table.
             w.OpenTable("6");
         },
         0, 26},
        {"a customer who is named as he asks for the pre-bill",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             IsFor(w, "14");
             w.At.TouchKey(Command::Document, Serving::PreBill);
             w.OpenTable("5");
         },
         0, 45},
        {"a customer who is named after the pre-bill",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             w.At.TouchKey(Command::Document, Serving::PreBill);
             w.OpenTable("5");
             IsFor(w, "14");
         },
         0, 45},
        {"a customer whose coffee joins guests that have their pre-bill",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             w.At.TouchKey(Command::Document, Serving::PreBill);
             w.Sell("Coffee", "Cappuccino");
             IsFor(w, "14");
             // The whole bill counts for the one who is named now, 45,50 + 4,20 = 49,70, which
             // gives 49 points.
             w.OpenTable("5");
             w.At.Answer(true);
         },
         0, 49},
        {"a customer who is named with his part of a pre-bill",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             w.At.TouchKey(Command::Document, Serving::PreBill);
             w.OpenTable("5");
             w.At.TouchKey(Command::Store);
             w.At.TouchText("Confit");
             w.At.TouchButton(SplitKeys::MoveToPart);
             w.At.TouchKey(Command::LinkPage);
             IsFor(w, "14");
             w.Sell("Coffee", "Cappuccino");
             w.At.TouchKey(Command::Document, Serving::Receipt);
             // The part was 19,50 + 4,20 = 23,70, so 23 points. The rest of the table is paid
             // without a customer and adds none.
             w.At.TouchButton(SplitKeys::Leave);
         },
         0, 23},
        {"a customer who shows his card before he says where he sat",
         [](Serving& w) {
             Serve(w, "5", nullptr);
             w.At.TouchKey(Command::Done);
             IsFor(w, "12");
             w.OpenTable("8"); // by mistake
             w.OpenTable("5");
             w.At.Answer(true);
             // Five percent of 45,50 comes off as 2,28. The 45 points still count the sum before
             // this discount, as 43,22 would give 43.
             EXPECT_EQ(w.Bill().RunningTotal, 4550 - 228) << "with what he always gets off";
         },
         45, 0},
        {"a customer who pays his part of another one's table",
         [](Serving& w) {
             Serve(w, "5", "14");
             ConfitIsFor(w, "12");
             w.At.TouchButton(SplitKeys::Document);
             w.At.TouchButton(SplitKeys::Leave);
         },
         19, 26},
        {"a customer who has used his points with a deposit, and whose friend pays apart",
         [](Serving& w) {
             Serve(w, "5", "14");
             w.At.Do([] { Card_AddPoints(14, 20); });
             w.Type("1000");
             w.At.TouchKey(Command::Payment, Serving::Card);
             w.At.Answer(true);
             w.At.TouchKey(Command::Done);
             w.OpenTable("5");
             w.Sell("Coffee", "Cappuccino");
             w.At.TouchKey(Command::Done);
             w.OpenTable("5");
             w.At.TouchKey(Command::Store);
             w.At.TouchText("Confit");
             w.At.TouchButton(SplitKeys::MoveToPart);
             w.At.TouchButton(SplitKeys::Document);
             // The points were used with the deposit for the whole table. When one part is paid,
             // the till must not ask about them again.
             EXPECT_FALSE(w.At.HasBox()) << "they are for all who share the bill";
             w.At.TouchButton(SplitKeys::Leave);
         },
         0, 49},
        {"a friend whose card has no name, after a customer has used her points",
         [](Serving& w) {
             Serve(w, "5", "12");
             w.At.Do([] { Card_AddPoints(12, 20); });
             w.Post(Command::Document, Serving::PreBill);
             w.At.Answer(true);
             w.OpenTable("5");
             EXPECT_EQ(w.Bill().RunningTotal, 4550 - 228 - 2000);
             w.At.Type("$07003033\r");
             // The other card has no customer, so her discount on the bill stays, but the 20,00
             // for her points is charged again. The 20 points return to her balance, which is what
             // the case expects.
             EXPECT_EQ(w.Bill().RunningTotal, 4550 - 228);
         },
         20, 0},
        {"a customer who was to pay his part, and pays all",
         [](Serving& w) {
             Serve(w, "5", "14");
             ConfitIsFor(w, "12");
             w.At.TouchButton(SplitKeys::Leave);
             EXPECT_EQ(w.Bill().RunningTotal, 4550 - 228) << "with what he always gets off";
         },
         45, 0},
    };
    TillFolder().Run([&](Till& till) {
        // One point for each full euro, from one euro upwards. Offer has no level here, so a card
        // of whatever level collects.
        Offer(till, "1;X;P0A]100;P*100;");
        till.Do([] {
            CCardCursor card;
            ASSERT_TRUE(card.Read(12));
            // Makes two more cards from card 12, which spares filling in their other fields: card
            // 14 for the town hall, and card 15 without a holder.
            for (const auto& [holder, code] : {std::pair(14, "07004044"), {0, "07003033"}}) {
                card.Record.Holder = static_cast<uint16_t>(holder);
                Stringx(code).CopyTo(card.Record.Code, '\0');
                ASSERT_TRUE(card.Write(holder ? 14 : 15));
            }
        });
        Serving waiter(till);
        // The cases share one till and run one after the other, so tables, receipts and balances
        // must be settled before the next one starts.
        for (const Case& c : cases) {
            SCOPED_TRACE(c.What);
            c.Play(waiter);
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            till.Do([&] {
                EXPECT_EQ(+Card_Balance(12)->Points, c.OfClaire);
                EXPECT_EQ(+Card_Balance(14)->Points, c.OfTownHall);
                // Takes off more than a card holds, which leaves it empty. The next case compares
                // with points counted from zero.
                for (const uint16_t card : {12, 14}) Card_AddPoints(card, -0xFFFF);
            });
        }
    });
}

} // namespace
