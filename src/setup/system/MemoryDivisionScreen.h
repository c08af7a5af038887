// How full the tables are. A technician who comes from the service menu can make them larger.
#pragma once

struct EventRecord;

void MemoryDivision_Screen(EventRecord&);
