#include "bill/EqualSplit.h"

#include "bill/BillJoin.h"
#include "bill/ChronoFiles.h"
#include "bill/RowOrder.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/Courses.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Discounts.h"
#include "data/system/SetupRecord.h"

#include <bit>

namespace {

constexpr uint16_t AllParts = (1 << MostSplitParts) - 1;
constexpr RoundingRecords OfShares{RoundingDiscount, RoundingSurcharge};
constexpr RowTypes CountedRows = LineRows + RowTypes{RowType::Covers};
constexpr RowTypes FixedRows = CondimentRows + RowTypes{RowType::FixedDiscount, RowType::FixedSurcharge,
                                                        RowType::ItemSurcharge, RowType::ItemDiscount};

bool HasOwnAmount(const TrackRow& row) { return (CountedRows + FixedRows)(row) || Is(row, RowType::Promotion); }

// Three coffees for two guests can't be dealt out: each part then shows all three, at its share of the price.
void TakeShares(TrackRecord& part, int index, int parts) {
    bool isShared = true; // the line or subtotal that the row belongs to
    for (int i = 0; i < part.RowCount; ++i) {
        TrackRow& row = part.Row[i];
        if (Is(row, RowType::Subtotal)) isShared = true;
        if (CountedRows(row)) {
            isShared = row.Quantity % parts != 0;
            if (!isShared) row.Quantity /= parts;
            if (!isShared) row.RoundQuantity /= parts;
            if (!isShared) row.NewPieces = row.NewPieces * (index + 1) / parts - row.NewPieces * index / parts;
            if (isShared && index > 0) { // it leaves the stock once, and is made once
                row.StockTracked = 0;
                row.Sent = !row.OnHold;
            }
        }
        const bool follows = AttachedRows(row) || RowTypes{RowType::Subtotal, RowType::OpenCombo}(row);
        if (isShared && (CountedRows(row) || follows)) row.ExtraSelection = static_cast<uint8_t>(i + 1);
        if (HasOwnAmount(row)) row.Amount = SplitAmount(static_cast<int32_t>(row.Amount), parts)[index];
        if (HasSumInExtra(row)) row.Extra = SplitAmount(row.Extra, parts)[index];
    }
    if (index > 0) DropRows(part, RowTypes{RowType::OpenCombo}); // nor is a dessert chosen by each of them
}

// What was paid so far is dealt to the parts in turn.
void TakePayments(TrackRecord& part, int index, int parts) {
    int payment = 0;
    const auto isForOthers = [&](const TrackRow& row) {
        return Is(row, RowType::Payment) && payment++ % parts != index;
    };
    DropRows(part, isForOthers);
    if (!AnyRow(part, RowTypes{RowType::Payment})) Track_DropPaymentRows(part);
}

// Rounded each by itself, they would come to less than the bill does.
int32_t RoundShareOf(const TrackRecord& base, int index) {
    const uint8_t unit = Setup().TruncationUnit;
    const int32_t due = base.RunningTotal - Amount_RoundingRemainder(base.RunningTotal, unit);
    return SplitAmount(due, base.SplitParts, Amount_RoundingStep(unit))[index];
}

// Of what this part saves, all that the pre-bill had: each row has cents of its own.
uint32_t SavedOnPreBill(const TrackRecord& base, const TrackRecord& part, int index) {
    if (!base.Provisional) return 0;
    const int32_t since = Promotions_Saved(base) - static_cast<int32_t>(base.PreBillSavings);
    return static_cast<uint32_t>(std::max(Promotions_Saved(part) - SplitAmount(since, base.SplitParts)[index], 0));
}

TrackRecord PartOf(const TrackRecord& base, int index) {
    TrackRecord part = base;
    Promotions_Keep(part); // they were given for the whole bill
    part.Number = PartNumber(base.Number, index + 1);
    if (index > 0) Track_ForgetTakenBack(part); // the first part tells of it
    part.TaxIdentifier[0] = '\0';               // of one guest
    TakeShares(part, index, base.SplitParts);
    TakePayments(part, index, base.SplitParts);
    Track_Recompute(part);
    part.PreBillSavings = SavedOnPreBill(base, part, index);
    if (Setup().TruncationUnit) Track_RoundBy(part, RoundShareOf(base, index) - part.RunningTotal, OfShares);
    return part;
}

// Tables from 4,096 on have the numbers that parts get.
bool NumbersAreFree(uint8_t kind, uint16_t table, int parts) {
    for (int part = 1; part <= parts; ++part)
        if (Track_Exists(kind, PartNumber(table, part))) return false;
    return true;
}

void ShareHistory(BillKey base, uint16_t parts) {
    for (uint16_t part = 1; part <= parts; ++part) {
        const BillKey to{base.Kind, PartNumber(base.Number, part)};
        if (part < parts)
            Chrono_CopyFile(to, base);
        else
            Chrono_MoveFile(to, base);
        const ChronoRecord split{.Code = ChronoCode::EqualPart, .Value2 = part, .Value3 = parts};
        if (Chrono_IsEnabled(base.Kind)) Chrono_Append(to, {&split, 1});
    }
}

// Or a client that goes on alone would give the number of another table's parts, which are cancelled together.
void FollowSplitIds(uint16_t splitId) {
    if (SystemData_Get().SplitSerial > splitId) return;
    SystemData_Change([=](SystemDataRecord& data) { data.SplitSerial = splitId + 1; });
}

bool IsCourse(const TrackRow& row) { return Is(row, RowType::Course); }
bool IsCalled(const TrackRow& row) { return IsCourse(row) && row.Amount == CourseCalled; }

// By this part. It tells the kitchen again what found no paper, and nobody else does.
bool IsTold(const TrackRow& row) { return !row.OnHold && (row.PrinterMask || !row.Sent); }

// What the row of a part is in the undivided bill. Each part has all its courses.
TrackRow* InBase(TrackRecord& base, const TrackRow& row) {
    const auto isSame = [&](const TrackRow& own) { return IsCourse(own) && own.Item == row.Item; };
    const int at = IsCourse(row) ? FindRow(base, isSame) : row.ExtraSelection - 1;
    return at >= 0 && at < base.RowCount ? &base.Row[at] : nullptr;
}

bool LoadBase(TrackRecord& base, const TrackHeader& part) {
    return IsSplitPart(part) && Track_Load(part.Kind, TableOfPart(part.Number), base) && base.SplitId == part.SplitId;
}

int CountPieces(const TrackRecord& bill) {
    int pieces = 0;
    for (const TrackRow& row : Rows(bill)) pieces += LineRows(row) ? row.Quantity : 0;
    return pieces;
}

bool IsPartOpen(const TrackHeader& base, int part) {
    TrackHeader bill;
    return Track_LoadHeader(base.Kind, PartNumber(base.Number, part), bill) && IsSplitPart(bill);
}

// Where each guest had dishes of his own, no row tells how many shares it is. What the others order doesn't make up for
// one who has paid.
bool HasAllDishes(const TrackRecord& joined, const TrackRecord& base, uint16_t parts) {
    if (base.PartMoved) return false;
    for (int part = 1; part <= MostSplitParts; ++part)
        if (!(parts >> (part - 1) & 1) && IsPartOpen(base, part)) return false;
    const auto isShared = [](const TrackRow& row) { return CountedRows(row) && row.ExtraSelection; };
    return !AnyRow(joined, isShared) && CountPieces(joined) >= CountPieces(base);
}

// What a guest saves who has seen no pre-bill is no loss to those who have.
void NoteSavings(TrackRecord& part) {
    if (!part.Provisional) part.PreBillSavings = static_cast<uint32_t>(Promotions_Saved(part));
}

template<class P> bool AnyStored(uint8_t kindMask, P fits) {
    return std::ranges::any_of(TrackIndex_CollectKinds(kindMask), [&](const TrackSummary& open) {
        TrackHeader bill;
        return Track_LoadHeader(open.Kind, open.Number, bill) && fits(bill);
    });
}

} // namespace

