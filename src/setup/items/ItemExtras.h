// What belongs to an item but stands outside its record, and what the item screens say and offer alike.
#pragma once

#include "data/items/PluRecord.h"
#include "data/items/StockLevel.h"
#include "gui/screen/Messages.h"
#include "gui/settings/OptionList.h"

void Stock_Fetch(); // a client's copy, from the server
// Others sell meanwhile: what is typed says how many more or fewer there are.
bool Stock_Change(uint16_t item, int more, uint16_t threshold);                         // false: all is as it was
bool Stock_BeginCounting(uint16_t item, const PluRecord& before, const PluRecord& now); // at 0, if that is new

struct Barcode {
    uint16_t Card;
    Stringx Code;
};
std::vector<Barcode> PluEdit_Barcodes(uint16_t item);
uint16_t PluEdit_FindItemByCode(const Stringx&);               // 0: none
uint16_t PluEdit_AssignBarcode(const Stringx&, uint16_t item); // asks before it takes another item's; gives the card
bool PluEdit_RemoveBarcode(uint16_t card);

const char* ItemFlag_Caption(int id);
OptionList ItemField_Choices(int id); // with its title
OptionList ItemType_Names();
Stringx Printer_Label(int n); // 1 to 32

inline bool IsComposed(const PluRecord& item) { return item.Type == PluType::Menu || item.Type == PluType::ComboMenu; }

namespace ItemsSay {
inline constexpr Msg SaveThis{154, "Do you want save_this data ?"};
inline constexpr Msg Reassign{55, "Already assigned to |t_Do you want reassign this barcode ?"};
inline constexpr Msg ChooseDepartment{14, "Choose the department_of this item"};
inline constexpr Msg NeedsDepartments{14, "First make a department_in the settings"};
inline constexpr Msg UnknownCode{0, "Impossible to found_|t", 35};
} // namespace ItemsSay
