/*
 * Shows closed documents as cards, page by page, and lets the operator filter them, select one and
 * act on it. All holds the loaded documents, Shown points to those that pass the filter, and
 * Chosen to the one being looked at; with Chosen set, the screen shows its preview and its own
 * buttons in place of the list. On takes each touch, changes this state and then draws everything
 * anew. Voiding works in two steps: Mark only notes the reason, and JournalList_CancelMarked takes
 * the marked documents back when the operator goes back to the sale or has reopened a document.
 */
#include "history/Browser.h"

#include "bill/Chronology.h"
#include "bill/EqualSplit.h"
#include "bill/VoidLog.h"
#include "core/file/DataFolders.h"
#include "customers/DocumentMail.h"
#include "customers/staff/WaiterPicker.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/paper/DuplicatePaper.h"
#include "gui/input/OperatorKey.h"
#include "gui/lists/PickList.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/ZoneText.h"
#include "history/DocumentActions.h"
#include "history/DocumentPaper.h"
#include "history/FilterPad.h"
#include "history/Justificatif.h"
#include "history/Reopening.h"
#include "history/TenderDialog.h"
#include "journal/store/BillRecords.h"
#include "journal/store/JournalFile.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "print/PrintMessages.h"
#include "sale/screen/BillCard.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/WaiterRights.h"
#include "zones/Codes.h"
#include "zones/JournalBrowserZones.h"
#include "zones/Screens.h"

#include <limits>
#include <ranges>
#include <set>

