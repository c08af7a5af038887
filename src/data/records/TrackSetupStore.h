// Without its kinds of bill a till opens no table: each has a second copy in the backup store.
#pragma once

#include "data/records/TrackSetups.h"

bool TrackSetup_Store(uint16_t n, const TrackSetupRecord&);
void TrackSetups_Repair(); // a damaged one comes back from its copy; of all others the copy follows

// The texts of the quick buttons lie beside the records. Kinds and buttons count from 0.
constexpr int QuickButtonCount = 5, QuickButtonLabelLength = 14;
Stringx QuickButton_Label(int kind, int button);
bool QuickButton_SetLabel(int kind, int button, const Stringx&);
