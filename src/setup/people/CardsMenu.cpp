/*
 * Runs two table forms, one for cards and one for card profiles. The card form holds a record in
 * three states: Before as it was opened, Edited as it is on the screen, and Last as it was ahead
 * of the current change. Its handlers compare them to clear links that have lost their meaning and
 * to put back a refused code. A code may be typed or come from the reader, and both ways end in
 * CheckCode. Storing a profile also writes its values into the cards that carry it.
 */
#include "customers/CustomerMessages.h"
#include "customers/cards/CardOperations.h"
#include "data/cards/CardBalances.h"
#include "data/items/ItemChanges.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Macros.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "gui/lists/PickList.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "link/Requests.h"
#include "setup/people/PeopleMenus.h"
#include "zones/CardsZones.h"
#include "zones/Screens.h"

namespace {

constexpr Msg CodeInUse{14, "This Card-code_is just in use!!"};

// Cards and profiles share this list, so that a stored rank has the same name in both forms.
OptionList Ranks() { return OptionList::Rows(Diz_Card, {"Free", "Bronze", "Silver", "Gold"}); }

// One of two lists, as the card's type is when it is asked
OptionList EitherList(Field::Test isFirst, OptionList first, OptionList second) {
    // The test runs again at each call, so a changed card type switches the list without the field
    // being rebuilt. Both lists are captured by copy, as the field outlives the call that made it.
    const auto now = [=] { return (isFirst() ? first : second).After("NONE"); };
    return {"", [=] { return now().Entries(); }, [=](uint32_t value) { return now().NameOf(value); }};
}

// Both sides go through the same format, and the part may stand anywhere in the text. An empty
// text never matches, so a search by holder drops the cards that have none. An empty part gives
// the pattern ** and matches any text that isn't empty.
bool Holds(const Stringx& text, const Stringx& part) {
    return !text.IsEmpty() && Stringx("|U", {text}).MatchWildcard(Stringx("*|U*", {part}).CStr());
}

class CardsMenu : public TableMenu<CardRecord> {
public:
    CardsMenu() : TableMenu({.Title = {Diz_Card, "CARD"}, .Lock = TableType::Cards}) {}

private:
    using R = CardRecord;
    using Zones = CardsZones;

    void Prepare(EventRecord&) override;
    void TypeChanged();
    void TakeProfile();
    void CheckCode();
    void TakeCode(const Stringx&);
    void SearchHolder();
    void ShowBalance(EventRecord&);
    void Filter(uint8_t by);
    // Asks the card as it is on the screen, not as it is stored, so fields and lists follow a type
    // that was just chosen.
    bool Is(CardType type) const { return Edited.Type == type; }
    bool HasCustomer() const { return !Is(CardType::Order) && !Is(CardType::Waiter); }

    std::optional<ListRow> Line(uint16_t, const R&, bool) override;
    void Opened() override;
    // Must come after the field's own handler: TypeChanged and CheckCode still need the old values
    // in Last.
    void Changed(uint16_t) override { Last = Edited; }
    bool Store() override;
    bool TakeNews() override { return IsNew || TableMenu::TakeNews(); } // it gets another number
    bool Erase(uint16_t) override;
    void OnButton(EventRecord&, uint16_t) override;
    void OnOther(EventRecord&) override;
    void Update() override;