uint16_t Track_NextSplitId() {
    uint16_t id = 0;
    const bool stored = SystemData_Change([&](SystemDataRecord& data) {
        id = std::max<uint16_t>(data.SplitSerial, 1);
        data.SplitSerial = id + 1;
    });
    return stored ? id : 0;
}

// The base gets its mark last: parts beside a base without one count for nothing.
bool Track_SplitEqually(uint8_t kind, uint16_t table, int parts, uint16_t splitId, bool followsServer) {
    TrackRecord base{};
    if (followsServer) FollowSplitIds(splitId);
    if (parts < 2 || parts > MostSplitParts || table > LastTable || !Track_Load(kind, table, base)) return false;
    if (base.SplitParts || base.OrderDue || !NumbersAreFree(kind, table, parts)) return false;
    // A share of it may be worth less than a point. The card is asked for again when the first part is paid.
    if (DropRows(base, IsFidelityDiscount)) Track_Recompute(base);
    base.SplitParts = parts;
    base.SplitId = splitId;
    bool stored = true;
    int32_t due = base.RunningTotal;
    for (int index = 0; index < parts && stored; ++index) {
        TrackRecord part = PartOf(base, index);
        const bool hasRest = index == parts - 1 && Setup().TruncationUnit == 0;
        if (hasRest) Track_RoundBy(part, due - part.RunningTotal, OfShares); // of percentages, rounded on each part
        due -= part.RunningTotal;
        const int32_t paid = Track_PaidForGood(part); // more than its share, and the others would pay some of it again
        const bool isFair = followsServer || paid == 0 || paid <= part.RunningTotal;
        stored = isFair && Track_Save(kind, part.Number, part);
    }
    if (!stored || !Track_Save(kind, table, base)) {
        Track_DeleteSplitParts(kind, table, AllParts);
        return false;
    }
    ShareHistory({kind, table}, static_cast<uint16_t>(parts));
    return true;
}

