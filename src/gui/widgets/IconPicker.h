// Choosing one of many picture files.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Image.h"

#include <optional>

std::optional<size_t> IconPicker_Run(std::span<const Path> pictures); // its place among them; nothing: closed

// The places of those whose file name holds the text, whatever its case; "*" and "?" stand for any letters.
std::vector<size_t> IconPicker_Filter(std::span<const Path> pictures, const Stringx& typed);

Rect Picture_Fit(Point size, Rect box); // in its middle, made smaller if it must be
void Picture_DrawFitted(const CImage&, Rect box, Colour ground);

// The photos on the USB disk. Looks for the disk once a second.
class UsbPictures {
public:
    explicit UsbPictures(const Stringx& folder = "") : Folder(folder) {} // with a backslash at its end

    const std::vector<Path>& Now(); // empty without a disk

private:
    Stringx Folder;
    std::vector<Path> Files;
    std::optional<uint32_t> LastLook;
};
