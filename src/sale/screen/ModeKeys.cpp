/*
 * Runs keys that ring up nothing themselves but change the mode of the sale, the open bill's
 * extras, or what is printed and opened. Where a key has variants, Event.KeyId tells them apart,
 * sometimes with the typed entry in its place. Rights and the state of the bill are checked before
 * anything is changed; after that come the chronology and the display, where the key has them.
 * False means that the key was refused; a question that the operator leaves unanswered still
 * counts as done.
 */
#include "bill/BillJoin.h"
#include "bill/Chronology.h"
#include "bill/SalesDesk.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/CheckDigits.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "fiscal/files/IdentityChecks.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "print/PrintMessages.h"
#include "print/devices/CashDrawer.h"
#include "sale/close/Closing.h"
#include "sale/pay/Payments.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/PriceLists.h"
#include "zones/Screens.h"

namespace {

// Typed, or that of the key.
uint32_t Wanted(const Sale& sale) { return sale.Entry.Number ? sale.Entry.Number : sale.Event.KeyId; }

// Two switches in one. With alsoWaiter the waiter's own record is flipped and stored, and the bill
// follows it. Without it only the bill is flipped, and a waiter who is marked as learning stays in
// training whichever way the key would turn it.
bool SwitchTraining(Sale& sale, bool alsoWaiter) {
    if (!MayOrTell(sale, Right::AllowTraining)) return false;
    const bool isLockedAway = IsTableBill(sale.Bill) && !alsoWaiter; // only who learns opens a practised table again
    if (sale.Bill.RowCount || Track_HasTakenBack(sale.Bill) || isLockedAway)
        return Refuse(sale, SaleSays::NotNow,
                      {Word("close or send this bill first")}); // what was ordered is true, or it isn't
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);
    if (alsoWaiter) {
        waiter.Record.Training = !waiter.Record.Training;
        // Stored before the bill is touched: when this fails the sale keeps the mode it had.
        if (!MasterEdit<WaiterRecord>::Store(waiter.Number, waiter.Record)) return Refuse(sale, SaleSays::Failure);
    }
    const bool practises = !alsoWaiter && !sale.Bill.Training;
    sale.Bill.Training = waiter.Record.Training || practises; // who learns sells nothing true
    SaleStatus::ShowMode(sale.Bill.Training);
    return true;
}

// Sets among how many guests the amount due is shared on the screen. Nothing typed, or a typed
// zero, takes the covers of the bill, and at least 1, because OrderView divides by this number.
// The upper limit is tested before the value is narrowed to 16 bits.
bool SetSplitCovers(Sale& sale) {
    const uint32_t covers = sale.Entry.Number ? sale.Entry.Number : std::max<uint32_t>(sale.Bill.Covers, 1);
    if (covers > MostCovers) return Refuse(sale, SaleSays::ValueRefused);
    sale.Bill.SplitCovers = static_cast<uint16_t>(covers);
    OrderView_Refresh(sale);
    return true;
}

// What was typed goes first, then the record already in the entry, then the first marked row that
// is an item or a combo menu. 0 means that no item is in question.
uint16_t ItemInQuestion(const Sale& sale) {
    if (sale.Entry.Number || sale.Entry.Record)
        return static_cast<uint16_t>(sale.Entry.Number ? sale.Entry.Number : +sale.Entry.Record);
    constexpr RowTypes items{RowType::Item, RowType::ComboMenu};
    const int row = FindRow(sale.Bill, [&](const TrackRow& r) { return r.Marked && items(r); });
    return row >= 0 ? +sale.Bill.Row[row].Item : 0;
}

bool ShowItemInfo(Sale& sale) {
    const uint16_t number = ItemInQuestion(sale);
    if (number == 0) { // the next item key tells
        // The entry is not reset on this path, since the request waits in it for the next key.
        // Keys that are switched off answer too, so that their items can be looked up.
        sale.Entry.ItemInquiry = 1;
        sale.Event.DisabledKeysToo = true;
        return true;
    }
    // The number has been copied out by now; resetting the entry or clearing the marks earlier
    // would lose it.
    Reg_ResetEntry(sale.Event, sale.Entry);
    Track_ClearMarks(sale.Bill);
    CPluCursor item;
    if (!item.Read(number)) return Refuse(sale, SaleSays::CannotFind, {Stringx("|t #|i", {Word("PLU"), number})});
    sale.Event.KeyId = number;
    Screen_GoTo(sale.Event, Screens::ItemInformation);
    return true;
}

