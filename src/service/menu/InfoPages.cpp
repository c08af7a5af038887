#include "data/system/SystemInfo.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "link/BackOffice.h"
#include "service/ServiceMessages.h"
#include "service/menu/Viewers.h"
#include "zones/Codes.h"
#include "zones/SystemInformationZones.h"
#include "zones/Theme.h"

namespace {

class StaticPage : public Screen {
    void Enter(EventRecord&) override {}
    bool TakesKeys() const override { return true; }
    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Leave) Screen_GoToKeyTarget(event);
    }
};

class SysInfoPage : public StaticPage {
    void Enter(EventRecord&) override;
};

void DrawInfoCell(uint8_t column, int row, int rows, Stringx text, Colour ink) {
    Rect box = ScreenLayout_Zone(column).Area();
    const int height = std::min(box.Height() / rows, 40);
    box.Y0 += row * height;
    box.Y1 = box.Y0 + height - 1;
    text.Trim();
    DrawInBox(ClassCApp::ScreenLayer, box, text.View(), {FontSpec(Face::ArialNarrow, 24), ink, Theme::Tray, 'L', 'C'},
              Breaks::Never);
}

void SysInfoPage::Enter(EventRecord&) {
    const auto address = WhileShowing(ServiceSays::Waiting, "", Cloud_GetPublicIp);
    const Stringx text = SysInfo_Text({App.Width(), App.Height()}) + "Public IP : " + address.value_or("0.0.0.0");
    const std::vector<Stringx> lines = text.Split('\n', true);
    const int rows = static_cast<int>(lines.size());
    for (int row = 0; row < rows; row++) {
        const std::vector<Stringx> cells = lines[row].SplitAny(":", 2);
        DrawInfoCell(SystemInformationZones::Labels, row, rows, cells[0], Theme::Soft);
        if (cells.size() > 1) DrawInfoCell(SystemInformationZones::Values, row, rows, cells[1], Theme::White);
    }
}

} // namespace

void SysInfoPage_Run(EventRecord& event) {
    SysInfoPage().Run(event);
    OperatorKey_Reset();
}

void StaticPage_Run(EventRecord& event) { StaticPage().Run(event); }
