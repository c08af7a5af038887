// Printers: what they are, where they are connected, what they take.
#pragma once

#include "data/table/Table.h"

enum class PrinterType : uint8_t {
    Thermal,
    FanFolder,
    Slip,
    Impact,
    FiscalA,  // a fiscal printer that prints the receipt from its own commands, 32 columns
    Signer,   // signs documents that another printer prints
    File,     // plain text
    FiscalB,  // like FiscalA with another protocol, 40 columns
    Maker,    // the receipt printer sold with the till
    Handheld, // the printer of a handheld terminal
    Pdf = 99
};

enum class PortKind : uint8_t { Disabled, Local, Lan, Bluetooth };

enum PrinterNumbers : uint8_t {
    KitchenPrinters = 32, // 1 to 32: printer n is bit n - 1 of every printer mask
    FirstDocumentPrinter = 33,
    LastDocumentPrinter = 69,
    ReportPrinterF = 70,
    TicketPrinterG,
    OrderCopyPrinterH,
    JustificatifPrinterI,
    GenericPrinterJ,
    LastPrinter
};

struct [[gnu::packed]] PrinterRecord {
    char Name[19];
    PrinterType Type;
    uint8_t NoCheck : 1;  // prints without asking for the status first
    uint8_t PortType : 2; // a PortKind
    uint8_t : 4;
    uint8_t VoiceOff : 1;
    uint8_t Port;              // number within its kind of port, 0: none
    uint8_t BackupPrinter;     // takes over when this one fails, 0: none
    Any<uint16_t> RangeMin[7]; // pair k: the tables of track kind k whose orders it takes, bounds included;
    Any<uint16_t> RangeMax[7]; // both 0: all
    char BtAddress[12];        // hexadecimal
    uint8_t Unused63;
    uint16_t TimeOut; // for the status, in ms; 0: 1500
    uint8_t PosId;    // the till that owns a fiscal printer, 0: any
    uint8_t Logo : 1;
    uint8_t Header : 2; // which set of fixed lines, 0: none
    uint8_t Footer : 2;
    uint8_t : 3;
    uint8_t Unused68[53];
    uint8_t LocalByte; // this till's own: stays when the record comes from another till
    uint8_t Unused122[2];
    uint16_t Counter; // only while edited; the counter itself is in the system data
    uint16_t Crc;

    PortKind Kind() const { return static_cast<PortKind>(PortType); }
    bool IsConnected() const { return Kind() != PortKind::Disabled && Port != 0; }
    bool CountsSales() const { return Type == PrinterType::FiscalA || Type == PrinterType::FiscalB; } // by itself
};
static_assert(sizeof(PrinterRecord) == 128 && alignof(PrinterRecord) == 1);

class CPrinterCursor : public TableCursor<PrinterRecord> {
public:
    using TableCursor::TableCursor;

    void TakeRecord(uint16_t n, const PrinterRecord& incoming); // from another till
};

uint8_t PrinterTable_FindKind5(); // the port of the first signature device, 0: there is none
