/*
 * Lists the numbers of the hand-made key pages, opens or erases one, and switches between two ways
 * of keeping the generated pages. The chosen mode waits in IsDynamic until the menu is left or
 * Compose is confirmed. StoreMode then writes it and sets the status bits, and MakePages runs the
 * builder if bits are set, so StoreMode has to come first.
 */
#include "setup/layouts/KeyLayersMenu.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/items/PluCursor.h"
#include "data/records/Groups.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/keypages/PagePictures.h"
#include "setup/keys/KeyMessages.h"
#include "setup/layouts/LayoutEditor.h"
#include "zones/KeyLayersZones.h"

namespace {

// Grids count pages from 0 and page numbers start at 1: a grid of 4 means page 5.
bool IsTemplateOfAGroup(uint16_t n) {
    for (const auto& group : Table<GroupRecord>())
        for (const uint16_t grid : group.Record.Grids)
            if (grid + 1 == n) return true;
    return false;
}

class KeyLayersMenu : public RecordMenu {
public:
    KeyLayersMenu() : RecordMenu({}, {}) {}

private:
    using Zones = KeyLayersZones;

    void Prepare(EventRecord&) override {
        Compose.Place(Zones::Compose);
        Compose.Show();
        Live.Place(Zones::Live);
        Stored.Place(Zones::Stored);
    }
    void Update() override {
        (IsDynamic ? Stored : Live).ShowIf(false);
        (IsDynamic ? Live : Stored).ShowIf(true);
    }
    void Leave(EventRecord&) override {
        StoreMode();
        MakePages();
    }

    std::vector<ListRow> AllRows() override;
    void Open(uint16_t) override;
    EraseRule MayErase(uint16_t) override;
    bool Erase(uint16_t) override;
    void OnButton(EventRecord&, uint16_t) override;
    bool Load(uint16_t) override { return false; } // a page has no fields
    bool Store() override { return false; }

    // An unchanged mode sets no status bits, so leaving the menu without a switch does not by
    // itself start a rebuild.
    void StoreMode() const {
        if (IsDynamic == Setup().DynamicKeyPages) return;
        SystemData_SetStatusBits(AllPages);
        SetupEdit()->DynamicKeyPages = IsDynamic;
    }
    static void MakePages() {
        if (SystemData_GetStatusBits() == 0) return;
        const WaitBox wait(KeySays::Working);
        KeyLayers_RunPending();
    }

    bool IsDynamic = Setup().DynamicKeyPages;
    ZoneButton Compose, Live, Stored;
};

std::vector<ListRow> KeyLayersMenu::AllRows() {
    std::vector<ListRow> rows;
    // Both limits hold: numbers from FirstGeneratedPage on belong to generated pages, and the
    // keypad table may end earlier. A number without a readable record is listed with an empty
    // name, which is how a new page is begun.
    for (uint16_t n = 1; n < FirstGeneratedPage && n <= Setup().Tables.Pairs[KeypadPair].Capacity; n++) {
        KeypadLayoutRecord page;
        const bool exists = Keypad_Read(page, n);
        if (!exists || !page.InUse) rows.push_back({n, exists ? Text(page.Name) : ""});
    }
    return rows;
}

void KeyLayersMenu::Open(uint16_t n) {
    auto draft = LayoutDraft::Stored(n);
    if (draft && draft->Page.Kind != PageKind::FunctionalArea && !SysMode_FeatureEnabled(Feature::LayoutEditing))
        return Tell(KeySays::KeyIsLocked);
    // No stored page under this number: the operator picks a template. Cancelling that leaves
    // draft empty, and nothing is edited.
    if (!draft) draft = LayoutTemplate_Choose(n);
    if (draft) LayoutEditor_Run(*draft);
    Refill();
}

// Without the last page of a kind the till could not sell, take money or log anybody in.
EraseRule KeyLayersMenu::MayErase(uint16_t n) {
    const auto pages = Keypad_Summaries();
    const auto page = std::ranges::find(pages, n, &KeypadSummary::Number);
    if (page == pages.end() || IsTemplateOfAGroup(n) || !SysMode_FeatureEnabled(Feature::LayoutEditing))
        return EraseRule::Refused;
    // The count includes the page itself, so 2 means that another one of its kind remains and the
    // usual rule applies, while 1 means that this is the last.
    const auto alike =
        std::ranges::count_if(pages, [&](auto& other) { return !other.IsGenerated && other.Kind == page->Kind; });
    return alike > 1 ? Rules.Erasing : Keep("the till needs it");
}

bool KeyLayersMenu::Erase(uint16_t n) {
    Master::Mark({.MasterData = true, .KeyPages = AllPages});
    // The pictures go after the record, so a page that could not be cleared keeps them.
    if (!Keypad_Clear(n)) return false;
    File_Delete(Path("|t\\|3#_RoomBkg.bmp", {DataFolder(DataFolders::Menu), n}));
    File_Delete(PagePicture(n));
    return true;
}

void KeyLayersMenu::OnButton(EventRecord&, uint16_t button) {
    // The mode buttons change IsDynamic and nothing else; Update then hides the button of the mode
    // in force and shows the other.
    if (button != Zones::Compose) {
        IsDynamic = button == Zones::Stored;
        return;
    }
    if (!Confirm(KeySays::Compose)) return;
    StoreMode();
    // StoreMode sets no bits if the mode is unchanged, and MakePages would then have nothing to
    // do. Setting them here makes Compose rebuild in either case.
    SystemData_SetStatusBits(AllPages);
    if (!IsDynamic) Items_ResetLocalBlocks(0);
    MakePages();
}

} // namespace

void KeyLayers_Screen(EventRecord& event) { KeyLayersMenu().Run(event); }