bool Track_RejoinSplitParts(TrackRecord& joined, uint8_t kind, uint16_t table, uint16_t mask) {
    mask &= AllParts;
    TrackRecord base{}, sum = joined;
    const int first = std::countr_zero(mask) + 1;
    if (mask == 0 || !Track_Load(kind, TableOfPart(table), base) || !Track_LoadSplit(sum, kind, table, first))
        return false;
    NoteSavings(sum);
    int32_t due = sum.RunningTotal;
    Track_DropRounding(sum, OfShares);
    for (int index = first + 1; index <= MostSplitParts; ++index) {
        if (!(mask >> (index - 1) & 1)) continue;
        TrackRecord part{};
        if (!Track_LoadSplit(part, kind, table, index)) return false;
        due += part.RunningTotal;
        NoteSavings(part);
        Track_DropRounding(part, OfShares);
        if (!Track_MergeSplitPart(sum, part)) return false;
    }
    const auto hasAllShares = [&](const TrackRow& row) { return row.MoreShares + 1 == base.SplitParts; };
    const bool isInTwoGoes = AnyRow(sum, hasAllShares) || HasAllDishes(sum, base, mask);
    const bool isWhole = std::popcount(mask) == base.SplitParts || isInTwoGoes;
    if (isWhole) Track_UnsplitCopy(sum, sum);
    Track_GroupRowsByCourse(sum);
    Track_Recompute(sum);
    if (!isWhole) Track_RoundBy(sum, due - sum.RunningTotal, OfShares);
    joined = sum;
    return true;
}

void Track_NoteCalled(const TrackRecord& part) {
    TrackRecord base{};
    if (!LoadBase(base, part)) return;
    bool isNew = false;
    for (const TrackRow& row : Rows(part)) {
        TrackRow* whole = InBase(base, row);
        const bool isNews =
            whole && (IsCourse(row) ? IsCalled(row) && !IsCalled(*whole) : whole->OnHold && IsTold(row));
        if (!isNews) continue;
        if (IsCourse(row)) whole->Amount = CourseCalled;
        whole->OnHold = 0;
        isNew = true;
    }
    if (isNew && Track_Save(base.Kind, base.Number, base)) Track_EndSplit(part); // the last one may have just paid
}

