#include "bill/TimedItems.h"
#include "bill/VatTotals.h"
#include "core/Money.h"
#include "data/bill/PaymentChange.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/BillDocument.h"

namespace {

using enum FiscalColumn;

constexpr uint16_t WholePercent = 10000;
constexpr char Voided = 'v', Cancelled = 'q', OnSecondTotal = 'o', OnTheHouse = 'w';

uint16_t RateOf(uint8_t vatCode) { return vatCode < std::size(Setup().VatRates) ? +Setup().VatRates[vatCode] : 0; }

// At which the money was taken: a deposit, or a sale that is cancelled, may be older than today's rate.
int64_t RateOf(const TrackRow& payment, uint16_t currency, uint32_t today) {
    constexpr int thousandths = 1000;
    const auto amount = static_cast<int32_t>(payment.Amount);
    const int32_t worth = Currency_ConvertBack(payment.ForeignAmount, currency);
    const bool isOfToday = Currency_Convert(amount, currency) == payment.ForeignAmount ||
                           worth - Amount_RoundingRemainder(worth, Setup().TruncationUnit) == amount;
    return isOfToday ? today : Amount_DivRound(int64_t{payment.ForeignAmount} * thousandths, amount);
}

// What one row of the document says, before it is put into columns.
struct Entry {
    FiscalLetter Letter;
    uint16_t Record; // of what was sold, paid with or taken off
    Stringx Description;
    int32_t Amount;
    char Operation;
    uint16_t Operator;
    bool IsFree = false; // shown without amounts
    bool HasNet = true;  // rows for the whole bill bear no VAT of their own
    bool IsMarked = false;
};

class BillRows {
public:
    BillRows(const TrackRecord& bill, FiscalKind kind, const Stringx& stamp) : Bill(bill), Kind(kind), Stamp(stamp) {
        if (DocumentKind_Of(kind).TaxSign != 0 && !bill.KeepBill) Document.Read(bill.DocumentType);
    }

    void AddAll() {
        for (const TrackRow& row : Rows(Bill)) AddRow(row, row.Amount, OperationOf(row), OperatorOf(row));
        AddGivenBack();
        AddEvents();
        AddVoids();
        for (FiscalRow& tax : FiscalRows_Taxes(Bill)) Written.push_back(std::move(tax));
        if (Bill.EmployeeName[0] || Bill.EmployeeInfo[0])
            Add({FiscalLetter::Employee, 0, Stringx("|t,|t", {Bill.EmployeeName, Bill.EmployeeInfo}), 0, Letter(),
                 Bill.CurrentOperator});
    }

    std::vector<FiscalRow> Written;

private:
    char Letter() const { return static_cast<char>(Kind); }
    char OperationOf(const TrackRow& row) const {
        return row.SecondTotal ? OnSecondTotal : row.OfferReason ? OnTheHouse : Letter();
    }
    uint16_t OperatorOf(const TrackRow& row) const { return Bill.WaiterSlots[row.WaiterSlot % WaiterRoom]; }

    // What is not among the bill's rows. On a part of a split bill it is shared like all the rest.
    static TrackRow RowOf(RowType type, uint16_t item, uint16_t quantity, uint8_t vatCode) {
        TrackRow row{};
        row.Type = type;
        row.Item = item;
        row.Quantity = quantity;
        row.VatCode = vatCode;
        row.ExtraSelection = 1;
        return row;
    }

    void AddGivenBack() {
        const int32_t tip = Bill.VoucherExcess, change = Change_Given(Bill);
        if (change > 0) Add({FiscalLetter::Change, 0, "RENDU", change, Letter(), Bill.WaiterSlots[0]});
        if (tip != 0) Add({FiscalLetter::Tip, 0, "TIPS", tip, Letter(), Bill.WaiterSlots[0]});
    }

    void AddEvents() {
        uint16_t waiter = 1;
        for (int i = 0; i < std::min<int>(Bill.EventCount, EventRoom); ++i) {
            const OrderEvent& event = Bill.Events[i];
            if (event.IsRound) waiter = event.Operator;
            if (event.IsRound || event.Registered) continue;
            TrackRow row = RowOf(static_cast<RowType>(event.Type), event.Item, event.Quantity, event.VatCode);
            row.OfferReason = event.MovesStock;
            if (event.Measured) row.Extra = event.Amount;
            AddRow(row, event.Measured ? 0 : event.Amount, Voided, waiter);
        }
    }

