/*
 * Lets the operator change a key page by touch: first a key is selected, then a tool on the
 * palette works on it. LayoutEditor keeps the selection and what the next touch means, and passes
 * the changes to the LayoutDraft, which is stored after the popup closes. TemplateChooser pages
 * through the templates, and LayoutTemplate_Choose turns the chosen one into a named draft for the
 * same editor.
 */
#include "setup/layouts/LayoutEditor.h"
#include "data/system/Dictionary.h"
#include "data/table/Table.h"
#include "gui/draw/Display.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/settings/SettingsMessages.h"
#include "setup/keys/KeyMessages.h"
#include "setup/layouts/KeyFunctions.h"
#include "zones/Codes.h"
#include "zones/LayoutEditorZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

class LayoutEditor : public Popup<bool> {
public:
    explicit LayoutEditor(LayoutDraft& draft) : Popup(WholeArea, 0), Draft(draft) {
        // The event refers to the draft's own page, so touches follow keys that have been
        // exchanged. Keys that are off must report touches too, or they could not be selected and
        // switched on again.
        Event.KeyLayerPanel = &draft.Page;
        Event.DisabledKeysToo = Event.NoPressFeedback = true;
        Draw();
    }

private:
    using Zones = LayoutEditorZones;

    void On(EventRecord&) override;
    void OnKey(uint8_t);
    void OnTool(uint16_t zone, uint8_t key);
    void MovePalette(Point);
    void Draw();
    void Describe(const KeypadKey&) const;

    LayoutDraft& Draft;
    std::optional<uint8_t> Selected;
    // OtherKey is set by a tool, which needs a selected key, and OnKey resets it whenever it
    // changes Selected. So Selected has a value as long as OtherKey is awaited.
    enum { Nothing, OtherKey, PalettePlace } Awaits = Nothing;
    Point Palette{LayoutPlace, LayoutPlace};
};

void LayoutEditor::On(EventRecord& event) {
    // This comes first because the touch that places the palette may hit a key, which must not be
    // selected by it. Another code, such as that of a palette button, just ends the waiting.
    if (Awaits == PalettePlace && event.TouchSeen) {
        if (event.Code == EventCode::PanelKey || event.Code == EventCode::None)
            MovePalette({event.TouchX, event.TouchY});
        Awaits = Nothing;
    } else if (event.Code == ZoneCode::Back) {
        return Close(true);
    } else if (event.Code == EventCode::PanelKey) {
        OnKey(event.KeyChar);
    } else if (event.Code == ZoneCode::Choose && event.ZoneIndex == Zones::Elsewhere) {
        Awaits = PalettePlace;
    } else if (event.Code == ZoneCode::Choose && Selected) {
        OnTool(event.ZoneIndex, *Selected);
    } else {
        return;
    }
    Draw();
}

void LayoutEditor::MovePalette(Point to) {
    // Keeps the palette on the screen: with a screen 800 wide and a palette of 200, a touch at 750
    // gives 600.
    Palette = {std::min(to.X, App.Width() - Origin.Width), std::min(to.Y, App.Height() - Origin.Height)};
}

void LayoutEditor::OnKey(uint8_t key) {
    if (Draft.Page.Keys[key].Locked) return Tell(KeySays::KeyIsLocked);
    // Shared keys change places among themselves and page keys among themselves, never across,
    // because IsShared goes by the index and an exchange leaves the indexes alone.
    const bool exchanges = Awaits == OtherKey && key != Selected && Draft.IsShared(key) == Draft.IsShared(*Selected);
    if (exchanges) Draft.Exchange(*Selected, key);
    // After an exchange, or a second touch on the same key, nothing is selected; any other touch
    // selects the new key.
    Selected = exchanges || key == Selected ? std::nullopt : std::optional(key);
    Awaits = Nothing;
}

void LayoutEditor::OnTool(uint16_t zone, uint8_t key) {
    constexpr int longestCaption = 30;
    // Move pressed twice cancels itself, and any other tool ends a move that was begun.
    Awaits = zone == Zones::Move && Awaits == Nothing ? OtherKey : Nothing;
    switch (zone) {
    case Zones::Function: return KeyFunction_Choose(Draft, key);
    case Zones::Switch: return Draft.Switch(key);
    case Zones::Caption:
        if (Draft.IsShared(key)) return Tell(KeySays::KeyIsLocked);
        // No picture is passed, so the caption replaces the whole face, a picture included. A
        // cancelled entry leaves the key as it was.
        if (const auto caption = AskText("", "", longestCaption)) Draft.PaintFace(key, *caption);
        return;
    case Zones::Erase:
        if (Confirm(SettingsSay::EraseAll, {Command_Name(Draft.Page.Keys[key].Kind)})) Draft.Erase(key);
    }
}

