// The last key pages drawn, as pictures, newest first.
#pragma once

#include "gui/draw/Surface.h"

#include <list>
#include <memory>

class KeypadPageCache {
public:
    void Keep(uint16_t layout, uint16_t group, std::unique_ptr<Surface> page);
    const Surface* Find(uint16_t layout) const;
    void DropGroup(uint16_t group); // items of the group were edited
    void Clear() { Pages.clear(); }

private:
    static constexpr size_t Most = 40;
    struct Page {
        uint16_t Layout, Group;
        std::unique_ptr<Surface> Picture;
    };
    std::list<Page> Pages;
};
