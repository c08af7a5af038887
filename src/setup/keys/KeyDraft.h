// The item behind a key while it is changed. Nothing is written before Store.
#pragma once

#include "core/Stringx.h"
#include "setup/keys/KeySlots.h"

struct KeyDraft {
    static KeyDraft Of(const KeypadKey&);
    static std::optional<KeyDraft> ForEmptyKey(const PagePlace&); // asks: a new item, or one that has no key here

    // Each asks the operator, and changes nothing when that is cancelled.
    void AskName();
    void AskPrice(int level);
    void AskVat();
    void AskPrinter();
    void AskColour();
    void AskPhoto(std::span<const Path>);

    Stringx PrinterNames() const;
    bool Store(const PagePlace&, uint8_t key);

    uint16_t Number = 0;        // 0: a new item
    PluRecord Item{}, Opened{}; // now, and when its key was touched
    uint8_t Colour = 0;
    std::optional<Path> Photo{};
    bool IsChanged = false, NeedsPlace = false;

private:
    void TakeNews(); // what others have changed of the item since
    bool StorePhoto(uint8_t menu);
};

bool DepartmentKey_StorePhoto(uint16_t department, uint8_t menu, const Path& photo);
