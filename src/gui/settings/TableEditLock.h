// One till at a time edits a table of the shop: the server knows which.
#pragma once

#include "core/Hook.h"
#include "data/table/TableTraits.h"

#include <optional>

constexpr uint8_t NoTableHeld = 255;      // as a table: this till gives back the one it holds
constexpr uint16_t TableGranted = 0xF000; // else the answer names the till that holds it

inline Hook<std::optional<uint16_t>, uint8_t> ClaimTable; // asks the server; nothing: it is silent

enum class TableClaim { ServerSilent = -1, HeldElsewhere = 0, Granted = 1 };
TableClaim DataTable_LockOnServer(uint8_t table); // says why when it isn't granted

class TableEditLock {
public:
    explicit TableEditLock(TableType); // None: nothing is asked
    ~TableEditLock();
    TableEditLock(const TableEditLock&) = delete;
    TableEditLock& operator=(const TableEditLock&) = delete;

    bool Renew(); // before what was edited is stored: the link, and the claim with it, may have gone meanwhile

    explicit operator bool() const { return Claim != TableClaim::HeldElsewhere; } // a silent server stops nobody

private:
    const TableType Table;
    TableClaim Claim = TableClaim::Granted;
};
