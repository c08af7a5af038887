// What is left of each document whose guests got proofs of their shares. It lasts until the day is closed.
#pragma once

#include "fiscal/FiscalRecords.h"

bool Justificativo_ReadRecord(JustificativoRecord&); // by its number, type and till; false: it stays as it is
bool Justificativo_WriteRecord(JustificativoRecord);
void Justificativo_Clear();
