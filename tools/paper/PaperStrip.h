// What a receipt printer makes of the bytes that it gets: the text, and a picture of the paper.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class PaperStrip {
public:
    // columns: how many letters in normal print the printer has room for
    explicit PaperStrip(std::string_view bytes, int columns = 48);

    // Line by line as it stands on the paper, in the till's letters. Pictures, codes and cuts stand in brackets.
    const std::string& Text() const { return Plain; }
    std::vector<std::string> Sheets() const; // the text between the cuts
    bool SavePng(const std::string& file) const;

private:
    friend class PaperReader;

    const int Width;           // in dots
    std::vector<uint8_t> Dots; // 0 white to 255 black, row by row
    std::string Plain;
};
