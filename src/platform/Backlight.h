// The light behind the till's own screen.
#pragma once

bool Backlight_SetPower(bool on); // false: this machine has none that the program may switch
