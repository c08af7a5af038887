// readpaper FILE [PICTURE.png] [COLUMNS]: what a printer on a desk has printed, as text and as a picture.
#include "paper/PaperStrip.h"

#include <cstdlib>
#include <fstream>
#include <iconv.h>
#include <iostream>
#include <sstream>

namespace {

std::string ForConsole(std::string text) {
    // A CP1252 letter takes at most three bytes in UTF-8, as the euro sign does, so the output
    // cannot run out of room.
    std::string utf8(text.size() * 3, '\0');
    const iconv_t converter = iconv_open("UTF-8", "CP1252//IGNORE");
    char *from = text.data(), *to = utf8.data();
    size_t fromLeft = text.size(), toLeft = utf8.size();
    iconv(converter, &from, &fromLeft, &to, &toLeft);
    iconv_close(converter);
    // iconv counts toLeft down as it writes: "a€b" gets 9 bytes, uses 5, and the 4 left over are
    // cut off.
    utf8.resize(utf8.size() - toLeft);
    return utf8;
}

} // namespace

int main(int count, char** words) {
    // Without arguments the empty name fails to open, which leads to the usage text.
    std::ifstream file(count > 1 ? words[1] : "", std::ios::binary);
    if (!file) {
        std::cerr << "readpaper FILE [PICTURE.png] [COLUMNS]\n";
        return 1;
    }
    std::stringstream bytes;
    bytes << file.rdbuf();
    const PaperStrip paper(bytes.str(), count > 3 ? std::atoi(words[3]) : 48);
    std::cout << ForConsole(paper.Text());
    // The text is already out by now, so a failed picture costs only the exit code.
    if (count > 2 && !paper.SavePng(words[2])) {
        std::cerr << "cannot write " << words[2] << '\n';
        return 1;
    }
}
