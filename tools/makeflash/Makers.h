// What turns the sources into files. Each maker adds its files to the disk; they are made when the disk is written.
#pragma once

#include "FlashDisk.h"
#include "Painter.h"
#include "pages/Names.h"

struct Sources {
    std::filesystem::path Flash;
    const Names& Numbers;
    const Painter& Paint;
};

std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder); // by name
Canvas Page_Paint(const Page&, const Painter&);

void Make_Screens(const Sources&, FlashDisk&);
void Make_Keypads(const Sources&, FlashDisk&); // the pages of the sales keyboard
