// A technician's page on the till's own screen. What it covers comes back when it ends.
#pragma once

#include "core/sync/Sync.h"
#include "gui/screen/Modal.h"
#include "service/diag/ZonePage.h"

class CDiagPage : public ZonePage {
public:
    explicit CDiagPage(int fontSize = 20);   // over the whole screen
    explicit CDiagPage(const char* picture); // of the settings' folder, 800 x 480 in the middle of it

    void AddBack(int frame = 2);
    Rect OnPicture(Rect) const; // where that part of the picture lies on the page
    void AddSpot(Rect onPicture, std::function<void()> pressed);
    void AddEntry(int y, const char* text, std::function<void()> pressed) {
        AddZone(FittedZone({100, y}, text, pressed));
    }

    void Run(const std::function<void()>& eachTurn = {}); // until it is left
    void Leave() { IsLeft = true; }
    void ShowResults() { // under the lines that were printed
        AddBack(4);
        Run();
    }

    // While these wait, the till's window lives. Touches count for nothing but WaitTouch.
    static bool WaitTouch(int ms = Forever);
    static bool WaitUntil(int ms, int everyMs, const std::function<bool()>& isDone);
    static void Pause(int ms);

    void ShowNotice(const Stringx&, int y);
    bool AskYesNo(const Stringx&, int y, Colour = DiagColour::Ink);

private:
    void Publish() override;
    void Answer(const DiagZone&) override;
    size_t Choose(const Stringx&, int y, Colour, std::vector<DiagZone> boxes);

    Modal Over{WholeArea, 0};
    Point PictureCorner;
    bool IsLeft = false;
};

bool DiagConfirm_FullScreen(const Stringx& question);
