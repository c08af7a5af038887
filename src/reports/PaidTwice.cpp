/*
 * Keeps the tables that were paid twice as a list in one file in the folder of the waiter log.
 * PaidTwice_Note reads the whole list, adds an entry and replaces the file; PaidTwice_Write puts
 * each entry into the report as two lines.
 */
#include "reports/PaidTwice.h"

#include "bill/BillName.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "data/system/Dictionary.h"
#include "reports/WaiterLog.h"
#include "reports/form/Lines.h"

namespace {

Path File() { return WaiterLog_Folder() + "\\PaidTwice.bin"; }

} // namespace

bool PaidTwice_Note(const PaidTwice& table) {
    std::vector<PaidTwice> tables = File_ReadList<PaidTwice>(File());
    // All fields must be equal, the amount too. A known entry counts as success without writing.
    if (std::ranges::find(tables, table) != tables.end()) return true;
    tables.push_back(table);
    return Folder_CreatePath(WaiterLog_Folder()) && File_Replace(File(), ArrayBytes(tables));
}

void PaidTwice_Write(ReportOut& out) {
    for (const PaidTwice& table : File_ReadList<PaidTwice>(File())) {
        const Stringx name = Bill_Name({table.Kind, table.Table});
        PairLine(out, Stringx("|t |t", {Dict_Text({Diz_Msg, "Paid twice :"}), name}), table.Amount);
        out.Line(Stringx("|4B|O  POS #|i, POS #|i", {table.Opened, table.FirstTill, table.SecondTill}).View());
    }
}