namespace {

constexpr uint8_t CardTouched = 246;
constexpr Msg PartsStillOpen{14, "Not possible now_Need to finalize all"};

class Browser : public Screen {
public:
    explicit Browser(Sale& sale)
        : TheSale(sale), Operator(sale.Bill.CurrentOperator), Waiter(CurrentWaiter(sale.Bill)) {}

private:
    using Zone = JournalBrowserZones;
    static constexpr uint8_t FirstButton = Zone::Mark, LastButton = Zone::Mail;
    // The button's place in a bit mask, with Mark as bit 0: the button two zones after Mark gives
    // 1 << 2 = 4, and an unwanted one gives 0.
    static constexpr uint64_t If(bool wanted, uint8_t button) { return uint64_t{wanted} << (button - FirstButton); }

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Ticked(EventRecord&, TickResult) override;
    void Turn(EventRecord&) override;
    void Leave(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void JournalDocList_ApplyFilter();
    void LookFurther(const std::vector<JournalDocEntry>& found);
    // Rounded up: 25 documents on cards for 12 make (25 + 11) / 12 = 3 pages, and an empty list
    // makes 0.
    size_t Pages() const { return (Shown.size() + Cells.size() - 1) / Cells.size(); }
    void Draw();
    void DrawCard(BillCard&, const char* skin, Point, const ListedDocument&, size_t cell) const;
    void DrawTexts() const;
    uint64_t ListButtons() const;
    uint64_t DocumentButtons(const ListedDocument&) const;
    void Select(ListedDocument&);
    void Unselect();
    // Says which documents must be claimed at the server before they are opened here. Training
    // documents are left out.
    bool IsClaimed(const ListedDocument& document) const {
        return Till_AsksServer() && Store == Journal::Main &&
               (document.IsSale() || document.Event == JournalEvent::HotelCharge);
    }
    void PressInList(uint16_t button);
    void AskDates();
    void PrintList();
    void Act(ListedDocument&, uint16_t button);
    void Mark(ListedDocument&, bool marks);
    void ChangePayments(ListedDocument&);
    void ShowHistory(const ListedDocument&);
    void JournalList_CancelMarked();
    void TellStillSold() const;
    void GoBack();

    Sale& TheSale;
    const uint16_t Operator;
    const WaiterRecord Waiter;
    Journal Store = Journal::Main;
    std::vector<ListedDocument> All;
    DocumentFilter Filter;
    // Points into All, so it must be filled again after All has grown.
    std::vector<ListedDocument*> Shown;
    size_t Page = 0;
    // Null while the list is shown. It points into All as well, which grows only while nothing is
    // chosen.
    ListedDocument* Chosen = nullptr;
    std::deque<BillCard> Cells;
    BillCard Preview;
    std::optional<ButtonSet> Buttons;
};

void Browser::Enter(EventRecord& event) {
    if (Waiter.Training || (event.DoublePress && May(Waiter, Right::AllowTraining))) Store = Journal::Training;
    SaleStatus::ShowMode(Store == Journal::Training);
    SaleView().Hide();
    PosLink_SetSessionValue(Net::SessionValue::LastBillPage, 1);
    const TouchZone area = ScreenLayout_Zone(Zone::Cards);
    // At least one cell, since Pages divides by their number.
    Cells.resize(std::max(area.Code * area.Arg, 1));
    std::vector<ButtonPlace> places;
    // Each button gets its zone as its key too, which is why the handlers can compare KeyId with
    // zone names.
    for (uint8_t zone = FirstButton; zone <= LastButton; ++zone) places.push_back({zone, zone});
    Buttons.emplace(places);
    All = JournalDocList_Load(Store);
    // Whoever may not see all tables is held to their own documents; ListButtons then leaves out
    // the button that could change this.
    if (!May(Waiter, Right::AllTables)) Filter.Waiter = Operator;
    JournalDocList_ApplyFilter();
    Draw();
}

// Or the day was to be closed. If it was, its bills are another day's now, and whoever has marked one reads that.
void Browser::Ticked(EventRecord&, TickResult tick) {
    if (tick == TickResult::BillsErased) GoBack();
}

void Browser::Leave(EventRecord&) {
    // Gives a claimed bill back to the other tills, whichever way the screen is left.
    Unselect();
    PosLink_SetSessionValue(Net::SessionValue::LastBillPage, 0);
    SaleStatus::ShowMode(TheSale.Bill.Training);
    SaleStatus::ShowCustomer(TheSale.Bill); // of the one that is open again
}

void Browser::JournalDocList_ApplyFilter() {
    const auto fill = [&] {
        Shown.clear();
        for (ListedDocument& document : All)
            if (Filter.Passes(document)) Shown.push_back(&document);
    };
    fill();
    Page = 0;
    // Only a search by number goes on into the journal, and only when the loaded documents hold no
    // match.
    if (!Shown.empty() || Filter.Kinds != DocumentKinds::Number) return;
    LookFurther(JournalList_WithNumber(Store, Filter.Number));
    fill();
}

// The list holds the newest documents only.
void Browser::LookFurther(const std::vector<JournalDocEntry>& found) {
    // Remote documents are left out, so that their positions can't hide an entry of this till's
    // own journal.
    std::set<uint32_t> listed;
    for (const ListedDocument& document : All)
        if (!document.IsRemote) listed.insert(document.Bill.JournalPosition);
    // Adding can move the whole vector and leave Shown pointing nowhere. Both ways that lead here
    // fill Shown again before it is next used.
    for (const JournalDocEntry& entry : found)
        if (!listed.contains(entry.Bill.JournalPosition)) All.push_back({entry});
}

void Browser::DrawCard(BillCard& card, const char* skin, Point at, const ListedDocument& document, size_t cell) const {
    // Without its skin a card is not drawn; the rest of the page is.
    if (!card.LoadDocumentSkin(Path("|t\\Generic\\|s", {DataFolder(DataFolders::Icons), skin}), document.State()))
        return;
    const size_t columns = std::max<size_t>(ScreenLayout_Zone(Zone::Cards).Arg, 1);
    // Cells run row by row with a gap of one pixel: with 4 columns, cell 6 stands in column 6 % 4
    // = 2 and row 6 / 4 = 1, both counted from 0.
    at.X += static_cast<int>(cell % columns) * (card.Size().X + 1);
    at.Y += static_cast<int>(cell / columns) * (card.Size().Y + 1);
    // The cell number travels with the touch, and On adds it to the start of the page to find the
    // document. Documents that take back show their amounts with the sign turned.
    card.Draw(at, document.Bill,
              {.Code = CardTouched,
               .Value = static_cast<uint16_t>(cell),
               .Sign = document.TakesBack() ? -1 : 1,
               .Journal = true});
}

void Browser::Draw() {
    // All buttons and cards are hidden first, because the list and the preview share the same
    // corner of the screen.
    Buttons->Show(0);
    Preview.Hide();
    for (BillCard& cell : Cells) cell.Hide();
    const Point corner{ScreenLayout_Zone(Zone::Cards).X0, ScreenLayout_Zone(Zone::Cards).Y0};
    if (Chosen) DrawCard(Preview, "GfePreview", corner, *Chosen, 0);
    // Ends at the last document, so the rest of a last page stays empty.
    for (size_t cell = 0, at = Page * Cells.size(); !Chosen && cell < Cells.size() && at < Shown.size(); ++cell, ++at)
        DrawCard(Cells[cell], "GfeView", corner, *Shown[at], cell);
    Buttons->Show(Chosen ? DocumentButtons(*Chosen) : ListButtons());
    DrawTexts();
}

void Browser::DrawTexts() const {
    const auto write = [](uint8_t zone, const Stringx& text) {
        ZoneText(zone, Zone::Inks, Packing::HighByte).SetText(text);
    };
    CWaiterCursor waiter;
    // Page counts from 0 and is shown from 1; an empty list reads 0/0.
    write(Zone::PageText, Stringx("|i/|i", {Shown.empty() ? 0 : Page + 1, Pages()}));
    write(Zone::DatesText, Filter.HasDates() ? Stringx("|1D - |1D", {Filter.From, Filter.To}) : Stringx(" "));
    write(Zone::FilterText, DocumentFilter_Label(Filter));
    // Blank when no waiter is filtered for, and also when the record can't be read.
    write(Zone::WaiterText, Filter.Waiter && waiter.Read(Filter.Waiter) ? waiter.Name : Stringx(" "));
}

uint64_t Browser::ListButtons() const {
    // The list can be printed only for chosen dates, and only if something is in it.
    return If(May(Waiter, Right::AllTables), Zone::Waiter) | If(true, Zone::Filter) | If(true, Zone::Dates) |
           If(Filter.HasDates() && !Shown.empty(), Zone::PrintList) | If(Page > 0, Zone::Previous) |
           If(Page + 1 < Pages(), Zone::Next);
}

uint64_t Browser::DocumentButtons(const ListedDocument& document) const {
    const TrackRecord& bill = document.Bill;
    // A marked document offers nothing but the way back, so it can't be paid, copied or reopened
    // while it waits to be voided.
    if (document.IsMarked) return If(true, Zone::Unmark);
    // A sale that carries a reason counts as none here, which closes marking, payments, copies and
    // mail to it.
    const bool isSale = document.IsSale() && !bill.ReasonIndex;
    // Two steps: Self is not sold at all, while Whole is sold but not charged, so it can be copied
    // or reopened but has no payments to change.
    const bool isSold = isSale && bill.ServiceMode != BillOffer::Self,
               isCharged = isSold && bill.ServiceMode != BillOffer::Whole;
    // A bill whose first row is fixed text has no items to reopen.
    const bool hasItems = document.HasRows && bill.RowCount && !Is(bill.Row[0], RowType::FixedText);
    const bool isSigned = isSold && document.HasRows && Store == Journal::Main && !Track_AllRowsVatExcluded(bill);
    return If(isSale, Zone::Mark) | If(isCharged && !bill.Paid, Zone::Paid) |
           If(isCharged && bill.Paid, Zone::NotPaid) | If(isCharged && document.HasRows, Zone::Payments) |
           If(isSigned, Zone::Copy) | If(isSigned, Zone::Mail) |
           If(hasItems && (isSold || document.Event == JournalEvent::HotelCharge), Zone::Reopen) |
           If(isSigned && isCharged && May(Waiter, Right::CompleteMenu) && Justificatif_IsAvailable(bill),
              Zone::MealNote) |
           If(Waiter.Manager && Chrono_IsEnabled(bill.Kind), Zone::History);
}

void Browser::Turn(EventRecord& event) {
    // Checked on each turn: once the operator key is gone, the screen closes as with Back, and
    // marked documents are voided. Running keeps this from starting again after the screen has
    // been left.
    if (event.Running && !OperatorKey_Check()) GoBack();
}

void Browser::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return GoBack();
    // With a preview open, a touch on it closes it. Otherwise the place in Shown is reckoned from
    // the page: on Page 2 with 12 cells, cell 5 is document 2 * 12 + 5 = 29.
    case CardTouched: Chosen ? Unselect() : Select(*Shown.at(Page * Cells.size() + event.KeyId)); break;
    case EventCode::Button: Chosen ? Act(*Chosen, event.KeyId) : PressInList(event.KeyId); break;
    default: return;
    }
    // Not drawn when the action has led to another screen.
    if (event.Running) Draw();
}

