// What is left of each document whose guests got proofs of their shares. It lasts until the day is closed.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] JustificatifRecord { // Justificativo.dat: what is left to be paid of a document
    uint32_t DocumentNumber;
    uint16_t DocumentType;
    uint16_t Terminal;
    uint8_t Unused8[10];
    uint16_t Parts;
    Any<int32_t> Amounts[9]; // by VAT code, the last without VAT
    uint16_t Printed;
    uint16_t Holder; // the till that is at it
    uint8_t Unused60[2];
    uint16_t Crc;
};
static_assert(sizeof(JustificatifRecord) == 64 && alignof(JustificatifRecord) == 1);

bool Justificatif_ReadRecord(JustificatifRecord&); // by its number, type and till; false: it stays as it is
bool Justificatif_WriteRecord(JustificatifRecord);
void Justificatif_ClearRecords();
