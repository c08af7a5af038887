// What a person sees, in each language that the till speaks. With Q7R_GALLERY=folder the pictures are kept there.
#include "till/EachScreen.h"

#include "data/keys/KeyPages.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/screen/Screen.h"
#include "zones/ItemSearchZones.h"
#include "zones/MenuSelectionZones.h"
#include "zones/Screens.h"

#include <filesystem>

namespace {

constexpr uint16_t CancelOffer = 214;

// Each test gets a flash folder of its own, which makeflash fills in the parameter's language
// before the body runs.
class Looks : public testing::TestWithParam<const char*> {
protected:
    Looks() {
        // The tool and its source are found from the running program, so the test can be started
        // in whatever folder one is in. The sources are expected two levels above the build
        // folder.
        const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        const std::string make = build / "tools/makeflash", source = build / "../../flash";
        const std::string command = make + " '" + source + "' '" + Folder.Root + "' " + GetParam() + " > /dev/null";
        // ASSERT can't stand in a constructor. With EXPECT, a tool that fails is reported, but the
        // body of the test still runs.
        EXPECT_EQ(std::system(command.c_str()), 0);
    }

    // Does nothing unless the variable is set. The language goes before the name, so that the
    // three runs don't overwrite each other's pictures: French-sale.png, Italian-sale.png.
    static void Keep(Till& till, const std::string& name) {
        if (const char* folder = getenv("Q7R_GALLERY"))
            till.SavePng(std::string(folder) + "/" + GetParam() + "-" + name + ".png");
    }

    TillFolder Folder;
};

// Whatever is neither French nor Italian counts as English, so another language in the list at the
// end needs a branch here too, or its screens would be tested in English.
UiLanguage LanguageOf(std::string_view name) {
    return name == "French" ? UiLanguage::French : name == "Italian" ? UiLanguage::Italian : UiLanguage::English;
}

// Boxes must share more than the margin in both directions. If one ends at X1 = 100, another that
// begins at 97 passes, as 97 + 3 < 100 is false; one that begins at 96 overlaps, if their heights
// do as well.
bool Overlap(const Rect& a, const Rect& b) {
    constexpr int margin = 3; // the cells of letters are larger than their ink
    return a.X0 + margin < b.X1 && b.X0 + margin < a.X1 && a.Y0 + margin < b.Y1 && b.Y0 + margin < a.Y1;
}

// Takes one copy of the texts through Do and then compares each pair once, as j stays below i.
void ExpectLegible(Till& till) {
    std::vector<ShownText> texts;
    till.Do([&] { texts = App.TextsOn(ClassCApp::ScreenLayer); });
    // An empty text and one of spaces alone both give npos. They go first, since their boxes may
    // lie over others without hiding anything.
    std::erase_if(texts, [](const ShownText& text) { return text.Text.find_first_not_of(' ') == text.Text.npos; });
    for (size_t i = 0; i < texts.size(); i++) {
        const Rect& box = texts[i].Box;
        EXPECT_TRUE(box.X0 >= 0 && box.Y0 >= 0 && box.X1 < 1024 && box.Y1 < 768) << texts[i].Text;
        for (size_t j = 0; j < i; j++)
            EXPECT_FALSE(Overlap(box, texts[j].Box)) << texts[j].Text << " lies below " << texts[i].Text;
    }
}

TEST_P(Looks, NoTextOfAScreenCoversAnother) {
    Folder.Run([](Till& till) {
        const auto look = [&](uint16_t screen) {
            ExpectLegible(till);
            Keep(till, std::to_string(screen));
        };
        const auto close = [&] { // a window that stayed open would hide all screens behind this one
            if (till.HasBox()) till.Answer(false);
            till.Type("\x1B");
        };
        EXPECT_EQ(EachScreen(till, look, close), ShutScreens);
    });
}

// Saves an area of a single pixel. At counts from the corner of that area and not of the screen,
// hence {0, 0}.
Colour ColourAt(Till& till, Point at) {
    Colour colour = 0;
    till.Do([&] { colour = App.SaveArea(ClassCApp::ScreenLayer, {at.X, at.Y, at.X, at.Y})->At({0, 0}); });
    return colour;
}

// Looks and keeps the picture, then closes whatever lies over the screen.
class Tour {
public:
    // The fixture's Keep is protected and out of reach from here, so the test hands it over as a
    // function.
    Tour(Till& till, std::function<void(Till&, const std::string&)> keep) : Person(till), Keep(std::move(keep)) {}