// No other till may work on it meanwhile.
void Browser::Select(ListedDocument& document) {
    const DocumentId id = document.Id();
    // The claim comes before the journal is read again, so that no other till changes the document
    // in between.
    if (IsClaimed(document) && !PosLink_Claim(id.Type, id.Terminal, id.Number))
        return Tell(SaleSays::NotNow, {Word("another till has this bill")});
    // Since the list was made it may have been taken back there, or paid otherwise.
    const bool isOwn = !document.IsRemote && !document.IsMarked;
    const auto now =
        isOwn ? Journal_ReadEntryAt(Journal_Path(Store), Store, document.Bill.JournalPosition) : std::nullopt;
    if (now) static_cast<JournalDocEntry&>(document) = *now;
    // After the reading above, since DocumentButtons needs the rows of what stands there now.
    ListedDocument_FetchRows(document);
    Document_Seen(document.Bill);
    Chosen = &document;
}

void Browser::Unselect() {
    // Called for each chosen document, also for one that needed no claim.
    if (Chosen) PosLink_ReleaseClaim();
    Chosen = nullptr;
}

void Browser::PressInList(uint16_t button) {
    switch (button) {
    // The page is not checked here: ListButtons shows Previous only after the first page and Next
    // only before the last. Both return early, because filtering anew would go back to the first
    // page.
    case Zone::Previous: --Page; return;
    case Zone::Next: ++Page; return;
    case Zone::PrintList: PrintList(); break;
    case Zone::Filter: DocFilterPad_Run(Filter); break;
    case Zone::Dates: AskDates(); break;
    case Zone::Waiter:
        // 0 means that the choice was given up and leaves the filter alone. EveryWaiter is stored
        // as 0, which the filter takes as no restriction.
        if (const uint16_t waiter = WaiterPicker_RunForJournal(true))
            Filter.Waiter = waiter == EveryWaiter ? 0 : waiter;
    }
    JournalDocList_ApplyFilter();
}

