/*
 * Ends a key that can't do its job: the reason is said and false comes back, so that a key can
 * return the call itself as its own result. TellItem maps the outcome of selling an item onto such
 * an ending and gives true for the two Done results alone. The other helpers choose the reason
 * from the state of the bill or of a row.
 */
#include "sale/screen/KeyMessages.h"

#include "data/bill/RowMarks.h"
#include "data/items/PluCursor.h"
#include "data/system/Dictionary.h"
#include "gui/screen/EventRecord.h"
#include "sale/order/ItemEntry.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/WaiterRights.h"

bool Refuse(Sale& sale, const Msg& why, Args args) {
    // The texts in args were formatted by the caller before this reset, so NotInStock can still
    // name the quantity that was typed.
    Reg_ResetEntry(sale.Event, sale.Entry);
    Tell(why, args);
    return false;
}

bool Refuse(Sale& sale, StatusText why) {
    App_ShowMessage(sale.Event, why);
    return false;
}

bool RefusePayment(Sale& sale) {
    // With rows on the bill nothing more is owed; without rows there is nothing to pay for yet.
    if (sale.Bill.RowCount) return Refuse(sale, KeySays::PaidAlready);
    return Refuse(sale, SaleSays::NotNow, {Word("touch the item first")});
}

const Msg& WhyUnpriced(const TrackRow& row) {
    return row.Timed && row.TimerRuns ? KeySays::TimeRuns : KeySays::NeedsPrice;
}

bool RefuseMarked(Sale& sale, const Msg& why, Args args) {
    Track_ClearMarks(sale.Bill);
    OrderView_Refresh(sale);
    return Refuse(sale, why, args);
}

bool TellItem(Sale& sale, ItemResult result) {
    switch (result) {
    case ItemResult::Done:
    case ItemResult::DoneWithoutPrice: return true;
    case ItemResult::NotFound: {
        CPluCursor item; // that was switched off while its key was on the screen
        // The record may be gone as well: then its number stands in for the name, as in PLU #12.
        const bool isThere = item.Read(sale.Entry.Record);
        const Stringx number("|t #|i", {Word("PLU"), sale.Entry.Record});
        return Refuse(sale, SaleSays::CannotFind, {isThere ? item.Name : number});
    }
    case ItemResult::BillFull: return false; // has been said
    case ItemResult::PriceTooHigh: return Refuse(sale, SaleSays::PriceTooHigh);
    case ItemResult::PriceNotAllowed: return TellNotAllowed(sale, Right::ChangePrice);
    case ItemResult::NotInStock: return Refuse(sale, KeySays::NotInStock, {Stringx(" (|i)", {sale.Entry.Quantity})});
    case ItemResult::NeedsPrice: return Refuse(sale, KeySays::NeedsUnitPrice);
    case ItemResult::NoTare: return Refuse(sale, KeySays::TareRefused);
    case ItemResult::NoUnit:
        return Refuse(sale, SaleSays::CannotFind, {Dict_Text({Diz_SystemSetting, "Weight From Barcode"})});
    case ItemResult::QuantityTooHigh: return Refuse(sale, SaleSays::NotNow, {Word("too many for one line")});
    // Leaves the switch for the general refusal below, as would a result that has no case here.
    case ItemResult::Refused: break;
    }
    return Refuse(sale, SaleSays::ValueRefused);
}
