// Lists in the exchange file with the back office: one line for each entry.
#pragma once

#include "data/records/Lists.h"
#include "data/table/SheetImport.h"

#include <string>

std::string Lists_Sheet(ListKind); // without its header line

// The record of a line, whose Number is the list's.
struct [[gnu::packed]] ListLine {
    char Name[21]; // of the list
    uint16_t Entry;
};
static_assert(sizeof(ListLine) == 23);

// Lines of one list follow each other; they take the place of its old entries. Gives the number of lists written.
int Lists_ImportSheet(std::span<const BoundLine>, ListKind);