std::optional<uint32_t> AskDay(const char* title) { // as yymmdd
    const auto typed = Keyboard_Ask({.Title = Word(title), .Mode = KeyMode::Date, .Page = KeyboardPage::Digits});
    if (!typed) return {};
    const auto day = static_cast<uint32_t>(typed->Value);
    // Turns ddmmyy round so that days compare as numbers: 250324 gives 24 * 10000 + 3 * 100 + 25 =
    // 240325.
    return day % 100 * 10000 + day / 100 % 100 * 100 + day / 10000;
}

// Without a first day, all days.
void Browser::AskDates() {
    const uint32_t from = AskDay("From (ddmmaa)").value_or(0);
    // Giving up the first question clears the dates too; giving up the second one leaves them as
    // they were.
    if (from == 0) return Filter.ForgetDates();
    const auto to = AskDay("To (ddmmaa)");
    if (!to) return;
    Filter.From = from;
    // A last day before the first is raised to it, so the range holds at least one day.
    Filter.To = std::max(from, *to);
    // What is printed has a sum. A client has heard of all from its server.
    if (!Till_IsClient()) LookFurther(JournalList_Fill(Store, std::numeric_limits<int>::max()));
}

void Browser::PrintList() {
    const Stringx forms[] = {Word("Totals only"), Word("With payments"), Word("With all lines")};
    const auto form = PickList(forms, {.Title = Word("Documents")});
    if (!form) return;
    // Totals need no rows, so they are fetched only for the two longer forms.
    if (*form != 0)
        for (ListedDocument* document : Shown) ListedDocument_FetchRows(*document);
    // The choice is added to ListForm::Lines, so the texts above must stand in the order of that
    // enumeration. After printing, the dates are dropped and the caller filters anew.
    if (JournalBrowser_PrintList(Shown, static_cast<ListForm>(static_cast<int>(ListForm::Lines) + *form)))
        Filter.ForgetDates();
}

void Browser::Act(ListedDocument& document, uint16_t button) {
    switch (button) {
    case Zone::Mark:
    case Zone::Unmark: return Mark(document, button == Zone::Mark);
    case Zone::Payments: return ChangePayments(document);
    case Zone::History: return ShowHistory(document);
    case Zone::Copy: JournalBrowser_PrintDuplicate(document.Bill, Operator); return;
    case Zone::Mail: document.Bill.CurrentOperator = Operator; return Customer_SendDocByEmail(document.Bill);
    case Zone::Paid:
    case Zone::NotPaid:
        if (!Document_SetPaid(document, button == Zone::Paid)) Tell(SaleSays::Failure);
        return;
    case Zone::Reopen:
        // This way out does not pass through GoBack, so what is marked is voided here.
        if (MayOrTell(TheSale, Right::LastBillRecovery) && JournalBrowser_ReopenDocument(TheSale, document))
            JournalList_CancelMarked();
        return;
    case Zone::MealNote:
        if (Track_HasTakenBack(TheSale.Bill)) // the proof takes its place
            return Tell(SaleSays::NotNow, {Word("close or send this bill first")});
        // Only the stored part of the open bill is replaced, as the proof screen works on the
        // sale's own bill.
        static_cast<StoredTrack&>(TheSale.Bill) = document.Bill;
        return Screen_GoTo(TheSale.Event, Screens::Justificatif);
    }
}