    R Last{};                                          // before the field that is being changed
    // Empty means no filter. The button's zone number tells Line whether to compare the code or
    // the holder.
    std::optional<std::pair<uint8_t, Stringx>> Wanted; // by which button, and what was typed
    ZoneButton Balance, FindHolder, NoHolder, ByHolder, ByCode, NoFilter;
};

void CardsMenu::Prepare(EventRecord&) {
    const auto types = OptionList::Rows(Diz_Card, {"Function", "Cash Less", "Order", "Fidelity", "Waiter"});
    const auto holders = EitherList([this] { return Is(CardType::Waiter); }, OptionList::Records<WaiterRecord>(),
                                    OptionList::Records<CustomerRecord>());
    const auto sold = [](uint16_t, const PluRecord& item) { return PluList_IsItem(item); };
    // The same stored number is an item on an order card and a macro on the others, which is why
    // TypeChanged clears it when the meaning switches.
    const auto functions = EitherList([this] { return Is(CardType::Order); }, OptionList::Records<PluRecord>(sold),
                                      OptionList::Records<MacroRecord>());
    const auto isFidelity = [this] { return Is(CardType::Fidelity); };
    Fields.AddFields(Diz_Card,
                     {
                         Field::Text("ID CARD", FIELD(R, Code), TextFill::Zeros).OnChange([this] { CheckCode(); }),
                         Field::Choice("Type", FIELD(R, Type), types).OnChange([this] { TypeChanged(); }),
                         Field::Choice("Profile", FIELD(R, Profile), OptionList::Records<CardProfile>().After("NONE"))
                             .OnChange([this] { TakeProfile(); }),
                         Field::Choice("Customer-Waiter", FIELD(R, Holder), holders).ShownIf([this] {
                             return !Is(CardType::Order);
                         }),
                         Field::Flag("Disabled", FIELD(R, Disabled)),
                         Field::Choice("Function", FIELD(R, Function), functions).ShownIf([this] {
                             return Is(CardType::Function) || Is(CardType::Order);
                         }),
                     });
    // Each field is taken by copy because the elements of a braced list are const. With a profile
    // chosen these four values come from it and are locked; with profile 0 they are the card's
    // own.
    for (Field field :
         {Field::Choice("Rank", FIELD(R, Rank), Ranks()), Field::Number("Minimum Points", FIELD(R, MinimumPoints)),
          Field::Number("Discount by Points", FIELD(R, DiscountPoints)),
          Field::Date("Expiring date points", FIELD(R, PointsExpiry))})
        Fields.AddField(Diz_Card, field.ShownIf(isFidelity).EditableIf([this] { return Edited.Profile == 0; }));

    Balance.Place(Zones::Balance);
    FindHolder.Place(Zones::FindHolder);
    NoHolder.Place(Zones::NoHolder);
    ByHolder.Place(Zones::ByHolder);
    ByCode.Place(Zones::ByCode);
    NoFilter.Place(Zones::NoFilter);
}

// Returning nothing leaves the row out of the list. The holder's name is looked up in the table
// that fits the card's type, and the row shows its first 20 characters while the filter compares
// the whole name.
std::optional<ListRow> CardsMenu::Line(uint16_t n, const R& card, bool exists) {
    ListRow row{n, Text(card.Code)};
    Stringx holder = "";
    if (exists && card.Holder) {
        const auto holders =
            card.Type == CardType::Waiter ? OptionList::Records<WaiterRecord>() : OptionList::Records<CustomerRecord>();
        holder = holders.NameOf(card.Holder);
        row.Value = holder.Mid(0, 20);
    }
    if (Wanted && !Holds(Wanted->first == Zones::ByCode ? row.Text : holder, Wanted->second)) return {};
    return row;
}

void CardsMenu::Opened() {
    // With Last equal to Edited no type counts as changed, so opening a card keeps its function,
    // and its holder too unless it is an order card. What remains is to clear what the type can't
    // have and to apply the profile again.
    Last = Edited;
    TypeChanged();
}

// A number that meant a customer or a macro must not come to mean a waiter or an item.
void CardsMenu::TypeChanged() {
    // True when the type was just entered or just left. From Waiter to Fidelity the holder is
    // cleared, since waiter 5 isn't customer 5; from Cash Less to Fidelity both sides are false
    // and the customer stays.
    const auto changes = [this](CardType type) { return (Last.Type == type) != Is(type); };
    if (Is(CardType::Order) || changes(CardType::Waiter)) Edited.Holder = 0;
    if (changes(CardType::Order)) Edited.Function = 0;
    if (!Is(CardType::Fidelity)) Edited.Rank = 0;
    TakeProfile();
}

// Does nothing when the card has no profile or its profile can't be read; the card then keeps the
// values it has.
void CardsMenu::TakeProfile() {
    TableCursor<CardProfile> profile;
    if (Edited.Profile && profile.Read(Edited.Profile)) Card_ApplyProfile(Edited, profile.Record);
}

// An empty code and the card's own earlier code pass unchecked. The local table is asked first,
// and a client till asks over the link only if the code is free here. The result has three states:
// false accepts the code, true reports it as in use, and no value means that no answer came. In
// the last two cases the code from Last is put back.
void CardsMenu::CheckCode() {
    const Stringx code = Text(Edited.Code);
    if (code.IsEmpty() || code == Text(Before.Code)) return;
    std::optional<bool> isUsed = CCardCursor().FindByCode(code) != 0;
    if (!*isUsed && Till_IsClient()) isUsed = PosLink_CardCodeInUse(code);
    if (isUsed == false) return;
    Tell(isUsed ? CodeInUse : SettingsSay::ServerBusy);
    std::memcpy(Edited.Code, Last.Code, sizeof Edited.Code);
}

// A card at the reader gives its code to the open record, or else is looked for.
void CardsMenu::TakeCode(const Stringx& code) {
    if (Fields.IsCurrent()) {
        // Zeroed first, so that a shorter code leaves no digits of the old one behind it.
        std::memset(Edited.Code, 0, sizeof Edited.Code);
        code.CopyTo(Edited.Code, '\0');
        CheckCode();
        // Follows CheckCode, which may still need the old code from Last. After this Last holds
        // the new code, or the old one if the new was refused.
        Last = Edited;
        Fields.EndEdit();
        Fields.Draw();
    } else if (!IsOpen()) {
        const uint16_t card = CCardCursor().FindByCode(code);
        card ? Open(card) : Tell(CustomerSays::CannotFind, {code});
    }
}

void CardsMenu::OnOther(EventRecord& event) {
    if (event.Code == EventCode::Captured) TakeCode(event.CaptureText);
}

// A card that is gone, but not erased here, has left its balance for when it comes back.
bool CardsMenu::Store() {
    if (!IsNew) return TableMenu::Store();
    // The number shown may have been taken since the form was opened. The search starts from it
    // and, if that gives 0, runs once more from the default start. A second 0 means that no number
    // is left, and nothing is stored.
    const uint16_t next = Card_FreeNumber(Number);
    Number = next ? next : Card_FreeNumber();
    return Number != 0 && Card_Forget(Number) && TableMenu::Store();
}

bool CardsMenu::Erase(uint16_t n) {
    // An empty number and a declined question both return true: nothing was erased, but nothing
    // failed either.
    if (!CCardCursor().Read(n) || !Confirm(SettingsSay::AreYouSure)) return true;
    return MasterEdit<R>::Erase(n) && Card_Forget(n);
}

void CardsMenu::SearchHolder() {
    const auto typed = Keyboard_Ask({Word("CUSTOMER")});
    if (!typed) return;
    // The names for the pick list are built in the order of the found rows, so the chosen position
    // leads back to the record number. Cancelling leaves the holder as it was.
    const auto found =
        Records<CustomerRecord>([&](uint16_t, auto& one) { return Holds(Record_Name(one), typed->Text); });
    if (found.empty()) return Tell(CustomerSays::CannotFind, {typed->Text});
    std::vector<Stringx> names;
    for (const RecordRow& row : found) names.push_back(row.Name);
    if (const auto chosen = PickList(names, {Word("CUSTOMER")}))
        Edited.Holder = found[static_cast<size_t>(*chosen)].Record;
}

void CardsMenu::Filter(uint8_t by) {
    // Cleared before the question, so cancelling the keyboard shows the whole list again, just as
    // the NoFilter button does.
    Wanted.reset();
    const Stringx title = by == Zones::ByCode ? Dict_Text({Diz_Card, "CARD"}) : Word("CUSTOMER");
    const KeyboardQuestion question{.Title = title, .Rules = {.MayBeScanned = true}};
    if (const auto typed = by == Zones::NoFilter ? std::nullopt : Keyboard_Ask(question)) Wanted = {by, typed->Text};
    List.EndEdit();
    List.ResetPaging();
    Refill();
}

void CardsMenu::ShowBalance(EventRecord& event) {
    // Taken before MayLeave, so that the next screen gets this card whatever leaving does to the
    // open record.
    const uint16_t card = Number;
    if (!MayLeave()) return;
    event.ScreenParam = card;
    Screen_GoTo(event, Screens::CardMenu);
}

void CardsMenu::OnButton(EventRecord& event, uint16_t value) {
    switch (value) {
    case Zones::Balance: return ShowBalance(event);
    case Zones::FindHolder: SearchHolder(); break;
    case Zones::NoHolder: Edited.Holder = 0; break;
    // The three filter buttons return here without drawing the fields, as they are shown only
    // while no record is open.
    default: return Filter(static_cast<uint8_t>(value));
    }
    Fields.Draw();
}

void CardsMenu::Update() {
    const bool edits = Fields.IsCurrent();
    // Goes by the stored type: a card just switched to Cash Less on the screen gets the button
    // once that is saved.
    Balance.ShowIf(edits && !IsNew && Before.Type == CardType::CashLess);
    FindHolder.ShowIf(edits && HasCustomer());
    NoHolder.ShowIf(edits && Edited.Holder != 0);
    ByHolder.ShowIf(!IsOpen());
    ByCode.ShowIf(!IsOpen());
    NoFilter.ShowIf(!IsOpen() && Wanted);
}

class CardProfilesMenu : public TableMenu<CardProfile> {
public:
    CardProfilesMenu()
        : TableMenu({.Title = {Diz_Card, "Profile"}, .Lock = TableType::Cards, .Erasing = EraseRule::Never}) {}

private:
    using R = CardProfile;

