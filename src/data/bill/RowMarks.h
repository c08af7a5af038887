// Rows that the operator has chosen, to change, void or move them.
#pragma once

#include "data/bill/TrackRecord.h"

void Track_ClearMarks(TrackRecord&, int rows = 0); // of the first rows, 0: of all
void Track_MarkAll(TrackRecord&, bool on);
void Track_Mark(TrackRecord&, int row, bool on); // keeps the count
void Track_KeepMarksInLinkGroup(TrackRecord&, int row);

int Track_FirstMarkedRow(const TrackRecord&); // -1: none
bool Track_FirstMarkedSaved(const TrackRecord&);
bool Track_MarkedRowHasSelection(const TrackRecord&); // an extra selection, or a share of a divided row
