// What of a page can be touched, in the form of a screen layout.
#pragma once

#include "Names.h"
#include "Page.h"
#include "Theme.h"

struct Zone {
    const Element* From;
    bool Enabled;
    uint16_t X0, Y0, X1, Y1;
    uint8_t Code, Sub;
    uint16_t Value;
};

std::vector<Zone> Zones_Of(const Page&, const Names&, const Theme&);

// Complains of zones outside the page, of zones that another one hides, and of a screen without a way out.
void Zones_Check(const Page&, const std::vector<Zone>&, const Names&);
