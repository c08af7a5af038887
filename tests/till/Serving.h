// What a waiter does all day, for the tests of other things.
#pragma once

#include "data/keys/KeyPages.h"
#include "till/Till.h"

class Serving {
public:
    static constexpr uint32_t Cash = 1, Card = 3, Receipt = 1;

    explicit Serving(Till& till) : At(till) { till.Type("1234\r"); }

    void Type(std::string_view digits) {
        for (const char digit : digits) At.TouchKey(Command::Digit, static_cast<uint8_t>(digit));
    }
    void Sell(std::string_view group, std::string_view item, std::string_view quantity = "") {
        At.TouchText(group);
        Type(quantity);
        At.TouchText(item);
    }
    void OpenTable(std::string_view number) {
        Type(number);
        const bool isRoom = At.Records().KeyPage.Kind == PageKind::Rooms;
        if (isRoom) At.TouchKey(Command::Clear), At.TouchKey(Command::LinkPage, KeyPage::FirstChoice), Type(number);
        At.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    }
    void Function(Command command) {
        constexpr uint16_t functions = 5;
        At.TouchKey(Command::LinkPage, functions);
        At.TouchKey(command);
    }
    void TouchLine(int line) { At.TouchAt({150, 49 + 28 * line}); }
    void Keep(const std::string& name) { // a picture, for whoever wants to see it
        if (const char* folder = getenv("Q7R_GALLERY")) At.SavePng(std::string(folder) + "/" + name + ".png");
    }

    const TrackRecord& Bill() { return At.Records().Bill; }

private:
    Till& At;
};
