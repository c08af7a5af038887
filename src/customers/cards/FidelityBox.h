// Shows whose fidelity card it is and what its points are worth on a bill, and asks whether to take it.
#pragma once

#include "data/cards/CardBalances.h"

std::optional<CardBalance> FidelityBox_Ask(uint16_t card, int32_t billAmount); // nothing: it isn't taken
