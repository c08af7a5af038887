// Small tables of texts on fixed pages of the main store.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] HeaderFooterRecord { // fixed lines at the top and the end of the paper
    uint8_t Disabled : 1;
    uint8_t Centred : 1;
    uint8_t : 2;
    uint8_t DoubleHeight : 1;
    uint8_t DoubleWidth : 1;
    uint8_t : 2;
    char Text[29];
    uint16_t Crc;
};
static_assert(sizeof(HeaderFooterRecord) == 32 && alignof(HeaderFooterRecord) == 1);

struct [[gnu::packed]] TextRowsRecord {
    char Lines[5][25];
    uint8_t EnabledLines; // one bit a line
    uint16_t Crc;
};
static_assert(sizeof(TextRowsRecord) == 128 && alignof(TextRowsRecord) == 1);

struct [[gnu::packed]] TextSetupRecord { // settings that are texts
    char Unnamed0[51];
    char JournalExportFolder[51];
    char RemoteAssistance[51]; // the name that viewers see
    uint8_t Unnamed153[357];
    uint16_t Crc;
};
static_assert(sizeof(TextSetupRecord) == 512 && alignof(TextSetupRecord) == 1);

struct [[gnu::packed]] RoomNameTable {
    char Names[24][21];
    uint16_t Crc;
};
static_assert(sizeof(RoomNameTable) == 506 && alignof(RoomNameTable) == 1);

struct [[gnu::packed]] RefundReasonRecord {
    char Text[26];
    uint8_t UpdateStock : 1;
    uint8_t : 7;
    uint8_t Unnamed27;
    uint16_t Crc;
};
static_assert(sizeof(RefundReasonRecord) == 30 && alignof(RefundReasonRecord) == 1);

struct [[gnu::packed]] CategoryRecord { // of groups
    char Name[21];
    uint8_t Unnamed21[28];
    uint16_t Crc;
};
static_assert(sizeof(CategoryRecord) == 51 && alignof(CategoryRecord) == 1);

struct [[gnu::packed]] VatLabelRecord { // the rates themselves stand in the settings
    char Label[21];
    uint16_t Crc;
};
static_assert(sizeof(VatLabelRecord) == 23 && alignof(VatLabelRecord) == 1);

struct [[gnu::packed]] ReportAggregateRecord { // tills whose reports are added up
    char Name[21];
    uint32_t TerminalMask;
    uint8_t AggregateNumber; // its own number
    uint8_t Unnamed26[4];
    uint16_t Crc;
};
static_assert(sizeof(ReportAggregateRecord) == 32 && alignof(ReportAggregateRecord) == 1);
