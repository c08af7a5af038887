// What a technician brings along, and what he looks at.
#pragma once

#include "Files.h"
#include "bill/stock/StockControl.h"
#include "core/file/FileSystem.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/table/MasterEdit.h"
#include "gui/draw/Display.h"
#include "gui/draw/PictureWriter.h"
#include "gui/screen/Screen.h"
#include "platform/Paths.h"
#include "platform/Thread.h"
#include "till/Till.h"

#include <filesystem>

constexpr uint16_t Coffee = 101;

inline void PlugIn(const std::string& volume) { std::filesystem::create_directory(Root_Folder() + "/" + volume); }
inline void PullOut(const std::string& volume) { std::filesystem::remove_all(Path_OnHost("\\" + volume)); }

inline void PutPicture(const Path& file, Colour colour, Point size = {200, 150}) {
    Surface picture(size.X, size.Y);
    picture.Fill(WholeArea, colour);
    ASSERT_TRUE(Folder_CreatePath(file.FolderPart()) && SavePicture(picture, WholeArea, file, PictureFormat::Jpeg, 90));
}

inline void Open(Till& till, uint16_t screen, uint16_t parameter = 0) {
    till.Do([&] {
        till.Records().Event.ScreenParam = parameter;
        Screen_GoTo(till.Records().Event, screen);
    });
    till.Do([] {});
}

inline int32_t PriceOfCoffee(Till& till) {
    CPluCursor item;
    till.Do([&] { item.Read(Coffee); });
    return item.Record.Prices[0];
}

inline void SetPriceOfCoffee(Till& till, int32_t price) {
    till.Do([&] {
        CPluCursor item;
        ASSERT_TRUE(item.Read(Coffee));
        item.Record.Prices[0] = price;
        EXPECT_TRUE(MasterEdit<PluRecord>::Store(Coffee, item.Record));
    });
}

// On the till's own thread. More than these can't be sold.
inline void CountStock(uint16_t item, int16_t pieces) {
    CPluCursor counted;
    ASSERT_TRUE(counted.Read(item));
    counted.Record.Stock = counted.Record.StockLock = 1;
    EXPECT_TRUE(counted.Write());
    Stock().SetEntry({item, pieces, 0});
    EXPECT_TRUE(Stock().Save());
}

inline void AskForPriceOf(uint16_t number) { // whenever it is sold; on the till's own thread
    ChangeRecord<CPluCursor>(number, [](auto& item) { item.OpenPrice = 1; });
}

// A modifier sells these by the second price list: for this price, with 5.5 % VAT. On the till's own thread.
constexpr uint16_t TakeAwayModifier = 9;
inline void ProgramTakeAway(std::initializer_list<uint16_t> items, int32_t price) {
    for (const uint16_t number : items) {
        CPluCursor item;
        ASSERT_TRUE(item.Read(number));
        item.Record.Prices[1] = price;
        item.Record.SetTaxIndex(1, 2);
        ASSERT_TRUE(item.Write());
    }
    ModifierRecord modifier{};
    Stringx("Take-away").CopyTo(modifier.Name, '\0');
    modifier.Type = ModifierType::PriceLevel;
    modifier.Value = 2;
    ASSERT_TRUE(MasterEdit<ModifierRecord>::Store(TakeAwayModifier, modifier));
}

// The box says this; the answer is given.
inline void Expect(Till& till, std::string_view text, bool answer = true) {
    ASSERT_TRUE(till.Shows(text)) << text << " is not among " << testing::PrintToString(till.Texts());
    till.Answer(answer);
}

inline void AgreeTwice(Till& till, std::string_view question) {
    Expect(till, question);
    Expect(till, "Confirm ?");
}

// For what takes its time. A till that never shows it ends the test.
inline void WaitFor(Till& till, const std::function<bool()>& isThere) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!isThere()) ASSERT_LT(std::chrono::steady_clock::now(), end) << testing::PrintToString(till.Texts());
}
inline void WaitFor(Till& till, const char* text) {
    WaitFor(till, [&] { return till.Shows(text); });
}

// Q7R_GALLERY names a folder for pictures of the screens.
inline void Picture(Till& till, const std::string& name) {
    if (const char* folder = getenv("Q7R_GALLERY")) till.SavePng(std::string(folder) + "/" + name + ".png");
}

// After these the program ends: nobody can ask it anything, only wait for what it leaves behind.
inline void AwaitFile(const Path& file) {
    for (int ms = 0; !File_Exists(file); ms += 10, Thread_Sleep(10)) ASSERT_LT(ms, 60000) << file.View();
}
inline void TypeLast(Till& till, std::string_view letters) {
    till.Do([&] {
        for (const char letter : letters) App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}, false});
    });
}
inline void TouchLast(Till& till, std::string_view text) {
    till.Do([&] {
        for (const ShownText& shown : App.TextsOn(ClassCApp::ScreenLayer)) {
            if (shown.Text == text)
                App.Touches.Post(
                    {static_cast<int16_t>(shown.Box.X0), static_cast<int16_t>(shown.Box.Y0), TouchPhase::Press});
        }
    });
}

inline const Path RestartOrder = "\\FLASH Disk\\quendal_restartdrovel.on";
