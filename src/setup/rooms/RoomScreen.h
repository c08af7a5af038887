// The manager furnishes the rooms with his finger.
#pragma once

struct EventRecord;

void TableMapEditor_Screen(EventRecord&); // its parameter: the page of any room
