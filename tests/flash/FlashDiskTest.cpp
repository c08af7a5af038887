// The flash disk as makeflash and makeshop leave it, read by the till itself.
#include "TestRoot.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Tables.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Bitmap.h"
#include "gui/draw/BitmapFile.h"
#include "gui/screen/ScreenLayout.h"

#include <fstream>

#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {

// Result is the status as pclose gives it, so only its being 0 or not is looked at. Said holds
// what the tool wrote to both of its outputs, in one string.
struct Outcome {
    int Result;
    std::string Said;
};

// The tool runs in a shell, where 2>&1 puts its error messages into the same pipe as its normal
// output. The pipe is read to its end before pclose, which then waits for the tool and returns its
// status. A line longer than the 255 characters that fit into room comes in pieces, and += joins
// them again.
Outcome Make(const std::string& tool, const std::string& flash, const std::string& root) {
    FILE* const pipe = popen((TOOLS + tool + " " + flash + " " + root + " 2>&1").c_str(), "r");
    Outcome outcome{0, {}};
    for (char room[256]; fgets(room, sizeof room, pipe);) outcome.Said += room;
    outcome.Result = pclose(pipe);
    return outcome;
}

// Reads the file as bytes into a string of exactly its size, so that two files can be compared
// with ==, zero bytes included.
std::string Content(const fs::path& path) {
    std::string content(fs::file_size(path), '\0');
    std::ifstream(path, std::ios::binary).read(content.data(), std::ssize(content));
    return content;
}

// The flash disk that the build has made, without the shop that was put on it afterwards.
class Terminal {
public:
    // Puts a till's disk together from the files that host/flash.txt names, lets makeflash
    // complete it and then loads its configuration, on which the later DataFolder calls of the
    // tests rest. The checks are EXPECT, because an ASSERT returns from its function and can't be
    // used in a constructor.
    Terminal() {
        // A file keeps its relative path under the new root. Its folder is made first, as
        // copy_file makes none.
        const auto copy = [this](const fs::path& file) {
            fs::create_directories((Own.Folder / file).parent_path());
            fs::copy_file(Q7R_TERMINAL / file, Own.Folder / file);
        };
        copy("host/flash.txt");
        std::ifstream made(Own.Folder + "/host/flash.txt");
        // A line is a mark and a name. The name is read with getline up to the end of the line, so
        // one with spaces in it stays whole. What isn't in the list isn't copied.
        for (std::string mark, name; made >> mark && std::getline(made >> std::ws, name);)
            copy("Flash Disk/Q7R/" + name);
        EXPECT_EQ(Make("makeflash", SOURCES, Own.Folder).Result, 0); // adds the empty folders
        EXPECT_TRUE(Config_Load("\\Flash Disk\\Q7R", "Cfg", "config.cfg"));
    }
    const TestRoot Own;
};

TEST(FlashDisk, IsTheSameEachTime) {
    const TestRoot again;
    ASSERT_EQ(Make("makeflash", SOURCES, again.Folder).Result, 0);
    size_t files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(again.Folder + "/Flash Disk")) {
        if (!entry.is_regular_file()) continue;
        files++;
        // The path below the root is the same on both sides, for instance Flash
        // Disk/Q7R/Img/Start.bmp.
        const fs::path ofTheBuild = Q7R_TERMINAL / entry.path().lexically_relative(again.Folder);
        // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both files when they differ.
        EXPECT_TRUE(Content(entry) == Content(ofTheBuild)) << entry.path();
    }
    // Without this, a run that made hardly any files would pass, as the loop would have had little
    // to compare.
    EXPECT_GT(files, 700U);
    EXPECT_EQ(Make("makeflash", SOURCES, again.Folder).Said, ""); // nothing has changed, nothing is made

    const fs::path disk = again.Folder + "/Flash Disk/Q7R";
    const std::string english = Content(disk / "Img/Start.bmp");
    std::string painted = Content(disk / "Menu/001_Layer.bmp"); // on the till, which writes from the top
    // A negative height in a BMP header means that the rows are stored from the top. The header
    // alone now makes this file differ from the one that makeflash wrote.
    const int32_t height = -768;
    memcpy(&painted[offsetof(BmpHeader, Height)], &height, sizeof height);
    std::ofstream(disk / "Menu/001_Layer.bmp", std::ios::binary) << painted;
    fs::copy_file(disk / u8"LANGUAGE/Française.dic", disk / "LANGUAGE/Language.dic",
                  fs::copy_options::overwrite_existing);
    // Language.dic now has the French content, so this run has something to make: Start.bmp
    // changes, while the painted layer must stay byte for byte. The run after it must be silent
    // again.
    EXPECT_NE(Make("makeflash", SOURCES, again.Folder).Said, ""); // somebody has chosen French on the till
    EXPECT_NE(Content(disk / "Img/Start.bmp"), english);
    EXPECT_TRUE(Content(disk / "Menu/001_Layer.bmp") == painted) << "its keys are the owner's, too";
    EXPECT_EQ(Make("makeflash", SOURCES, again.Folder).Said, "");
}

