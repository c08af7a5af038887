/*
 * Asks for the weight of an item by keys and writes it to the bill as a modifier line.
 * ItemKeypad_Run finds the item, opens the keypad over the key page in use, and turns the answer
 * into an order line. In the keypad, digits build a number and a touched measure closes it with
 * that number; Done without digits leaves the weighing for later. Modifier 0 stands for cancelled
 * throughout.
 */
#include "sale/pick/ItemKeypad.h"

#include "core/board/Buzzer.h"
#include "data/bill/RowSearch.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeyPages.h"
#include "data/system/Dictionary.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/StatusBar.h"
#include "sale/keypages/KeyLayerFill.h"
#include "sale/order/ItemEntry.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/SaleMessages.h"
#include "zones/MeasuresKeys.h"

namespace {

constexpr uint32_t MostTyped = 99'999;
constexpr uint16_t WeighedLater = 0xFFFF; // as a modifier

struct Weight {
    uint16_t Modifier = 0; // 0: cancelled
    uint32_t Count = 0;    // of its units
};

class ItemKeypad : public Popup<Weight> {
public:
    // The keypad borrows the caller's page: Ask loads another one into it, and the destructor puts
    // the copy in Before back. Before has to be copied ahead of any Load, or the sale screen would
    // keep the keypad's keys.
    explicit ItemKeypad(KeypadLayoutRecord& page) : Page(page), Before(page), Panel(page) {
        Event.KeyLayerPanel = &page;
    }
    ~ItemKeypad() override { Page = Before; }

    Weight Ask(const CPluCursor& item, int pieces) {
        std::vector<PanelEntry> measures = KeyLayer_Measures(item);
        // Without measures a number would have no unit, so this is told and counts as cancelled.
        if (measures.empty()) Tell(SaleSays::CannotFind, {Word("Modifier")});
        if (measures.empty() || !Panel.Load(KeyPage_Number(KeyPage::Items), PanelStyle::Choices)) return {};
        Panel.Fill(std::move(measures));
        // What is typed holds for each of them: who has weighed two fish together must see that.
        const Stringx name = pieces > 1 ? Stringx("|i x |t", {pieces, item.Name}) : item.Name;
        DrawInBox(0, Page.Keys[MeasuresKeys::Name].Place, name.View(),
                  {{Face::Impact, 36}, Page.FieldTextColour, NoColour, 'C', 'C'}, Breaks::Words);
        return Run();
    }

private:
    void On(EventRecord& event) override {
        StatusBar.Refresh();
        if (!OperatorKey_Check()) return Close({});
        // An event without a code may carry a key of the keyboard; the keys of the panel go
        // through the page below.
        if (event.Code == EventCode::None && Event_ReadAnswer(event)) return OnTyped(Event_TypedKey(event));
        const KeypadKey* key = event.Code == EventCode::PanelKey ? Page.Key(event.KeyChar) : nullptr;
        if (!key) return;
        // The event takes over the key's command and value, as TurnPage gets the event and not the
        // key.
        event.Code = static_cast<uint8_t>(key->Kind);
        event.KeyId = key->LowValue();
        switch (key->Kind) {
        case Command::Digit: return Type(static_cast<char>(event.KeyId));
        case Command::Clear: return Show(0);
        case Command::Modifier: return Typed ? Close({event.KeyId, Typed}) : Buzzer_BeepLong(); // none weighs nothing
        case Command::Done: return Typed ? Tell(SaleSays::WrongSequence) : Close({WeighedLater, 0}); // of which unit?
        case Command::LinkPage: return Close({});
        default: Panel.TurnPage(event);
        }
    }

    void OnTyped(uint8_t key) { // on a keyboard
        if (key >= '0' && key <= '9') return Type(static_cast<char>(key));
        if (key == Key::Backspace) return Show(Typed / 10);
        if (key == Key::Escape) Close({});
    }

    // Takes a digit only while the number stays within five places: 9999 and 9 give 99999, but
    // after 12345 a further digit is ignored. The double zero enters one zero by calling itself
    // and the other by going on, so 12 becomes 1200 and 1234 only 12340.
    void Type(char digit) {
        constexpr char twoZeros = ':';
        if (digit == twoZeros) Type(digit = '0');
        if (Typed * 10 <= MostTyped) Show(Typed * 10 + (digit - '0'));
    }

    // Zero is drawn as a blank, which also wipes the number that stood there.
    void Show(uint32_t number) {
        Typed = number;
        DrawInBox(0, Page.Keys[MeasuresKeys::Number].Place, number ? Stringx("|l", {number}).View() : " ",
                  {{Face::Impact, 40}, Page.FieldTextColour, Page.FieldBackColour, 'R', 'C'}, Breaks::Never);
    }

    KeypadLayoutRecord& Page;
    const KeypadLayoutRecord Before;
    CKeyLayerPanel Panel;
    uint32_t Typed = 0;
};

} // namespace

bool ItemKeypad_Run(Sale& sale, uint16_t row) {
    TrackRecord& bill = sale.Bill;
    RegEntry& entry = sale.Entry;
    const bool replaces = row != LineRequest::AtEnd;
    // For a waiting row the search goes back from that row to the item it belongs to; otherwise it
    // starts at the end of the bill.
    const int weighed = Track_FindTypeBackward(bill, RowType::Item, replaces ? row : RowRoom);
    CPluCursor item;
    if (weighed < 0 || !item.Read(bill.Row[weighed].Item) || !sale.Event.KeyLayerPanel) return false;
    // A copy, because adding the line may change the rows, and the item as it was is needed again
    // for Row_JoinItem.
    const TrackRow sold = bill.Row[weighed];
    const Weight weight = ItemKeypad(*sale.Event.KeyLayerPanel).Ask(item, sold.Quantity);
    if (weight.Modifier == 0) return false;

    entry.LastQuantity = sold.Quantity;
    entry.VatCode = sold.VatCode;
    entry.Number = weight.Modifier;
    // 125 typed becomes 125,000. The most that can be typed gives 99,999,000, which still fits in
    // 32 bits. A weight left for later gives 0.
    entry.Price = weight.Count * 1000;
    const LineResult result = Order_AddLineChecked(sale, LineKind::Modifier, row);
    // Cleared whether or not the line was added, so that the next entry does not start with this
    // modifier and weight.
    entry.Number = entry.Price = 0;
    if (result != LineResult::BillFull) Order_TellRefusal(result, "");
    if (!LineAdded(result)) return false;
    if (!replaces) return true;
    // Only a replaced row has to be joined to its item again; a line added at the end is left as
    // Order_AddLineChecked made it.
    Row_JoinItem(bill.Row[row], sold);
    Row_TellLowerKiloPrice(bill, weighed);
    return true;
}
