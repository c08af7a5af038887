#include "gui/lists/FolderBrowser.h"

void FolderBrowser::Start(const Path& source) {
    Current = source;
    if (Current.View().ends_with('\\')) Current.DropLast();
    Below = 0;
}

void FolderBrowser::Enter(const FolderEntry& folder) {
    if (!folder.IsFolder) return;
    Current = Current + "\\" + folder.Name.View();
    Below++;
}

bool FolderBrowser::Parent() {
    if (Below == 0) return false;
    Current = Current.Left(Current.FindLast("\\"));
    Below--;
    return true;
}

std::vector<FolderEntry> FolderBrowser::Rows() const {
    std::vector<FolderEntry> rows = Folder_Entries(Current + "\\*.*", Folders);
    for (const Stringx& pattern : Patterns.SplitAny(";"))
        std::ranges::move(Folder_Entries(Current + "\\" + pattern.View(), Files), std::back_inserter(rows));
    return rows;
}
