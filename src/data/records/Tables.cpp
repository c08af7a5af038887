/*
 * Brings the data tables into memory and fills in the rows that the program expects. Tables_Load
 * reads the record caches first, then runs the steps that build on them, and ends with the chains
 * in the slot map that lists and items refer to. Tables_CreateMissing adds default rows only where
 * a number can't be read, so what the shop has entered stays.
 */
#include "data/records/Tables.h"
#include "data/promotions/PromotionRules.h"

#include "core/store/SlotMap.h"
#include "data/items/PluRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/DocumentRanges.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Promotions.h"
#include "data/records/ServiceRanges.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetupStore.h"
#include "data/records/Waiters.h"
#include "data/system/DocumentNumber.h"

namespace {

// The fold loads the tables one after another, in the order of the template arguments.
template<class... R> void Load() { (TableCursor<R>().LoadCache(), ...); }

// Of the chains in the slot map
std::vector<uint16_t> OwnedHeads() {
    // Lists own one chain each. Drink cards own one for every link, and other kinds of item only
    // for the first. A new kind of record that owns a chain must be added here, or its heads are
    // missing from what SlotMap_KeepOwned receives.
    std::vector<uint16_t> heads;
    for (const auto& list : Table<ListRecord>()) heads.push_back(list.Record.ListChain);
    for (const auto& item : Table<PluRecord>()) {
        const auto& links = item.Record.Links;
        const PluType type = item.Record.Type;
        if (type == PluType::Item || type == PluType::Multiple) continue; // they link lists and groups
        heads.insert(heads.end(), std::begin(links), type == PluType::DrinkCard ? std::end(links) : &links[1]);
    }
    return heads;
}

// Fields that neither the name nor fill sets stay zero, so the fillers name only what differs.
// Fill runs after the name is set.
template<class R>
void CreateIfMissing(
    uint16_t n, const char* name, void (*fill)(R&) = [](R&) {}) {
    TableCursor<R> cursor;
    if (cursor.Read(n)) return;
    cursor.Record = {};
    Stringx(name).CopyTo(cursor.Record.Name, '\0');
    fill(cursor.Record);
    cursor.Write(n);
}

void CreateDiscounts() {
    using D = DiscountChargeRecord;
    constexpr auto percentDiscount = [](D& d) { d.IsDiscount = 1; };
    constexpr auto discount = [](D& d) { d.IsAmount = d.IsDiscount = 1; };
    constexpr auto surcharge = [](D& d) { d.IsAmount = 1; };
    CreateIfMissing<D>(1, "Cover", [](D& d) { d.IsAmount = d.IsCover = 1; });
    CreateIfMissing<D>(AdjustmentSurcharge, "Surcharge", surcharge);
    CreateIfMissing<D>(AdjustmentDiscount, "Discount", discount);
    CreateIfMissing<D>(SubtotalDiscount, "Discount %", percentDiscount);
    CreateIfMissing<D>(5, "Truncation", discount);
    // Needs no filler: zero in IsAmount means a percentage, and zero in IsDiscount a surcharge.
    CreateIfMissing<D>(6, "Surcharge %");
    CreateIfMissing<D>(RoundingDiscount, "Rounding -", discount);
    CreateIfMissing<D>(RoundingSurcharge, "Rounding +", surcharge);
    CreateIfMissing<D>(DrinkCardSettlement, "Drink Card", surcharge);
    CreateIfMissing<D>(PromotionDiscount, "Promotion", percentDiscount);
    CreateIfMissing<D>(FidelityDiscount, "Fidelity", percentDiscount);
}

} // namespace

void Tables_Load() {
    Load<PluRecord, GroupRecord, PaymentRecord, ModifierRecord, CondimentRecord, CookRecord, DocumentRecord,
         PrinterRecord, CompanyRecord, DiscountChargeRecord, NoteRecord, TrackSetupRecord, PromotionRecord, ListRecord,
         TimeRangeRecord, MenuRecord, DocRangeRecord>();
    // Comes after Load, which has read the track setups.
    TrackSetups_Repair();
    CCardCursor().LoadCache();
    CWaiterCursor().LoadCacheAndRewrite();
    Customer_BuildIndex();
    ServiceRanges::Load();
    DocCounters_Load();
    PromotionRules_Load();
    Keypad_LoadSummaries();
    // Must follow Load, because OwnedHeads walks the list and item tables.
    SlotMap_KeepOwned(OwnedHeads());
}

void Tables_CreateMissing() {
    // Lives to the end of the function, so the writes below belong to one batch.
    const StoreBatch batch;
    // Written without CreateIfMissing, since WaiterRecord_MakeFirst fills the record itself.
    if (CWaiterCursor waiter; !waiter.Read(1)) {
        WaiterRecord_MakeFirst(waiter.Record);
        waiter.Write(1);
    }
    CreateIfMissing<GroupRecord>(1, "Group 1", GroupRecord_MakeDefault);
    CreateIfMissing<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    // IsCash doesn't turn this into cash: CPaymentCursor::GetKind tests the account's number
    // first.
    CreateIfMissing<PaymentRecord>(PaymentAccount, "Account", [](PaymentRecord& payment) { payment.IsCash = 1; });
    CreateIfMissing<PaymentRecord>(PaymentCard, "Card");
    CreateIfMissing<PaymentRecord>(PaymentCoupon, "Coupon");
    constexpr auto atItsPrice = [](ModifierRecord& modifier) { modifier.IsAmount = 1; }; // else an extra is free
    // Type stays zero in both modifiers, which is ModifierType::Condiments.
    CreateIfMissing<ModifierRecord>(1, "+", atItsPrice);
    CreateIfMissing<ModifierRecord>(2, "-", [](ModifierRecord& modifier) { modifier.ReducePrice = 1; });
    CreateDiscounts();
    CreateIfMissing<DocumentRecord>(1, "Receipt", [](DocumentRecord& document) { document.RowCount = 1; });
    CreateIfMissing<MenuRecord>(1, "Menu' 1", [](MenuRecord& menu) { menu.Enabled = 1; });
    TrackSetups_CreateMissing();
}
