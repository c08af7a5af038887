// The sheets that go into the item table: departments, items, and what combo menus and menus are made of.
#pragma once

#include "data/items/PluRecord.h"
#include "data/table/SheetImport.h"
#include "net/exchange/Sheets.h"

template<class R> R Line_Record(const BoundLine& line) {
    R record;
    std::copy_n(line.Record.begin(), sizeof record, RoomOf(record).begin());
    return record;
}
template<class R> R Line_Record(const BoundLine& line, const R& stored) { // which fills in what the line doesn't give
    R record = Line_Record<R>(line);
    Mem_MergeMasked(RoomOf(record), BytesOf(stored), line.Mask);
    return record;
}

// The links of all others are places in this till's slot map, which never travel.
inline bool Item_LinksNumbers(PluType type) { return type == PluType::Item || type == PluType::Multiple; }

void Depts_Import(std::span<const BoundLine>, ImportLog&);
void Depts_TakeItemsAlong(const SheetRecords& before);      // the departments, as they were
uint16_t Items_ImportRow(const BoundLine&, uint16_t& from); // its number, 0: no room. from: where free ones are sought
void Items_NoteListKinds();                                 // after their lists have come

// From "PLU" in the folder of the file. Empty: none; a key picture "-": the one named by the item's number.
void Item_ImportPictures(uint16_t item, const Path& folder, const Stringx& keyPicture, const Stringx& photo);

// For an item that got no place. Its line can't be left out: those behind it would join the composition before it.
constexpr uint16_t UnknownItem = 0xFFFF;

void Combos_Import(std::span<const BoundLine>, const SheetRecords& before); // the items, as they were
void Menus_Import(std::span<const BoundLine>);
std::string Combos_Export(); // without their header lines
std::string Menus_Export();
