// Message boxes: notices, questions, and boxes that stay while the program works. The screen below is dimmed.
#pragma once

#include "core/Template.h"
#include "gui/screen/SavedArea.h"
#include "gui/widgets/TextField.h"
#include "gui/widgets/Widget.h"

struct [[gnu::packed]] BoxRect {
    uint16_t X0, Y0, X1, Y1;
    operator Rect() const { return {X0, Y0, X1, Y1}; }
};

// "Msg\nnn_MsgBkg.bin", beside the picture of the same name. Places count from the box's corner.
struct [[gnu::packed]] MsgBoxLayout {
    uint16_t X, Y; // where the box stands when its caller leaves that to it
    uint16_t TextLeft, FirstLine, TextRight, TextBottom;
    BoxRect Yes; // closes a notice
    BoxRect No;  // the progress bar of a wait box
    Colour TextColour;
    uint8_t Reserved[24];
};
static_assert(sizeof(MsgBoxLayout) == 56 && alignof(MsgBoxLayout) == 1);

struct BoxPlace {
    static constexpr int Centred = 0xFFFF, AsLayout = 0xFFFE;
    int X = Centred, Y = Centred;
};

struct MsgLine {
    Face Typeface = Face::Impact;
    uint8_t Size = 0; // 0: the largest that fits
    char H = 'C';
    Colour Ink = 0xFFFFFF;
    Stringx Text;
};

// Texts are templates; "_" begins their second line. What other people have written goes in as an argument.
class CMsgBox {
public:
    // Closed by a touch, when the operator's key is taken away, or after some seconds.
    void Show(int number, int code, const char* text, Args = {}, BoxPlace = {}, int seconds = 0);
    bool Ask(int number, const char* text, Args = {}, BoxPlace = {});
    // True: an operator key was placed, its id is in id. False: it was taken away, or a touch ended the wait.
    bool AskKey(int number, bool touchEnds, Stringx& id, const char* text, Args = {}, BoxPlace = {});
    bool PollStep(int number, const char* text, Args = {}, BoxPlace = {}); // true: closed by a touch or a key
    bool Countdown(int seconds, int x, int y);                             // of a modeless box; false: interrupted

    void ShowModeless(int number, const char* text, Args = {}, BoxPlace = {});
    void CloseModeless();
    void ShowWait(int number, int periodMs, const char* text, Args = {}, BoxPlace = {}); // a progress bar runs
    void CloseWait();

    std::vector<MsgLine> Lines; // in place of the next box's text

private:
    enum class Kind { Notice, Question };
    bool Open(Kind, int number, const Stringx& text, BoxPlace);
    void Close();
    void LoadLook(Kind, int number);
    void Place(BoxPlace);
    void DrawText(const Stringx&) const;
    void DrawTextLine(std::string_view, int y) const;
    void DrawOwnLines();
    Rect OnScreen(Rect) const;

    CWidget Box;
    MsgBoxLayout Layout{};
    SavedArea Below;
    bool WindowsWereHit = true;
};
