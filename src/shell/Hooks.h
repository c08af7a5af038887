// Installs what the lower folders ask of the upper ones.
#pragma once

void Hooks_Install();
