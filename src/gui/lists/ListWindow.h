// A window in which one record of a table is chosen by its name.
#pragma once

#include "data/table/RecordRows.h"

struct ListWindow {
    enum class Mode { Confirm, AtOnce, WithNumber }; // what a touch on a row does
    static constexpr int Cancelled = 0, NoRows = -1;

    Stringx Title{};
    std::vector<RecordRow> Rows{};               // Records<GroupRecord>()
    std::function<bool(uint16_t)> IsTouchable{}; // by record; none: all are

    int Run(Point corner, bool sortedByName, Mode = Mode::Confirm); // the record

    Stringx ChosenText{};
    int32_t EnteredNumber = 0;
};
