/*
 * Rebuilds the pages of waiter keys. Pages generated earlier are cleared first; then the templates
 * are copied into chains of pages and filled with the waiters whose records list the menu. Page
 * and picture are built side by side: the copy gets key values and links while the same keys are
 * painted on the shared PictureLayer, so a page must be written and its picture saved before the
 * next one is begun.
 */
#include "sale/keypages/WaiterPages.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/items/PluRecord.h"
#include "data/records/Menus.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/keys/KeyPainter.h"
#include "sale/keypages/KeyGrid.h"
#include "sale/keypages/PagePictures.h"

#include <cstring>

namespace {

constexpr uint8_t WaiterKey = 3;

Path LayerFile(const char* form, const KeypadLayoutRecord& page) {
    return Path(form, {DataFolder(DataFolders::Layer), page.PictureNo, page.PictureNo});
}

// Each four bits of MenuSlots hold a menu number counted from 1, and 0 is an empty slot. With
// 0x203, menu 1 is found in the third slot, past the empty second one.
bool IsOnMenu(const WaiterRecord& waiter, uint8_t menu) {
    for (uint32_t slots = waiter.MenuSlots; slots != 0; slots >>= 4)
        if ((slots & 15) == menu + 1u) return true;
    return false;
}

std::vector<CWaiterCursor> WaitersOf(uint8_t menu) {
    std::vector<CWaiterCursor> waiters;
    for (const auto& waiter : Table<CWaiterCursor>()) {
        const WaiterRecord& record = waiter.Record;
        if (!record.Disabled && !record.ExcludeFromRqm && IsOnMenu(record, menu)) waiters.push_back(waiter);
    }
    return waiters;
}

// The chain of pages of one template.
class WaiterPages {
public:
    explicit WaiterPages(const KeypadLayoutRecord& blank) : Template(blank) {
        const auto file = File_Read(LayerFile("|s\\|3#\\|3#_WaiterKey.bin", blank));
        // A missing or short file leaves Places all zero.
        if (file && file->size() >= sizeof Places) memcpy(&Places, file->data(), sizeof Places);
        for (size_t i = 0; i < blank.Own().size(); i++)
            if (blank.Keys[i].Kind == Command::Operator && blank.Keys[i].Type == WaiterKey && !blank.Keys[i].Reserved)
                Slots.push_back(static_cast<uint8_t>(i));
    }
    void Make(std::span<const CWaiterCursor>);

private:
    void DrawGround() const;
    void DrawWaiter(KeypadKey&, const CWaiterCursor&) const;
    void DrawArrow(const KeypadLayoutRecord&, uint8_t key, const char* picture) const;

    // Not a copy: the template must outlive this object.
    const KeypadLayoutRecord& Template;
    KeyGeometry Places{};
    std::vector<uint8_t> Slots;
};

void WaiterPages::DrawGround() const {
    const Path folder = DataFolder(DataFolders::Menu) + "\\DOZIVUZ";
    for (const uint16_t number : {Template.PageNo, Template.PictureNo})
        if (PagePicture_DrawGround(Template, Path("|t\\|3#_Layer.bmp", {folder, number}))) return;
}

void WaiterPages::DrawWaiter(KeypadKey& key, const CWaiterCursor& waiter) const {
    key.On = 1;
    key.Value = waiter.Number;
    const KeyArea &photo = Places.Photo, &caption = Places.Caption;
    if (waiter.Record.Photo) {
        const CImage picture(Path("|s\\WAI|5#.bmp", {DataFolder(DataFolders::Waiters), waiter.Number}),
                             PictureKey::White);
        App.DrawImageTransparent(PictureLayer, picture, key.Place.X0 + photo.X0, key.Place.Y0 + photo.Y0,
                                 {1, 1, photo.X1 - photo.X0, photo.Y1 - photo.Y0});
    }
    // Places is measured from the corner of the key, and its far edges lie one past the box: a key
    // at 100 with a caption from 5 to 75 is written from 105 to 174.
    const Rect box{key.Place.X0 + caption.X0, key.Place.Y0 + caption.Y0, key.Place.X0 + caption.X1 - 1,
                   key.Place.Y0 + caption.Y1 - 1};
    TextBox_DrawWrapped(PictureLayer, box, waiter.Name.View(), {.Font = 0, .H = 'C', .V = 'C'});
}

void WaiterPages::DrawArrow(const KeypadLayoutRecord& page, uint8_t key, const char* picture) const {
    if (const KeypadKey* arrow = page.Key(key); arrow && arrow->On)
        App.DrawImage(PictureLayer, CImage(LayerFile(picture, page)), arrow->Place.X0, arrow->Place.Y0);
}

void WaiterPages::Make(std::span<const CWaiterCursor> waiters) {
    uint16_t before = 0, number = Keypad_FindFreePage(FirstGeneratedPage - 1);
    // One round per page, and at least one if a page is free, so a menu without waiters still gets
    // its page. With 10 slots, 25 waiters take pages of 10, 10 and 5.
    for (uint8_t sequence = 0; number != 0; sequence++) {
        KeypadLayoutRecord page = Template;
        DrawGround();
        const size_t count = std::min(Slots.size(), waiters.size());
        for (size_t i = 0; i < count; i++) DrawWaiter(page.Keys[Slots[i]], waiters[i]);
        waiters = waiters.subspan(count);
        // Looked up before this page is written, as the page itself holds the link. A template
        // without slots would never use up the waiters, hence the test for count. With no free
        // page the chain ends, and the rest get no key.
        const uint16_t next = waiters.empty() || count == 0 ? 0 : Keypad_FindFreePage(number);
        KeyGrid_SetLink(page, page.BackKeyIndex, before);
        KeyGrid_SetLink(page, page.NextKeyIndex, next);
        // DrawArrow asks whether the key is on, so the links come first. It also finds its files
        // by the template's PictureNo, which is replaced below.
        DrawArrow(page, page.BackKeyIndex, "|s\\|3#\\|3#_LFreccia.bmp");
        DrawArrow(page, page.NextKeyIndex, "|s\\|3#\\|3#_RFreccia.bmp");
        page.InUse = 1;
        page.PageSeq = sequence;
        page.PictureNo = Template.PageNo;
        page.PageNo = number;
        if (!Keypad_Write(page, number)) return;
        PagePicture_Save(page);
        before = std::exchange(number, next);
    }
}

} // namespace

void WaiterPages_Make() {
    std::array<uint16_t, MenuSets> templates{};
    for (const KeypadSummary& page : Keypad_Summaries()) {
        if (page.Kind != PageKind::Waiters) continue;
        if (page.IsGenerated) Keypad_Clear(page.Number);
        for (int menu = 0; menu < MenuSets; menu++)
            if (!page.IsGenerated && page.WaiterMenus >> menu & 1) templates[menu] = page.Number;
    }
    // Holds 0 from the start, so that a menu without a template is passed over. A template shared
    // by several menus is used once, for the first of them that is enabled.
    std::set<uint16_t> made{0};
    for (uint8_t menu = 0; menu < MenuSets; menu++) {
        CMenuCursor set;
        KeypadLayoutRecord blank;
        if (made.contains(templates[menu]) || !set.Read(menu + 1) || !set.Record.Enabled) continue;
        made.insert(templates[menu]);
        if (Keypad_Read(blank, templates[menu])) WaiterPages(blank).Make(WaitersOf(menu));
    }
}
