// A manager's finger on the screens with panels.
#pragma once

#include "data/table/Table.h"
#include "till/Till.h"

template<class R> R Stored(uint16_t n) {
    TableCursor<R> cursor;
    return cursor.Read(n) ? cursor.Record : R{};
}

class SettingsHand {
public:
    explicit SettingsHand(Till& till) : TheTill(till) {}

    // One day of the till, on which a manager walks from the start screen through the menus to this screen.
    static void On(TillFolder&, uint16_t screen, const std::function<void(Till&, SettingsHand&)>& work);

    void LogIn();                    // on the start screen; the main menu follows
    void GoTo(uint16_t screen);      // by the key that leads there
    void OpenItem(uint16_t number);  // from the main menu
    void Row(std::string_view text); // touches the row that has this very text, on whichever page
    void Action();                   // the upper of the two keys: open, change, save
    void Second();                   // erase, back
    void Exit();

    void Open(std::string_view row);
    void Toggle(std::string_view field) { Open(field); }
    void Type(std::string_view field, std::string_view text);
    void Choose(std::string_view field, std::string_view option);
    void Save() { Action(); }

    bool MayTouch(std::string_view row);
    std::string ValueOf(std::string_view field);
    void Picture(const std::string& name); // into the folder that Q7R_GALLERY names, if it does

private:
    std::optional<Point> Find(std::string_view text);
    bool TouchKey(int key);

    Till& TheTill;
};
