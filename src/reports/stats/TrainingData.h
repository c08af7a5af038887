// What is sold in training is kept apart from the books, on the medium that the settings name.
#pragma once

// Finds the journal and the report folders there, and makes what is missing. False: there is no such medium, or it
// can't be written; training then has neither.
bool TrainingData_Prepare();

bool TrainingData_HasJournal(); // at this moment
bool TrainingData_HasReports();
