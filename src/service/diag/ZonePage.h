// A page for technicians: boxes to touch and lines of text, drawn without any layout file. It must work on a till
// whose screens or data are broken.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Font.h"
#include "gui/draw/Image.h"
#include "gui/input/Touch.h"
#include "zones/Theme.h"

#include <functional>

namespace DiagColour {
constexpr Colour Ground = Theme::Page, Ink = Theme::White, Bad = Theme::BadInk, Good = Theme::OkInk;
}

struct DiagZone {
    Rect Place{}; // on the page
    Stringx Text = "";
    std::function<void()> Pressed = {};
    int Frame = 2;            // 0: only a place on the picture
    Colour Fill = Theme::Key; // of one with a frame
    bool Latches = false;     // it is shown inverted while it is on, and takes no press then
    bool IsOn = false;
    bool Flashes = true, Beeps = true;
    std::function<void(Point from, Point to)> Released = {};
};

class ZonePage {
public:
    ZonePage(Point size, FontSpec);
    virtual ~ZonePage() = default;

    size_t AddZone(DiagZone); // its place in Zones; it shows with the next drawing
    DiagZone FittedZone(Point corner, const Stringx& text, std::function<void()> pressed) const;
    void SetPicture(CImage, Point at);

    void Repaint();   // the printed lines go; the next one is the first
    void DrawZones(); // over what is there

    // Lines run down the page. A full page is cleared.
    void Print(const Stringx&, int x = 0, Colour = DiagColour::Ink);
    void PrintAt(const Stringx&, int x, int y);
    void PrintStatus(const Stringx&);                // in the place of the last one
    int PrintCentred(const Stringx&, int y, Colour); // "_" begins a new line; gives the row below the last

    void HandlePointer(Point, TouchPhase);
    void Flash(Rect, int ms);

    int Width() const { return Canvas.Width(); }
    int Height() const { return Canvas.Height(); }

    std::vector<DiagZone> Zones;
    int Row = 0; // of the next line

protected:
    virtual void Publish() = 0;               // the canvas has changed
    virtual void Answer(const DiagZone&) = 0; // a press on it

    Surface Canvas;

private:
    int LineHeight() const { return Font(Letters).Height() + 1; }
    void Write(const Stringx&, int x, Colour);
    void PaintZones();

    FontSpec Letters;
    CImage Picture;
    Point PictureAt;
    bool HasStatus = false; // it stands in Row
    Point LastPress;
    std::function<void(Point, Point)> AwaitsRelease;
};