TEST(FlashDisk, CanBeReadByTheTill) {
    const Terminal terminal;
    for (const FolderEntry& picture : Folder_Entries("\\Flash Disk\\Q7R\\*.bmp", Files | Deep)) {
        EXPECT_TRUE(Bitmap::Load(picture.Full(), PictureKey::Corner)) << picture.Full().View();
    }
    ScreenList_Load();
    size_t layouts = 0;
    for (uint16_t screen = 0; screen < 157; screen++) {
        ScreenLayout layout;
        // A load that succeeds counts as 1, one that fails as 0, so numbers without a layout are
        // no error here.
        layouts += ScreenLayout_Load(screen, layout);
    }
    // The two sides are counted independently. A layout file that none of the numbers 0 to 156
    // loads makes the right side larger.
    EXPECT_EQ(layouts + 1,
              Folder_Entries(DataFolder(DataFolders::Images) + "\\*.bin", Files).size()); // and StatusBar.bin
    for (const FolderEntry& page : Folder_Entries(DataFolder(DataFolders::Layer) + "\\*_Layer.bin", Files | Deep)) {
        KeypadLayoutRecord record;
        EXPECT_TRUE(Record_Load(page.Full(), record)) << page.Full().View();
    }
}

// The till drops the letters that a section's screens have no room for.
TEST(FlashDisk, CutsNoTranslationOff) {
    const Terminal terminal;
    const fs::path folder = terminal.Own.Folder + "/Flash Disk/Q7R/LANGUAGE";
    for (const char8_t* language : {u8"English.dic", u8"Française.dic", u8"ITALIANO.dic"}) {
        // The till's dictionary is replaced before each Dict_Load, so each round looks its texts
        // up in one language.
        fs::copy_file(folder / language, folder / "Language.dic", fs::copy_options::overwrite_existing);
        Dict_Load();
        std::ifstream lines(folder / language);
        for (std::string builtIn, text; std::getline(lines, builtIn);) {
            const size_t tab = builtIn.find('\t');
            if (tab == std::string::npos) continue; // the name of a section
            // The translation runs from behind the tab to the last character that is neither a
            // space nor a carriage return. For "Tea", a tab, "Tee", a space and a return, the tab
            // is at 3 and the last e at 6, which gives 3 characters from position 4. An empty
            // translation gives length 0, as the search then stops at the tab. This has to come
            // before resize cuts the line.
            text = builtIn.substr(tab + 1, builtIn.find_last_not_of(" \r") - tab);
            builtIn.resize(tab);
            bool isWhole = false;
            // The line alone doesn't tell its section here, so each one is asked, and it is enough
            // that one of them gives the text in full.
            for (int section = 0; section < DictionarySections; section++) {
                const Stringx shown = Dict_Text({static_cast<DictionarySection>(section), builtIn.c_str()});
                isWhole |= shown.View().starts_with(text);
            }
            EXPECT_TRUE(isWhole) << text;
        }
    }
}

