// The screens on which waiters, cards and customers are programmed.
#pragma once

struct EventRecord;

void Waiters_Screen(EventRecord&);
void WaiterProfiles_Screen(EventRecord&);
void Cards_Screen(EventRecord&);
void CardProfiles_Screen(EventRecord&);
void CustomerSetup_Screen(EventRecord&);
