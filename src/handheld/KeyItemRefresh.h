// Keeps the catalogue of the handheld terminals up to date.
#pragma once

void KeyItems_RefreshIfChanged(); // in the background; the start screen calls it while it waits for somebody