// The parts of a split bill go together.
void Browser::Mark(ListedDocument& document, bool marks) {
    if (!MayOrTell(TheSale, Right::VoidRefund)) return;
    const uint16_t split = document.Bill.SplitId;
    // Checked only when marking: a mark can be taken off although a part is open again.
    if (marks && split && Track_FindBySplitId(document.Bill.Kind, split)) return Tell(PartsStillOpen);
    // 0 means that no reason was chosen, and then nothing is marked. Unmarking uses the same 0 to
    // wipe the reason.
    const uint16_t reason = marks ? ListScreen_Run(Word("Void/refund"), true) : 0;
    if (marks && !reason) return;
    for (ListedDocument& other : All) {
        // With split number 7, each listed sale that bears 7 is marked along with this one. With 0
        // the bill was not split, and only the document itself is meant.
        if (&other != &document && !(split && other.Bill.SplitId == split && other.IsSale())) continue;
        // A part that was never selected may still be without its rows.
        if (marks) ListedDocument_FetchRows(other);
        other.IsMarked = marks;
        other.Bill.VoidReason = reason;
    }
}

void Browser::ChangePayments(ListedDocument& document) {
    if (document.OnAccount) return Tell(SaleSays::NotNow, {Word("the bill is on account")});
    if (document.Bill.SlipChange && Setup().BonusTicket) return Tell(SaleSays::NotNow, {Word("Bonus Ticket")});
    const auto change = TenderDialog_Run(document.Bill, Operator); // who signs for it, whoever the sale counts for
    // Nothing is told when the dialog was given up or the change went through; only a refused
    // change goes on to the message.
    if (!change || Document_ChangePayments(document, *change)) return;
    const bool isPrepaid = AnyRow(document.Bill, Payment_IsCard); // whose money comes back when the bill is reopened
    Tell(SaleSays::NotNow, {isPrepaid ? Dict_Text({Diz_Card, "Cash Less"}) : Stringx("")});
}

void Browser::ShowHistory(const ListedDocument& document) {
    const TrackRecord& bill = document.Bill;
    const DocumentId id = document.Id();
    EventRecord& event = TheSale.Event;
    const bool hasDocument = document.Event != JournalEvent::SpecialBill;
    event.TrackKind = bill.Kind;
    event.TrackNumber = bill.Number;
    // A special bill has no document number, so it is looked up by its opening time.
    Screen_Post(event, Screens::Chronology, 0, id.Terminal, id.Type, hasDocument ? id.Number : +bill.OpenTime);
}

// The oldest first, as they were sold. One that another till has taken back meanwhile is named at the end.
void Browser::JournalList_CancelMarked() {
    for (ListedDocument& document : All | std::views::reverse) {
        if (!document.IsMarked) continue;
        // The probe comes before anything is taken back, so a document that can't be taken back
        // now is left as it was.
        const bool isHeard = Print_Tell(Document_ProbeTakingBack(document));
        const auto paper = isHeard ? Document_TakeBack(document, Operator) : std::nullopt;
        // Without a result the mark stays, and TellStillSold finds the document by it.
        document.IsMarked = !paper;
        // After a failure the loop goes on only if the server says that this document no longer
        // stands. If it does stand, or no answer came, the loop stops and the later ones keep
        // their marks.
        if (paper)
            Print_Tell(*paper);
        else if (!isHeard || Document_StandsAtServer(document.Id()) != false)
            break;
    }
    if (std::ranges::any_of(All, &ListedDocument::IsMarked)) TellStillSold();
}

// The printer's trouble doesn't say so: a bill can be cancelled without its paper.
void Browser::TellStillSold() const {
    std::string names;
    for (const ListedDocument& document : All | std::views::reverse)
        if (document.IsMarked) names.append(names.empty() ? "" : ", ").append(Card_Document(document.Bill).View());
    Tell(SaleSays::Failure, {Stringx("|t: |t", {Word("Void/refund"), Stringx(names)})});
}

void Browser::GoBack() {
    // Must come first, while the documents and their marks still exist.
    JournalList_CancelMarked();
    Screen_GoTo(TheSale.Event, Screens::Sales);
}

} // namespace

void JournalBrowser_Screen(Sale& sale) {
    // The browser opens only while the current bill has no rows, since some of its actions write
    // into that bill.
    if (sale.Bill.RowCount == 0) return Browser(sale).Run(sale.Event);
    Tell(SaleSays::NotNow, {Word("close or send this bill first")});
    Screen_GoTo(sale.Event, Screens::Sales);
}

// The browser is this till's history of bills.
void BillHistory_Screen(Sale& sale) {
    SystemData_SetHistoryFlag(false);
    sale.Event.NextScreen = Screens::JournalBrowser;
}
