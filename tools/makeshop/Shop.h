// The demo shop: a bistro in text, stored through the till's own tables.
#pragma once

#include "data/system/SetupRecord.h"
#include "pages/Source.h"

void Shop_TakeSettings(const std::filesystem::path& source, SetupRecord&); // name, VAT rates
void Shop_PutTexts(const std::filesystem::path& source);                   // rooms, lines on paper
void Shop_PutCompany(const std::filesystem::path& source);                 // as fiscal documents name it
void Shop_PutRecords(const std::filesystem::path& source);                 // waiters, payments, documents, printers ...
void Shop_PutItems(const std::filesystem::path& source);
bool Shop_IsDemo(const std::filesystem::path& source); // false: it bears the name of another company, or none

// The payments, documents ... that a shop begins with, in that language; the demo's items, too.
bool Shop_Rename(const std::filesystem::path& shop, UiLanguage, bool isDemo);
