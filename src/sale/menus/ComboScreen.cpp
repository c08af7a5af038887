/*
 * Runs the choice of menu parts as a popup over the sales screen. It borrows that screen's key
 * page and puts it back at the end. Parts is a Sale that stands on Work.Staging, so the ordinary
 * order handlers work on staged rows instead of the bill. Offer asks Work.Next for the first open
 * place and fills the keys with its choices; a key leads through Choose and Sell to new rows and
 * back to Offer, until no place is left and the closing button appears.
 */
#include "sale/menus/ComboScreen.h"

#include "bill/RowOrder.h"
#include "bill/stock/StockControl.h"
#include "core/board/Buzzer.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/keys/KeyPages.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/Button.h"
#include "sale/keypages/KeyLayerFill.h"
#include "sale/order/CourseKey.h"
#include "sale/order/ItemEntry.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/selection/ChoiceLists.h"
#include "sale/selection/MenuSelectionScreen.h"
#include "zones/Codes.h"
#include "zones/ComboKeys.h"
#include "zones/Theme.h"

namespace {

enum : uint16_t { DeleteButton = 52, QuantityButton = 225, LaterButton = 1003 };
constexpr Point QuantityPlace{892, 147};
constexpr Msg WithoutCourse{39, "Without |t_Continue ?"};

// The order list of the sales screen stays, with its touches, and shows the parts.
class ComboScreen : public Popup<bool> {
public:
    ComboScreen(KeypadLayoutRecord& page, ComboWork& work)
        : Popup(WholeArea, 0, true), Page(page), Before(page), Panel(page),
          Work(work), Parts{Event, work.Staging, work.Entry} {
        Event.KeyLayerPanel = &page;
        Panel.StockOf = [](uint16_t item) { return +StockControl_GetLevel(item).Available; };
    }
    ~ComboScreen() override { Page = Before; }

    bool Compose() {
        // A page that cannot be loaded counts as cancelled.
        if (!Panel.Load(KeyPage_Number(KeyPage::Combo), PanelStyle::Choices)) return false;
        const Rect erase = Page.Keys[ComboKeys::Delete].Place;
        Delete.Create({DeleteButton, {erase.X0, erase.Y0, 0, 0}, 0, Panel.PictureFile("bttDelete.bmp")});
        Quantity.Create({QuantityButton, {QuantityPlace.X, QuantityPlace.Y, 0, 0}, 0, Panel.PictureFile("bttQnt.bmp")});
        Quantity.Show(Work.Portions.size() > 1);
        Write(ComboKeys::Name, Work.Name, Theme::Soft, 'L');
        Write(ComboKeys::Price, Work.PriceText, Theme::Soft, 'R');
        Offer();
        return Run();
    }

private:
    void On(EventRecord& event) override {
        StatusBar.Refresh();
        // Checked at each event: without the operator key the choice is cancelled at once.
        if (!OperatorKey_Check()) return Close(false);
        // A touched key becomes the command it stands for, so that the switch below handles it
        // like a command that arrives directly.
        if (const KeypadKey* key = event.Code == EventCode::PanelKey ? Page.Key(event.KeyChar) : nullptr) {
            event.Code = static_cast<uint8_t>(key->Kind);
            event.KeyId = key->LowValue();
        }
        // The old code moves into KeyId and the event becomes a button, so Press can offer it to
        // TurnPage and, if that does not take it, to Reg_ScrollKey.
        if (event.Code == ZoneCode::PageUp || event.Code == ZoneCode::PageDown)
            event.KeyId = std::exchange(event.Code, EventCode::Button);
        if (event.Code == EventCode::Button) return Press(event);
        switch (static_cast<Command>(event.Code)) {
        case Command::Item: return Choose(event.KeyId);
        case Command::Modifier: return event.KeyId ? AddToItem() : OfferModifiers();
        case Command::CookingInstruction:
            // With key 0 a marked instruction is exchanged. If there is none, or that fails, the
            // key adds to the item in hand.
            return event.KeyId == 0 && HasMarkedDegree() && MenuSelect_ChangeMarked(Parts) ? Offer() : AddToItem();
        case Command::Condiment: return AddToItem();
        case Command::CourseLevel: Reg_CourseLevelKey(Parts); return OrderView_Refresh(Parts);
        case Command::RowTouched: return MarkRow(event.Arg);
        case Command::Done: return Finish();
        case Command::LinkPage: return Close(false);
        default: return;
        }
    }

