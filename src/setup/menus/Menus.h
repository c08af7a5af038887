// The screens on which the shop's tables are programmed.
#pragma once

struct EventRecord;

void Companies_Screen(EventRecord&); // called by the sale: a meal voucher is chosen there
void Currency_Screen(EventRecord&);
void DayMenu_Screen(EventRecord&);
void Discounts_Screen(EventRecord&);
void Documents_Screen(EventRecord&);
void Groups_Screen(EventRecord&);
void Menus_Screen(EventRecord&);
void Modifiers_Screen(EventRecord&);
void Payments_Screen(EventRecord&);
void Vat_Screen(EventRecord&);
