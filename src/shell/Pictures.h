// The pictures that the till keeps in memory.
#pragma once

void Pictures_StartLoading(); // in the background
