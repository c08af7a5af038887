/*
 * Shows a keyboard page over the screen and collects what is typed until it is accepted or
 * cancelled. Run fetches a key from the touched page or the real keyboard, then either turns the
 * page or passes the key to Entry, which holds the text across page changes. After each key
 * DrawText shows the text and, on letter pages, offers texts remembered from before. An accepted
 * text is added to that memory.
 */
#include "gui/screen/OnScreenKeyboard.h"

#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/system/CodePage.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "gui/screen/TextMemory.h"
#include "gui/widgets/Button.h"

#include <deque>

namespace {

constexpr Msg ForgetText{39, "|t will be delete!_Continue ?"};

// Keys that change the keyboard itself
enum BoardKey : uint8_t { FirstCompletion = 0, LastCompletion = 4, MorePages = 26, ValueKey = 29, ShiftKey = 30 };

constexpr Colour TitleInk = 0x364862, CursorInk = 0x1668C7;
constexpr int TitleAbove = 20;
constexpr uint16_t ForgetPicture = 100;

// Behind the zones of a page's file; the places count from the window's corner.
struct [[gnu::packed]] TextPlace {
    uint16_t Left, Top, Right, Bottom;
    uint8_t Longest, LowestLetter, HighestLetter;
};
static_assert(sizeof(TextPlace) == 11);

// Decides where completions are offered, and that Backspace on an empty entry does not cancel
// there.
bool HasLetters(KeyboardPage page) {
    return page == KeyboardPage::Capitals || page == KeyboardPage::SmallLetters || page == KeyboardPage::Accents ||
           page == KeyboardPage::Signs;
}

Path PageFile(KeyboardPage page, const char* extension) {
    const Path all = DataFolder(DataFolders::Icons) + "\\Keyb";
    const Path own("|t\\|2#", {all, static_cast<int>(Shop_LettersOnScreen())});
    // A set of letters without a folder of its own uses the pages in "00".
    return Path("|t\\Keyboard_|2#|t", {Folder_Exists(own) ? own : all + "\\00", static_cast<int>(page), extension});
}

class Keyboard : CWidget {
public:
    explicit Keyboard(const KeyboardQuestion&);
    std::optional<TypedAnswer> Run();

private:
    bool ShowPage(KeyboardPage);
    void DrawText();
    void OfferCompletions();
    void Forget(size_t completion);

    std::optional<uint8_t> NextKey(EventRecord&);
    KeyEntry::Result Press(uint8_t key, uint16_t value);
    void Turn(uint8_t key, uint16_t value);
    void Flash(const WindowZone&) const;
    Rect OnScreen(Rect area) const {
        return {area.X0 + Window->X0, area.Y0 + Window->Y0, area.X1 + Window->X0, area.Y1 + Window->Y0};
    }

    // Only a reference is held, so the question must outlive the keyboard; Keyboard_Ask creates
    // and runs it within one expression.
    const KeyboardQuestion& Asked;
    KeyEntry Entry;
    KeyboardPage Page;
    bool Capitals;
    TextPlace Place{};
    // Set by the value key alone; it then takes the place of the number that Entry would give.
    std::optional<int32_t> KeyValue;