// Of an Italian, or of a company there or in France.
bool IsTaxIdentifier(const Stringx& text) {
    // One match out of the three is enough; the French check gets the text without its country
    // letters.
    return TaxCode_IsValid(text.View()) || VatNumber_IsValid(text.View()) ||
           FrenchVat_IsValid(FrenchVat_WithoutCountry(text));
}

// A drawer that belongs to another till stays shut.
bool MayOpen(const WaiterRecord& waiter, int drawer) {
    // DrawerMode is compared as a whole and not bit by bit, so a waiter has one drawer or none: 2
    // opens drawer 1, 4 opens drawer 2. DrawerTerminal 0 ties him to no till. A manager is excused
    // from the till, but not from the mode.
    constexpr uint8_t firstDrawer = 2, secondDrawer = 4;
    const bool isHere = waiter.DrawerTerminal == 0 || waiter.DrawerTerminal == Setup().PosNumber;
    if (!isHere && !waiter.Manager) return false;
    return waiter.DrawerMode == (drawer == 1 ? firstDrawer : secondDrawer);
}

} // namespace

// Lists are counted from 1 on keys and in the chronology, from 0 in PriceLevel: key 3 chooses
// level 2. An event with PriceListRight needs no right of the waiter, and it, like a key that
// captures, changes the list in force for the till; otherwise the choice is made for this bill.
bool Reg_PriceListKey(Sale& sale) {
    if (!sale.Event.PriceListRight && !MayOrTell(sale, Right::ChangePriceList)) return false;
    // The old list is read before the choice is made, or the chronology could not tell what was
    // replaced.
    const uint32_t list = Wanted(sale), before = SystemData.PriceLevel + 1;
    if (list == 0) return Refuse(sale, KeySays::NothingEntered);
    const bool isForAll = sale.Event.PriceListRight || sale.Event.KeyCaptures;
    const auto choose = [&](uint8_t chosen) {
        return isForAll ? PriceList_SetActive(chosen) : PriceList_Choose(sale.Bill, chosen);
    };
    // The limit is tested first because the cast would fold a large number back into range: 257
    // would become level 0.
    if (list > 255 || !choose(static_cast<uint8_t>(list - 1))) return Refuse(sale, StatusText::ValueError);
    if (sale.Event.KeyCaptures) PriceList_SetDefault(SystemData.PriceLevel); // such a key holds after a start too
    Chrono(sale.Bill, {.Code = ChronoCode::PriceList, .Value4 = before, .Value5 = list});
    SaleStatus::ShowPriceList();
    return true;
}

// Key 1 flips the single-item mode, key 3 the training of the waiter; other numbers switch the
// training of the bill.
bool Reg_FlagKey(Sale& sale) {
    enum Flag { SingleItem = 1, Training, WaiterTraining };
    if (sale.Event.KeyId != SingleItem) return SwitchTraining(sale, sale.Event.KeyId == WaiterTraining);
    // A copy is changed and then put to use as a whole through Setup_Use.
    SetupRecord setup = Setup();
    setup.SingleItemMode = !setup.SingleItemMode;
    Setup_Use(setup);
    SaleStatus::ShowMode(sale.Bill.Training);
    return true;
}

