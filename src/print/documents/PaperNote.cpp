/*
 * Keeps a slip's name in a file for as long as a PaperNote lives. If the program ends before the
 * destructor has dropped that file, PaperNote_Start finds it at the next start and shows the name
 * on the status bar as perhaps not printed.
 */
#include "print/documents/PaperNote.h"
#include "core/file/DataFolders.h"
#include "core/file/StepNote.h"
#include "data/system/Dictionary.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr uint32_t PerhapsNoSlip = 0x10000000; // on the status bar, until the next slip

struct [[gnu::packed]] SlipInWork {
    char Name[80];
    uint16_t Crc;
};

Path SlipFile() { return DataFolder(DataFolders::Tracks) + "\\Slip.bin"; }

} // namespace

PaperNote::PaperNote(const Stringx& slip) {
    StatusBar.RemoveMessage(PerhapsNoSlip);
    SlipInWork note{};
    slip.CopyTo(note.Name, '\0');
    Record_Save(SlipFile(), note);
}

PaperNote::~PaperNote() { StepNote_Drop(SlipFile()); }

void PaperNote_Start() {
    SlipInWork note{};
    if (Record_Load(SlipFile(), note)) PaperNote_Tell(Text(note.Name));
}

void PaperNote_Tell(const Stringx& slip) {
    StatusBar.AddMessage(PerhapsNoSlip, {"|t |s", {Dict_Text({Diz_Msg, "Perhaps not printed :"}), slip}});
}
