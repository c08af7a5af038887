// What turns the sources into files. Each maker adds its files to the disk; they are made when the disk is written.
#pragma once

#include "FlashDisk.h"
#include "Painter.h"
#include "gui/keys/KeyStyle.h"
#include "pages/Names.h"
#include "pages/Zones.h"

#include <memory>

struct Sources {
    std::filesystem::path Flash;
    const Names& Numbers;
    const Painter& Paint;
};

std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder); // by name
Buffer LayoutFile(const Page&, const std::vector<Zone>&);
Canvas Page_Paint(const Page&, const Painter&);
std::string ThreeDigits(int number);
Point SizeIn(const Statement&); // "74x63" as its first word
KeyArea AreaIn(const Statement&, const char* setting);

template<class R> void Append(Buffer& to, const R& record) {
    for (const uint8_t byte : BytesOf(record)) to.push_back(byte);
}

void Make_Buttons(const Sources&, FlashDisk&);
void Make_Pictures(const Sources&, FlashDisk&); // icons, and all that has a name of its own
void Make_Boxes(const Sources&, FlashDisk&);    // message boxes
void Make_Dialogs(const Sources&, FlashDisk&);  // of customers
void Make_Cards(const Sources&, FlashDisk&);    // bills as cards
void Make_Dictionaries(const Sources&, FlashDisk&);
std::string Language_OfTerminal(const std::filesystem::path& root); // that was chosen there, as in flash/captions
void Make_Files(const Sources&, FlashDisk&);     // folders, fonts, the status band, grounds without keys
void Make_Keyboards(const Sources&, FlashDisk&); // on the screen
void Make_Popups(const Sources&, FlashDisk&);
void Make_Promotions(const Sources&, FlashDisk&); // their kinds, each with a picture that explains it
void Make_Screens(const Sources&, FlashDisk&);
void Make_Styles(const Sources&, FlashDisk&); // of item keys
void Make_Tables(const Sources&, FlashDisk&);
void Make_Keypads(const Sources&, FlashDisk&); // the pages of the sales keyboard
