#include "service/hwtest/TouchCheck.h"

#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/input/TouchCalibration.h"
#include "gui/screen/ProgressBar.h"
#include "platform/Registry.h"
#include "service/Interval.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/HardwareTests.h"

namespace {

constexpr const char* CalibrationFile = "\\flash disk\\cal_data.dat";
constexpr const char* MarkerOnStick = "\\USB Disk\\quendal_diagnostics.on";
constexpr int WatchMs = 500, ServiceHoldMs = 5000, CalibrationHoldMs = 20'000, UntouchedMs = 20'000;
constexpr int Screen0 = ClassCApp::ScreenLayer;
constexpr Colour Orange = 0xFF8000, Black = 0, White = 0xFFFFFF, Red = 0xFF0000; // any panel shows them

Point ScreenSize() { return {App.Width(), App.Height()}; }

// A mouse, or a panel that the display system has calibrated, needs no crosses.
bool HasRawPanel() { return Registry_Read("Board", "TouchPanel") == "1"; }

// Of a finger that is there at the start.
uint32_t HeldMs(bool isSeen) {
    const auto isTouched = [] { return App.TouchedAt().has_value(); };
    if (!CDiagPage::WaitUntil(isSeen ? WatchMs : 0, 10, isTouched)) return 0;
    const CImage frame(DataRoot() + "\\Cfg\\calibrationbar.bmp");
    ProgressBar bar;
    bar.Show({(App.Width() - frame.Width()) / 2, (App.Height() - frame.Height()) / 2},
             {16, 16, frame.Width() - 17, frame.Height() - 17}, frame);
    Buzzer_Click();
    const Interval held(ServiceHoldMs);
    bool hasBeeped = false;
    CDiagPage::WaitUntil(CalibrationHoldMs, 10, [&] {
        bar.SetValue(static_cast<int>(held.Elapsed() * 100 / CalibrationHoldMs));
        if (held.HasPassed() && !std::exchange(hasBeeped, true)) Buzzer_Beep(0, 50);
        return !isTouched();
    });
    bar.Hide();
    return held.Elapsed();
}

std::optional<Point> NextPress() {
    App.Keys.Clear();
    Point at;
    return Touch_Read(at) == TouchPhase::Press ? std::optional(at) : std::nullopt;
}

CalibrationPoints TouchLib_Calibrate() {
    constexpr int arm = 20;
    CalibrationPoints points = TouchLib_Targets(ScreenSize());
    CDiagPage page;
    for (Point& point : points) {
        page.Repaint();
        page.PrintCentred("Touch the centre of the cross", page.Height() / 4, DiagColour::Ink);
        App.Line(Screen0, {point.X - arm, point.Y}, {point.X + arm, point.Y}, DiagColour::Ink, 3);
        App.Line(Screen0, {point.X, point.Y - arm}, {point.X, point.Y + arm}, DiagColour::Ink, 3);
        point = RunModal(NextPress);
        Buzzer_Beep(0, 20);
    }
    return points;
}

class TestScreen {
public:
    bool Run();

private:
    static constexpr int BoxSize = 150, BarHeight = 20;

    Rect Box(int left) const { return {left, Size.Y - 100 - BoxSize, left + BoxSize - 1, Size.Y - 101}; }
    void Bar(int width, Colour colour) const {
        App.FillRect(Screen0, {0, Size.Y - BarHeight, width, Size.Y - 1}, colour);
    }
    void Paint() const;
    std::optional<bool> Turn();

    const Modal Over{WholeArea, 0};
    const Point Size = ScreenSize();
    const int Margin = ((Size.X - BoxSize) / 3 - BoxSize) / 2;
    const Rect Clear = Box(Margin), Exit = Box(Size.X - Margin - BoxSize);
    const Font Letters{{Face::Arial, 20}};
    Interval Untouched{UntouchedMs};
};

void TestScreen::Paint() const {
    App.FillRect(Screen0, WholeArea, Orange);
    for (const int third : {1, 2}) {
        App.Line(Screen0, {Size.X * third / 3, 0}, {Size.X * third / 3, Size.Y - 1}, Black);
        App.Line(Screen0, {0, Size.Y * third / 3}, {Size.X - 1, Size.Y * third / 3}, Black);
    }
    for (const auto& [box, label] : {std::pair{Clear, "Clear"}, std::pair{Exit, "Exit"}}) {
        App.FillRect(Screen0, box, Black);
        const Point at{box.X0 + (BoxSize - Letters.Width(label)) / 2, box.Y0 + (BoxSize - Letters.Height()) / 2};
        App.DrawText(Screen0, label, at, Letters, White);
    }
    Bar(Size.X - 1, Black);
}

std::optional<bool> TestScreen::Turn() {
    if (const auto at = NextPress()) {
        Untouched.Restart();
        Buzzer_Beep(0, 20);
        if (Exit.Holds(*at)) return true;
        Bar(Size.X - 1, Black);
        const int x = std::clamp(at->X, 2, Size.X - 3), y = std::clamp(at->Y, 2, Size.Y - 3);
        App.FillRect(Screen0, {x - 2, y - 2, x + 2, y + 2}, Black);
        if (Clear.Holds(*at)) Paint();
    }
    Bar(static_cast<int>(Untouched.Elapsed() * Size.X / UntouchedMs), White);
    return Untouched.HasPassed() ? std::optional(false) : std::nullopt;
}

bool TestScreen::Run() {
    Paint();
    if (RunModal([this] { return Turn(); })) return true;
    App.DrawText(Screen0, "Nessun tocco rilevato,", {200, 200}, Letters, Red);
    App.DrawText(Screen0, "la procedura verrà terminata tra breve", {200, 250}, Letters, Red);
    CDiagPage::Pause(2000);
    return false;
}

} // namespace

bool TouchCal_TestScreen() { return TestScreen().Run(); }

void TouchCal_Run() {
    CDiagPage::WaitUntil(Forever, 200, [] {
        if (App.TouchedAt()) Buzzer_Beep(0, 100);
        return !App.TouchedAt();
    });
    do {
        TouchLib_DropCalibration();
        Buzzer_Beep(10, 400);
        CalibrationPoints measured = TouchLib_Calibrate();
        for (; !TouchLib_SetCalibration(measured, ScreenSize()); measured = TouchLib_Calibrate()) Buzzer_Beep(10, 1000);
        Buzzer_Beep(10, 300);
        TouchLib_SaveCalibration(CalibrationFile, measured);
        // When "Exit" can't be hit, neither could the answer to the question.
    } while (!TouchCal_TestScreen() || DiagConfirm_FullScreen("Calibrate Again?"));
}

bool TouchCal_CheckAtStart(bool isSeen) {
    const bool isCalibrated = TouchLib_LoadCalibration(CalibrationFile, ScreenSize()) || !HasRawPanel();
    const bool isMarked = File_Exists(DiagnosticsMarker) || File_Exists(MarkerOnStick);
    if (isMarked) File_Delete(DiagnosticsMarker);
    const uint32_t held = HeldMs(isSeen);
    if (held >= CalibrationHoldMs || (!isCalibrated && !isMarked)) {
        TouchCal_Run();
        return true;
    }
    return !(isMarked || held >= ServiceHoldMs) || !HwTest_Menu();
}
