// The till's display: the screen, which shows what is drawn on it at once, and two layers to draw on unseen.
#pragma once

#include "gui/draw/Font.h"
#include "gui/draw/Image.h"
#include "gui/draw/PictureWriter.h"
#include "gui/input/AppWindow.h"

#include <memory>
#include <mutex>

// Who looks at the screen from afar is told of each change, on a thread of the display's own.
class ScreenViewer {
public:
    virtual void Changed(const Surface& screen, Rect) = 0;

protected:
    ~ScreenViewer() = default;
};

class Window;
class Worker;

class ClassCApp : public CAppWindow {
public:
    static constexpr int ScreenLayer = 0; // 1 and 2: drawn on unseen
    static constexpr int ShortestFlash = 30;

    ClassCApp();
    ~ClassCApp();
    ClassCApp(const ClassCApp&) = delete;
    ClassCApp& operator=(const ClassCApp&) = delete;

    bool StartDisplay(int width, int height, Window* shown); // without a window nobody sees it: tests
    void StopDisplay();
    int Width() const { return Layers[0] ? Layers[0]->Width() : 0; }
    int Height() const { return Layers[0] ? Layers[0]->Height() : 0; }

    // Where the picture begins on a panel that is larger. All places on a layer count from there.
    void SetViewport(Point corner) { Corner = corner; }

    // While held, drawing goes on but nothing reaches the screen; then all of it at once.
    void Hold(bool);
    void Present(Rect);
    void Watch(ScreenViewer*); // null: nobody
    // The answer to a finger: the area stands inverted for so long, while the program goes on.
    void Flash(Rect, int ms = ShortestFlash);

    // False: there is no such layer, or the picture is empty. A ground of NoColour leaves what is below.
    bool DrawText(int layer, std::string_view, Point, const Font&, Colour ink, Colour ground = NoColour,
                  Rect clip = WholeArea);
    bool DrawImage(int layer, const CImage&, int x, int y, Rect from = WholeArea);
    bool DrawImageTransparent(int layer, const CImage&, int x, int y, Rect from = WholeArea);
    bool FillRect(int layer, Rect, Colour);
    bool DrawRect(int layer, Rect, Colour, int thickness = 1);
    bool Line(int layer, Point, Point, Colour, int thickness = 1);
    bool SetPixel(int layer, Point, Colour);
    bool InvertRect(int layer, Rect);
    bool ShadeArea(int layer, Rect, bool blueOnly, int amount);
    bool ChangeLuminance(int layer, Rect, bool byDoubling, int amount);

    bool Blit(int from, Rect, int to, Point at);
    bool MirrorCopy(int from, Rect, int to, Point at, Mirror);
    bool Stretch(int from, Rect, int to, Rect into);

    // Copies of an area, to put it back or to work on it elsewhere
    std::unique_ptr<Surface> SaveArea(int layer, Rect);
    bool RestoreArea(const Surface&, Rect from, int layer, Point at);
    bool BlitToSurface(int layer, Rect, Surface& to, Point at);
    bool StretchFromSurface(const Surface&, Rect from, int layer, Rect into);
    bool SaveAreaToFile(int layer, Rect, const Path&, PictureFormat, int quality = 100, const Path* palette = nullptr);

    // What a person reads there now. Only after TextMap::Wanted was set.
    std::vector<ShownText> TextsOn(int layer);

private:
    template<class F> bool Draw(int layer, F draw);
    template<class F> bool Change(int layer, Rect area, F change);
    Surface* GetSurface(int layer) { return layer >= 0 && layer < 3 ? Layers[layer].get() : nullptr; }
    Point Placed(Point) const;
    Rect Placed(Rect) const;
    void TellViewer();

    std::mutex Screen; // over all below: the viewer's thread reads them too
    std::unique_ptr<Surface> Layers[3];
    Window* Shown = nullptr;
    ScreenViewer* Viewer = nullptr;
    std::optional<Rect> Unseen; // by the viewer
    std::unique_ptr<Worker> Refresh;

    bool IsHeld = false;
    std::optional<Rect> Kept; // changed while held

    Point Corner;
};

extern ClassCApp App;
