// The text of a report with its two page keys.
#pragma once

#include "gui/screen/EventRecord.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/TextPager.h"

class ReportPager {
public:
    // Zones. text: its corner, its width and its lines; colours: ink and ground.
    ReportPager(uint8_t text, uint8_t colours, uint8_t up, uint8_t down);

    void Show(const Path&);
    bool On(const EventRecord&); // false: it was no page key

private:
    void ShowKeys();

    TextPager Text;
    ZoneButton Up, Down;
};
