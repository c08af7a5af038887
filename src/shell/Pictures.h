// The pictures that the till keeps in memory.
#pragma once

void Pictures_StartLoading();     // in the background
void App_ResizeImageRepository(); // by the settings, and loads them anew
