// The screens on which the shop's tables are programmed.
#pragma once

#include <cstdint>

struct EventRecord;

void Companies_Screen(EventRecord&); // called by the sale: a meal voucher is chosen there
void Discounts_Screen(EventRecord&);
void Documents_Screen(EventRecord&);
void Modifiers_Screen(EventRecord&);
void Payments_Screen(EventRecord&);
void Vat_Screen(EventRecord&);
