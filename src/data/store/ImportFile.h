// Settings and master data in one file, as the back office, the server or another till hands them over.
#pragma once

#include "core/BitField.h"
#include "core/Stringx.h"
#include "data/table/TableLayout.h"

constexpr int ImportTables = PromotionPair + 1;

// Behind it: the fixed pages from 1 on, the tables, the key pages, the slot map, the lists. Each record follows its
// number.
struct [[gnu::packed]] ImportHeader {
    uint8_t Formats : 1; // nothing of the store in use is kept
    uint8_t Stamps : 1;
    uint8_t Written : 1; // by a till
    uint8_t KeepsOwnSettings : 1;
    uint8_t KeepsKeypads : 1; // those that the file doesn't have
    uint8_t Erases : 1;       // nothing stays in the erased tables of whoever follows his server
    uint8_t : 2;
    uint8_t Unused1[21];
    union [[gnu::packed]] {
        uint8_t KeepingTills[32]; // a bit for each till that keeps all its settings
        struct [[gnu::packed]] {
            uint8_t Tills[11];
            char Release[7], Date[12], Time[9];
        } Made;
    };
    Any<uint16_t> Counts[ImportTables];
    uint16_t KeypadCount, SlotPageCount, ListCount;
    uint8_t HasPromotionRules; // at the end of the file
    uint8_t Unused106[5];
    uint16_t Crc;
};
static_assert(sizeof(ImportHeader) == 113 && offsetof(ImportHeader, Counts) == 61);

// What is sold, who sells it, and to whom: the tables that an erased shop has lost
constexpr TablePairNumber ErasedTables[] = {ItemPair, GroupPair, WaiterPair, CondimentPair, CookPair,    CustomerPair,
                                            CardPair, NotePair,  ListPair,   PromotionPair, SlotMapPair, KeypadPair};

// These never travel: they hold the passwords of the FTP and the mail account.
constexpr uint16_t FtpPage = 14, MailPage = 17;

struct ImportRules {
    bool Stamp = false;             // the settings get the time of the import, if the file asks for that
    bool DropsPagePictures = false; // of generated key pages, which are drawn anew
    bool FollowsServer = false;     // a client that keeps its key pages, and all settings that are its own
    bool TakesNewVat = true;        // else a file with other rates is refused
};

// True: it is in force, in memory too, and deleted. False: nothing has changed.
bool ImportFile_Apply(const Path&, const ImportRules&);
bool ImportFile_HasItems(const Path&);

bool Setting_IsTillsOwn(const BitField&); // a client keeps it when it follows its server, which has all others

bool DeptImages_ApplyMap(); // the departments' pictures follow them to their new records; false: there was no map

struct ImageChoice {
    uint32_t Tables = ~0u; // a bit for each pair of the layout
    bool RoomPages = true, OtherPages = true;
    bool GeneratedPages = false;
    bool PromotionRules = true;
    bool Erases = false; // its owner has erased the shop
};

// Gives the numbers of the key pages in it. Nothing: it couldn't be written.
std::optional<std::vector<uint16_t>> ImportData_Write(const Path&, const ImageChoice& = {});
inline bool Database_WriteDump(const Path& file, uint32_t excludedTables, bool erases) {
    return ImportData_Write(file, {.Tables = ~excludedTables, .PromotionRules = false, .Erases = erases}).has_value();
}

Path KeyPage_PictureFile(uint16_t page);