    void Press(const EventRecord& event) {
        if (Panel.TurnPage(event)) return;
        switch (event.KeyId) {
        case DeleteButton: Work.DropMarked(); return Offer();
        case QuantityButton: return AskQuantity();
        case LaterButton: return Choose(0);
        case CKeyLayerPanel::EnterButton: return Offer();
        default: Reg_ScrollKey(Parts);
        }
    }

    void AskQuantity() {
        // Without an open place there is nothing to count. No answer keeps the number set before.
        const int open = Turn ? Work.PortionsOpen(*Turn) : 0;
        if (open) Times = AskNumber(Stringx("1..|i", {open}).CStr(), 1, open).value_or(Times);
    }

    void Choose(uint16_t item) { // 0: later
        Track_ClearMarks(Work.Staging);
        // Times serves one choice and falls back to 1. With three open portions and Times 2, the
        // first two get the item and Turn ends on the third. A choice that fills no place ends the
        // loop.
        for (int left = std::exchange(Times, 1); left > 0 && Turn; --left) {
            if (!(item ? Sell(item) : Work.LeaveOpen(*Turn))) break;
            Turn = Work.Next();
        }
        const auto comesEarlier = [](const TrackRow& a, const TrackRow& b) { return a.Course < b.Course; };
        // A later choice can have an earlier course, for instance when a deleted starter is chosen
        // again. Only then are the rows regrouped.
        if (!std::ranges::is_sorted(Rows(Work.Staging), comesEarlier)) Track_RegroupCourses(Work.Staging);
        Offer();
    }

    // Success is read from the number of open portions, not from the result. Prepare must come
    // before the entry, so that new rows carry link group and position, and TakeRows after it,
    // since a row without Parts fills no place.
    bool Sell(uint16_t item) {
        const int open = Work.PortionsOpen(*Turn);
        Work.Prepare(*Turn);
        Event.KeyId = item;
        const ItemResult result = Reg_EnterPlu(Parts, false);
        if (result == ItemResult::NotInStock) Buzzer_BeepLong();
        TellItem(Parts, result);
        Work.TakeRows(*Turn);
        return Work.PortionsOpen(*Turn) < open;
    }

    void MarkRow(int line) {
        const int row = SaleView().RowAt(line);
        // Touching a course row marks nothing.
        if (row >= 0 && !Is(Work.Staging.Row[row], RowType::Course)) Reg_TouchRow(Parts);
        Delete.Show(Work.Staging.MarkedCount);
    }

    bool HasMarkedDegree() const { // another one takes its place
        return AnyRow(Work.Staging, [](const TrackRow& row) { return row.Marked && Is(row, RowType::Instruction); });
    }

    // Whoever only meant to confirm his starter would lose what the guest pays for. A course that is asked for alone is
    // declined so.
    void Finish() {
        if (!Turn || !Work.IsWholeMenu() || Confirm(WithoutCourse, {Turn->Level->Name})) Close(true);
    }

    // The search runs backwards from the marked row, so a marked modifier leads to the dish above
    // it.
    int ItemInHand() const { // the marked one, else the last
        const int marked = Track_FirstMarkedRow(Work.Staging);
        return Track_FindTypeBackward(Work.Staging, RowType::Item, marked < 0 ? RowRoom : marked);
    }

    void OfferModifiers() {
        CPluCursor item;
        const int row = ItemInHand();
        if (row < 0 || !item.Read(Work.Staging.Row[row].Item)) return Tell(SaleSays::WrongSequence);
        Panel.Fill(KeyLayer_Modifiers(Item_HasCondiments(item)));
        // The enter button leads through Press back to Offer, and so to the parts of the open
        // level.
        Panel.ShowEnter(true);
    }

