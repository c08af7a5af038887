// What the service functions ask of the program's frame.
#pragma once

#include "core/Hook.h"

inline Hook<void> SettingsReplaced; // by those of an import: language, fonts, pictures and the like follow them
