// What a long check finds, line by line, while the person waits.
#pragma once

#include "gui/screen/LogWindowFile.h"
#include "gui/screen/ProgressBar.h"
#include "gui/widgets/Gridx.h"

class LogWindow {
public:
    enum class Goes { On, Waiting }; // Waiting: a bar runs below the line, because the next one takes a while

    LogWindow(const char* layout, const char* picture); // names without a folder
    ~LogWindow();
    LogWindow(const LogWindow&) = delete;
    LogWindow& operator=(const LogWindow&) = delete;

    void Add(const Stringx& line, Goes = Goes::On, Colour ink = Gridx::NotSet, Colour ground = Gridx::NotSet);
    void Wait(int seconds = 0);          // for a touch; 0: however long it takes
    bool Save(const Path& folder) const; // as a text file that is named by the time

private:
    LogWindowLayout Look;
    SavedArea Below;
    Gridx Lines{1};
    ProgressBar Busy;
};