    // The keys work on the last item, so that in hand goes to the end meanwhile.
    void AddToItem() {
        TrackRecord& bill = Work.Staging;
        const int row = ItemInHand();
        if (row < 0) return Tell(SaleSays::WrongSequence);
        const TrackRow item = bill.Row[row];
        Track_ClearMarks(bill);
        // With the rows soup, its modifier and steak, and the soup in hand, this gives steak,
        // soup, modifier. The item was copied first because its row moves here; regrouping below
        // puts the courses in order again.
        std::rotate(bill.Row + row, bill.Row + EndOfRun(bill, row, AttachedRows), bill.Row + bill.RowCount);
        Work.Entry.LinkGroup = item.LinkGroup;
        Work.Entry.LastQuantity = item.Quantity;
        Work.Entry.LastAmount = item.Amount;
        Work.Entry.VatCode = item.VatCode;
        Work.Entry.Record = Event.KeyId;
        const auto command = static_cast<Command>(Event.Code);
        if (command == Command::Modifier) Reg_ModifierKey(Parts, true);
        if (command == Command::CookingInstruction) Reg_CookingInstructionKey(Parts);
        if (command == Command::Condiment) Order_AddLineChecked(Parts, LineKind::Condiment);
        Work.JoinFollowers();
        Track_RegroupCourses(bill);
        Offer();
    }

    void Offer() {
        // Next may add rows for automatic levels, so it is called before the order list is
        // redrawn.
        Turn = Work.Next();
        App.Hold(true);
        Delete.Show(false);
        Panel.ShowEnter(false);
        Complete.Hide();
        Panel.Fill(Turn ? Turn->Level->Choices : std::vector<PanelEntry>());
        Write(ComboKeys::Level, Title(), Theme::White, 'L');
        if (!Turn) {
            const Rect place = Page.Keys[ComboKeys::Complete].Place;
            const ZoneEvent done{static_cast<uint8_t>(Command::Done)};
            Complete.Create({0, {place.X0, place.Y0, 0, 0}, 0, Panel.PictureFile("bttClose.bmp"), {}, done});
            Complete.Show();
        }
        OrderView_ScrollToEnd(Parts);
        OrderView_Refresh(Parts);
        App.Hold(false);
    }

    // For the second of three portions, a level named Dessert gives "Dessert (2/3)". A single
    // portion gets the bare name.
    Stringx Title() const {
        if (!Turn) return " ";
        if (Work.Portions.size() == 1) return Turn->Level->Name;
        return Stringx("|t (|i/|i)", {Turn->Level->Name, Turn->Portion + 1, static_cast<int>(Work.Portions.size())});
    }

    void Write(uint8_t key, const Stringx& text, Colour ink, char align) const {
        const int size = key == ComboKeys::Level ? 38 : 28;
        DrawInBox(ClassCApp::ScreenLayer, Page.Keys[key].Place, text.View(),
                  {{Face::Impact, size}, ink, Theme::Tray, align, 'C'}, Breaks::Never);
    }

    KeypadLayoutRecord& Page;
    // The page as it was before Compose loads another one into the same record. The destructor
    // writes it back.
    const KeypadLayoutRecord Before;
    CKeyLayerPanel Panel;
    ComboWork& Work;
    Sale Parts;
    // Points into Work.Levels, which must not be rebuilt while the screen is open.
    std::optional<ComboWork::Turn> Turn;
    int Times = 1; // portions that get the next choice
    CButton Delete, Quantity, Complete;
};

} // namespace

bool ComboCompose_Screen(Sale& sale, ComboWork& work) {
    // Without a key page to borrow there is nothing to choose on, and that counts as cancelled.
    return sale.Event.KeyLayerPanel && ComboScreen(*sale.Event.KeyLayerPanel, work).Compose();
}
