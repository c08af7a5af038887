// What a new till shows until a person has confirmed it.
#pragma once

struct EventRecord;

void FirstStart_Screen(EventRecord&);
