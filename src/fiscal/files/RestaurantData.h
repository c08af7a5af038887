// Who the till belongs to, as every fiscal document names him.
#pragma once

#include "core/Stringx.h"
#include "fiscal/FiscalRecords.h"
#include "print/Hooks.h"

NfRestaurantData NfRestaurantData_New();
Path NfRestaurantData_File();
bool NF525_ReadRestaurantData(NfRestaurantData&, const Path& = NfRestaurantData_File()); // false: it stays as it is
bool NF525_WriteRestaurantData(NfRestaurantData&, const Path& = NfRestaurantData_File());

uint16_t NfRestaurantData_YearStart(const NfRestaurantData&);     // month x 100 + day
uint8_t NfRestaurantData_NextYearChange(const NfRestaurantData&); // from today on
Stringx NfRestaurantData_Text(const NfRestaurantData&);           // as archives and the audit trail write it
bool NfRestaurantData_MayHaveSiret(const NfRestaurantData&, const Stringx&);
bool NfRestaurantData_MayHaveVatNumber(const NfRestaurantData&, const Stringx&);
bool NfRestaurantData_Differs(const NfRestaurantData&, const NfRestaurantData&); // another company
bool NfRestaurantData_AreTwoShops(const NfRestaurantData&, const NfRestaurantData&);
std::optional<ShopIdentity> NfRestaurantData_ForPaper();
