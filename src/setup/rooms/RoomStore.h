// The rooms of one kind of bills while they are being furnished. Each is kept as a page, from which the page that the
// waiters see is made, and as its picture.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Image.h"
#include "setup/rooms/RoomElements.h"

class Surface;

struct FurnishedRoom {
    uint8_t Index;
    Stringx Name;
    uint16_t Page = 0; // 0: not stored yet
    RoomElements Elements{};
    std::shared_ptr<Surface> Floor{}; // the map without what stands on it
    enum { Stored, Plain, Photo } FloorIs = Stored;
    bool IsChanged = false;
};

class RoomStore {
public:
    bool Load(uint16_t anyRoomPage);

    Rect Map() const { return Base.VisibleRect; }
    bool HasRoomForMore(const FurnishedRoom&) const;
    bool HasTable(uint16_t number) const; // in any room
    uint16_t FreeNumber(uint16_t from) const;

    bool SetFloor(FurnishedRoom&, const Path& photo) const; // no photo: the plain one
    void Paint(const FurnishedRoom&) const;                 // on the layer of page pictures
    bool Save(FurnishedRoom&) const;

    uint8_t Kind = 0;
    std::vector<FurnishedRoom> Rooms; // those that have a name

private:
    void LoadRoom(FurnishedRoom&) const;
    void PaintFloor(const FurnishedRoom&) const;
    Path BaseFile(const char* ending) const;

    KeypadLayoutRecord Base{};
    uint16_t BaseNumber = 0;
    std::vector<KeypadKey> BaseKeys;
};

Path RoomPictures_Folder();
CImage RoomElement_Picture(const KeypadKey&);