void LayoutEditor::Draw() {
    App.Hold(true);
    // The order matters: the page covers the screen, then come the frame, the palette and its
    // texts. The frame is drawn on the screen layer alone and so never gets into the stored
    // picture.
    Draft.Show();
    if (Selected) App.DrawRect(ClassCApp::ScreenLayer, Draft.Page.Keys[*Selected].Place, Theme::Warn, 4);
    Screen_LoadLayout(Event, Screens::LayoutEditor, Palette.X, Palette.Y);
    if (Selected) Describe(Draft.Page.Keys[*Selected]);
    const char* hint = Awaits != Nothing ? "Touch its new place" : Selected ? "" : "Touch a key";
    const TouchZone line = ScreenLayout_Zone(Zones::Hint);
    Screen_DrawText(line.X0, line.Y0, Word(hint).View(), {13, Theme::Warn}, line.X1 - line.X0);
    App.Hold(false);
}

void LayoutEditor::Describe(const KeypadKey& key) const {
    const Stringx name = Command_Name(key.Kind);
    // A command without a name is shown by its number, such as #12.
    const Stringx text("|t |l (|s)", {name.IsEmpty() ? Stringx("#|i", {static_cast<int>(key.Kind)}) : name, +key.Value,
                                      key.On ? "ON" : "OFF"});
    const TouchZone line = ScreenLayout_Zone(Zones::Description);
    Screen_DrawText(line.X0, line.Y0, text.View(), {13, Theme::White}, line.X1 - line.X0);
}

class TemplateChooser : public Popup<std::optional<uint16_t>> {
public:
    TemplateChooser() : Popup(WholeArea, 0) { Turn(1); }

private:
    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::PageDown) Turn(1);
        if (event.Code == ZoneCode::PageUp) Turn(Templates - 1);
        if (event.Code == ZoneCode::Confirm) Close(Shown);
        if (event.Code == ZoneCode::Back) Close(std::nullopt);
    }

    void Turn(int step) {
        for (int tries = 0; tries < Templates; tries++) {
            // Numbers run from 1 to 25 in a ring. The first Turn(1) goes from 0 to 1; going back
            // adds 24, so 1 becomes (1 + 24 + 24) % 25 + 1 = 25.
            Shown = static_cast<uint16_t>((Shown + Templates - 1 + step) % Templates + 1);
            const auto draft = LayoutDraft::FromTemplate(Shown, 0);
            // Numbers without a complete template are skipped; the limit on tries ends the search
            // if there is none at all.
            if (!draft) continue;
            draft->Show();
            break;
        }
        Screen_LoadLayout(Event, Screens::LayoutTemplates);
        StatusBar.Redraw(); // a page paints its place
    }

    static constexpr int Templates = 25;
    uint16_t Shown = 0;
};

} // namespace

void LayoutEditor_Run(LayoutDraft& draft) {
    LayoutEditor(draft).Run();
    if (!draft.IsChanged) return;
    bool stored = false;
    {
        const WaitBox wait(KeySays::Working);
        stored = draft.Store();
    }
    // The wait box has gone by now, as its block has ended, and does not cover the message.
    if (!stored) Tell(SettingsSay::Failure, {Text(draft.Page.Name)});
}

std::optional<LayoutDraft> LayoutTemplate_Choose(uint16_t n) {
    const auto model = TemplateChooser().Run();
    auto draft = model ? LayoutDraft::FromTemplate(*model, n) : std::nullopt;
    const auto name = draft ? AskText(Word("NAME").CStr(), "", sizeof draft->Page.Name - 1) : std::nullopt;
    // A cancelled choice, a template that cannot be loaded and a missing name all end here without
    // a draft.
    if (!name || name->IsEmpty()) return {};
    // Removes the template's own name, so that none of it remains behind a shorter one.
    std::ranges::fill(draft->Page.Name, '\0');
    name->CopyTo(draft->Page.Name, '\0');
    return draft;
}
