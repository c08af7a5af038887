/*
 * Reads the till's tables and builds from them the complete set of lists for a terminal.
 * HxuDownload_BuildLists collects items and condiments first, because each group record names the
 * first of its chains. The simpler tables go through Named, which fills what their records share
 * and lets a fill function add the rest or refuse the record, and through Chained, which links
 * what is left. Both the full and the fast download start from this result.
 */
#include "handheld/download/MasterLists.h"

#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetups.h"
#include "handheld/download/ItemList.h"

#include <set>

namespace {

// Carries the heads of two chains, the group's condiments and its shown items, each 0 if there are
// none. Hidden items are not in ItemCount.
struct [[gnu::packed]] TerminalGroup : ListHead {
    char Name[19];
    uint8_t Zero23[6];
    uint8_t Picture;
    uint16_t FirstCondiment, FirstItem;
    uint8_t Zero34[14];
    uint16_t ItemCount;
    uint8_t Zero50[14];
};
struct [[gnu::packed]] TerminalCondiment : ListHead {
    char Name[19], Zero;
    int32_t Price;
    uint8_t Group;
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalWaiter : ListHead {
    // A password of four characters fills its field, with no terminator.
    char Name[20], Password[4];
    uint16_t AllTables : 1, VoidRefund : 1, ChangePriceList : 1, Finalize : 1, ChangePrice : 1, Manager : 1,
        Offer : 1, : 9;
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalPayment : ListHead {
    char Name[16], Zero20;
    // The flag takes one of the 32 bits, which leaves 31 for the price.
    uint32_t Price : 31, IsCash : 1;
    uint8_t Zero25;
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalModifier : ListHead {
    char Name[19], Zero23;
    // Two flags leave 30 bits for the value.
    uint32_t IsAmount : 1, ReducePrice : 1, Value : 30;
    ModifierType Type;
    uint8_t Zero29[4];
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalCook : ListHead {
    char Name[19], Zero[2];
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalDocument : ListHead {
    char Name[15], Zero;
    uint32_t BluetoothPrint : 1, NoFinalize : 1, : 30;
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalDiscount : ListHead {
    char Name[19], Zero;
    uint32_t Value;
    uint16_t Next, Previous;
};
struct [[gnu::packed]] TerminalSettings : ListHead {
    static constexpr int Ranges = 6, Slots = 5;
    uint8_t Zero4[7];
    Any<uint16_t> TablesFrom[Ranges], TablesTo[Ranges];
    uint8_t Zero35[10];
    Any<uint16_t> PricedFrom[Ranges], PricedTo[Ranges];
    uint8_t Zero69;
    uint8_t PriceLists[Slots][Ranges], OtherPriceLists[Slots];
    uint8_t Zero105[410];
};
// Apart from the settings, these sizes must agree with the table in RecordsOf in FastStream.cpp,
// or the stream is cut in the wrong places from the first such record on.
static_assert(sizeof(TerminalGroup) == 64 && sizeof(TerminalCondiment) == 33 && sizeof(TerminalWaiter) == 34);
static_assert(sizeof(TerminalPayment) == 30 && sizeof(TerminalModifier) == 37 && sizeof(TerminalCook) == 29);
static_assert(sizeof(TerminalDocument) == 28 && sizeof(TerminalDiscount) == 32 && sizeof(TerminalSettings) == 515);

constexpr uint16_t MostCondiments = 999;

template<class R, class Cursor> std::vector<R> Named(ListId list, uint16_t last, auto fill) {
    // Collect has cleared the record and set its number before this runs. If fill returns false,
    // the record is dropped, whatever was filled in.
    return Collect<R, Cursor>(last, [&](R& sent, const Cursor& cursor) {
        sent.List = list;
        sent.IsPresent = 1;
        PutName(sent.Name, cursor.Name);
        return fill(sent, cursor);
    });
}

template<class R, class Cursor> RecordRun Chained(ListId list, uint16_t last, auto fill) {
    // Linked only when the refused records are gone: if just 1, 4 and 9 pass, 4 gets Previous 1
    // and Next 9.
    std::vector<R> records = Named<R, Cursor>(list, last, fill);
    ChainRecords(records);
    return RecordRun::Of(list, records);
}

using CondimentLists = std::array<std::vector<TerminalCondiment>, TerminalGroups + 1>; // the last: without a group

// Sorts the condiments into a list for each group by following the chains that start at the group
// records, and into a last list for those without a group. The links are then set anew within each
// list, since a stored chain may lead through condiments that are not sent or belong elsewhere.
CondimentLists HxuList_BuildCondiments() {
    CondimentLists lists;
    CCondimentCursor condiment;
    // Takes the record that the cursor holds at the moment, so it must run before the next Read.
    const auto add = [&](size_t list) {
        TerminalCondiment& sent = lists[list].emplace_back(TerminalCondiment{});
        static_cast<ListHead&>(sent) = {ListId::Condiments, condiment.Number, 1};
        PutName(sent.Name, condiment.Name);
        sent.Price = condiment.Record.Price;
        sent.Group = static_cast<uint8_t>(condiment.Record.Group);
    };
    std::set<uint16_t> seen;
    for (const auto& group : Table<GroupRecord>()) {
        // The set ends a chain that runs in a circle or joins one already followed: 4, 8, 4 stops
        // after 8. A record that can't be read ends it too.
        for (uint16_t n = group.Record.FirstCondiment; n && seen.insert(n).second && condiment.Read(n);
             n = condiment.Record.Next) {
            // The condiment's own group decides, not the chain it was found in: one with Group 5
            // in the chain of group 3 goes to index 4. Those with 0 are passed over here and taken
            // below, so none is sent twice.
            if (const uint16_t own = condiment.Record.Group; own >= 1 && own <= TerminalGroups) add(own - 1);
        }
    }
    // No group record leads to these, so each number is tried.
    for (uint16_t n = 1; n <= MostCondiments; ++n) {
        if (condiment.Read(n) && condiment.Record.Group == 0) add(TerminalGroups);
    }
    for (auto& list : lists) ChainRecords(list);
    return lists;
}

RecordRun HxuList_BuildGroups(const TerminalItems& items, const CondimentLists& condiments) {
    const auto fill = [&](TerminalGroup& sent, const CGroupCursor& group) {
        // The numbers run from 1 to FavouritesGroup - 1, which must not exceed TerminalGroups, or
        // the index leaves the array.
        const auto& shown = items.Shown[group.Number - 1];
        const auto& own = condiments[group.Number - 1];
        sent.Picture = static_cast<uint8_t>(group.Record.HandheldPicture);
        sent.FirstCondiment = own.empty() ? 0 : own[0].Number;
        sent.FirstItem = shown.empty() ? 0 : shown[0].Number;
        sent.ItemCount = static_cast<uint16_t>(shown.size());
        return true;
    };
    // Group records have no links to each other, hence Named without Chained.
    return RecordRun::Of(ListId::Groups, Named<TerminalGroup, CGroupCursor>(ListId::Groups, FavouritesGroup - 1, fill));
}

bool FillWaiter(TerminalWaiter& sent, const CWaiterCursor& cursor) {
    const WaiterRecord& waiter = cursor.Record;
    PutWaiter(sent, waiter);
    // A manager may offer even without having that right himself.
    sent.Offer = waiter.Offer || waiter.Manager;
    return IsForHandhelds(cursor);
}

bool FillPayment(TerminalPayment& sent, const CPaymentCursor& payment) {
    sent.Price = payment.Record.Price;
    sent.IsCash = payment.Record.IsCash;
    return IsForHandhelds(payment);
}

bool FillDocument(TerminalDocument& sent, const CDocumentCursor& document) {
    sent.BluetoothPrint = document.Record.BluetoothPrint;
    sent.NoFinalize = document.Record.NoFinalize;
    // A document without a printer is of use only if its printing is disabled.
    return IsForHandhelds(document) && (document.Record.Printer || document.Record.DisablePrinting);
}

bool FillModifier(TerminalModifier& sent, const CModifierCursor& modifier) {
    sent.IsAmount = modifier.Record.IsAmount;
    sent.ReducePrice = modifier.Record.ReducePrice;
    sent.Value = modifier.Record.Value;
    sent.Type = modifier.Record.Type;
    return true;
}

bool FillDiscount(TerminalDiscount& sent, const CDiscountCursor& discount) {
    sent.Value = discount.Record.Value;
    return true;
}

RecordRun HxuList_BuildSettings() {
    CTrackSetupCursor tables;
    CTimeRangeCursor times;
    // A record that can't be read counts as all zeros; the settings are sent in either case.
    if (!tables.Read(1)) tables.Record = {};
    if (!times.Read(1)) times.Record = {};
    TerminalSettings sent{};
    static_cast<ListHead&>(sent) = {ListId::Settings, 1, 0};
    for (int range = 0; range < sent.Ranges; ++range) {
        sent.TablesFrom[range] = tables.Record.TableRanges[range].From;
        sent.TablesTo[range] = tables.Record.TableRanges[range].To;
        sent.PricedFrom[range] = times.Record.TableRanges[range].From;
        sent.PricedTo[range] = times.Record.TableRanges[range].To;
    }
    for (int i = 0; i < sent.Slots; ++i) {
        const TimeSlot& slot = times.Record.Slots[i];
        for (int range = 0; range < sent.Ranges; ++range)
            sent.PriceLists[i][range] = static_cast<uint8_t>(slot.PriceList(range));
        sent.OtherPriceLists[i] = slot.OtherPriceList;
    }
    return RecordRun::Of(ListId::Settings, std::vector{sent});
}

} // namespace

// Waiter 1 goes to the terminals whatever his setting says.
bool IsForHandhelds(const CWaiterCursor& waiter) { return waiter.Record.SendToHandhelds || waiter.Number == 1; }
bool IsForHandhelds(const CDocumentCursor& document) {
    return !document.Record.AlwaysCustomer && !document.Record.NotOnHandhelds;
}

bool IsForHandhelds(const CPaymentCursor& payment) {
    // These two are refused by their number, whatever their record says.
    const bool needsCustomerOrCard = payment.Number == PaymentAccount || payment.Number == PaymentCard;
    return !needsCustomerOrCard && !payment.Record.Company && !payment.Record.NotOnHandhelds;
}

HxuDownloadLists HxuDownload_BuildLists() {
    const TerminalItems items = HxuList_BuildItems();
    const CondimentLists condiments = HxuList_BuildCondiments();
    // The groups are sent first, though they can be built only after the items and condiments they
    // point to.
    HxuDownloadLists lists{HxuList_BuildGroups(items, condiments)};
    // A group without items gives empty runs, which yield no blocks.
    for (int group = 0; group < TerminalGroups; ++group) {
        lists.push_back(RecordRun::Of(ListId::Items, items.Shown[group]));
        lists.push_back(RecordRun::Of(ListId::Items, items.Hidden[group]));
    }
    lists.push_back(RecordRun::Of(ListId::ItemListEntries, items.Entries));
    for (const auto& list : condiments) lists.push_back(RecordRun::Of(ListId::Condiments, list));
    lists.push_back(Chained<TerminalWaiter, CWaiterCursor>(ListId::Waiters, 99, FillWaiter));
    lists.push_back(Chained<TerminalPayment, CPaymentCursor>(ListId::Payments, 200, FillPayment));
    lists.push_back(Chained<TerminalDocument, CDocumentCursor>(ListId::Documents, 16, FillDocument));
    lists.push_back(Chained<TerminalModifier, CModifierCursor>(ListId::Modifiers, 30, FillModifier));
    lists.push_back(Chained<TerminalCook, CCookCursor>(ListId::Cooks, 99, [](auto&, const auto&) { return true; }));
    lists.push_back(Chained<TerminalDiscount, CDiscountCursor>(ListId::Discounts, 10, FillDiscount));
    // Must stay last: RecordsOf stops at the settings, and a list behind them would be missing
    // from the fast download.
    lists.push_back(HxuList_BuildSettings());
    return lists;
}
