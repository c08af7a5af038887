// The manager moves the furniture, and the waiters find it there.
#include "till/TableHand.h"

#include "gui/draw/Display.h"
#include "gui/input/Touch.h"
#include "till/CustomerDesk.h"
#include "till/SettingsHand.h"
#include "zones/IconPickerZones.h"
#include "zones/Screens.h"
#include "zones/TableMapEditorZones.h"

namespace {

using Zone = TableMapEditorZones;

// Each phase is posted in a step of its own with an empty step behind it, so Press, Drag and
// Release are not posted in one go. The finger jumps: there is one Drag, already at the target.
void DragFinger(Till& till, Point from, Point to) {
    for (const auto& [at, phase] :
         {std::pair(from, TouchPhase::Press), {to, TouchPhase::Drag}, {to, TouchPhase::Release}}) {
        till.Do([&] { App.Touches.Post({static_cast<int16_t>(at.X), static_cast<int16_t>(at.Y), phase}); });
        till.Do([] {});
    }
}

// Looks for a key that opens a table and covers the point. The number stays 0 when there is none,
// which the tests below read as an empty spot; where keys overlap, the last one in the list wins.
uint16_t TableAt(Till& till, Point at) {
    uint16_t number = 0;
    till.Do([&] {
        for (const KeypadKey& key : till.Records().KeyPage.Own())
            if (key.Kind == Command::Track && Rect(key.Place).Holds(at)) number = key.LowValue();
    });
    return number;
}

TEST(RoomEditor, TablesAreMovedAddedAndErased) {
    constexpr Point first{410, 160}, second{530, 160}, third{650, 160}, fourth{770, 160}, occupied{910, 160};
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 5, {"Noisette"});
    });
    // Each run uses the same folder, so the bill of table 5 is there for the editor, and the next
    // run finds what this one has stored.
    folder.Run([&](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Navigation);
        hand.GoTo(Screens::TableMapEditor);
        ASSERT_EQ(till.Screen(), Screens::TableMapEditor);
        till.TouchAt(occupied);
        for (const bool erases : {true, false}) { // its bill would be on no map any more
            till.Touch(erases ? Zone::Erase : Zone::Number);
            if (!erases) till.Type("98\r");
            EXPECT_TRUE(till.Shows("is in use"));
            till.Answer(true);
        }
        // These spots are cleared for what follows: table 2 is dragged to the first one, and
        // number 99 is given on the third.
        for (const Point table : {first, third, fourth}) {
            till.TouchAt(table);
            till.Touch(Zone::Erase);
        }
        DragFinger(till, second, first);
        till.TouchAt(third);
        till.Touch(Zone::Number);
        till.Type("99\r");
        till.Touch(Zone::Decoration);
        Picture_Keep(till, "roomdecoration");
        till.Touch(IconPickerZones::Slot + 5);
        till.TouchAt(fourth);
        Picture_Keep(till, "roomeditor");
        till.Touch(Zone::Back);
        till.Answer(true);
    });
    folder.Run([&](Till& till) {
        till.Type("1234\r");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        Picture_Keep(till, "roomedited");
        EXPECT_EQ(TableAt(till, first), 2);
        // Table 2 was moved and not copied, and what the last touch put on the fourth spot opens
        // no table.
        EXPECT_EQ(TableAt(till, second), 0);
        EXPECT_EQ(TableAt(till, fourth), 0);
        EXPECT_EQ(TableAt(till, occupied), 5);
        till.TouchAt(third);
        till.Do([&] { EXPECT_EQ(till.Records().Bill.Number, 99); });
    });
}

Colour FloorColour(Till& till) {
    constexpr Point bare{345, 600};
    Colour colour = 0;
    till.Do([&] { colour = App.SaveArea(ClassCApp::ScreenLayer, WholeArea)->Row(bare.Y)[bare.X]; });
    return colour;
}

TEST(RoomEditor, APhotoStaysOnTheFloorWhenTheStickIsGone) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        hand.GoTo(Screens::Navigation);
        hand.GoTo(Screens::TableMapEditor);
        const Colour plain = FloorColour(till);
        PlugInAPhoto(till, "");
        till.Touch(Zone::Floor);
        const Colour photo = FloorColour(till);
        // Without this difference the comparisons below would hold even if no photo had been laid.
        EXPECT_NE(photo, plain);
        std::filesystem::remove_all(Root_Folder() + "/USB DISK");
        // The first round leaves without another change, the second after a table has moved up by
        // ten pixels, both while the stick's folder is gone.
        for (const bool again : {true, false}) { // and when only a table is moved
            if (!again) DragFinger(till, {410, 160}, {410, 150});
            till.Touch(Zone::Back);
            till.Answer(true);
            hand.GoTo(Screens::TableMapEditor);
            EXPECT_EQ(FloorColour(till), photo);
        }
        Picture_Keep(till, "roomphoto");
    });
}

} // namespace
