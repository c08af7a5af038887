// The screens on which the shop's own texts are written.
#pragma once

#include <cstdint>

struct EventRecord;

void DrawerLabels_Screen(EventRecord&);
void HeaderFooter_Screen(EventRecord&);
void Instructions_Screen(EventRecord&);
uint16_t Notes_Screen(EventRecord&); // with PickerMode set: the note that was chosen, 0 for none
void RefundReasons_Screen(EventRecord&);
void TextRows_Screen(EventRecord&);
