/*
 * Lists the records that a rule may name and, the other way round, names the records that a
 * finished rule holds. The first list is gathered from the group or the item table and then
 * narrowed, either by a part of the name or by chosen departments or groups. Nothing is kept
 * between calls.
 */
#include "data/promotions/PromotionItems.h"

#include "data/items/PluRecord.h"
#include "data/records/Groups.h"

namespace {

// Chosen records narrow only a finer source: groups sift items and departments, departments sift
// items, and a choice of the source's own kind or a finer one lets everything through.
bool BelongsToChosen(const PluRecord& record, PromotionSource source, const PromotionFilter& filter) {
    if (filter.Records.empty() || filter.Of <= source) return true;
    return std::ranges::count(filter.Records,
                              filter.Of == PromotionSource::Groups ? record.GroupIndex : record.DeptIndex) != 0;
}

template<class R> Stringx NameOrNumber(uint16_t n) {
    TableCursor<R> cursor;
    return cursor.Read(n) ? Record_Name(cursor.Record) : Stringx("#|i", {n});
}

} // namespace

std::vector<RecordRow> PromotionItemList_Fill(PromotionSource source, const PromotionFilter& filter) {
    std::vector<RecordRow> rows;
    if (source == PromotionSource::Groups) rows = Records<GroupRecord>();
    for (const auto& one : Table<PluRecord>()) {
        const PluRecord& record = one.Record;
        if (filter.Name.IsEmpty() && !BelongsToChosen(record, source, filter)) continue;
        if (source == PromotionSource::Items && record.Type == PluType::Item)
            rows.push_back({one.Number, one.Number, Record_Name(record), record.Prices[0]});
        if (source == PromotionSource::Departments && record.Type == PluType::Department && record.DeptNumber != 0)
            rows.push_back({static_cast<uint16_t>(record.DeptNumber), one.Number, Record_Name(record)});
    }
    if (filter.Name.IsEmpty()) return rows;
    const Stringx pattern("*|U*", {filter.Name});
    // The row is a copy, so upper case serves the comparison alone and the list keeps its names as
    // written.
    std::erase_if(rows, [&](RecordRow row) {
        row.Name.MakeUpper();
        return !row.Name.MatchWildcard(pattern.CStr());
    });
    return rows;
}

// Who leaves out one that is gone would, with the last of them, make a rule for everything.
std::vector<RuleItem> PromotionRuleItems_Fill(const PromotionRule& rule) {
    std::vector<RuleItem> items;
    for (const PromotionGroup& group : rule.Groups) {
        for (const PromotionTerm& term : group.Terms) {
            // From 0 stands for any record, so there is no name to show.
            if (term.From == 0) continue;
            const Stringx name =
                term.Kind == 'G' ? NameOrNumber<GroupRecord>(term.From) : NameOrNumber<PluRecord>(term.From);
            items.push_back({term.Kind, term.From, name, group.Fixed});
        }
    }
    return items;
}
