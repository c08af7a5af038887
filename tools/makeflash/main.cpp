// Turns flash/ into the flash disk of a terminal.
#include "Makers.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

namespace fs = std::filesystem;

// A directory is listed in no fixed order; sorting makes the order the same from run to run.
std::vector<fs::path> SourcesIn(const fs::path& folder) {
    std::vector<fs::path> paths;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") paths.push_back(entry.path());
    }
    std::sort(paths.begin(), paths.end());
    return paths;
}

std::string ThreeDigits(int number) {
    const std::string digits = std::to_string(number);
    // The min keeps the subtraction from going below zero, which would wrap around: 7 becomes
    // "007", and 1234 stays as it is.
    return std::string(3 - std::min<size_t>(3, digits.size()), '0') + digits;
}

// Printers are files on a desk, until somebody connects others.
static void ConnectPrinters(const fs::path& host) {
    // An existing file is left alone, as it may hold the ports that somebody has set up.
    if (fs::exists(host / "ports.txt")) return;
    fs::create_directories(host / "devices");
    std::ofstream(host / "ports.txt")
        << "# What stands behind the till's ports: here files in host/devices. In their place, for example,\n"
           "# a serial port, a USB adapter by the name that it gives itself, a printer on the network:\n"
           "#COM2  /dev/ttyS0\n"
           "#COM2  usb:Receipt Printer\n"
           "#COM2  192.168.1.50:9100\n"
           "COM2  receipt.prn\nCOM3  kitchen.prn\nCOM4  bar.prn\n";
}

int main(int count, char** arguments) {
    if (count < 3 || count > 4) {
        fprintf(stderr,
                "makeflash FLASH ROOT [LANGUAGE]: makes the flash disk of the terminal whose files lie in ROOT, in the "
                "language that was chosen there\n");
        return 2;
    }
    const fs::path flash = arguments[1];
    const Names names(flash);
    const Theme theme(flash);
    const Captions captions(flash, count > 3 ? arguments[3] : Language_OfTerminal(arguments[2]));
    const Painter painter(theme, captions);
    // The closures that the makers give to the disk refer to this object, so it has to live until
    // the disk is written.
    const Sources sources{flash, names, painter};

    // What can change the files without a change in their own source line: this program itself,
    // which Linux shows under /proc/self/exe, the theme, the codes, the commands and the captions.
    std::vector<fs::path> common{"/proc/self/exe", flash / "theme.txt", flash / "codes.txt", flash / "commands.txt"};
    for (const fs::path& path : SourcesIn(flash / "captions")) common.push_back(path);
    FlashDisk disk(arguments[2], common, captions.Chosen());
    for (const auto make :
         {Make_Screens, Make_Keypads, Make_Buttons, Make_Pictures, Make_Boxes, Make_Keyboards, Make_Styles, Make_Popups,
          Make_Promotions, Make_Cards, Make_Dialogs, Make_Tables, Make_Files, Make_Dictionaries})
        make(sources, disk);
    // All makers run before this test, so one run reports the mistakes of all of them, and none of
    // these reach Write.
    if (Complaints()) return 1;

    const int made = disk.Write();
    if (made < 0) fprintf(stderr, "makeflash: %s: files cannot be written there\n", arguments[2]);
    if (made > 0) printf("%d files made for the flash disk\n", made);
    ConnectPrinters(fs::path(arguments[2]) / "host");
    // Asks for complaints again, because some may have come up since the first test; they too make
    // the run fail.
    return made < 0 || Complaints() ? 1 : 0;
}
