// Message boxes: notices, questions, and boxes that stay while the screen works. The screen below is dimmed.
#pragma once

#include "gui/screen/SavedArea.h"
#include "gui/widgets/TextField.h"
#include "gui/widgets/Widget.h"

// "Msg\nnn_MsgBkg.bin", beside the picture of the same name. Places count from the box's corner.
struct [[gnu::packed]] BoxRect {
    uint16_t X0, Y0, X1, Y1;
    Rect Area() const { return {X0, Y0, X1, Y1}; }
};
struct [[gnu::packed]] MsgBoxLayout {
    uint16_t X, Y; // where the box stands when the caller doesn't say
    uint16_t TextLeft, FirstLine, TextRight, TextBottom;
    BoxRect Yes; // closes a notice
    BoxRect No;  // the progress bar of a wait box
    Colour TextColour;
    uint8_t Reserved[24];
};
static_assert(sizeof(MsgBoxLayout) == 56 && alignof(MsgBoxLayout) == 1);

// A line of its own look. Where there are such lines they stand in place of the text.
struct MsgLine {
    Face Typeface = Face::Impact;
    uint8_t Size = 0; // 0: the largest that fits
    char H = 'C';
    Colour Ink = 0xFFFFFF;
    Stringx Text;
};

struct BoxPlace {
    static constexpr int Centred = 0xFFFF, AsLayout = 0xFFFE;
    int X = Centred, Y = Centred;
};

class CMsgBox {
public:
    // The text is a template, "_" begins its second line. Other people's texts go in as arguments.
    void Show(int number, int code, const char* text, Args = {}, BoxPlace = {}, int seconds = 0);
    bool Ask(int number, const char* text, Args = {}, BoxPlace = {});
    // True: an operator key was placed, its id is in id. False: it was removed, or a touch ended the wait.
    bool AskKey(int number, bool touchEnds, Stringx* id, const char* text, Args = {}, BoxPlace = {});

    void ShowModeless(int number, const char* text, Args = {}, bool hideOnClose = true, BoxPlace = {});
    void CloseModeless();
    void ShowWait(int number, int period, const char* text, Args = {}, BoxPlace = {});
    void CloseWait();
    bool PollStep(int number, const char* text, Args = {}, BoxPlace = {}); // true: closed by a touch or a key
    bool Countdown(int seconds, int x, int y);                             // false: interrupted

    std::vector<MsgLine> Lines; // for the next box only

private:
    enum class Kind { Notice, Question };
    void Open(Kind, int number, const Stringx& text, BoxPlace);
    void Close();
    void DrawText(const Stringx&);
    void DrawLines();

    CWidget Box;
    MsgBoxLayout Layout{};
    SavedArea Below;
    bool Modeless = false, Waiting = false;
};
