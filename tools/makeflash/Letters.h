// Texts and icons, measured and drawn the same on every machine: only the fonts named here exist for them.
#pragma once

#include "core/Types.h"

#include <cairo.h>
#include <string>

struct Lettering {
    std::string Font = {}; // "Roboto Condensed, Bold"
    int Size = 0;          // pixels
};

double Text_Width(const std::string& text, const Lettering&);
double Text_CapHeight(const Lettering&); // from the baseline to the top of a capital
void Text_Draw(cairo_t*, double x, double baseline, const std::string& text, const Lettering&, Colour);

bool Icon_Exists(const std::string& name);
void Icon_Draw(cairo_t*, double x, double y, const std::string& name, int size, Colour); // size x size pixels

void Ink_Set(cairo_t*, Colour);