    std::optional<TextMemory> Memory;
    std::vector<Stringx> Offered;
    // A deque leaves the buttons already made where they are when another is added at its end.
    std::deque<CButton> ForgetButtons;
};

Keyboard::Keyboard(const KeyboardQuestion& asked)
    : Asked(asked), Entry(asked.Mode, asked.Rules, asked.Start.View()), Page(asked.Page),
      Capitals(asked.Page == KeyboardPage::Capitals) {
    if (!asked.Memory.IsEmpty()) Memory.emplace(asked.Memory);
}

bool Keyboard::ShowPage(KeyboardPage page) {
    Destroy();
    ForgetButtons.clear(); // they would lie under the new page
    Offered.clear();
    // On failure the old page is already gone, so the caller must show another one or give up.
    // Page still names the last one that loaded.
    if (!LoadWindow(PageFile(page, ".bin"), RoomOf(Place)) || !SetImage(PageFile(page, ".bmp"), PictureKey::Corner))
        return false;
    Page = page;
    SavesBackground = false; // the whole screen below is kept
    DrawTransparentAt(Window->X0, Window->Y0);
    // Each page brings its own range of letters, so this has to follow every change of page.
    Entry.Allow(Place.LowestLetter, Place.HighestLetter);
    Screen_DrawText(Window->X0 + Place.Left, Window->Y0 + Place.Top - TitleAbove, Asked.Title.View(),
                    {.Font = 4, .Ink = TitleInk}, NoWidth, From::Corner);
    DrawText();
    return true;
}

// The end of a long text is seen, where the next letter comes.
void Keyboard::DrawText() {
    const Rect box = OnScreen({Place.Left, Place.Top, Place.Right, Place.Bottom});
    const Font font(Window->Font);
    // Letters go from the front until the text is at least 4 narrower than the box, which leaves
    // room for the cursor 2 behind it.
    std::string text(Entry.Shown().View());
    while (!text.empty() && font.Width(text) > box.Width() - 4) text.erase(0, 1);
    App.Hold(true);
    DrawInBox(ClassCApp::ScreenLayer, box, text, {Window->Font, Window->Ink, Window->Back, 'L', 'C'}, Breaks::Never);
    const int end = box.X0 + font.Width(text) + 2;
    App.FillRect(ClassCApp::ScreenLayer, {end, box.Y0 + 4, end + 1, box.Y1 - 4}, CursorInk);
    App.Hold(false);
    if (Memory && Asked.Mode == KeyMode::Text && HasLetters(Page)) OfferCompletions();
}

void Keyboard::OfferCompletions() {
    constexpr int left = 5, top = 25, pitch = 159, width = 150, height = 28, forgetLeft = 132, forgetTop = 2;
    const size_t before = Offered.size();
    Offered = Memory->Completions(Entry.Text());
    // Runs over the old and the new offers, whichever are more: after five and now two, the boxes
    // of the last three are painted empty and their buttons hidden.
    for (size_t i = 0; i < std::max(before, Offered.size()); i++) {
        const int x = left + static_cast<int>(i) * pitch;
        const Rect box = OnScreen({x, top, x + width - 1, top + height - 1});
        const std::string_view text = i < Offered.size() ? Offered[i].View() : std::string_view();
        DrawInBox(ClassCApp::ScreenLayer, box, text, {{Face::Arial, 14, 700}, 0xFFFFFF, 0, 'L', 'C'}, Breaks::Never);
        if (i >= ForgetButtons.size())
            ForgetButtons.emplace_back(static_cast<uint16_t>(i), Window->X0 + x + forgetLeft, Window->Y0 + forgetTop,
                                       ForgetPicture);
        ForgetButtons[i].Show(i < Offered.size());
    }
}

void Keyboard::Forget(size_t completion) {
    if (completion >= Offered.size() || !Confirm(ForgetText, {Stringx("'|t'", {Offered[completion]})})) return;
    Memory->Remove(Offered[completion]);
    // Drawing the text asks the memory again, so the removed text disappears and the others take
    // its place.
    DrawText();
}

void Keyboard::Flash(const WindowZone& zone) const {
    App.Flash(OnScreen({zone.X0 + 1, zone.Y0 + 1, zone.X1 - 1, zone.Y1 - 1}));
    App_IdleWait();
}

// A touched key, or one of the real keyboard: then the key with the same character is pressed.
std::optional<uint8_t> Keyboard::NextKey(EventRecord& event) {
    if (Event_Poll(event)) return event.Arg;
    // Entries that take no letters read the real keyboard through another call, made for answers.
    const bool isRead = Entry.TakesLetters() ? Event_ReadKey(event, true) : Event_ReadAnswer(event);
    if (!isRead || event.Code != EventCode::Typed) return {};
    const uint8_t key = Event_TypedKey(event);
    // Run passes KeyId on as the key's value, and a typed key has none; a value left from an
    // earlier touch must not choose a page or become the answer.
    event.KeyId = 0;
    // Shift and caps lock cancel each other, so both together give small letters unless the
    // keyboard itself stands on capitals.
    const bool shifted = App.Keys.IsDown(WindowKey::Shift) != App.Keys.IsDown(WindowKey::CapsLock);
    return Capitals || shifted ? key : static_cast<uint8_t>(tolower(key)); // a real key tells capitals only
}

void Keyboard::Turn(uint8_t key, uint16_t value) {
    // Shift changes the case only on the two letter pages. From accents or signs it leads back to
    // the letters in the case used last.
    if (key == ShiftKey && Page <= KeyboardPage::SmallLetters) Capitals = !Capitals;
    const KeyboardPage letters = Capitals ? KeyboardPage::Capitals : KeyboardPage::SmallLetters;
    const KeyboardPage pages[] = {KeyboardPage::SmallLetters, KeyboardPage::Capitals, KeyboardPage::Accents,
                                  KeyboardPage::Signs, Asked.Page};
    // The value of a page key is an index into this list: 2 opens the accents and 4 the page the
    // question began with. Anything beyond the list leads to the letters.
    const KeyboardPage next = key == ShiftKey ? letters : value < std::size(pages) ? pages[value] : letters;
    // ShowPage has already removed the old page, so a page that cannot be loaded is replaced by
    // the letters.
    if (!ShowPage(next)) ShowPage(letters);
}

KeyEntry::Result Keyboard::Press(uint8_t key, uint16_t value) {
    if (key <= LastCompletion) {
        // A touch on an empty completion box changes nothing, and the typing goes on.
        if (key < Offered.size()) Entry.Replace(Offered[key].View());
        return KeyEntry::GoesOn;
    }
    if (key == ValueKey) {
        KeyValue = value;
        return KeyEntry::Accepted;
    }
    // On pages without letters, Backspace with nothing left to delete is the way out.
    if (key == Key::Backspace && Entry.IsEmpty() && !HasLetters(Page)) return KeyEntry::Cancelled;
    return Entry.Press(key);
}

std::optional<TypedAnswer> Keyboard::Run() {
    // Declared before asked, so it ends after it: the question is over first, and then the screen
    // below comes back.
    const Modal over;
    const PersonAsked asked;
    if (!ShowPage(Page)) return {};
    EventRecord event;
    const bool accepted = RunModal([&]() -> std::optional<bool> {
        // Any change of the operator's key cancels, and so does a question that has settled itself
        // meanwhile.
        if (OperatorKey_Poll() == KeyChange::Changed || (Asked.IsNeedless && Asked.IsNeedless())) return false;
        const auto key = NextKey(event);
        if (!key) return {};
        // Handled before the search for a zone, because the button's Arg would otherwise be taken
        // for a key of the page.
        if (event.Code == EventCode::Button) {
            Forget(event.KeyId);
            return {};
        }
        // The zone is needed only for the flash: a character from the real keyboard that is not on
        // this page still goes to Press.
        const auto pressed =
            std::ranges::find_if(Window->Zones, [&](const WindowZone& zone) { return zone.Arg == *key; });
        if (pressed != Window->Zones.end()) Flash(*pressed);
        // Shift and the codes 26 to 28, except Escape, turn the page; they never reach Entry.
        if (*key == ShiftKey || (*key >= MorePages && *key < ValueKey && *key != Key::Escape)) {
            Turn(*key, event.KeyId);
            return {};
        }
        const KeyEntry::Result result = Press(*key, event.KeyId);
        DrawText();
        // An empty result keeps the loop running; otherwise true means accepted and false
        // cancelled.
        return result == KeyEntry::GoesOn ? std::nullopt : std::optional(result == KeyEntry::Accepted);
    });
    if (!accepted) return {};
    // Reached only by accepted entries, so a cancelled text is not offered later.
    if (Memory && Asked.Mode == KeyMode::Text) Memory->Add(Entry.Text());
    return TypedAnswer{Entry.Text(), KeyValue.value_or(Entry.Value())};
}

} // namespace

std::optional<TypedAnswer> Keyboard_Ask(const KeyboardQuestion& question) { return Keyboard(question).Run(); }
