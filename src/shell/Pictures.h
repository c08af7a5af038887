// The pictures that the till keeps in memory.
#pragma once

void Pictures_StartLoading();     // in the background
void Pictures_LoadAhead(bool);    // else each is loaded when it is first drawn, and kept from then on
void App_ResizeImageRepository(); // by the settings, and loads them anew
