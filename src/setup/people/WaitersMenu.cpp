/*
 * Runs the two table screens on which waiters and the profiles of their rights are kept. Both add
 * their fields in Prepare and work on the open record, Edited, until Store writes it. Saving comes
 * in between and refuses when no manager would be left. A chosen profile is applied to the
 * waiter's own record, and the single rights are hidden as long as it stands. The photo is a file
 * under the waiter's number, so it changes at once and not with the record.
 */
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/file/FileSystem.h"
#include "customers/CustomerMessages.h"
#include "customers/staff/WaiterPicker.h"
#include "data/bill/BillNumbers.h"
#include "data/records/WaiterProfiles.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/PictureWriter.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/IconPicker.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "setup/people/PeopleMenus.h"
#include "setup/people/WaiterChanges.h"
#include "setup/people/WaiterRightFields.h"
#include "zones/WaiterProfilesZones.h"
#include "zones/WaitersZones.h"

namespace {

// Of two waiters with one code only the first can log in, and has the sales of both.
bool CodeIsFree(uint16_t n, const Stringx& code) {
    // A result of 0 means that nobody has the code, and his own number counts as free too. When
    // waiter 3 types the code he already has, 3 is found and it passes; when 2 is found, waiter 2
    // is named and the code refused.
    CWaiterCursor owner;
    const uint16_t found = owner.FindByCode(code);
    if (found == 0 || found == n) return true;
    Tell(CustomerSays::CodeTaken, {owner.Name});
    return false;
}

// Nobody sees what he types, and the start page has only digits: who is wrong here could not sign in again. The number
// of a card may have letters, as it is laid there.
bool IsTypedAgain(const Stringx& code) {
    // True for an empty text as well; the caller lets an empty code pass before it gets here.
    const auto hasOnly = [&](std::string_view keys) { return code.View().find_first_not_of(keys) == code.View().npos; };
    const bool isTyped = hasOnly("0123456789."); // letters of a keyboard may begin a reader's text there
    // "12AB34CD" is a card number, eight hex digits with letters among them. "12345678" counts as
    // typed and is asked for on the page with digits. "12AB" is neither, and is refused whatever
    // is typed the second time.
    const bool isOfCard = !isTyped && code.Length() == 8 && hasOnly("0123456789ABCDEFabcdef");
    const Stringx title("|t: |t", {Word("KEY #"), Word("again, as on the start page")});
    const KeyboardPage page = isOfCard ? KeyboardPage::Capitals : KeyboardPage::Digits;
    const auto again = Keyboard_Ask({.Title = title, .Mode = KeyMode::Hidden, .Page = page});
    // A cancelled question gives no answer and counts as a wrong one.
    return again && again->Text.IsSame(code.View()) && (isTyped || isOfCard);
}

// Nobody else may open it.
bool HasSaleAtCounter(uint16_t waiter) {
    // The number is compared first, so a header is loaded just for his own waiting sale. One that
    // can't be loaded or has no rows doesn't count as open.
    return std::ranges::any_of(TrackIndex_CollectKinds(AllKinds), [=](const TrackSummary& open) {
        TrackHeader sale;
        return open.Number == WaitingSaleOf(waiter) &&
               Track_LoadHeader(static_cast<uint8_t>(open.Kind), open.Number, sale) && sale.RowCount;
    });
}

class WaitersMenu : public TableMenu<WaiterRecord> {
public:
    WaitersMenu()
        : TableMenu({.Title = "OPERATOR",
                     .Lock = TableType::Waiters,
                     .Last = static_cast<uint16_t>(Table_Capacity<WaiterRecord>() - 1)}) {}

private:
    using R = WaiterRecord;
    using Zones = WaitersZones;

    void Prepare(EventRecord&) override;
    Field CodeField();
    void TakeProfile();
    void DrawPhoto() const;
    void LoadPhoto();
    bool MayBecomeProfile() const;

