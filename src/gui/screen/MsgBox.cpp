/*
 * Draws message boxes from a picture and a layout file and waits for their answer. Each box goes
 * through Open, which dims the screen, loads the look, places the window and draws the text; Close
 * undoes this. The blocking calls run a RunModal loop in between, while the modeless and wait
 * boxes stay open until their own close call. All boxes share one progress bar and one count of
 * open boxes, which tells when a covered wait box is on top again.
 */
#include "gui/screen/MsgBox.h"

#include "core/DateTime.h"
#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/ProgressBar.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr int ShadeBelow = -100;
constexpr int TextFont = 3, TextSize = 45, SecondLineAbove = 35, LineGap = 6;
// Pace waits 11 ms at most, so one PollStep pauses for up to about 2.75 s, plus the time its turns
// take.
constexpr int MostPolls = 250; // of one PollStep
constexpr uint16_t YesValue = 1, NoValue = 0;
constexpr int WaitStep = 2; // percent

ProgressBar WaitBar; // only one wait box at a time is animated, and only while no other lies on it
// WaitLevel is the value OpenBoxes had when the wait box opened; when the two are equal again,
// nothing lies on that box.
int WaitPeriodMs = 0, WaitLevel = 0, OpenBoxes = 0;

Path BoxFile(const Stringx& name, const char* extension) {
    return Stringx("|t\\Msg\\|t_MsgBkg|t", {DataFolder(DataFolders::Icons), name, extension});
}

// An area of zeros counts as empty, so after WithoutFile neither Yes nor No exists and a touch
// anywhere closes the box.
bool IsEmpty(const BoxRect& area) { return area.X1 <= area.X0 || area.Y1 <= area.Y0; }

// A box whose layout is lost can still be read, and closed by a touch anywhere.
MsgBoxLayout WithoutFile(const CImage& picture) {
    MsgBoxLayout layout{};
    layout.TextRight = (picture ? picture.Width() : App.Width()) - 1;
    layout.FirstLine = (picture ? picture.Height() : App.Height()) / 3;
    // With a picture 300 high, the first line stands at 100 and TextBottom at 205; the second line
    // is drawn 35 above that, at 170.
    layout.TextBottom = layout.FirstLine + 3 * SecondLineAbove;
    layout.TextColour = 0xFFFFFF;
    return layout;
}

Stringx Message(const char* text, Args args) {
    // The template is looked up before its arguments are filled in, because the dictionary is
    // asked for the fixed text and not for the finished sentence.
    Stringx message(Dict_Text({Diz_Msg, text}).CStr(), args);
    message.Trim();
    // "|t_failure" with an empty argument becomes "_failure"; without this step the first line
    // would stay blank and the word would stand on the second.
    return message.View().starts_with('_') ? Stringx(message.View().substr(1)) : message; // nothing to name
}

bool IsPressed() { return Touch_ReadPoint(true).On != TouchOn::Nothing; }

std::optional<uint16_t> PressedZone() {
    const Touch touch = Touch_ReadPoint(true);
    if (touch.On != TouchOn::Window) return {};
    const auto zone = Window_HitZone(touch.At, touch.Phase);
    return zone ? std::optional(zone->Value) : std::nullopt;
}

} // namespace

Rect CMsgBox::OnScreen(Rect area) const {
    const Rect box = Box.Area();
    return {box.X0 + area.X0, box.Y0 + area.Y0, box.X0 + area.X1, box.Y0 + area.Y1};
}

void CMsgBox::LoadLook(Kind kind, int number) {
    Stringx name("|3#", {number});
    // If the numbered picture is not there, the name itself changes to the common one, so the
    // layout below is read for the same picture that is shown.
    if (!Box.SetImage(BoxFile(name, ".bmp"), PictureKey::Corner)) {
        name = kind == Kind::Question ? "OkNo" : "Ok";
        Box.SetImage(BoxFile(name, ".bmp"), PictureKey::Corner);
    }
    const auto file = File_Read(BoxFile(name, ".bin"));
    // The bytes are copied straight over the packed struct, so a file of any other length is
    // refused rather than read in part.
    if (file && file->size() == sizeof Layout) {
        std::ranges::copy(*file, RoomOf(Layout).begin());
    } else {
        Layout = WithoutFile(Box.Picture);
    }
}

void CMsgBox::Place(BoxPlace place) {
    const auto choose = [](int wanted, int ofLayout, int room, int size) {
        // On a screen 800 wide, a centred box of 300 starts at 250. Any value but the two special
        // ones is taken as the coordinate itself.
        return wanted == BoxPlace::Centred ? (room - size) / 2 : wanted == BoxPlace::AsLayout ? ofLayout : wanted;
    };
    const int width = Box.Picture.Width(), height = Box.Picture.Height();
    const int x = width ? choose(place.X, Layout.X, App.Width(), width) : 0;
    const int y = height ? choose(place.Y, Layout.Y, App.Height(), height) : 0;
    Box.Destroy(); // the newest window lies on top
    Box.Create({x, y, x + width, y + height}, 'M');
    Box.SetModal(true);
}

