// The screen goes dark when nobody has touched it for as long as the settings say.
#pragma once

#include <cstdint>

void Standby_ApplySetting();
void Standby_Start(uint32_t afterMs); // 0: never
void Standby_Turn();                  // looks whether it is time