    void Default(R& waiter, uint16_t n) override {
        WaiterRecord_MakeDefault(waiter, n);
        WaiterRecord_MayServe(waiter);
    }
    void Opened() override;
    void Closed() override { DrawPhoto(); }
    bool Saving() override;
    bool Store() override { return Waiter_Store(Number, Edited); }
    EraseRule MayErase(uint16_t) override;
    bool Erase(uint16_t n) override { return Waiter_Erase(n); }
    void OnButton(EventRecord&, uint16_t) override;
    void Update() override;
    void Turn(EventRecord&) override { NewPhoto.ShowIf(IsOpen() && !Photos.Now().empty()); }

    ZoneButton AsProfile, NoProfile, NewPhoto, NoPhoto;
    UsbPictures Photos{"WAITER\\"};
};

Field WaitersMenu::CodeField() {
    Field code = Field::Secret("KEY #", FIELD(R, KeyCode));
    // With operator keys the code isn't typed, so the questions below don't apply. Saving still
    // looks whether somebody else has it.
    if (Setup().LogonMode == Logon::OperatorKey) return code.EditedBy([this] { Waiter_AssignKey(Number, Edited); });

    // An empty code is accepted without questions. For any other, the look for another owner comes
    // first, so that nobody types a taken code twice.
    code.Accepts([this](const TypedAnswer& typed) {
        return typed.Text.IsEmpty() || (CodeIsFree(Number, typed.Text) && IsTypedAgain(typed.Text));
    });
    return code.OnChange([this] { // codes are looked for in capitals
        // The cast to uint8_t comes first because toupper is undefined for a negative char, which
        // a letter beyond ASCII can be.
        for (char& letter : Edited.KeyCode) letter = static_cast<char>(toupper(static_cast<uint8_t>(letter)));
    });
}

void WaitersMenu::Prepare(EventRecord&) {
    const auto profiles = OptionList::Records<WaiterProfile>().After("NONE");
    Fields.AddFields(Dizionario, {
                                     Field::Choice("Waiter Profile", FIELD(R, Profile), profiles).OnChange([this] {
                                         TakeProfile();
                                     }),
                                     CodeField(),
                                     Field::Text("NAME", FIELD(R, Name)),
                                     Field::Text("CITY", FIELD(R, City)),
                                     Field::Text("ADDRESS", FIELD(R, Address)),
                                     Field::Text("TEL.  #", FIELD(R, Telephone)),
                                     Field::Text("MOBILE #", FIELD(R, Mobile)),
                                     Field::Secret("Piko PWD", FIELD(R, HandheldPassword)),
                                     Field::Flag("Disabled", FIELD(R, Disabled)),
                                 });
    // Both tests read the record that is open when they are called, not the one at the time of
    // Prepare. The rights are shown without a profile only, and waiter 1 fails the second test.
    WaiterRights_AddFields(Fields, {[this] { return Edited.Profile == 0; }, [this] { return Number != 1; }});
    AsProfile.Place(Zones::AsProfile);
    NoProfile.Place(Zones::NoProfile);
    NewPhoto.Place(Zones::NewPhoto);
    NoPhoto.Place(Zones::NoPhoto);
    DrawPhoto();
}

// He would be paid for the other one's sales, too.
void WaitersMenu::Opened() {
    constexpr Msg hasSales{14, "Has the sales of one who left_until the month is closed"};
    DrawPhoto();
    // Just a new waiter can come to a number whose month has sales already. An existing one has
    // his own there.
    if (!IsNew) return;
    const StatFile waiters(CSetupList::Of(false).Folder, StatKind::Waiter);
    const StatRow month = waiters.Row(Number, static_cast<int>(ReportPeriod::Month));
    // This is a notice and stops nothing: the new waiter can still be saved under the number.
    if (month.Sum(WaiterItem::Sold).Amount != 0) Tell(hasSales);
}

bool WaitersMenu::Saving() {
    // An unchanged code isn't looked for again, so a change of the address can't fail because of
    // it. A new waiter's code is looked at even if nobody has touched the field.
    const bool hasNewCode = IsNew || Text(Edited.KeyCode) != Text(Before.KeyCode);
    if (hasNewCode && !CodeIsFree(Number, Text(Edited.KeyCode))) return false;
    // The check sees the waiters as they would be after saving, with Edited in place of the stored
    // record. So the last manager can't lose his right by an edit.
    const bool keeps = Waiters_KeepAManager([this](uint16_t n, R& waiter) {
        if (n == Number) waiter = Edited;
    });
    if (!keeps) Tell(SettingsSay::NeedsManager);
    return keeps;
}

EraseRule WaitersMenu::MayErase(uint16_t erased) {
    constexpr uint16_t first = 1; // is only made new, with his number as his code
    // If waiter 5 has the code "1", waiter 1 can't be made new with it: CodeIsFree names waiter 5
    // and the erasing is refused. Number 1 returns here and doesn't go through the two checks
    // below.
    if (erased == first) return CodeIsFree(first, Stringx(int{first})) ? Rules.Erasing : EraseRule::Refused;
    if (HasSaleAtCounter(erased)) {
        Tell(SettingsSay::NotNow, {Word("his sale at the counter is open")});
        return EraseRule::Refused;
    }
    // An empty record stands in for the erased waiter, so the check counts the managers among the
    // others.
    const bool keeps = Waiters_KeepAManager([erased](uint16_t n, R& waiter) {
        if (n == erased) waiter = {};
    });
    if (!keeps) Tell(SettingsSay::NeedsManager);
    return keeps ? Rules.Erasing : EraseRule::Refused;
}

void WaitersMenu::TakeProfile() {
    TableCursor<WaiterProfile> profile;
    // Without a profile, or with one that can't be read, the rights stay as they are. A waiter
    // whose profile is taken away therefore keeps what it gave him, now to be changed one by one.
    if (Edited.Profile && profile.Read(Edited.Profile)) Waiter_ApplyProfile(Edited, profile.Record);
}

void WaitersMenu::DrawPhoto() const {
    constexpr int nobody = 14, faceless = 13;
    const TouchZone place = ScreenLayout_Zone(Zones::Photo);
    // While nobody is open the image is empty. The icon below then tells the two cases apart: no
    // waiter, or a waiter without a usable photo.
    const CImage photo = IsOpen() ? CImage(Waiter_PhotoFile(Number)) : CImage();
    if (photo) return Picture_DrawFitted(photo, place.Area(), 0xFFFFFF);
    Icon_Draw(IsOpen() ? faceless : nobody, place.X0, place.Y0);
}

void WaitersMenu::LoadPhoto() {
    constexpr int side = 130;
    // The list is kept while the picker runs, because the answer is an index into it. A second
    // call of Now() could give other files if the stick is changed meanwhile.
    const std::vector<Path> photos = Photos.Now();
    const auto chosen = IconPicker_Run(photos);
    // A cancelled choice ends here without a message and leaves the old photo.
    if (chosen && !Display_DrawImageFit(Waiter_PhotoFile(Number), side, side, CImage(photos[*chosen]), 0xFFFFFF))
        Tell(SettingsSay::Failure);
}

void WaitersMenu::OnButton(EventRecord&, uint16_t value) {
    CWaiterCursor model;
    switch (value) {
    // The fields are drawn anew because the rights come into view as soon as there is no profile.
    case Zones::NoProfile: Edited.Profile = 0; return Fields.Draw();
    case Zones::AsProfile:
        // The model is the row selected in the list, not Edited, since the key is offered while no
        // waiter is open.
        if (!model.Read(List.SelectedNumber()) || !WaiterProfile_CreateFrom(model.Record))
            return Tell(SettingsSay::Failure, {model.Name});
        List.EndEdit();
        List.Draw();
        return Tell(SettingsSay::Done, {Word("Waiter Profile")});
    case Zones::NewPhoto: LoadPhoto(); break;
    case Zones::NoPhoto: File_Delete(Waiter_PhotoFile(Number)); break;
    default: return;
    }
    // Both photo keys come here, also after a cancelled choice; the other keys have returned
    // before.
    SystemData_SetStatusBits(WaiterKeys);
    DrawPhoto();
}

bool WaitersMenu::MayBecomeProfile() const {
    CWaiterCursor selected;
    // The record is read last, when a row is known to be selected. A waiter who follows a profile
    // can't become another one, and a first free number of 0 means that there is no room.
    return !Till_IsClient() && !IsOpen() && List.IsActive && List.HasSelection() &&
           selected.Read(List.SelectedNumber()) && selected.Record.Profile == 0 && WaiterProfile_FirstFree() != 0;
}

void WaitersMenu::Update() {
    AsProfile.ShowIf(MayBecomeProfile());
    NoProfile.ShowIf(Fields.IsCurrent() && Edited.Profile != 0);
    NoPhoto.ShowIf(IsOpen() && File_Exists(Waiter_PhotoFile(Number)));
}

// The profiles are edited through the same fields as a waiter's rights, but here all of them are
// shown, as a profile follows no other.
class WaiterProfilesMenu : public TableMenu<WaiterProfile> {
public:
    WaiterProfilesMenu() : TableMenu({.Title = "Waiter Profile", .Lock = TableType::Waiters, .OnlyOnServer = true}) {}

private:
    void Prepare(EventRecord&) override {
        // The field is described by its place in WaiterRecord, while a WaiterProfile is edited.
        // The two must agree on where the name and the rights lie.
        Fields.AddField(Dizionario, Field::Text("NAME", FIELD(WaiterRecord, Name)));
        WaiterRights_AddFields(Fields, {});
        AsProfile.Place(WaiterProfilesZones::AsProfile);
    }
    void Update() override {
        AsProfile.ShowIf(!IsOpen() && List.IsActive && List.HasSelection() &&
                         TableCursor<WaiterProfile>().Read(List.SelectedNumber()) && WaiterProfile_FirstFree() != 0);
    }
    void OnButton(EventRecord&, uint16_t) override {
        TableCursor<WaiterProfile> model;
        if (!model.Read(List.SelectedNumber()) || !WaiterProfile_CreateFrom(model.Record)) Tell(SettingsSay::Failure);
        List.EndEdit();
        Refill();
    }
    void Default(WaiterProfile& profile, uint16_t n) override {
        WaiterProfile_MakeDefault(profile, n);
        WaiterRecord_MayServe(profile);
    }
    bool Saving() override {
        // One profile can change many waiters, so each one who follows it is tried with the edited
        // rights. If the only manager has profile 2 and it loses that right, saving is refused.
        const bool keeps = Waiters_KeepAManager([this](uint16_t, WaiterRecord& waiter) {
            if (waiter.Profile == Number) Waiter_ApplyProfile(waiter, Edited);
        });
        if (!keeps) Tell(SettingsSay::NeedsManager);
        return keeps;
    }
    bool Store() override { return WaiterProfile_Store(Number, Edited); }
    bool Erase(uint16_t n) override { return WaiterProfile_Erase(n); }

    ZoneButton AsProfile;
};

} // namespace

void Waiters_Screen(EventRecord& event) { WaitersMenu().Run(event); }

void WaiterProfiles_Screen(EventRecord& event) {
    CWaiterCursor who;
    // An operator whose record can't be read is turned away like one who is no manager.
    if (who.Read(event.OperatorNumber) && who.Record.Manager) return WaiterProfilesMenu().Run(event);
    Tell(CustomerSays::NotAllowed, {Waiter_Lacking(who, Right::Manager)});
    // Without this the till would go on to a screen that he may not open.
    event.NextScreen = event.CurScreen;
}
