#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/items/PluRecord.h"
#include "data/store/ImportFile.h"
#include "data/store/RecordReader.h"
#include "data/table/Table.h"

namespace {

struct [[gnu::packed]] MapEntry {
    uint16_t Department; // the number that all tills know
    uint16_t Item;       // the record that it had
};

Path ItemPicture(uint16_t n) { return {"|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), n}}; }
Path DepartmentPicture(uint32_t n) { return {"|s\\DEPT|5#.bmp", {DataFolder(DataFolders::Items), n}}; }

} // namespace

bool DeptImages_ApplyMap() {
    const Path path = DataFolder(DataFolders::Import) + "\\DeptImgMap.bin";
    const auto file = File_Read(path);
    if (!file) return false;
    // In two steps: one department's new record may be another one's old.
    RecordReader map(*file);
    for (MapEntry entry{}; map.Take(entry);) File_Move(ItemPicture(entry.Item), DepartmentPicture(entry.Department));
    for (const auto& item : Table<PluRecord>()) {
        if (item.Record.Type == PluType::Department && item.Record.DeptNumber != 0)
            File_Move(DepartmentPicture(item.Record.DeptNumber), ItemPicture(item.Number));
    }
    File_Delete(path);
    return true;
}
