#include "setup/rooms/RoomStore.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/BillNumbers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "sale/keypages/PagePictures.h"
#include "sale/keypages/RoomPages.h"
#include "sale/table/TablePictures.h"

namespace {

Path FloorFile(uint16_t page) { return Path("|t\\|3#_RoomBkg.bmp", {DataFolder(DataFolders::Menu), page}); }

void PaintElement(const KeypadKey& key) {
    constexpr int plateWidth = 34, plateHeight = 25;
    const Rect box = key.Place;
    App.DrawImageTransparent(PictureLayer, RoomElement_Picture(key), box.X0, box.Y0);
    if (!RoomElements::IsTable(key)) return;
    const Stringx number(int{key.LowValue()});
    const FontSpec font(Face::Haettenschweiler,
                        FitSize(number.View(), Face::Haettenschweiler, 400, plateWidth - 4, plateHeight, 26));
    DrawInBox(PictureLayer, {box.X1 - plateWidth, box.Y1 - plateHeight, box.X1, box.Y1}, number.View(),
              {font, 0, NoColour, 'C', 'C'}, Breaks::Never);
}

} // namespace

Path RoomPictures_Folder() { return DataFolder(DataFolders::Icons) + "\\Rooms\\Picture"; }

CImage RoomElement_Picture(const KeypadKey& key) {
    const Path file = RoomElements::IsTable(key) ? TableSet_Picture(static_cast<uint8_t>(key.Value >> 24), "Free")
                                                 : Path("|t\\|3#_Pict.bmp", {RoomPictures_Folder(), key.HighValue()});
    return CImage(file, PictureKey::White);
}

Path RoomStore::BaseFile(const char* ending) const {
    return Path("|t\\|3#\\|3#_Layer.|s", {DataFolder(DataFolders::Layer), BaseNumber, BaseNumber, ending});
}

bool RoomStore::Load(uint16_t anyRoomPage) {
    KeypadLayoutRecord page;
    CTrackSetupCursor kind;
    if (!anyRoomPage || !Keypad_Read(page, anyRoomPage) || page.Kind != PageKind::Rooms || !kind.Read(page.Menu))
        return false;
    Kind = page.Menu - 1;
    BaseNumber = page.PictureNo;
    if (!Record_Load(BaseFile("bin"), Base)) return false;
    std::ranges::remove_copy_if(Base.Own(), std::back_inserter(BaseKeys), RoomElements::IsElement);
    for (uint8_t index = 0; index < std::size(kind.Record.Rooms); ++index)
        if (!kind.RoomName(index).IsEmpty()) LoadRoom(Rooms.emplace_back(index, kind.RoomName(index)));
    return !Rooms.empty();
}

void RoomStore::LoadRoom(FurnishedRoom& room) const {
    const std::vector<KeypadSummary> pages = Keypad_Summaries();
    const auto stored = std::ranges::find_if(pages, [&](const KeypadSummary& page) {
        return page.Kind == PageKind::Rooms && !page.IsGenerated && page.Menu == Kind + 1 && page.Group == room.Index;
    });
    if (KeypadLayoutRecord page; stored != pages.end() && Keypad_Read(page, stored->Number)) {
        room.Page = stored->Number;
        std::ranges::copy_if(page.Own(), std::back_inserter(room.Elements.Keys), RoomElements::IsElement);
    }
    if (!room.Page || !PagePicture_DrawGround(Base, FloorFile(room.Page)))
        PagePicture_DrawGround(Base, BaseFile("bmp"));
    room.Floor = App.SaveArea(PictureLayer, Map());
}

bool RoomStore::HasRoomForMore(const FurnishedRoom& room) const {
    return BaseKeys.size() + Base.SharedKeyCount + room.Elements.Keys.size() < KeypadLayoutRecord::MostKeys;
}

bool RoomStore::HasTable(uint16_t number) const {
    return std::ranges::any_of(Rooms, [=](const FurnishedRoom& room) { return room.Elements.HasTable(number); });
}

uint16_t RoomStore::FreeNumber(uint16_t from) const {
    while (HasTable(from)) from = from % LastTable + 1;
    return from;
}

bool RoomStore::SetFloor(FurnishedRoom& room, const Path& photo) const {
    PagePicture_DrawGround(Base, BaseFile("bmp"));
    if (!photo.IsEmpty()) {
        const CImage image(photo);
        if (!image) return false;
        Surface whole(image.Width(), image.Height());
        image->DrawTransparent(whole, {0, 0});
        App.StretchFromSurface(whole, WholeArea, PictureLayer, Map());
    }
    room.Floor = App.SaveArea(PictureLayer, Map());
    room.FloorIs = photo.IsEmpty() ? FurnishedRoom::Plain : FurnishedRoom::Photo;
    return room.IsChanged = true;
}

void RoomStore::PaintFloor(const FurnishedRoom& room) const {
    if (room.Floor) App.RestoreArea(*room.Floor, WholeArea, PictureLayer, {Map().X0, Map().Y0});
}

void RoomStore::Paint(const FurnishedRoom& room) const {
    PaintFloor(room);
    std::ranges::for_each(room.Elements.Keys, PaintElement);
}

// The mark comes first: after a power cut the waiters' pages are made of whatever was stored.
bool RoomStore::Save(FurnishedRoom& room) const {
    if (!room.Page) room.Page = Keypad_FindFreePage(FirstGeneratedPage - 1);
    const bool takesSalesPage = !room.Page;
    if (takesSalesPage) room.Page = Keypad_FindReusablePage();
    if (!room.Page || !SystemData_SetStatusBits(takesSalesPage ? AllPages : RoomPages) ||
        !PagePicture_DrawGround(Base, BaseFile("bmp")))
        return false;
    PaintFloor(room);
    if (room.FloorIs == FurnishedRoom::Plain) File_Delete(FloorFile(room.Page));
    if (room.FloorIs == FurnishedRoom::Photo)
        App.SaveAreaToFile(PictureLayer, {0, 0, Base.PictureWidth - 1, Base.PictureHeight - 1}, FloorFile(room.Page),
                           PictureFormat::Bmp24);
    Paint(room);

    KeypadLayoutRecord page = Base;
    std::vector<KeypadKey> keys = BaseKeys;
    std::ranges::copy_if(room.Elements.Keys, std::back_inserter(keys), RoomElements::IsTable);
    std::ranges::remove_copy_if(room.Elements.Keys, std::back_inserter(keys), RoomElements::IsTable);
    page.KeyCount = static_cast<uint16_t>(keys.size());
    std::ranges::copy(Base.All().subspan(Base.Own().size()), std::back_inserter(keys));
    if (keys.size() > KeypadLayoutRecord::MostKeys) return false;
    std::ranges::fill(page.Keys, KeypadKey{});
    std::ranges::copy(keys, page.Keys);
    Stringx("|t|i", {Word("Room").Mid(0, sizeof page.Name - 2), room.Index + 1}).CopyTo(page.Name, '\0');
    page.Menu = Kind + 1;
    page.PageNo = room.Page;
    page.GroupNo = room.Index;
    if (!Keypad_Write(page, page.PageNo)) return false;
    PagePicture_Save(page);
    return true;
}