    void AddVoids() {
        for (int i = 0; i < std::min<int>(Bill.VoidCount, VoidRoom); ++i) {
            const VoidEntry& entry = Bill.Voids[i];
            TrackRow row = RowOf(entry.Type, entry.Item, entry.Quantity, entry.VatCode);
            if (Is(row, RowType::ItemSurcharge)) row.Measure = entry.Amount;
            AddRow(row, entry.Amount, Cancelled, Bill.CurrentOperator);
        }
    }

    void AddRow(const TrackRow& row, int32_t amount, char operation, uint16_t waiter) {
        if (Is(row, RowType::Payment)) return AddPayment(row, amount, operation, waiter);
        if (Is(row, RowType::Promotion)) return AddPromotion(row, amount, operation, waiter);
        RowLook look = Row_Look(Bill, row);
        const bool isShare = Is(row, RowType::FixedText); // of a bill that is paid in parts: an amount without an item
        if (isShare) look.Fiscal = Row_Look(Bill, RowOf(RowType::Department, 0, 1, row.VatCode)).Fiscal;
        if (look.Fiscal == FiscalLetter::None) return;

        const bool isLine = isShare || LineRows(row) || Is(row, RowType::Covers);
        if (isLine) {
            VatCode = Row_VatCode(Bill, row);
            Quantity = row.Quantity;
        }
        if (Is(row, RowType::Subtotal)) VatCode = NoVat;
        if (Is(row, RowType::Item)) {
            const bool hasPrice = (row.Weighed || row.OnScale) && !row.Shared && !row.OfferReason;
            KiloPrice = hasPrice ? +row.UnitPrice : 0;
        }

        Entry entry{look.Fiscal, Row_BookedRecord(row), DescriptionOf(row, look), look.Sign * amount, operation,
                    waiter};
        entry.IsFree = Row_IsFree(row);
        entry.IsMarked = IsMarked(row, amount);
        FiscalRow& written = Add(entry);
        if (!Is(row, RowType::Subtotal)) written[Join] = OriginOf(row);
        if (isLine) written[Shares] = SharesOf(row);
    }

    Stringx DescriptionOf(const TrackRow& row, const RowLook& look) const {
        const bool isPercentage =
            Is(row, RowType::PercentDiscount) || Is(row, RowType::FixedDiscount) || Is(row, RowType::PercentSurcharge);
        if (isPercentage && row.Quantity != 1) return {"|t |E", {look.Name, row.Quantity}};
        if (LineRows(row) && row.Timed)
            return {"|t (|lh|2# |E/m)", {look.Name, row.StartTime / 100, row.StartTime % 100, PricePerMinute(row)}};
        return look.Fiscal == FiscalLetter::Measure ? WeightText(row, look) : look.Name;
    }

    // A row that can be sold in portions keeps no price. Since it was stopped, another price list may have begun.
    int32_t PricePerMinute(const TrackRow& row) const {
        const int minutes = row.TimerRuns ? 0 : row.StartTime / 100 * 60 + row.StartTime % 100;
        if (row.Shared && minutes && row.Quantity)
            return Amount_DivRound(int64_t{Row_Worth(row)} * PartsOf(row), minutes * row.Quantity);
        CPluCursor item;
        return item.Read(row.Item) ? Track_PricePerMinute(Rows(Bill).subspan(&row - Bill.Row), item.Record) : 0;
    }

    // "Grammes 250     (12,00 EUR /Kilos)"
    Stringx WeightText(const TrackRow& row, const RowLook& look) const {
        CModifierCursor kilo;
        const bool hasPrice = KiloPrice && kilo.Read(Modifier_OfKilo());
        const Stringx unit = hasPrice ? Stringx("(|E |t/|t)", {KiloPrice, Currency_Text(), kilo.Name}) : Stringx("");
        const bool isWhole = row.Measure % 1000 == 0;
        const char* form = isWhole ? "|t |l|5B|t" : "|t |F|5B|t";
        return {form, {look.Name, isWhole ? row.Measure / 1000 : +row.Measure, unit}};
    }

