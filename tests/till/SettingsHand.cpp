/*
 * Works the settings screens as a finger would: it looks up zones and texts in what the till shows
 * at the moment and touches what it finds. On signs in, walks to the wanted screen and hands over
 * to the test's work. Fields are then reached by their text through Find, which turns pages, so
 * touching or reading a row may leave the till on another page. The layout and the texts are read
 * inside Till::Do.
 */
#include "till/SettingsHand.h"

#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/Codes.h"
#include "zones/ItemMenuZones.h"
#include "zones/Screens.h"

#include <set>

namespace {

// In the order in which the four keys lie in the layout, directly before the first row. TouchKey
// counts back from that row: if it is zone 10, the keys are zones 6, 7, 8 and 9.
enum { UpKey, ActionKey, SecondKey, DownKey, KeysOfMenu };

template<class P> std::optional<uint8_t> FindZone(Till& till, P wanted) {
    std::optional<uint8_t> found;
    till.Do([&] {
        const auto zone = std::ranges::find_if(CurrentLayout.Zones, wanted);
        if (zone != CurrentLayout.Zones.end()) found = static_cast<uint8_t>(zone - CurrentLayout.Zones.begin());
    });
    return found;
}

std::optional<uint8_t> KeyTo(Till& till, uint16_t screen) {
    return FindZone(
        till, [&](const TouchZone& zone) { return zone.On && zone.Code == ZoneCode::Leave && zone.Value == screen; });
}

// Tests name fields as the sources do; on the screen they have the dictionary's words.
std::set<std::string> WordsFor(std::string_view field) {
    const std::string builtIn(field);
    std::set<std::string> words{builtIn};
    for (uint8_t section = 0; section < DictionarySections; section++) {
        Stringx text = Dict_Text({static_cast<DictionarySection>(section), builtIn.c_str()});
        text.Trim();
        words.emplace(text.View());
    }
    return words;
}

bool IsRow(const TouchZone& zone) { return zone.Code == ZoneCode::Panel && zone.Arg == ZoneCode::Choose; }

std::vector<ShownText> TextsInRows(Till& till) {
    std::vector<ShownText> texts;
    till.Do([&] {
        for (const ShownText& text : App.TextsOn(ClassCApp::ScreenLayer)) {
            // A text belongs to a row if the middle of its left edge lies in it, so one that runs
            // out over the right edge still counts.
            const Point at{text.Box.X0, (text.Box.Y0 + text.Box.Y1) / 2};
            if (std::ranges::any_of(CurrentLayout.Zones,
                                    [&](auto& zone) { return IsRow(zone) && zone.Area().Holds(at); }))
                texts.push_back(text);
        }
    });
    return texts;
}

} // namespace

void SettingsHand::On(TillFolder& folder, uint16_t screen, const std::function<void(Till&, SettingsHand&)>& work) {
    folder.Run([&](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        // Stops at the first page that has a key to the screen. If Navigation has none, the way
        // goes back over the main menu to SetupMenu; if that has none either, GoTo below fails the
        // test.
        for (const uint16_t page : {Screens::Navigation, Screens::SetupMenu}) {
            if (KeyTo(till, screen)) break;
            if (till.Screen() != Screens::MainMenu) hand.GoTo(Screens::MainMenu);
            hand.GoTo(page);
        }
        hand.Picture("screen" + std::to_string(till.Screen()));
        hand.GoTo(screen);
        hand.Picture("screen" + std::to_string(screen));
        work(till, hand);
    });
}

void SettingsHand::LogIn() {
    TheTill.Type("1234");
    GoTo(Screens::MainMenu);
}

void SettingsHand::GoTo(uint16_t screen) {
    const auto key = KeyTo(TheTill, screen);
    ASSERT_TRUE(key) << "no way from screen " << TheTill.Screen() << " to " << screen;
    TheTill.Touch(*key);
}

void SettingsHand::OpenItem(uint16_t number) {
    GoTo(Screens::ItemMenu);
    TheTill.TouchButton(ItemMenuZones::Number);
    TheTill.Type(std::to_string(number) + "\r");
    Action();
}

void SettingsHand::Exit() {
    // Takes the first Leave key that is on, wherever it leads.
    const auto key = FindZone(TheTill, [](const TouchZone& zone) { return zone.On && zone.Code == ZoneCode::Leave; });
    ASSERT_TRUE(key);
    TheTill.Touch(*key);
}

bool SettingsHand::TouchKey(int key) {
    const auto firstRow = FindZone(TheTill, IsRow);
    if (!firstRow) return false;
    const auto zone = static_cast<uint8_t>(*firstRow - KeysOfMenu + key);
    bool isOn = false;
    TheTill.Do([&] { isOn = ScreenLayout_Zone(zone).On; });
    if (isOn) TheTill.Touch(zone);
    return isOn;
}

void SettingsHand::Action() { EXPECT_TRUE(TouchKey(ActionKey)); }
void SettingsHand::Second() { EXPECT_TRUE(TouchKey(SecondKey)); }

// Reads the present page, then turns down until the Down key is off, then up until the Up key is
// off. From page 2 of 3 it sees 2, 3, and then 3, 2, 1. The till stays on the page where the text
// was found.
std::optional<Point> SettingsHand::Find(std::string_view wanted) {
    const auto words = WordsFor(wanted);
    for (const int key : {DownKey, UpKey}) {
        do {
            for (const ShownText& text : TextsInRows(TheTill))
                if (words.contains(text.Text)) return Point{text.Box.X0 + 1, (text.Box.Y0 + text.Box.Y1) / 2};
        } while (TouchKey(key));
    }
    return {};
}

void SettingsHand::Row(std::string_view text) {
    const auto place = Find(text);
    ASSERT_TRUE(place) << text << " is in no row of screen " << TheTill.Screen();
    TheTill.TouchAt(*place);
}

bool SettingsHand::MayTouch(std::string_view row) {
    const auto place = Find(row);
    return place && FindZone(TheTill, [&](const TouchZone& zone) { return zone.On && zone.Area().Holds(*place); });
}

std::string SettingsHand::ValueOf(std::string_view field) {
    const auto place = Find(field);
    if (!place) return "no such field";
    // At the label's height and to the right of it: a label at 20 gives a place at 21, so it does
    // not count itself. The first such text that is no colon is the value.
    for (const ShownText& text : TextsInRows(TheTill))
        if (text.Box.Holds({text.Box.X0, place->Y}) && text.Box.X0 > place->X && text.Text != ":") return text.Text;
    return "";
}

void SettingsHand::Open(std::string_view row) {
    Row(row);
    if (TouchKey(ActionKey)) return;
    Row(row); // it was selected, and has let go
    Action();
}

void SettingsHand::Type(std::string_view field, std::string_view text) {
    Open(field);
    TheTill.Type(std::string(text) + "\r");
}

// The option is sought on the screen that opening the field brings up, with the same turning of
// pages.
void SettingsHand::Choose(std::string_view field, std::string_view option) {
    Open(field);
    Open(option);
}

void SettingsHand::Picture(const std::string& name) {
    if (const char* folder = getenv("Q7R_GALLERY")) TheTill.SavePng(std::string(folder) + "/" + name + ".png");
}