// Tips come out of what is paid too much: of what is due where there are no small coins.
bool Reg_TipsKey(Sale& sale) {
    // With 500 paid too much, most is 500: the bare key makes all of it a tip, typing 300 makes
    // 300 a tip, and 700 is refused with both amounts shown. When there is a tip already, the bare
    // key takes it back.
    TrackRecord& bill = sale.Bill;
    const bool typed = sale.Entry.DigitsTyped;
    const int32_t before = bill.VoucherExcess; // what a card pays too much is one already
    const int32_t most = bill.Change > 0 || before > 0 ? -Bill_Due(bill) : 0;
    const uint32_t amount = RowAmount(typed ? Reg_TypedAmount(sale.Entry) : most);
    if (!typed && before) {
        // This case must come before the range test: amount holds the whole excess here and would
        // be stored as the tip again.
        bill.VoucherExcess = 0;
    } else if (most > 0 && amount <= static_cast<uint32_t>(most)) {
        bill.VoucherExcess = static_cast<int32_t>(amount);
    } else {
        const auto wanted = static_cast<int32_t>(amount);
        if (most > 0) return Refuse(sale, SaleSays::NotNow, {Stringx("|t |E > |E", {Word("Tips"), wanted, most})});
        return Refuse(sale, SaleSays::NotNow, {Word(bill.PaidTotal ? "pay more than is due" : "not paid yet")});
    }
    // The change depends on the tip and is worked out anew, before the chronology and the redraw.
    Track_SetChange(bill, true); // also from a card
    Chrono(bill, {.Code = ChronoCode::Tips,
                  .Value4 = static_cast<uint32_t>(bill.VoucherExcess),
                  .Value5 = static_cast<uint32_t>(before)});
    OrderView_Refresh(sale);
    return true;
}

bool Reg_ItemInfoKey(Sale& sale) {
    constexpr uint16_t splitCovers = 1;
    return sale.Event.KeyId == splitCovers ? SetSplitCovers(sale) : ShowItemInfo(sale);
}

// Asks until a valid identifier is given or the question is left, which keeps what the bill had
// and is no refusal. Letters are made capitals before the check, so the checked text is the one
// stored. The length asked for is the size of the field in the bill.
bool Reg_NamedReceiptKey(Sale& sale) {
    constexpr int longest = sizeof sale.Bill.TaxIdentifier;
    while (auto typed = AskCode(Dict_Text({Diz_Cliente, "VAT Code 1  "}).CStr(), longest)) {
        typed->MakeUpper();
        if (IsTaxIdentifier(*typed)) {
            typed->CopyTo(sale.Bill.TaxIdentifier, '\0');
            return true;
        }
        Tell(SaleSays::WrongValue);
    }
    return true;
}

// Key 1 repeats the last document, whatever is on the bill. Otherwise marked rows come first, and
// only without marks is the order of the table printed again.
bool Reg_ReprintKey(Sale& sale) {
    constexpr uint16_t lastDocument = 1;
    if (sale.Event.KeyId == lastDocument) return Reg_ReprintLastDocument(sale);
    if (sale.Bill.MarkedCount) return Reg_ToggleMarkedRowsPrint(sale);
    if (!IsTableBill(sale.Bill)) return Refuse(sale, SaleSays::NotNow, {Word("only tables have it")});
    if (sale.Bill.OrderDue) return Refuse(sale, KeySays::NotStored); // else it would be made twice
    Chrono(sale.Bill, {ChronoCode::KitchenReprint});
    const PrintOutcome outcome = Sales().Reprint(sale.Bill);
    OrderView_Refresh(sale); // another till may have ordered
    // Even a printed order may have something to tell, so the answer of Kitchen_Tell becomes that
    // of the key.
    if (WasPrinted(outcome.Result)) return Kitchen_Tell(outcome);
    return Refuse(sale, KeySays::PrintingError, {outcome.Fault()});
}

// Here the key's own number goes before the typed one. A key without number opens drawer 1 when
// nothing is typed and drawer 2 after a typed 2; a 3 is refused.
bool Reg_DrawerKey(Sale& sale) {
    const uint32_t wanted = sale.Event.KeyId ? sale.Event.KeyId : std::max<uint32_t>(sale.Entry.Number, 1);
    if (wanted > 2) return Refuse(sale, StatusText::ValueError);
    const int drawer = static_cast<int>(wanted);
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);
    if (!MayOpen(waiter.Record, drawer)) return Refuse(sale, SaleSays::NotAllowed, {Waiter_Lacking(waiter, "DK Mode")});
    return Drawer_OpenOrTell(drawer);
}