    void See(const std::string& name) {
        // Names the picture in the failures that ExpectLegible reports, which otherwise tell only
        // the texts.
        SCOPED_TRACE(name);
        ExpectLegible(Person);
        Keep(Person, name);
    }
    void SeeOver(const std::string& name) {
        See(name);
        if (Person.HasBox()) Person.Answer(false);
        Person.Type("\x1B");
    }

private:
    Till& Person;
    std::function<void(Till&, const std::string&)> Keep;
};

// One long walk in which each step starts from what the one before it left: the typed code, the
// page of keys, the sold items. A new step must leave the till as the next one expects it.
TEST_P(Looks, AWaiterCanReadEverything) {
    constexpr uint16_t functions = 5;
    Folder.Run([](Till& till) {
        Tour tour(till, Keep);
        till.Do([] {
            // Changes a copy of the settings and hands it back whole, so that all but the language
            // stays.
            SetupRecord settings = ::Setup();
            settings.Language = LanguageOf(GetParam());
            Setup_Use(settings);
        });
        till.Type("12");
        tour.See("code");
        till.Type("\r");
        tour.See("refused");
        till.Type("1234\r");
        ASSERT_EQ(till.Screen(), Screens::Sales);
        tour.See("counter");
        // A pixel just outside the field of the typed number. Its colour is taken before thirteen
        // digits are typed and again after Clear: digits that had run over the edge would leave
        // ink there, as Clear wipes only the field.
        constexpr Point besideNumber{192, 447};
        const Colour ground = ColourAt(till, besideNumber);
        till.TouchDigits("3017620422003"); // a label that can't be scanned
        till.TouchKey(Command::Clear);
        EXPECT_EQ(ColourAt(till, besideNumber), ground) << "the number was wider than its field";
        for (const char* item : {"Noisette", "Café crème", "Café crème"}) till.TouchText(item);
        // Marks the first line for the picture; the Clear that follows then takes that row back.
        till.TouchAt({150, 50});
        tour.See("sale");
        till.TouchKey(Command::Clear);
        till.TouchKey(Command::InfoLine);
        tour.SeeOver("keyboard");
        till.TouchKey(Command::Covers);
        tour.SeeOver("covers");
        till.TouchKey(Command::Clear);
        // Some keys leave the page of functions and others stay on it. The link is touched only
        // from another page.
        const auto showFunctions = [&] {
            uint16_t page = 0;
            till.Do([&] { page = till.Records().KeyPage.PageNo; });
            if (page != functions) till.TouchKey(Command::LinkPage, functions);
        };
        showFunctions();
        tour.See("functions");
        till.TouchKey(Command::Offer);
        tour.See("offer");
        till.TouchButton(CancelOffer);
        for (const Command command :
             {Command::Customer, Command::FixedDiscount, Command::Refund, Command::PriceList, Command::MenuSet,
              Command::DayMenu, Command::Guest, Command::Seat, Command::Modifier, Command::KitchenReprint,
              Command::Tips, Command::Card, Command::Barcode, Command::NamedReceipt, Command::Bills, Command::Flag}) {
            // A refused key locks the others until Clear, so each round begins with one, whatever
            // the last function left behind.
            till.TouchKey(Command::Clear);
            till.TouchKey(command);
            tour.SeeOver("function-" + std::to_string(static_cast<int>(command)));
            showFunctions();
        }
        till.TouchKey(Command::Item);
        tour.See("item-search");
        till.Touch(ItemSearchZones::Cancel);
        // The Noisette has its key on the first page, so the page is changed before the sale and
        // changed back after it for the cooking key.
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchText("Noisette");
        showFunctions();
        till.TouchKey(Command::CookingInstruction);
        tour.See("cooking");
        till.TouchButton(MenuSelectionZones::Cancel);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        tour.See("room");
    });
}

// The same string goes to makeflash, to LanguageOf and into the test's name, which then ends in
// French instead of a bare index.
INSTANTIATE_TEST_SUITE_P(Languages, Looks, testing::Values("English", "French", "Italian"),
                         [](const auto& info) { return std::string(info.param); });

} // namespace