TEST(FlashDisk, RefusesAFaultySource) {
    const TestRoot root;
    const std::string flash = root.Folder + "/flash";
    fs::copy(SOURCES, flash, fs::copy_options::recursive);
    const struct {
        const char *Line, *Fault;
    } cases[] = {
        {"touch Away 1000,700+100x63 code=Back", "Away does not lie on the page"},
        {"touch Below 10,490+50x50 code=Back", "Below can't be touched: Digit lies over it"},
        {"key Odd 330,230+10x10 icon=no_such_icon", "no icon is called no_such_icon"},
        {"key Long 400,250+60x40 text=Réservations", "doesn't fit"},
        {"key Foreign 400,250+90x40 text=\"Never translated\"", "French.txt has no words"},
        {"card 0,0+10x10 ground=nocolour", "no colour is called nocolour"},
    };
    // Read before the stream below opens the same file, which empties it.
    const std::string start = Content(flash + "/screens/Start.txt");
    // The number of line ends is the number of the last good line, provided that Start.txt ends
    // with one. With 40 of them the first faulty line is 41, and ++line below counts on from
    // there, in the order of the cases.
    auto line = std::count(start.begin(), start.end(), '\n');
    std::ofstream(flash + "/screens/Help.txt") << "screen Help\ntouch Only 0,0+10x10 code=Choose\n";
    std::ofstream source(flash + "/screens/Start.txt");
    source << start;
    for (const auto& [text, fault] : cases) source << text << "\n";
    // Closed here so that all lines are on the disk when makeflash reads them.
    source.close();

    const Outcome made = Make("makeflash", flash, root.Folder); // one run finds them all
    EXPECT_NE(made.Result, 0);
    for (const auto& [text, fault] : cases) {
        const std::string place = "Start.txt:" + std::to_string(++line) + ": error: ";
        const size_t at = made.Said.find(place);
        ASSERT_NE(at, std::string::npos) << place << made.Said;
        // Searched from the place onwards, so that a message for an earlier line can't stand in
        // for this one.
        EXPECT_NE(made.Said.find(fault, at), std::string::npos) << text << "\n" << made.Said;
    }
    EXPECT_NE(made.Said.find("Help.txt:1: error: has no way out"), std::string::npos) << made.Said;
    // A faulty source leaves no picture behind, not even for the lines that were right.
    EXPECT_FALSE(fs::exists(root.Folder + "/Flash Disk/Q7R/Img/Start.bmp"));
}

TEST(DemoShop, OpensOnANewTill) {
    const Terminal terminal;
    const std::string root = terminal.Own.Folder;
    const Outcome opened = Make("makeshop", SOURCES, root);
    ASSERT_EQ(opened.Result, 0) << opened.Said;
    // The store must be attached to its file and opened before the setup, the tables and the
    // cursors can read from it. The folder comes from the configuration that Terminal has loaded.
    PageStore_Attach(MainStore, DataFolder(DataFolders::Database) + "\\Flash_Int.FLS");
    ASSERT_TRUE(PageStore_Open(MainStore) && Setup_Load());
    Tables_Load();

    CPluCursor coffee;
    ASSERT_TRUE(coffee.Read(101));
    EXPECT_EQ(Text(coffee.Record.Description), "Café");
    EXPECT_EQ(coffee.Record.Prices[0], 180);
    // The item holds only an index into the setup's rates. The :: is needed because testing::Test
    // has a member called Setup, which would hide the till's function.
    EXPECT_EQ(::Setup().VatRates[coffee.Record.TaxIndex(0)], 1000);
    EXPECT_EQ(CWaiterCursor().FindByCode("1234"), 1);
    KeypadLayoutRecord page;
    EXPECT_TRUE(Keypad_Read(page, 1));
    EXPECT_FALSE(Keypad_Read(page, 2)); // only the ground of the rooms
    // Closed before makeshop runs on the same file again.
    PageStore_Close(MainStore);

    // A shop that is there stays as it is.
    const fs::path store = root + "/Flash Disk/Q7R/Dati/Interna/Flash_Int.FLS";
    // The time of the last write shows that the second run succeeds without writing to the store.
    const auto changed = fs::last_write_time(store);
    EXPECT_EQ(Make("makeshop", SOURCES, root).Result, 0);
    EXPECT_EQ(fs::last_write_time(store), changed);
}

