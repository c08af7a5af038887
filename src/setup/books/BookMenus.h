// The screens that say where the till keeps what it has sold.
#pragma once

struct EventRecord;

void JournalSettings_Screen(EventRecord&);
void TrainingData_Screen(EventRecord&);
