// The base of everything that is drawn and touched: a window, its picture, and what the screen showed below it.
#pragma once

#include "gui/draw/Image.h"
#include "gui/screen/SavedArea.h"
#include "gui/widgets/WindowRegistry.h"

#include <memory>

class CWidget {
public:
    CWidget() = default;
    ~CWidget() { Destroy(); }
    CWidget(const CWidget&) = delete;
    CWidget& operator=(const CWidget&) = delete;

    // The window. Its right and lower edge lie one pixel beyond the picture.
    bool Create(Rect, char type); // can be touched from now on
    bool LoadWindow(const Path& file, Room furtherData = {});
    void Destroy();
    void MoveTo(Rect);
    void SetVisible(bool);
    void SetModal(bool); // nothing below it can be touched
    bool IsCreated() const { return Window != nullptr; }
    bool IsVisible() const { return Window && Window->Visible; }
    Rect Area() const;

    uint16_t AddZone(Rect, ZoneEvent, bool on, Swipe = Swipe::Tap); // NoZone: no room
    void EnableZone(size_t zone, bool on);
    void ClearZones();

    bool SetImage(const Path&, PictureKey = PictureKey::None); // a window without a size takes the picture's
    bool LoadIcon(int number);                                 // "nnn_Icona.bmp"
    bool DrawAt(int x, int y);
    bool DrawTransparentAt(int x, int y);
    void Hide();           // puts back what was below
    void DropBackground(); // forgets it

    CImage Picture;
    bool SavesBackground = true;
    uint16_t Width = 0, Height = 0;

protected:
    std::unique_ptr<WindowRecord> Window;
    SavedArea Below;

private:
    void PlaceWindow();
    void SaveBelow(int x, int y);
};
