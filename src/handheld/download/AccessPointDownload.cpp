#include "handheld/download/AccessPointDownload.h"

#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "handheld/download/ItemList.h"
#include "handheld/download/MasterLists.h"

namespace {

struct [[gnu::packed]] ApHead {
    uint16_t Number;
    ListId List;
};
struct [[gnu::packed]] ApNamed : ApHead {
    char Name[20];
};
struct [[gnu::packed]] ApWaiter : ApNamed {
    char Password[4];
    bool AllTables, VoidRefund, ChangePriceList, Finalize, ChangePrice, Manager;
};
struct [[gnu::packed]] ApDocument : ApHead {
    char Name[16];
    bool BluetoothPrint;
    uint8_t Zero[6];
};
struct [[gnu::packed]] ApModifier : ApNamed {
    uint8_t Zero;
    int32_t Value;
    bool IsOfItem;
};
struct [[gnu::packed]] ApCondiment : ApNamed {
    int32_t Price;
    uint8_t Group;
};
struct [[gnu::packed]] ApDiscount : ApNamed {
    uint32_t Value;
};
struct [[gnu::packed]] ApPayment : ApHead {
    char Name[17];
    uint32_t Price;
    bool IsCash;
};
struct [[gnu::packed]] ApItem : ApNamed {
    uint8_t Group;
    Any<uint32_t> Prices[PriceLevels]; // with the tax index in the top three bits
    Any<uint16_t> Lists[TerminalLists];
    uint8_t ListKinds[TerminalLists];
    PluType Type;
    uint8_t Zero[2];
};
struct [[gnu::packed]] ApListEntry : ApHead {
    uint16_t Item;
    uint8_t Kind : 2, IsLast : 1, : 5;
};
static_assert(sizeof(ApWaiter) == 33 && sizeof(ApDocument) == 26 && sizeof(ApModifier) == 29 && sizeof(ApItem) == 60);
static_assert(sizeof(ApCondiment) == 28 && sizeof(ApDiscount) == 27 && sizeof(ApPayment) == 25 &&
              sizeof(ApListEntry) == 6);

constexpr uint16_t MostApItems = 3000;

template<class R, class Cursor> std::vector<R> ApRecords(ListId list, uint16_t last, auto fill) {
    return Collect<R, Cursor>(last, [&](R& sent, const Cursor& cursor) {
        sent.List = list;
        PutName(sent.Name, cursor.Name);
        return fill(sent, cursor);
    });
}

template<class R, class Cursor> RecordRun ApTable(ListId list, uint16_t last, auto fill) {
    return RecordRun::Of(list, ApRecords<R, Cursor>(list, last, fill));
}

void SortItems(std::vector<CPluCursor>& items, bool byPriority, bool byName) {
    std::ranges::stable_sort(items, {}, [&](const CPluCursor& item) {
        return std::pair(byPriority ? +item.Record.Priority : 0, byName ? item.Name.View() : "");
    });
}

// Of a department and of a level of a combo menu those items that can be sold, in its order.
std::vector<ListEntry> ApEntriesOf(const CPluCursor& owner, int list) {
    const PluRecord& record = owner.Record;
    std::vector<ListEntry> entries = EntriesOf(owner, list);
    if (constexpr uint8_t byHand = 4; record.Type == PluType::Item && record.LinkBytes[list] == byHand)
        for (ListEntry& entry : entries) entry.Kind = byHand - 1;
    if (record.Type != PluType::Department || list != 0) return entries;
    std::vector<CPluCursor> items;
    for (const ListEntry& entry : entries) {
        if (CPluCursor item; item.Read(entry.Item) && !(item.Record.Disabled && record.DeptNumber))
            items.push_back(item);
    }
    SortItems(items, record.DeptPrioritySort, record.DeptNameSort);
    const uint8_t kind = entries.empty() ? 0 : entries.back().Kind;
    entries.clear();
    for (const CPluCursor& item : items) entries.push_back({item.Number, kind});
    return entries;
}

class HxuApItemTable {
public:
    HxuApItemTable() {
        std::vector<CPluCursor> shown[TerminalGroups + 1], hidden[TerminalGroups + 1];
        for (const CPluCursor& item : Table<CPluCursor>()) {
            const PluRecord& record = item.Record;
            if (item.Number <= MostApItems && !record.Disabled && record.GroupIndex <= TerminalGroups)
                (record.NotOnHandhelds ? hidden : shown)[record.GroupIndex].push_back(item);
        }
        for (uint8_t n = 1; n <= TerminalGroups; ++n) {
            if (CGroupCursor group; group.Read(n))
                SortItems(shown[n], group.Record.PrioritySort, group.Record.NameSort);
            for (const CPluCursor& item : shown[n]) Add(item);
            if (!hidden[n].empty()) Begin(0, "-", n);
            for (const CPluCursor& item : hidden[n]) Add(item);
        }
        Items.resize(std::min<size_t>(Items.size(), MostApItems));
    }

    std::vector<ApItem> Items;
    std::vector<ApListEntry> Entries;

private:
    ApItem& Begin(uint16_t number, const Stringx& name, uint16_t group) {
        ApItem& sent = Items.emplace_back(ApItem{});
        sent.Number = number;
        PutName(sent.Name, name);
        sent.Group = static_cast<uint8_t>(group);
        return sent;
    }

