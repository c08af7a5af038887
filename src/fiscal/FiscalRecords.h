// The small binary files of the fiscal core.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] NfRestaurantData { // NFRestaurant.dat: who the till belongs to
    char Company[65];
    char Address[65];
    char PostalCode[65];
    char City[65];
    char Country[33];
    char VatNumber[33];
    char NafCode[33];
    char Siret[33];
    uint16_t YearStart;     // day x 100 + month
    uint8_t NextYearChange; // 0 to 99
    uint8_t BakeryMode;     // small totals print without rows
    uint8_t NoVat;
    uint8_t PrintsNotes; // pre-bills and justificatifs may be printed; 1 in a new record
    uint8_t Unused398[440];
    uint16_t Crc;
};
static_assert(sizeof(NfRestaurantData) == 840 && alignof(NfRestaurantData) == 1);

struct [[gnu::packed]] TaxCounterRecord { // TaxCounter.bin: totals since the last closure, by VAT rate
    static constexpr uint16_t Free = 0xFFFF;
    Any<uint16_t> Rate[9]; // in hundredths of a percent, 0: without VAT
    Any<int32_t> Total[9];
    Any<int32_t> Vat[9];
    Any<int32_t> Net[9];
    int32_t Negative; // sum of the totals below 0
    uint16_t Crc;
};
static_assert(sizeof(TaxCounterRecord) == 132 && alignof(TaxCounterRecord) == 1);

struct [[gnu::packed]] NfGenericData { // NFGenericData.bin
    uint32_t FirstDate : 20;           // of the first document since the last daily closure, 0: none yet
    uint32_t FirstTime : 12;           // hhmm
    uint8_t SettledMonth : 4;
    uint8_t Kept4 : 4;
    uint8_t Kept5;
    uint16_t HotelCharges; // since the last closure
    int32_t HotelAmount;
    uint32_t CountedClosing;       // the last daily closing, and the signature of the last document that it counted
    char CountedSignature[57];     // of a document that is still in the fiscal file; others were archived with it
    TaxCounterRecord CountedTaxes; // with which the counters went on behind it, when documents are missing
    uint32_t LastDate;             // of the newest document since the last daily closure
    uint8_t Kept209[45];
    uint16_t Crc;
};
static_assert(sizeof(NfGenericData) == 256 && alignof(NfGenericData) == 1);

struct [[gnu::packed]] TaxControlRecord { // TaxCtrlCounter.bin
    char State;                           // 'B': an update has begun, 'E': it has ended
    uint16_t CounterCrc;                  // as it stands in the counter record
};
static_assert(sizeof(TaxControlRecord) == 3 && alignof(TaxControlRecord) == 1);
