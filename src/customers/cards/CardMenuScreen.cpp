/*
 * Runs the screen on which a prepaid card is looked up, reloaded, set to an amount or has its
 * statement printed. A captured code or the card named by the calling screen goes through Take,
 * which fetches the balance. The keypad then fills Typed, Enter turns it into Confirmed, and only
 * then do the buttons that change the card appear. Draw derives all fields and buttons from this
 * state after an event that doesn't leave the screen or print.
 */
#include "customers/cards/CardMenuScreen.h"
#include "core/archive/FolderArchive.h"
#include "core/file/FileSystem.h"
#include "customers/AmountPad.h"
#include "customers/CustomerMessages.h"
#include "customers/DeskScreen.h"
#include "customers/Slip.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/CardPrints.h"
#include "data/cards/CardFiles.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/system/Role.h"
#include "gui/widgets/ZoneText.h"
#include "link/FetchFile.h"
#include "print/PrintMessages.h"
#include "zones/CardMenuZones.h"
#include "zones/Screens.h"

namespace {

using Zones = CardMenuZones;

// The values run on from 11, so StatementKey is 12 and SetKey 13; they come back as KeyId in On.
enum ButtonValue : uint16_t { ReloadKey = 11, StatementKey, SetKey };

// Empty both when the card has no log and when fetching failed; the failure has already been told
// here, so the caller needn't.
std::optional<std::vector<CardLogRecord>> FetchLog(uint16_t card) {
    if (!Till_IsClient()) return CardLog_Load(card);
    const Path folder = CardFolder() + "\\FromServer", package = folder + "\\CardLog.zip";
    Folder_CreatePath(folder);
    // Emptied first, so that files of a card fetched earlier are not read as this one's.
    Folder_Empty(folder);
    const Net::FileStatus status = PosLink_FetchFile(package, Net::FileKind::CardLog, card).Status;
    if (status == Net::FileStatus::NotAvailable) return {}; // the card has none
    FolderArchive archive;
    if (status == Net::FileStatus::Last && archive.Open(package) && archive.Extract(folder))
        return CardLog_Load(card, folder);
    Tell(CustomerSays::Failure);
    return {};
}

class CardMenu : public DeskScreen {
public:
    explicit CardMenu(uint16_t waiter) : Waiter(waiter) {}

private:
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;

    void Take(const Stringx& code, uint16_t card);
    void Type(uint8_t key);
    void PrintStatement() const;
    void Draw();

    const uint16_t Waiter;
    // Set only when the event names Cards as the next screen; without it the Set button stays
    // hidden.
    bool MaySet = false;
    CCardCursor Card;
    CardBalance Balance{};
    // On a client this is true for any card with a balance, since the log itself is fetched only
    // for printing.
    bool HasLog = false;
    AmountPad Typed{999'999};
    // Has a value once Enter was pressed with a card present, even if the amount is 0.
    std::optional<int32_t> Confirmed;
    CButton Reload, Statement, Set;
};

void CardMenu::Enter(EventRecord& event) {
    Reload.Create(Button_AtZone(Zones::Reload, ReloadKey));
    Statement.Create(Button_AtZone(Zones::Statement, StatementKey));
    Set.Create(Button_AtZone(Zones::Set, SetKey));
    MaySet = event.NextScreen == Screens::Cards;
    if (CCardCursor named; MaySet && named.Read(event.ScreenParam)) Take(Text(named.Record.Code), named.Number);
    Draw();
}

// Replaces the card and all that hangs on it. A card that isn't prepaid, or whose balance can't be
// had, is cleared again.
void CardMenu::Take(const Stringx& code, uint16_t card) {
    const bool isPrepaid = Card.Read(card) && Card.Record.Type == CardType::CashLess;
    const auto balance = isPrepaid ? Card_FetchBalance(card) : std::nullopt;
    Balance = balance.value_or(CardBalance{});
    HasLog = balance && (Till_IsClient() || !CardLog_Load(card).empty());
    // An amount confirmed for the previous card must not be applied to this one.
    Confirmed.reset();
    Typed.IsComplete = true;
    if (balance) return;
    Card.Clear();
    if (isPrepaid && Till_IsClient()) return Tell(CustomerSays::ServerBusy); // there may be money on it
    Tell(CustomerSays::CannotFind, {code});
}

void CardMenu::Type(uint8_t key) {
    Typed.Press(key);
    // The amount moves over and the pad returns to zero: 2500 and Enter give Confirmed 2500 and
    // Typed 0. Without a card, Enter confirms nothing.
    if (key == AmountPad::Enter && Card.Number) Confirmed = std::exchange(Typed.Value, 0);
}

void CardMenu::PrintStatement() const {
    const auto log = FetchLog(Card.Number);
    if (log && !CardStatement_Print(Card.Number, Balance, *log)) Printer_TellFault(Setup().TicketPrinter);
}

void CardMenu::Draw() {
    const auto write = [](uint8_t place, uint8_t inks, const Stringx& text, char align) {
        CTextField field = ZoneText(place, inks, Packing::LowHigh);
        field.H = align;
        // An empty value is written as a single space.
        field.SetText(text.IsEmpty() ? Stringx(" ") : text);
    };
    CCustomerCursor holder;
    const bool hasHolder = Card.Number && holder.Read(Card.Record.Holder);
    write(Zones::Number, Zones::CardInks, Card.Number ? Stringx("|5#", {Card.Number}) : Stringx(), 'L');
    write(Zones::Amount, Zones::CardInks, {"|E", {+Balance.Amount}}, 'R');
    write(Zones::Holder, Zones::CardInks, hasHolder ? holder.Name : Stringx(), 'L');
    write(Zones::Typed, Zones::TypedInks, {"|E", {Typed.Value}}, 'R');
    write(Zones::Confirmed, Zones::CardInks, Confirmed ? Stringx("|E", {*Confirmed}) : Stringx(), 'R');
    Show(Reload, Confirmed.has_value());
    Show(Set, Confirmed && MaySet);
    Show(Statement, HasLog);
}

// Leaves on Back or after an operation that succeeded. One that fails stays here with its amount
// still confirmed, so it can be tried again.
void CardMenu::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return Screen_Leave(event);
    case ZoneCode::Keypad: Type(event.Arg); break;
    case EventCode::Captured: Take(event.CaptureText, CCardCursor().FindByCode(event.CaptureText)); break;
    case EventCode::Button:
        if (event.KeyId == StatementKey) return PrintStatement();
        // Statement has been dealt with above, so a button other than Reload is taken as Set.
        const CardOperation operation = event.KeyId == ReloadKey ? CardOperation::Reload : CardOperation::Setting;
        if (Card_ApplyOperation(operation, Card.Number, Waiter, Confirmed.value_or(0))) return Screen_Leave(event);
    }
    Draw();
}

} // namespace

// The menu lives for one run, so neither card nor amount is carried over to the next visit.
void CardMenu_Screen(EventRecord& event, uint16_t waiter) { CardMenu(waiter).Run(event); }
