// The smaller models of the till lack some features: whatever the shop's data ask of them is switched off.
#pragma once

void Model_ApplyLimits();