    void Prepare(EventRecord&) override {
        Fields.AddFields(Diz_Card, {
                                       Field::Text("Profile", FIELD(R, Name)),
                                       Field::Choice("Rank", FIELD(R, Rank), Ranks()),
                                       Field::Number("Minimum Points", FIELD(R, MinimumPoints)),
                                       Field::Number("Discount by Points", FIELD(R, DiscountPoints)),
                                       Field::Date("Expiring date points", FIELD(R, PointsExpiry)),
                                   });
    }

    // The profile is stored first, then applied to each card that has its number. Cards whose
    // bytes stay the same aren't written again. The first failure ends the loop and is returned;
    // the batch spans all these writes.
    bool Store() override {
        const MasterBatch batch;
        bool stored = TableMenu::Store();
        CCardCursor card;
        for (uint16_t n = 1; stored && n <= Table_Capacity<CardRecord>(); n++) {
            if (!card.Read(n) || card.Record.Profile != Number) continue;
            CardRecord next = card.Record;
            Card_ApplyProfile(next, Edited);
            if (!std::ranges::equal(BytesOf(next), BytesOf(card.Record)))
                stored = MasterEdit<CardRecord>::Store(n, next);
        }
        return stored;
    }
};

} // namespace

void Cards_Screen(EventRecord& event) { CardsMenu().Run(event); }
void CardProfiles_Screen(EventRecord& event) { CardProfilesMenu().Run(event); }
