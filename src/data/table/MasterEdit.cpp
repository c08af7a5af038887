#include "data/table/MasterEdit.h"

#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/system/SystemData.h"

namespace {

struct Collected {
    int Batches = 0;
    std::vector<ChangeEntry> Changes;
};
thread_local Collected ThisThread;

// Menus and what has no type have no update of their own.
bool IsSent(TableType table) { return table != TableType::None && table != TableType::Menus; }

// Clients fetch all of the server's data then, or their guests would pay by an old rate or menu. What is plugged into
// the server is its own.
void TellClients(const TableInfo& table) {
    if (Till_IsServer() && table.Pair != DevicePair) SystemData_NextCycle();
}

// Orders and look-ups that hang on the records
void PutInOrder(TableType table) {
    switch (table) {
    case TableType::Items: MenuListsChanged(); break;
    case TableType::Waiters: CWaiterCursor().LoadCacheAndRewrite(); break;
    case TableType::Customers: Customer_BuildIndex(); break;
    case TableType::Cards: CCardCursor().LoadCache(); break;
    default: break;
    }
}

void Finish() {
    const std::vector<ChangeEntry> changes = std::exchange(ThisThread.Changes, {});
    std::vector<TableType> tables;
    for (const ChangeEntry& change : changes) {
        if (std::ranges::count(tables, change.Table) == 0) tables.push_back(change.Table);
    }
    for (const TableType table : tables) PutInOrder(table);
    if (Till_Linked() && !changes.empty()) SendUpdate(changes);
}

} // namespace

MasterBatch::MasterBatch() { ++ThisThread.Batches; }

MasterBatch::~MasterBatch() {
    if (--ThisThread.Batches == 0) Finish();
}

namespace Master {

void AuditRecord(const TableInfo& table, Moment moment, const Stringx& line) {
    const auto code = static_cast<AuditCode>(table.FirstAuditCode + static_cast<int>(moment));
    Audit({AuditType::EditorFunction, code, "0", line});
}

void Mark(const ChangeMarks& marks) {
    if (marks.MasterData) SystemData_SetDataState(DataState::Changed);
    if (marks.KeyPages) SystemData_SetStatusBits(marks.KeyPages);
}

void Changed(const TableInfo& table, uint16_t n, size_t length) {
    constexpr char stored = 'O', erased = 'D';
    if (!IsSent(table.Type)) return TellClients(table);
    ThisThread.Changes.push_back({n, table.Type, length ? stored : erased, 0, static_cast<uint16_t>(length)});
    if (ThisThread.Batches == 0) Finish();
}

} // namespace Master
