// The two screens of the list editor.
#pragma once

#include "gui/lists/ChoiceGrid.h"
#include "setup/lists/ListRecords.h"

void ListAssign_Screen(EventRecord&, CPluCursor& item, uint8_t kinds); // an item without a number: all lists
void ListContent_Screen(EventRecord&); // of the list that the screen's parameter names, 0: a new one

void ListEditor_FillGrid(ChoiceGrid&, const std::vector<RecordRow>&);