    Stringx OriginOf(const TrackRow& row) const {
        return row.Transferred ? Stringx("|i|||i", {Bill.JoinedNumber, Bill.JoinedKind}) : Stringx("");
    }

    int PartsOf(const TrackRow& row) const {
        if (row.ExtraSelection && Bill.SplitParts) return Bill.SplitParts;
        return Row_IsPortion(row) ? row.PortionsTaken : 1;
    }
    Stringx SharesOf(const TrackRow& row) const {
        const int parts = PartsOf(row);
        return parts > 1 ? Stringx("(|i/|i)", {row.Quantity, parts}) : Stringx("");
    }

    bool IsMarked(const TrackRow& row, int32_t amount) const {
        const bool isModifier = Is(row, RowType::Addition) || Is(row, RowType::Deduction);
        if (isModifier && Document.Record.ItemsOnly) return true;
        const bool mayBeZero = Is(row, RowType::Covers) || (Is(row, RowType::ItemSurcharge) && row.Extra != 0);
        return Document.Record.NoZeroPrice && amount == 0 && !mayBeZero;
    }

    void AddPayment(const TrackRow& row, int32_t amount, char operation, uint16_t waiter) {
        VatCode = NoVat;
        Quantity = 1;
        Entry entry{FiscalLetter::Payment, row.Item, Row_Look(Bill, row).Name, amount, operation, waiter};
        entry.IsFree = Row_IsFree(row);
        CPaymentCursor payment;
        const bool isCard = Payment_IsCard(row);
        if (isCard) entry.Description = Stringx("CARD #|i : |s", {row.Item, entry.Description});
        const auto voucher = !isCard && payment.Read(row.Item) ? MealVoucher_FiscalText(payment.Record) : std::nullopt;
        if (voucher) {
            Quantity = row.Quantity;
            entry.Description = *voucher;
        }
        TableCursor<CurrencyRecord> currency;
        // A deposit may be older than the currency of its payment.
        const bool isForeign =
            !isCard && row.ForeignAmount && payment.Record.Currency && currency.Read(payment.Record.Currency);
        if (isForeign) entry.Amount = row.ForeignAmount;

        FiscalRow& written = Add(entry);
        const bool isAccount = !isCard && row.Item == PaymentAccount;
        written[PaymentType] = isAccount ? "S" : "E";
        if (isAccount) written[Customer].AssignUnsigned(Bill.Customer);
        if (!isForeign) return;
        written[CurrencyRate].Format("|F", {RateOf(row, payment.Record.Currency, currency.Record.Rate)});
        written[Currency] = Text(currency.Record.Name);
        written[CurrencyAmount].Format("|e", {int64_t{row.ForeignAmount}});
    }

    void AddPromotion(const TrackRow& row, int32_t amount, char operation, uint16_t waiter) {
        Entry entry{FiscalLetter::None, row.Item, "", amount, operation, waiter};
        entry.IsFree = Row_IsFree(row);
        entry.IsMarked = IsMarked(row, amount);
        entry.HasNet = false;
        if (row.Item >= BillItem::Discount) {
            const bool adds = row.Item == BillItem::RecordSurcharge;
            CDiscountCursor adjustment;
            adjustment.Read(adds ? AdjustmentSurcharge : AdjustmentDiscount);
            VatCode = NoVat;
            entry.Letter = adds ? FiscalLetter::Surcharge : FiscalLetter::Discount;
            entry.Amount = adds ? amount : -amount;
            entry.Description = row.Item == BillItem::PercentDiscount
                                    ? Stringx("|t |E%", {adjustment.Name, row.Quantity})
                                    : adjustment.Name;
        } else if (LowersTotal(row.Promo)) {
            VatCode = Row_VatCode(Bill, row);
            Quantity = 1;
            entry.Letter = FiscalLetter::Promotion;
            entry.Amount = -amount;
            entry.Description = Row_Look(Bill, row).Name;
            entry.HasNet = true;
        }
        Add(entry)[Join] = OriginOf(row);
    }

