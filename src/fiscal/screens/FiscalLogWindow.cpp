/*
 * Shows log lines coloured by their tone and remembers whether one was a fault, which decides in
 * End how long the window stands and whether it is saved.
 */
#include "fiscal/screens/FiscalLogWindow.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "zones/Theme.h"

void FiscalLogWindow::Add(const Stringx& line, Tone tone) {
    // Once set it stays, so later successes do not hide an earlier fault.
    HasFault |= tone == Fault;
    switch (tone) {
    case Plain: return Window.Add(line);
    case Warning: return Window.Add(line, LogWindow::Goes::On, Theme::Inkt, Theme::Warn);
    case Fault: return Window.Add(line, LogWindow::Goes::On, Theme::White, Theme::Bad);
    case Success: return Window.Add(line, LogWindow::Goes::On, Theme::White, Theme::Ok);
    }
}

void FiscalLogWindow::End(bool isSeen) {
    constexpr int Seconds = 5;
    if (!HasFault) {
        if (isSeen) Window.Wait(Seconds);
        return;
    }
    const Path folder = DataRoot() + "\\Dati\\Log\\NF525Log";
    if (Folder_CreatePath(folder)) Window.Save(folder);
    // Waits even if the log could not be saved.
    Window.Wait();
}
