// Screens that only show something.
#pragma once

#include "gui/screen/EventRecord.h"

enum HelpKind : uint16_t { UserManual = 1, FunctionHelp = 2 }; // as the screen's parameter
void HelpScreen_Run(EventRecord&);

enum ViewerMode : uint16_t { BrowsePictures, SlideShow }; // as the screen's parameter
void ImageViewer_Run(EventRecord&);

void SysInfoPage_Run(EventRecord&);
void StaticPage_Run(EventRecord&);
void ArchiveStoragePage_Run(EventRecord&);
