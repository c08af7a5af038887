// The screen of one table: a list of its records, and in its place the fields of the one that is opened. A screen is
// its rules, its fields, and the few steps in which it differs from the others; setup/menus/DiscountsMenu.cpp is a
// short one.
#pragma once

#include "data/table/MasterEdit.h"
#include "gui/settings/SettingsScreen.h"
#include "gui/settings/TableEditLock.h"

enum class EraseRule {
    Asks,
    AtOnce,
    Refused, // with a beep
    Never    // as the rule of a whole table: the key isn't shown
};

struct MenuRules {
    Label Title = "";                 // over an open record, with its number
    TableType Lock = TableType::None; // held on the server while the screen runs
    bool OnlyOnServer = false;        // a client can't send these, and loses its own when it next fetches all
    EraseRule Erasing = EraseRule::Asks;
    uint16_t First = 1, Last = 0; // of the records; 0: as many as the table holds
    PanelPlace Place{};
};

class RecordMenu : public SettingsScreen {
protected:
    RecordMenu(const MenuRules&, Room edited);

    virtual void Opened() {}               // the record is loaded, its fields aren't drawn yet
    virtual void Changed(uint16_t) {}      // a field with this id, or without one
    virtual bool Saving() { return true; } // may still change the record. False: it stays open
    virtual void Saved() {}
    virtual void Closed() {} // saved or not: the list is back
    virtual EraseRule MayErase(uint16_t) { return Rules.Erasing; }

    virtual void Open(uint16_t n);
    void Save();
    bool MayStore(); // and takes what others have changed in it since it was opened. False: why not is told
    void Close();
    static EraseRule Keep(const char* why); // refuses to erase, and says so
    void Refill();                          // the list, after records or what Line answers have changed
    bool MayLeave();                        // asks whether to save what was changed. False: it is refused
    bool IsOpen() const { return Number != 0; }

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;

    MenuRules Rules;
    ListPanel List;
    CFieldPanel Fields;
    uint16_t Number = 0; // of the open record
    bool IsNew = false;  // there was none under its number

    // TableMenu knows the record.
    virtual std::vector<ListRow> AllRows() = 0;
    virtual bool Load(uint16_t n) = 0;
    virtual bool Store() = 0; // false: it is not on the disk
    virtual bool Erase(uint16_t n) = 0;
    virtual bool TakeNews() { return true; } // false: somebody else has given away the new record's number

private:
    bool HasChanged() const;
    void EraseSelected();

    bool IsChanged = false; // a field, since the record was opened
    Buffer AsOpened;        // buttons and the card reader change it, too

    std::optional<TableEditLock> Held;
};

template<class Record> class TableMenu : public RecordMenu {
protected:
    using R = Record;

    explicit TableMenu(const MenuRules& rules) : RecordMenu(rules, RoomOf(Edited)) {}

    // What the list shows; nothing: no row. A record that isn't there is blank.
    virtual std::optional<ListRow> Line(uint16_t n, const R& record, bool /*exists*/) {
        return ListRow{n, Record_Name(record)};
    }
    virtual void Default(R&, uint16_t) {} // fills a new record

    std::vector<ListRow> AllRows() override;
    bool Load(uint16_t n) override;
    bool Store() override { return MasterEdit<R>::Store(Number, Edited); }
    bool Erase(uint16_t n) override { return !TableCursor<R>().Read(n) || MasterEdit<R>::Erase(n); }
    bool TakeNews() override;

    R Edited{};
    R Before{}; // as it was opened
};

template<class Record> std::vector<ListRow> TableMenu<Record>::AllRows() {
    std::vector<ListRow> rows;
    TableCursor<R> cursor;
    const uint32_t last = std::min(Rules.Last ? Rules.Last : uint16_t{0xFFFF}, Table_Capacity<R>());
    for (uint32_t n = Rules.First; n <= last; n++) {
        const bool exists = cursor.Read(static_cast<uint16_t>(n));
        if (auto row = Line(static_cast<uint16_t>(n), exists ? cursor.Record : R{}, exists)) rows.push_back(*row);
    }
    return rows;
}

template<class Record> bool TableMenu<Record>::Load(uint16_t n) {
    TableCursor<R> cursor;
    const bool exists = cursor.Read(n);
    Before = Edited = exists ? cursor.Record : R{};
    if (!exists) Default(Edited, n);
    return exists;
}

template<class Record> bool TableMenu<Record>::TakeNews() {
    TableCursor<R> stored;
    if (!stored.Read(Number)) return true;
    if (!IsNew) Fields.TakeNews(BytesOf(Before), BytesOf(stored.Record));
    return !IsNew;
}
