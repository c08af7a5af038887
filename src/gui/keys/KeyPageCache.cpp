/*
 * Holds one picture for each layout: storing replaces the older one and drops the oldest page
 * beyond the limit.
 */
#include "gui/keys/KeyPageCache.h"

void KeypadPageCache::Keep(uint16_t layout, uint16_t group, std::unique_ptr<Surface> page) {
    std::erase_if(Pages, [layout](const Page& kept) { return kept.Layout == layout; });
    Pages.push_front({layout, group, std::move(page)});
    if (Pages.size() > Most) Pages.pop_back();
}

// Finding a page doesn't make it newer. The pointer is good until that page is replaced or
// dropped.
const Surface* KeypadPageCache::Find(uint16_t layout) const {
    const auto page = std::ranges::find(Pages, layout, &Page::Layout);
    return page == Pages.end() ? nullptr : page->Picture.get();
}

void KeypadPageCache::DropGroup(uint16_t group) {
    std::erase_if(Pages, [group](const Page& page) { return page.Group == group; });
}
