#include "core/file/File.h"
#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Lists.h"
#include "service/packages/Exports.h"

namespace {

class ItemText {
public:
    void AddDepartments();
    void AddLists();

    std::string All;

private:
    void Line(const char* form, Args args = {}) { All.append(Stringx(form, args).View()).append("\r\n"); }
    void AddItem(const CPluCursor&);

    template<class R> void AddNamed(const char* form, uint16_t n) {
        if (TableCursor<R> record; record.Read(n)) Line(form, {n, record.Name});
    }
    template<class R> void AddList(const CListCursor& list, const char* kind) {
        Line("|i - |t (|t)", {list.Number, list.Name, kind});
        for (const uint16_t entry : list.Entries()) entry == 0 ? Line("   NONE") : AddNamed<R>("|3B|5I - |t", entry);
    }
};

void ItemText::AddItem(const CPluCursor& item) {
    Line("|3B|5I - |t", {item.Number, item.Name});
    if (item.Record.Type == PluType::Item) {
        for (const uint16_t list : item.Record.Links)
            if (list != 0) AddNamed<ListRecord>("|10B|5I - List |t", list);
    }
    if (item.Record.Type != PluType::ComboMenu) return;
    for (const MenuLevel& level : Composition_Read(item).Levels) {
        Line("|10B|t", {level.Name});
        for (const Component& part : level.Parts) AddNamed<PluRecord>("|12B|5I - |t", part.Item);
    }
}

void ItemText::AddDepartments() {
    Line("Department    ");
    for (const auto& record : Table<PluRecord>()) {
        CDeptCursor department;
        if (record.Record.Type != PluType::Department || record.Record.DeptNumber == 0) continue;
        if (!department.Read(record.Number)) continue;
        Line("|i - |t", {department.Record.DeptNumber + 0, department.Name});
        for (const uint16_t n : department.Items)
            if (CPluCursor item; item.Read(n)) AddItem(item);
    }
}

void ItemText::AddLists() {
    Line("\n\nLIST");
    for (const CListCursor& list : Table<CListCursor>()) {
        if (list.Record.Kind == ListKind::Items) AddList<PluRecord>(list, "PLU           ");
        if (list.Record.Kind == ListKind::Condiments) AddList<CondimentRecord>(list, "CONDIMENTS     ");
        if (list.Record.Kind == ListKind::Cooks) AddList<CookRecord>(list, "Instruction");
    }
}

} // namespace

bool PluConfig_ExportText(const Path& file) {
    ItemText text;
    text.AddDepartments();
    text.AddLists();
    return File_Replace(file, TextBytes(text.All));
}