    int32_t NetOf(int32_t amount) const {
        if (VatCode == NoVat) return 0;
        if (Setup().TaxExcluded && !Bill.PaysByParts) return amount; // only a share has its VAT in it then
        return static_cast<int32_t>(Amount_DivRound(int64_t{amount} * WholePercent, RateOf(VatCode) + WholePercent));
    }

    FiscalRow& Add(const Entry& entry) {
        const int32_t amount = entry.IsFree ? 0 : entry.Amount, size = std::abs(amount);
        const bool isText = entry.Letter == FiscalLetter::Employee, isPayment = entry.Letter == FiscalLetter::Payment;
        const int32_t unit = isText ? 0 : Quantity < 2 ? size : static_cast<int32_t>(Amount_DivRound(size, Quantity));
        const int32_t sign = amount < 0 ? -1 : 1;

        FiscalRow& row = Written.emplace_back();
        row[RowLetter] = entry.Letter == FiscalLetter::None ? Stringx("") : Stringx(static_cast<char>(entry.Letter));
        row[DateTime] = Stamp;
        row[Operator].AssignUnsigned(entry.Operator);
        row[ItemNumber].AssignUnsigned(entry.Record);
        row[Description] = entry.Description;
        row[FiscalColumn::Quantity].AssignUnsigned(Quantity);
        row[UnitPriceNet].Format("|e", {int64_t{isPayment || !entry.HasNet ? 0 : NetOf(unit)}});
        row[UnitPrice].Format("|e", {int64_t{sign * unit}});
        row[RowTotal].Format("|e", {int64_t{amount}});
        row[TaxIndex].AssignUnsigned(VatCode == NoVat ? 0 : VatCode + 1u);
        row[TaxRate].Format("|e", {RateOf(VatCode)});
        row[RowNet].Format("|e", {int64_t{entry.HasNet ? NetOf(size) : 0}});
        row[RowOperation] = Stringx(entry.Operation) + (entry.IsMarked ? "*" : "");
        row[RowIndex].AssignUnsigned(++Index);
        row[Source] = Bill.NoChronology ? "Ex" : "In";
        return row;
    }

    const TrackRecord& Bill;
    const FiscalKind Kind;
    const Stringx Stamp;
    CDocumentCursor Document;
    uint8_t VatCode = NoVat; // rows without one of their own belong to the item before them
    uint16_t Quantity = 1;
    int32_t KiloPrice = 0; // of the last item
    uint32_t Index = 0;
};

} // namespace

std::optional<Stringx> MealVoucher_FiscalText(const PaymentRecord& payment) {
    CCompanyCursor company;
    if (!payment.Company || !company.Read(payment.Company)) return {};
    const uint32_t value = payment.Price;
    return value ? Stringx("|t |E", {company.Name, value}) : company.Name;
}

std::vector<FiscalRow> FiscalRows_OfBill(const TrackRecord& bill, FiscalKind kind, const Stringx& stamp) {
    BillRows rows(bill, kind, stamp);
    rows.AddAll();
    return std::move(rows.Written);
}

std::vector<FiscalRow> FiscalRows_Taxes(const TrackRecord& bill) {
    std::vector<FiscalRow> rows;
    int64_t sum = 0;
    const auto add = [&](int index, uint16_t rate, int32_t vat, int64_t total) -> FiscalRow& {
        FiscalRow& row = rows.emplace_back();
        row[RowLetter] = "T";
        row[TaxIndex].AssignUnsigned(index);
        row[TaxRate].Format("|e", {rate});
        row[TaxTotal].Format("|e", {total});
        if (index != 0) {
            row[TaxVat].Format("|e", {int64_t{vat}});
            row[TaxNet].Format("|e", {total - vat});
        }
        return row;
    };
    for (int code = 0; code < VatCodes; ++code) {
        const int32_t vat = bill.VatAmount[code], total = vat + bill.VatBase[code];
        if (vat == 0 && total == 0) continue;
        add(code + 1, RateOf(code), vat, total);
        sum += total;
    }
    if (sum < bill.RunningTotal) add(0, 0, 0, bill.RunningTotal - sum);
    return rows;
}