    void Add(const CPluCursor& item) {
        const PluRecord& record = item.Record;
        ApItem& sent = Begin(item.Number, item.Name, record.GroupIndex);
        sent.Type = record.Type;
        for (int level = 0; level < PriceLevels; ++level)
            sent.Prices[level] = (record.Prices[level] & 0x1FFFFFFF) | uint32_t{record.TaxIndex(level)} << 29;
        for (int list = 0; list < TerminalLists; ++list) {
            sent.ListKinds[list] = record.LinkBytes[list];
            sent.Lists[list] = Emit(ApEntriesOf(item, list));
        }
    }

    uint16_t Emit(const std::vector<ListEntry>& list) {
        if (list.empty() || Entries.size() + list.size() >= MostApItems) return 0;
        const auto first = static_cast<uint16_t>(Entries.size() + 1);
        for (const ListEntry& entry : list) {
            const ApHead head{static_cast<uint16_t>(Entries.size() + 1), ListId::ItemListEntries};
            Entries.push_back({head, entry.Item, list.back().Kind, &entry == &list.back()});
        }
        return first;
    }
};

RecordRun HxuApList_BuildCondiments() {
    auto condiments =
        ApRecords<ApCondiment, CCondimentCursor>(ListId::Condiments, 999, [](auto& sent, const auto& condiment) {
            sent.Price = condiment.Record.Price;
            sent.Group = static_cast<uint8_t>(condiment.Record.Group);
            return condiment.Record.Group >= 1 && condiment.Record.Group <= TerminalGroups;
        });
    std::ranges::stable_sort(condiments, {}, &ApCondiment::Group);
    return RecordRun::Of(ListId::Condiments, condiments);
}

bool FillApWaiter(ApWaiter& sent, const CWaiterCursor& cursor) {
    const WaiterRecord& waiter = cursor.Record;
    PutWaiter(sent, waiter);
    PutName(sent.Password, Text(waiter.KeyCode));
    return !waiter.Disabled && IsForHandhelds(cursor);
}

bool FillApCover(ApDiscount& sent, const CDiscountCursor& discount) {
    sent.Value = discount.Record.Value;
    return discount.Record.IsCover;
}

bool FillApDocument(ApDocument& sent, const CDocumentCursor& document) {
    std::ranges::fill(sent.Name, '\0');
    PutName(sent.Name, Text(document.Record.Title));
    sent.BluetoothPrint = document.Record.BluetoothPrint;
    return IsForHandhelds(document);
}

bool FillApModifier(ApModifier& sent, const CModifierCursor& cursor) {
    const ModifierRecord& modifier = cursor.Record;
    sent.Value = static_cast<int32_t>(modifier.Value) * (modifier.ReducePrice ? -1 : 1);
    sent.IsOfItem = modifier.Type == ModifierType::Item;
    return !modifier.IsAmount;
}

bool FillApPayment(ApPayment& sent, const CPaymentCursor& payment) {
    sent.Price = payment.Record.Price;
    sent.IsCash = payment.Record.IsCash;
    return IsForHandhelds(payment);
}

HxuDownloadLists ApTables() {
    const HxuApItemTable items;
    return {ApTable<ApNamed, CGroupCursor>(ListId::Groups, 99,
                                           [](auto&, const auto& group) { return group.Record.ItemCount != 0; }),
            RecordRun::Of(ListId::Items, items.Items),
            RecordRun::Of(ListId::ItemListEntries, items.Entries),
            HxuApList_BuildCondiments(),
            ApTable<ApWaiter, CWaiterCursor>(ListId::Waiters, 99, FillApWaiter),
            ApTable<ApDiscount, CDiscountCursor>(ListId::Discounts, 10, FillApCover),
            ApTable<ApDocument, CDocumentCursor>(ListId::Documents, 16, FillApDocument),
            ApTable<ApNamed, CCookCursor>(ListId::Cooks, 99, [](auto&, const auto&) { return true; }),
            ApTable<ApModifier, CModifierCursor>(ListId::Modifiers, 16, FillApModifier),
            ApTable<ApPayment, CPaymentCursor>(ListId::Payments, 99, FillApPayment)};
}

} // namespace

bool HxuApDownload_Send(_CHxuFrameLink& link) {
    enum Marker : uint32_t { LastOfAll, FirstOfTable, Further };
    constexpr HxuReceipt receipt{7, 2000,
                                 [](const HxuFrameHeader& answer, uint32_t) { return answer.Command != HXU_CMD_NAK; }};
    auto menus = HxuMenu_ReadBlocks(513);
    if (!menus) return false;
    const HxuDownloadLists tables = ApTables();
    std::vector<std::pair<Marker, Bytes>> blocks;
    for (const RecordRun& table : tables) {
        for (const Bytes block : table.Blocks(512))
            blocks.emplace_back(block.data() == table.Records.data() ? FirstOfTable : Further, block);
    }
    for (MenuBlock& block : *menus) {
        block.Data.insert(block.Data.begin(),
                          {static_cast<uint8_t>(block.Number), 0, static_cast<uint8_t>(ListId::MenuBlocks)});
        blocks.emplace_back(FirstOfTable, block.Data);
    }
    if (!blocks.empty()) blocks.back().first = LastOfAll;
    return std::ranges::all_of(
        blocks, [&](const auto& block) { return link.Deliver(HXU_CMD_RECORDS, block.first, block.second, receipt); });
}
