// Tables in a page store: records of one length, as many on a page as fit whole, each ending with its checksum.
// Record numbers start at 1.
#pragma once

#include "core/Types.h"
#include "core/store/PageStore.h"

class _CFile;

// The record, or a blank one (zeros, then FF FF) and false when it is missing or damaged.
bool TableRec_Read(uint16_t firstPage, uint16_t n, Room record, uint8_t store = MainStore);

// Puts the checksum into the record. False: it is not on the disk.
bool TableRec_Write(uint16_t firstPage, uint16_t n, Room record, uint8_t store = MainStore);

// Into a copy of a store that is open as a file.
bool TableRec_WriteToFile(uint16_t firstPage, uint16_t n, Room record, _CFile& file, bool stamp = true);

bool TableRec_Erase(uint16_t firstPage, uint16_t n, size_t length, uint8_t store = MainStore);

// Erases a record, and tells whether there was one.
bool TableRec_VerifyAndBlank(uint16_t firstPage, uint16_t n, size_t length, uint8_t store = MainStore);

// Fills the records first to last with FF, and all between them.
bool TableRec_BlankRange(uint16_t firstPage, uint16_t first, uint16_t last, size_t length, uint8_t store = MainStore);

bool TableRec_HasRightCrc(Bytes record); // an area of zeros has, too
void TableRec_Blank(Room record);        // as a reader gets it in place of a missing one
