// Transactions of the journal as elements of the document for the back office.
#pragma once

#include "journal/JournalRecords.h"

#include <array>
#include <set>
#include <string>

// Master data that the exported documents name. Some numbers belong to tables that no document names.
enum class XmlTable : uint8_t {
    Items = 0,
    Groups = 1,
    Waiters = 2,
    Payments = 3,
    Modifiers = 4,
    Condiments = 5,
    Customers = 7,
    Documents = 8,
    Cards = 11,
    Departments = 13,
    Discounts = 14,
    Promotions = 18
};

struct GfeExportContext { // of one export
    std::array<std::set<uint16_t>, 19> References;
    std::set<uint16_t> UnchangedAccounts; // of customers whose account was looked at, but not moved
    uint32_t Documents = 1;               // the number of the next one
    JournalStamp FirstDocument{}, FirstFinalised{};

    void Refer(XmlTable table, uint16_t record) {
        if (record) References[static_cast<size_t>(table)].insert(record);
    }
};

struct XmlTransaction {
    enum class Account : uint8_t { None, Payment, Correction, Refund };

    JournalEvent Event;
    Account Operation = Account::None; // on a customer's account
    bool HasSales = false;
    std::string Text{};
};
XmlTransaction GfeXml_ReadTransaction(GfeExportContext&, std::span<const JournalRecord>);
