// The screens on which it is laid down what the keys of the sale sell.
#pragma once

struct EventRecord;

void Categories_Screen(EventRecord&);
void Condiments_Screen(EventRecord&);
void Departments_Screen(EventRecord&);
void ItemKeys_Screen(EventRecord&);
