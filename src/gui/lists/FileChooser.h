// A part of a screen in which a file is chosen: the folder's path, a key that leads up, and the rows.
#pragma once

#include "gui/lists/FolderBrowser.h"
#include "gui/widgets/Button.h"
#include "gui/widgets/Gridx.h"

class FileChooser {
public:
    static constexpr uint16_t UpKey = 1004; // value of its button

    FileChooser(Point corner, int nameWidth, int rows);

    void Fill(const Path& folder, const Stringx& patterns); // there is no way above this folder
    bool Up();                                              // false: it was the top
    bool Select();                                          // after a touch on a row; true: it is a file

    Path Selected; // empty: none
    Gridx Grid{2}; // for a GridPager

private:
    void ShowFolder();

    FolderBrowser Browser{"", ""};
    std::vector<FolderEntry> Entries;
    CImageList Pictures;
    CTextField PathLine;
    CButton UpButton;
};
