#include "gui/lists/FileChooser.h"

#include "core/file/DataFolders.h"
#include "zones/Theme.h"

FileChooser::FileChooser(Point corner, int nameWidth, int rows) {
    constexpr uint16_t upPicture = 322, rowHeight = 48;
    constexpr int keyWidth = 74, keyHeight = 63, gap = 8;
    Pictures.Add(DataFolder(DataFolders::Icons) + "\\Grid_001.bmp", "folder", true);
    Grid.Pictures = &Pictures;
    Grid.AddColumn("", CellType::Picture);
    Grid.AddColumn("", CellType::Text);
    Grid.Columns[0].Width = rowHeight;
    Grid.Columns[1].Width = static_cast<uint16_t>(nameWidth);
    Grid.Columns[1].Font = 0;
    Grid.RowHeight = rowHeight;
    Grid.RowGap = 4;
    Grid.VisibleRows = static_cast<uint8_t>(rows);
    Grid.SetTextColour(0xFFFFFF);
    Grid.SetBackColour(Theme::Panel);
    Grid.SelectedInk = 0xFFFFFF;
    Grid.SelectedBack = Theme::Accent;
    Grid.FreePaging = true;
    Grid.Create({corner.X, corner.Y + keyHeight + gap});
    UpButton.Create({UpKey, {corner.X, corner.Y, 0, 0}, upPicture});
    PathLine = {.X = static_cast<uint16_t>(corner.X + keyWidth + gap),
                .Y = static_cast<uint16_t>(corner.Y),
                .Width = static_cast<uint16_t>(nameWidth + rowHeight - keyWidth),
                .Height = keyHeight,
                .TextColour = 0xFFFFFF,
                .BackColour = Theme::Tray,
                .Typeface = Face::ArialNarrow,
                .Size = 22,
                .V = 'C',
                .Text = ""};
}

void FileChooser::Fill(const Path& folder, const Stringx& patterns) {
    Browser = {folder, patterns};
    ShowFolder();
}

bool FileChooser::Up() {
    if (!Browser.Parent()) return false;
    ShowFolder();
    return true;
}

bool FileChooser::Select() {
    Selected.Clear();
    const bool isSelected = Grid.SelectRow() != Gridx::NoRow;
    Grid.Draw(false);
    if (!isSelected) return false;
    const FolderEntry entry = Entries[Grid.Selected().front()];
    if (entry.IsFolder) {
        Browser.Enter(entry);
        ShowFolder();
    } else {
        Selected = entry.Full();
    }
    return !entry.IsFolder;
}

void FileChooser::ShowFolder() {
    Selected.Clear();
    Entries = Browser.Rows();
    Grid.Clear();
    for (const FolderEntry& entry : Entries) Grid.SetRow(Grid.Rows.size(), {entry.IsFolder ? 1 : 0, entry.Name});
    PathLine.SetText(Browser.Folder());
    if (UpButton.IsVisible() != (Browser.Depth() > 0)) UpButton.Show(Browser.Depth() > 0);
    Grid.Draw(false, 0);
}
