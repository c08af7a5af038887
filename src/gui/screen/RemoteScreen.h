// The till's screen for a person elsewhere, who can also touch it. The protocol is the affair of a library.
// A derived class may show a strip of its own below the screen, or a panel in its place.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Display.h"
#include "platform/Library.h"

enum class ViewMode { Full, Half, FullWithStrip, HalfWithStrip, Panel };

class RemoteScreen : public ScreenViewer {
public:
    virtual ~RemoteScreen() { Stop(); }

    bool Start(const Path& library, const Stringx& name,
               const std::string& password); // false: there is no such library
    void Stop();
    int Port() const { return ListensOn; }                     // 0: it doesn't run
    bool ConnectTo(const std::string& host, int port, int ms); // calls a viewer that listens

    void Changed(const Surface& screen, Rect) override;

protected:
    // Before Start. The strip is half as wide as the screen, and doubled below a screen in full size.
    void SetLayout(ViewMode first, Point panelSize, int stripHeight);
    void SetMode(ViewMode);
    ViewMode Mode();
    void ShowOverlay(const Surface&); // the strip or the panel, whichever the mode has

    // On the library's thread. Places count from the corner of the strip or the panel, in their own pixels.
    virtual void OnViewer(bool /*hasCome*/) {}
    virtual void OnOverlayPointer(Point, TouchPhase) {}
    virtual bool OnFunctionKey(int /*number*/) { return false; } // false: it is for the till

private:
    bool StartServer(const Stringx& name, const std::string& password);
    bool IsHalf() const { return Shown == ViewMode::Half || Shown == ViewMode::HalfWithStrip; }
    int ScreenRows() const;
    Point FrameSize() const;
    void OnPointer(Point, TouchPhase);
    static int OnMouse(void*, int flags, int x, int y);
    static int OnKey(void*, int key, int, int flags, int);

    std::unique_ptr<Library> Code;
    int (*UpdateArea)(int, int, int, int) = nullptr;
    int ListensOn = 0;

    Lock Guard; // over all below
    ViewMode Shown = ViewMode::Full;
    Point ScreenSize, PanelSize;
    int StripHeight = 0;
    std::vector<uint32_t> Frame; // what the library reads from; it has room for every mode
};