// False: there is no screen yet, and nobody who could close the box.
bool CMsgBox::Open(Kind kind, int number, const Stringx& text, BoxPlace place) {
    if (!App.Width()) return false;
    Touch_Flush();
    WaitBar.Stop();
    // Must come before Place creates the window: a box that is opened again while it stands is not
    // counted twice, and Close takes off one only if the window exists.
    OpenBoxes += !Box.IsCreated();
    // The earlier hit state is taken only when SaveAndShade answers true; taken again on a box
    // that already stands, it would be the true set here, and Close would put back the wrong
    // state.
    if (Below.SaveAndShade(StatusBar.Below(), ShadeBelow)) WindowsWereHit = Window_EnableHits(true);
    LoadLook(kind, number);
    Place(place);
    Box.DrawTransparentAt(Box.Area().X0, Box.Area().Y0);
    if (Lines.empty()) {
        DrawText(text);
    } else {
        DrawOwnLines();
    }
    // Own lines serve one box only; the next one shows its text again unless the caller fills them
    // anew.
    Lines.clear();
    return true;
}

void CMsgBox::Close() {
    OpenBoxes -= Box.IsCreated();
    Box.Destroy();
    // Asked before Restore, while the saved area still tells whether Open had changed the hit
    // state.
    if (Below.IsSaved()) Window_EnableHits(WindowsWereHit);
    Below.Restore();
    // A wait box opened as the first has level 1; a question over it makes the count 2, and
    // closing that question brings it back to 1, so the bar that Open stopped runs again.
    if (OpenBoxes == WaitLevel) WaitBar.Start(WaitPeriodMs, WaitStep);
    Touch_Close();
}

void CMsgBox::DrawText(const Stringx& text) const {
    const std::string_view all = text.View();
    const size_t end = all.find('_');
    DrawTextLine(all.substr(0, end), Layout.FirstLine);
    // Only the first "_" divides the text. The second line is measured up from the bottom of the
    // text area, so it stays there whatever size the first one has.
    if (end != all.npos) DrawTextLine(all.substr(end + 1), Layout.TextBottom - SecondLineAbove);
}

// In the usual size, or smaller when it has no room.
void CMsgBox::DrawTextLine(std::string_view text, int y) const {
    const int width = Layout.TextRight - Layout.TextLeft + 1, height = Font(TextFont).Height();
    FontSpec type = TextFont;
    if (Font(type).Width(text) > width)
        type = {Face::Impact, FitSize(text, Face::Impact, 400, width, height, TextSize)};
    const Rect place = OnScreen({Layout.TextLeft, y, Layout.TextRight, y});
    // A smaller font is centred in the height of the usual one: 31 in a line of 45 moves down by
    // 7.
    Screen_DrawText(place.X0, place.Y0 + (height - Font(type).Height()) / 2, text,
                    {type, Layout.TextColour, NoColour, 'C'}, width, From::Corner);
}

void CMsgBox::DrawOwnLines() {
    const Rect place = OnScreen({Layout.TextLeft, Layout.FirstLine, Layout.TextRight, Layout.FirstLine});
    int y = place.Y0;
    for (const MsgLine& line : Lines) {
        CTextField field;
        field.X = place.X0;
        field.Y = y;
        field.Width = place.X1 - place.X0;
        // Size 0 reserves the usual 45 and the gap, so the next line starts 51 lower.
        field.Height = (line.Size ? line.Size : TextSize) + LineGap;
        field.Typeface = line.Typeface;
        field.Size = line.Size;
        field.TextColour = line.Ink;
        field.H = line.H;
        field.V = 'C';
        field.SetText(line.Text);
        y += field.Height;
    }
}

void CMsgBox::Show(int number, int code, const char* text, Args args, BoxPlace place, int seconds) {
    const Stringx message = Message(text, args);
    if (!Open(Kind::Notice, number, code ? Stringx("{|i} |t", {code, message}) : message, place)) return;
    Touch_ChangeScreen();
    const bool anywhere = IsEmpty(Layout.Yes);
    if (!anywhere) Box.AddZone(Layout.Yes, {}, true);
    const uint32_t start = Ticks_Now();
    RunModal([&]() -> std::optional<bool> {
        // With seconds at 0 the time is never looked at, and only a touch or the operator's key
        // ends the notice.
        const bool over = seconds && Ticks_Now() - start >= static_cast<uint32_t>(seconds) * 1000;
        if (over || OperatorKey_WasTaken() || (anywhere ? IsPressed() : PressedZone().has_value())) return true;
        return {};
    });
    App_IdleWait();
    Close();
}

