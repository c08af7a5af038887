// What a waiter does all day, for the tests of other things.
#pragma once

#include "data/items/PluCursor.h"
#include "data/keys/KeyPages.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "gui/draw/Display.h"
#include "gui/screen/Screen.h"
#include "till/Till.h"
#include "zones/JournalBrowserZones.h"
#include "zones/ListSelectionZones.h"

// Signs on when it is made and then works through the keys of the given till, which must outlive
// it. Most methods leave the till on another page or screen, so their order matters.
class Serving {
public:
    static constexpr uint32_t Cash = 1, Card = 3, Receipt = 1, PreBill = 2, PracticeReceipt = 7, Functions = 5;

    static constexpr uint16_t DrinkCard = 106; // once it is programmed: a guest drinks for 20.00, or pays them
    // Reads the item first, so that all but its type and first price stays as it was. The item
    // must exist.
    static void ProgramDrinkCard() {
        CPluCursor card;
        ASSERT_TRUE(card.Read(DrinkCard));
        card.Record.Type = PluType::DrinkCard;
        card.Record.Prices[0] = 2000;
        EXPECT_TRUE(card.Write());
    }

    // Starts from a fresh record instead of an existing one, and replaces whatever has this
    // number.
    static void ProgramCoverCharge(uint16_t number, const char* name, uint16_t price) {
        CDiscountCursor charge;
        Stringx(name).CopyTo(charge.Record.Name, '\0');
        charge.Record.IsAmount = charge.Record.IsCover = 1;
        charge.Record.Value = price;
        EXPECT_TRUE(charge.Write(number));
    }

    // Copies the cash payment, marks the copy as a gift and writes it under the card's number.
    // Cash itself stays as it was.
    static void WinningsPayWithCard() { // the key then takes what a guest has won at games
        CPaymentCursor winnings;
        ASSERT_TRUE(winnings.Read(PaymentCash));
        winnings.Record.Gift = 1;
        EXPECT_TRUE(winnings.Write(Card));
    }

    explicit Serving(Till& till, const std::string& code = "1234") : At(till) { till.Type(code + '\r'); }

    void Type(std::string_view digits) { At.TouchDigits(digits); }
    // The quantity is typed after the group and before the item, since the next key takes the
    // digits. An empty one types nothing.
    void Sell(std::string_view group, std::string_view item, std::string_view quantity = "") {
        At.TouchText(group);
        Type(quantity);
        At.TouchText(item);
    }
    void OpenTable(std::string_view number) {
        Type(number);
        const bool isRoom = At.Records().KeyPage.Kind == PageKind::Rooms;
        // On a page of rooms the digits are cleared before the page changes, or the link to the
        // items would take them. They are typed again for the link to the room, which opens the
        // table.
        if (isRoom) At.TouchKey(Command::Clear), At.TouchKey(Command::LinkPage, KeyPage::FirstChoice), Type(number);
        At.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    }
    void OrderOnDrinkCard(std::string_view table) { // which is programmed by then
        OpenTable(table);
        Post(Command::Item, DrinkCard);
        Sell("Coffee", "Cappuccino");
    }
    void Function(Command command, uint32_t value = Till::AnyOf) {
        At.TouchKey(Command::LinkPage, Functions);
        At.TouchKey(command, value);
    }
    void Function(std::string_view digits, Command command) {
        At.TouchKey(Command::LinkPage, Functions);
        // Typed only after the page has changed, because a link key would take the digits for
        // itself.
        Type(digits);
        At.TouchKey(command);
    }
    // Finds the key on the page that shows now, which must have it, and presses its middle. Both
    // presses are posted in one Do, so the second waits before the first has had its effect.
    void PressTwice(Command command) {
        Rect place{};
        At.Do([&] {
            const KeypadLayoutRecord& page = At.Records().KeyPage;
            const auto key = std::ranges::find(page.Own(), command, &KeypadKey::Kind);
            ASSERT_NE(key, page.Own().end());
            place = key->Place;
        });
        const auto x = static_cast<int16_t>((place.X0 + place.X1) / 2);
        const auto y = static_cast<int16_t>((place.Y0 + place.Y1) / 2);
        At.LookAt({x, y});
        At.Do([&] {
            App.Touches.Post({x, y, TouchPhase::Press});
            App.Touches.Post({static_cast<int16_t>(x + 2), y, TouchPhase::Press}); // an equal one would be the same
        });
        At.Do([] {});
    }
    void Post(Command command, uint16_t key = 0) { // one that has no key in the demo shop
        At.Do([&] { Screen_Post(At.Records().Event, SameScreen, static_cast<uint8_t>(command), 0, key, key); });
        At.Do([] {});
    }
    // A closed bill that shows this text
    void Reopen(std::string_view bill, const std::string& table) {
        // The bill is found by a text it shows, so that text should occur on one bill only. The
        // table's number is typed into the window that Reopen brings.
        Function(Command::Bills);
        At.TouchText(bill);
        At.TouchButton(JournalBrowserZones::Reopen);
        At.Type(table + '\r');
    }
    void Cancel(std::string_view bill) {
        Function(Command::Bills);
        At.TouchText(bill);
        // Marking a bill asks for a reason, so one is chosen and confirmed before going back.
        At.TouchButton(JournalBrowserZones::Mark);
        At.TouchText("Client parti");
        At.TouchButton(ListSelectionZones::Ok);
        At.Touch(JournalBrowserZones::Back);
    }
    void TouchLine(int line) { At.TouchAt({150, 49 + 28 * line}); }
    // The line is marked first, so that the typed number and the quantity key apply to it and not
    // to the next item.
    void ChangeLine(int line, std::string_view pieces) {
        TouchLine(line);
        Type(pieces);
        PressTwice(Command::Quantity);
    }
    void Keep(const std::string& name) { // a picture, for whoever wants to see it
        if (const char* folder = getenv("Q7R_GALLERY")) At.SavePng(std::string(folder) + "/" + name + ".png");
    }

    // The live record: it changes with the next touch, so copy what you want to compare.
    const TrackRecord& Bill() { return At.Records().Bill; }

    Till& At;
};
