#include "reports/PaidTwice.h"

#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"

Path PaidTwice_File() { return DataFolder(DataFolders::Reports) + "\\PaidTwice.bin"; }

bool PaidTwice_Note(const PaidTwice& table) {
    std::vector<PaidTwice> tables = File_ReadList<PaidTwice>(PaidTwice_File());
    if (std::ranges::find(tables, table) != tables.end()) return true;
    tables.push_back(table);
    return File_Replace(PaidTwice_File(), ArrayBytes(tables));
}

void PaidTwice_Write(ReportOut& out) {
    for (const PaidTwice& table : File_ReadList<PaidTwice>(PaidTwice_File())) {
        const Stringx name("|t #|i", {TrackSetup_Of(table.Kind).ShortName(), table.Table});
        PairLine(out, Stringx("|t |t", {Dict_Text({Diz_Msg, "Paid twice :"}), name}), table.Amount);
        out.Line(Stringx("|4BPOS #|i, POS #|i", {table.FirstTill, table.SecondTill}).View());
    }
}