TEST(OwnShop, MayBeWrittenOnWindows) {
    const Terminal terminal;
    const TestRoot flash;
    fs::copy(SOURCES + std::string("/shop"), flash.Folder + "/shop");
    for (const char* name : {"/shop/settings.txt", "/shop/records.txt", "/shop/items.txt"}) {
        // Read from the sources, not from the copy, which the next line empties.
        std::ifstream source(SOURCES + std::string(name));
        std::ofstream windows(flash.Folder + name);
        // The UTF-8 byte order mark, which Windows editors may put at the start of a file.
        // Together with the \r\n below it must not become part of the first or last word of a
        // line.
        windows << "\xEF\xBB\xBF";
        for (std::string line; std::getline(source, line);) windows << line << "\r\n";
    }
    const Outcome made = Make("makeshop", flash.Folder, terminal.Own.Folder);
    EXPECT_EQ(made.Result, 0) << made.Said;
}

TEST(OwnShop, AMistakeThatCostsMoneyOrLocksItsOwnerOutIsTold) {
    const Terminal terminal;
    const TestRoot flash;
    fs::copy(SOURCES + std::string("/shop"), flash.Folder + "/shop");
    // Each case replaces the first place where Text stands, which must exist, or replace throws.
    // The two numbers fail only by their check digits: the Luhn sum of 12345678200010 is 40, that
    // of 12345678200001 is 39 and no multiple of ten. For the VAT number, 123456782 leaves 32 when
    // divided by 97, and (12 + 3 * 32) % 97 is 11, so FR12 is wrong.
    const struct {
        const char *File, *Text, *Instead, *Fault;
    } cases[] = {
        {"records.txt", "code=2222", "code=3333", "another waiter has this code"},
        {"records.txt", "code=1234", "", "no waiter has manager=1"},
        {"items.txt", "item 102", "item 101", "item 101 is there already"},
        {"items.txt", "vat=B", "vat=E", "there is no VAT rate E"},
        {"items.txt", "  vat=A printers=Bar colour=3 course=0", "", "the letter of its VAT rate is missing"},
        {"records.txt", "Camille", "\xCE\x95\xCE\xBB", "\xCE\x95\xCE\xBB isn't written in Western letters"},
        {"settings.txt", "siret=12345678200010", "siret=12345678200001", "12345678200001 is no SIRET of 14 digits"},
        {"settings.txt", "FR11", "FR12", "FR12123456782 is no French VAT number"},
        {"settings.txt", "Lyon", "Ly\xF4n",
         "Ly\xF4n isn't written in Western letters, or the file isn't saved as UTF-8"},
    };
    for (const auto& c : cases) {
        const std::string file = flash.Folder + "/shop/" + c.File;
        std::string text = Content(file);
        text.replace(text.find(c.Text), strlen(c.Text), c.Instead);
        // The stream is closed at the end of this statement, so the next case for the same file
        // reads it with this change in it.
        std::ofstream(file) << text;
    }
    const Outcome made = Make("makeshop", flash.Folder, terminal.Own.Folder);
    EXPECT_NE(made.Result, 0);
    for (const auto& c : cases) EXPECT_NE(made.Said.find(c.Fault), std::string::npos) << c.Fault << made.Said;
    // One line for each case: no mistake is told twice, and none brings further messages with it.
    EXPECT_EQ(std::ranges::count(made.Said, '\n'), std::ssize(cases)) << made.Said;

    const std::string company = terminal.Own.Folder + "/Flash Disk/Q7R/Nf525/NFData/NFRestaurant.dat";
    EXPECT_FALSE(fs::exists(company)); // else it couldn't be corrected any more
    EXPECT_TRUE(Make("makeshop", SOURCES, terminal.Own.Folder).Result == 0 && fs::exists(company));
}

} // namespace
