// One item or many while they are being changed. All get the fields in which they agree and those that were set; in the
// others each keeps what it has. Nothing is written before Save.
#pragma once

#include "data/items/ItemFields.h"
#include "data/items/PluCursor.h"
#include "data/records/Notes.h"

class ItemEdit {
public:
    static constexpr int NoTax = 255;

    ItemEdit() = default;
    explicit ItemEdit(std::set<uint16_t> items);
    static std::optional<ItemEdit> New(uint16_t department); // like its first item; nothing: no number is free

    bool IsSeveral() const { return Selection.size() > 1; }
    int32_t Get(int field) const;
    bool MaySave() const; // a menu needs its parts first

    void Set(int field, int32_t value);
    void Leave(int field); // as each item has it
    void Toggle(int field);
    void SetTax(int level, int index);
    void AddStock(int32_t delivered);
    void SetType(PluType);
    void SetName(const Stringx&);
    void SetList(int slot, uint16_t list, uint8_t kind);
    NoteRecord& ChangeNote();

    bool Save(); // false: not all of it is on the disk, or at the server
    PluRecord Edited(PluRecord stored) const;

    std::set<uint16_t> Selection;
    CPluCursor Item; // the first of them, with what was set
    ItemFieldSet ApplyFlags;
    NoteRecord Note{};
    int32_t StockBase = 0, StockAdded = 0, StockMinimum = 0;
    bool IsNew = false, IsChanged = false, PictureDeleted = false;

private:
    bool SaveNoteLines();
    bool SendStockChange(uint16_t item); // false: it is as it was

    bool IsBeingMade = false;
    PluRecord Opened{}; // the first of them, as it was
    ItemFieldSet Agreed, Typed;
    std::map<uint16_t, int> Counted;   // of each item, when its stock was typed
    std::map<uint16_t, int> StockSent; // by how much it was changed
    bool NoteChanged = false, NameChanged = false;
};
