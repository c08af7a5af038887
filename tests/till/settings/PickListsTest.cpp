/*
 * Tests the dialogs from which something is picked: refund reasons, rows of a list window, icons,
 * and files on a drive. The first three wait for touches and return a number, so AnswerOf runs
 * such a dialog in a second thread while the test plays the person at the screen. The numbers are
 * chosen so that a record or place can't be mistaken for the row that was touched. The folder
 * browser is called directly and needs no touches.
 */
#include "till/SettingsHand.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "gui/lists/FolderBrowser.h"
#include "gui/lists/ListWindow.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/IconPicker.h"
#include "zones/IconPickerZones.h"
#include "zones/ListSelectionZones.h"

#include <future>

namespace {

// What a dialog over the start screen answers after these touches.
template<class Dialog> auto AnswerOf(Till& till, Dialog dialog, const std::function<void()>& touches) {
    // The decltype only takes the type and doesn't call the dialog. The other thread writes answer
    // and this one reads it after the join, so no lock is needed.
    decltype(dialog()) answer{};
    std::promise<void> opens;
    std::thread asker([&] {
        till.Do([&] {
            // Set from inside Do, just before the dialog starts. Without this signal the touches
            // could reach the till before the asker has its turn.
            opens.set_value();
            answer = dialog();
        });
    });
    opens.get_future().wait();
    touches();
    asker.join();
    return answer;
}

TEST(Reasons, ANewOneTakesAFreeNumberAndIsOfferedAgain) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // Clears the numbers 1 to 30 and puts Cold at 3, so 1 and 2 are free when the list
            // opens. The other till then takes 1, and the new reason has to get 2: the free number
            // is looked for when it is stored, not when the list is shown.
            for (uint16_t n = 1; n <= 30; n++) Table_Erase<RefundReasonRecord>(n);
            RefundReasonRecord cold{"Cold", 0, 0, 0};
            Table_Write(3, cold);
        });
        const auto ask = [] { return ListScreen_Run("Void/refund", true); };
        EXPECT_EQ(2, AnswerOf(till, ask, [&] {
                      till.Do([] { // another till adds one while the list is open
                          RefundReasonRecord broken{"Broken", 0, 0, 0};
                          Table_Write(1, broken);
                      });
                      till.TouchButton(ListSelectionZones::New);
                      till.Type("spilt\r");
                      SettingsHand(till).Picture("reasons");
                      till.TouchButton(ListSelectionZones::Ok);
                  }));
        EXPECT_EQ(3, AnswerOf(till, ask, [&] {
                      EXPECT_TRUE(till.Shows("spilt"));
                      till.TouchText("Cold");
                      till.TouchButton(ListSelectionZones::Ok);
                  }));
        EXPECT_EQ(0, AnswerOf(till, ask, [&] { till.TouchButton(ListSelectionZones::Cancel); }));
    });
}

TEST(ListWindow, GivesTheRecordOfTheRowInEitherOrder) {
    TillFolder().Run([](Till& till) {
        constexpr uint16_t ok = 3, sort = 5;
        // The records 7, 9 and 12 differ from every row position, so returning a position instead
        // of a record would be noticed.
        ListWindow window{.Title = "Groups", .Rows = {{7, 7, "Wine"}, {9, 9, "Beer"}, {12, 12, "Cider"}}};
        EXPECT_EQ(9, AnswerOf(
                         till,
                         [&] {
                             return window.Run({200, 60}, true);
                         },
                         [&] {
                             till.TouchText("Wine");
                             SettingsHand(till).Picture("list-window");
                             // Sorting changes where the rows stand after Wine was already
                             // selected. Beer, touched in the new order, must still give its own
                             // record 9.
                             till.TouchButton(sort);
                             till.TouchText("Beer");
                             till.TouchButton(ok);
                         }));
        EXPECT_EQ(12, AnswerOf(
                          till,
                          [&] {
                              return window.Run({200, 60}, true, ListWindow::Mode::WithNumber);
                          },
                          [&] {
                              till.TouchText("Cider");
                              till.Type("4\r");
                          }));
        EXPECT_EQ(window.EnteredNumber, 4);
        // Called without AnswerOf: with no rows it has to return at once, as nobody would touch
        // anything and the test would hang.
        EXPECT_EQ(ListWindow().Run({}, false), ListWindow::NoRows);
    });
}

TEST(IconPicker, GivesThePlaceAmongAllPicturesAlsoAfterASearch) {
    TillFolder().Run([](Till& till) {
        std::vector<Path> pictures;
        for (int n = 500; n < 525; n++) pictures.push_back({"|t\\Button_|i.bmp", {DataFolder(DataFolders::Icons), n}});
        const auto ask = [&] { return IconPicker_Run(pictures); };
        // Slot 1 on the second page gives 11, so a page holds ten pictures and places count from
        // 0.
        EXPECT_EQ(11u, AnswerOf(till, ask, [&] {
                      till.Touch(IconPickerZones::Next);
                      SettingsHand(till).Picture("icon-picker");
                      till.Touch(IconPickerZones::Slot + 1);
                  }));
        EXPECT_EQ(13u, AnswerOf(till, ask, [&] {
                      till.TouchButton(IconPickerZones::Search);
                      // The question mark stands for one character, so of 500 to 524 it finds 503,
                      // 513 and 523. Slot 1 is then 513, which is place 13 among all pictures, not
                      // place 1 among those found.
                      till.Type("n_5?3\r");
                      till.Touch(IconPickerZones::Slot + 1);
                  }));
    });
}

TEST(FolderBrowser, ListsFoldersFirstAndNeverLeavesItsSource) {
    TillFolder folder;
    Folder_CreatePath("\\USB DISK\\Shop\\Old");
    for (const char* name : {"b.csv", "a.zip", "c.txt"}) File_Replace(Path("\\USB DISK\\Shop\\") + name, {});
    FolderBrowser browser("\\USB DISK\\", "*.csv;*.zip");
    browser.Enter(browser.Rows().at(0));
    std::vector<std::string> names;
    for (const FolderEntry& row : browser.Rows()) names.emplace_back(row.Name.View());
    // The folder Old comes before the files, and c.txt is left out because it fits neither
    // pattern.
    EXPECT_EQ(names, (std::vector<std::string>{"Old", "b.csv", "a.zip"}));
    EXPECT_TRUE(browser.Parent());
    // The first Parent goes from Shop up to the source. The second has nowhere to go, so it
    // returns false and the folder stays as it is.
    EXPECT_FALSE(browser.Parent());
    EXPECT_EQ(browser.Folder(), "\\USB DISK");
}

} // namespace
