// The open bills of one kind, as a list shows them.
#pragma once

#include "data/records/TrackSetups.h"

struct TrackRecord;

enum class BillIcon : uint8_t { Locked, PreBill, Warning, NewTable, Alert, None = 255 };

struct BillCell {
    Stringx Text;
    uint32_t Value = 0; // of the columns that hold numbers
    uint32_t Date = 0;  // of those that hold a time
};

struct OpenBillLine {
    uint16_t Number;
    BillIcon Icon;
    std::vector<BillCell> Cells; // one for each column
};

struct OpenBillsQuery {
    uint8_t Kind = 0;
    uint16_t Waiter = 0; // 0: of all
    std::vector<BillColumn> Columns;
    size_t SortColumn = 0; // the search looks there too
    bool Ascending = true;
    Stringx Search;
};

std::vector<BillColumn> OpenBills_Columns(const TrackSetupRecord&); // without gaps; never empty
size_t OpenBills_DefaultColumn(const TrackSetupRecord&, std::span<const BillColumn>);
std::vector<OpenBillLine> OpenBills_List(const OpenBillsQuery&);
bool BillColumn_IsText(BillColumn);
