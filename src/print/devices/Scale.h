// The scale, through its driver. Weights are in thousandths.
#pragma once

#include <cstdint>

constexpr int32_t ScaleBusy = 0x0FFFFFFF; // it is asked once a second at most

bool ScalePlugin_Hello();
void ScalePlugin_Reset();
bool ScalePlugin_TakesTare();
int32_t ScalePlugin_ReadWeight(int32_t unitPrice, uint16_t tare = 0); // 0: no reading
bool ScalePlugin_IsOverFlow();
uint16_t ScalePlugin_Modifier(); // of the rows that hold its weights
