/*
 * Keeps the list of drawn texts in step with painting and copying, judging each text by the middle
 * of its box.
 */
#include "gui/draw/TextMap.h"

void TextMap::Add(Rect box, std::string_view text) {
    if (Wanted) Shown.push_back({box, std::string(text)});
}

void TextMap::Cover(Rect area) {
    if (!Shown.empty()) Drop([&](Point p) { return area.Holds(p); });
}

void TextMap::CopyTo(TextMap& to, Rect from, Point at) const {
    if (!Wanted) return;
    const int x = at.X - from.X0, y = at.Y - from.Y0;
    // Gathered before Cover changes the target, which may be this same map; inserted after it, or
    // Cover would drop them again.
    std::vector<ShownText> copies;
    for (const ShownText& text : Shown) {
        const Rect& box = text.Box;
        if (from.Holds(Middle(box))) copies.push_back({{box.X0 + x, box.Y0 + y, box.X1 + x, box.Y1 + y}, text.Text});
    }
    to.Cover({at.X, at.Y, at.X + from.Width() - 1, at.Y + from.Height() - 1});
    to.Shown.insert(to.Shown.end(), copies.begin(), copies.end());
}
