#include "gui/screen/LogWindow.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/screen/Modal.h"
#include "platform/Thread.h"

namespace {

constexpr int ShadeBelowLog = -100;
constexpr uint16_t UsualHeight = 22;
constexpr int BusyPeriod = 200, BusyStep = 2;

LogWindowLayout LoadLayout(const Path& path) {
    LogWindowLayout layout;
    const auto file = File_Read(path);
    if (file && file->size() >= sizeof layout) std::copy_n(file->begin(), sizeof layout, RoomOf(layout).begin());
    if (layout.RowHeight == 0) layout.RowHeight = UsualHeight;
    return layout;
}

} // namespace

LogWindow::LogWindow(const char* layout, const char* picture)
    : Look(LoadLayout(DataFolder(DataFolders::Icons) + "\\" + layout)) {
    Below.SaveAndShade(WholeArea, ShadeBelowLog);
    Lines.AddColumn("", CellType::Text);
    Lines.Columns[0].H = 'C';
    Lines.Columns[0].Font = Look.Font;
    Lines.Columns[0].Width = Look.Width;
    Lines.XOffset = Look.LineX;
    Lines.YOffset = Look.LineY;
    Lines.RowHeight = Look.RowHeight;
    Lines.VisibleRows = Look.VisibleRows;
    Lines.SetTextColour(Look.Ink);
    Lines.SetBackColour(Look.Ground);
    Lines.SavesBackground = false;
    Lines.Create({Look.X, Look.Y}, {}, DataFolder(DataFolders::Icons) + "\\" + picture);
    Lines.Draw();
}

LogWindow::~LogWindow() {
    Busy.Hide();
    Below.Restore();
}

void LogWindow::Add(const Stringx& line, Goes goes, Colour ink, Colour ground) {
    Busy.Hide();
    GridxRow& row = Lines.SetRow(Lines.Rows.size(), {line});
    row.Ink = ink;
    row.Back = ground;
    row.Touchable = false;
    Lines.Draw(false, Gridx::LastFullPage);
    if (goes == Goes::On) return;
    const int shown = static_cast<int>(std::min<size_t>(Lines.Rows.size(), Look.VisibleRows));
    Busy.Show({Look.X + Look.LineX, Look.Y + Look.LineY + Look.RowHeight * shown + 5}, {0, 0, Look.Width, 3});
    Busy.Start(BusyPeriod, BusyStep);
}

void LogWindow::Wait(int seconds) {
    Touch_Flush();
    const uint32_t since = Ticks_Now(), most = static_cast<uint32_t>(seconds) * 1000;
    RunModal([&]() -> std::optional<bool> {
        const bool isOver = seconds > 0 && Ticks_Now() - since >= most;
        return isOver || Touch_ReadPoint(true).On != TouchOn::Nothing ? std::optional(true) : std::nullopt;
    });
}

bool LogWindow::Save(const Path& folder) const {
    std::string text;
    for (const GridxRow& row : Lines.Rows) text += std::string(row.Cells[0].Text.View()) + "\r\n";
    const Path file("|t\\_|t.log", {folder, Stringx(Date_NowStamp())});
    return File_Replace(file, TextBytes(text));
}
