// Keeps the catalogue of the handheld terminals up to date.
#pragma once

void KeyItems_RefreshIfChanged(); // in the background; for a till with nothing in hand