void Track_TakeCalled(TrackRecord& part) {
    const auto mayBeCalled = [](const TrackRow& row) { return row.OnHold || IsCourse(row); };
    TrackRecord base{};
    if (!IsSplitPart(part) || !AnyRow(part, mayBeCalled) || !LoadBase(base, part)) return;
    bool isMade = false; // the line that the row belongs to
    for (TrackRow& row : Rows(part)) {
        const TrackRow* whole = InBase(base, row);
        if (!AttachedRows(row)) isMade = !IsCourse(row) && row.OnHold && whole && !whole->OnHold;
        if (isMade) row.OnHold = 0, row.Sent = 1;
    }
    for (int i = 0; i < part.RowCount; ++i) {
        TrackRow& head = part.Row[i];
        const TrackRow* whole = IsCourse(head) ? InBase(base, head) : nullptr;
        const int end = EndOfRun(part, i, [](const TrackRow& row) { return !IsCourse(row) && !row.OnHold; });
        const bool hasOwn = end < part.RowCount && !IsCourse(part.Row[end]); // that still wait
        if (whole && IsCalled(*whole) && !hasOwn) head.Amount = CourseCalled, head.OnHold = 0;
    }
}

void Track_DeleteSplitParts(uint8_t kind, uint16_t table, uint16_t mask) {
    for (int part = 1; part <= MostSplitParts; ++part) {
        TrackHeader bill;
        const uint16_t number = PartNumber(table, part);
        if (mask >> (part - 1) & 1 && Track_LoadHeader(kind, number, bill) && IsSplitPart(bill))
            Track_DeleteForGood(kind, number);
    }
}

void Track_UnsplitCopy(TrackRecord& to, const TrackRecord& allParts) {
    to = allParts;
    for (TrackRow& row : Rows(to)) {
        if (row.ExtraSelection && CountedRows(row) && to.SplitParts) {
            row.Quantity /= to.SplitParts;
            row.NewPieces /= to.SplitParts;
        }
        row.ExtraSelection = row.MoreShares = 0;
    }
    to.Number = TableOfPart(to.Number);
    to.SplitParts = 0;
    to.SplitId = 0;
}

void Track_CopyKeepingSharedRows(TrackRecord& to, const TrackRecord& part) {
    constexpr RowTypes sharedOnly =
        AdjustmentRows + CondimentRows + ModifierRows + RowTypes{RowType::Item, RowType::Info};
    to = part;
    DropRows(to, [&](const TrackRow& row) { return sharedOnly(row) && !row.ExtraSelection; });
    to.Number = TableOfPart(to.Number);
    Track_Recompute(to);
}

bool Track_LoadSplit(TrackRecord& bill, uint8_t kind, uint16_t table, int part) {
    TrackRecord stored = bill;
    if (!Track_Load(kind, PartNumber(table, part), stored) || !IsSplitPart(stored)) return false;
    bill = stored;
    return true;
}

bool Track_SplitPartExists(uint8_t kind, uint16_t table, uint16_t splitId) {
    for (int part = 1; part <= MostSplitParts; ++part) {
        const uint16_t number = PartNumber(table, part);
        TrackHeader bill;
        if (!TrackIndex_Contains(kind, number) || !Track_LoadHeader(kind, number, bill)) continue;
        if (IsSplitPart(bill) && (splitId == 0 || bill.SplitId == splitId)) return true;
    }
    return false;
}

bool Track_FindBySplitId(uint8_t kind, uint16_t splitId) {
    return kind < TrackKinds && AnyStored(1 << kind, [=](const TrackHeader& bill) { return bill.SplitId == splitId; });
}

bool Track_AnySplitPartOpen(bool alsoPractice) {
    return AnyStored(AllKinds,
                     [=](const TrackHeader& bill) { return IsSplitPart(bill) && (alsoPractice || !bill.Training); });
}

void Track_EndSplit(const TrackHeader& part) {
    const uint16_t table = TableOfPart(part.Number);
    TrackHeader base;
    if (!IsSplitPart(part) || Track_SplitPartExists(part.Kind, table)) return;
    if (!Track_LoadHeader(part.Kind, table, base) || !IsSplitBase(base) || base.SplitId != part.SplitId) return;
    if (base.Owner == HeadOfGroup) Track_DeleteByOwner(part.Kind, table);
    Track_DeleteForGood(part.Kind, table);
}

void Track_DropStrayParts() {
    for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) {
        TrackHeader part, base;
        if (open.Number <= LastTable || !Track_LoadHeader(open.Kind, open.Number, part)) continue;
        if (IsSplitPart(part) && Track_LoadHeader(open.Kind, TableOfPart(open.Number), base) && !base.SplitParts)
            Track_DeleteForGood(open.Kind, open.Number);
    }
}