bool CMsgBox::Ask(int number, const char* text, Args args, BoxPlace place) {
    // Read before the box opens, so a key placed or taken away while it is being drawn is noticed
    // as well.
    const auto key = OperatorKey_OnReader();
    if (!Open(Kind::Question, number, Message(text, args), place)) return false;
    Touch_ChangeScreen(); // the tap that asks must not answer
    const bool anywhere = IsEmpty(Layout.Yes) && IsEmpty(Layout.No);
    Box.AddZone(Layout.No, {0, 0, NoValue}, true);
    Box.AddZone(Layout.Yes, {0, 0, YesValue}, true);
    const bool yes = RunModal([&]() -> std::optional<bool> {
        // Only whether a key lies on the reader is compared, not which one. Any such change
        // answers no, as does a touch on a box that has neither zone.
        if (OperatorKey_OnReader().has_value() != key.has_value() || (anywhere && IsPressed())) return false;
        const auto pressed = PressedZone();
        if (!pressed) return {};
        App.Flash(OnScreen(*pressed == YesValue ? Layout.Yes : Layout.No));
        if (*pressed == YesValue) {
            App_IdleWait();
        } else {
            Buzzer_Click();
        }
        return *pressed == YesValue;
    });
    Close();
    return yes;
}

bool CMsgBox::AskKey(int number, bool touchEnds, Stringx& id, const char* text, Args args, BoxPlace place) {
    constexpr const char* noKey = "000000000000";
    const auto before = OperatorKey_OnReader();
    if (!Open(Kind::Notice, number, Message(text, args), place)) return false;
    const bool placed = RunModal([&]() -> std::optional<bool> {
        const auto key = OperatorKey_OnReader();
        // Taking away a key that lay there at the start ends the wait with false but still sets
        // id. A touch also gives false and leaves id as it was.
        if (key.has_value() != before.has_value()) {
            id = key ? OperatorKey_Text(*key) : Stringx(noKey);
            return key.has_value();
        }
        Point at;
        if (touchEnds && Touch_Read(at) == TouchPhase::Press) return false;
        return {};
    });
    Close();
    return placed;
}

void CMsgBox::ShowModeless(int number, const char* text, Args args, BoxPlace place) {
    Open(Kind::Notice, number, Message(text, args), place);
}

void CMsgBox::CloseModeless() { Close(); }

void CMsgBox::ShowWait(int number, int periodMs, const char* text, Args args, BoxPlace place) {
    // With no period or no bar area the box still stands, just without a bar; the caller closes it
    // with CloseWait all the same.
    if (!Open(Kind::Notice, number, Message(text, args), place) || !periodMs || IsEmpty(Layout.No)) return;
    WaitBar.Show({Box.Area().X0, Box.Area().Y0}, Layout.No);
    WaitPeriodMs = periodMs;
    // Taken after Open, which has already counted this box.
    WaitLevel = OpenBoxes;
    WaitBar.Start(WaitPeriodMs, WaitStep);
}

void CMsgBox::CloseWait() {
    WaitBar.Hide();
    Close();
}

bool CMsgBox::PollStep(int number, const char* text, Args args, BoxPlace place) {
    // The first call opens the box and later ones only go on polling it. Without a screen the
    // answer is true, so a caller that repeats until the box is closed comes to an end.
    if (!Box.IsCreated() && !Open(Kind::Question, number, Message(text, args), place)) return true;
    const auto key = OperatorKey_OnReader();
    int polls = 0;
    const bool closed = RunModal([&]() -> std::optional<bool> {
        if (IsPressed() || OperatorKey_OnReader().has_value() != key.has_value()) return true;
        if (++polls == MostPolls) return false;
        return {};
    });
    // After 250 polls without an answer the box stays open, so that the caller can do some work
    // and call again.
    if (closed) Close();
    return closed;
}

bool CMsgBox::Countdown(int seconds, int x, int y) {
    constexpr int daySeconds = 24 * 3600, font = 0, ground = 1;
    const int start = Time_NowSeconds();
    const bool ranOut = RunModal([&]() -> std::optional<bool> {
        // The clock starts again at midnight: from 86390 to 5 the difference is -86385, and adding
        // a day makes it 15 seconds.
        const int passed = (Time_NowSeconds() - start + daySeconds) % daySeconds;
        if (passed >= seconds) return true;
        // The blanks behind the number paint over the digit that is left when 10 becomes 9.
        Screen_DrawText(x, y, Stringx("|i  ", {seconds - passed}).View(), {font, 0xFFFFFF, ground});
        if (IsPressed() || OperatorKey_Poll() == KeyChange::Changed) return false;
        return {};
    });
    Close();
    return ranOut;
}
