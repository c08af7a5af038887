/*
 * Edits discounts and surcharges, of which the low numbers have restricted fields. The conditions
 * read Number and Edited when they are called, so one set of fields serves all records. Value
 * holds either an amount or a percentage: both fields edit the same member, and IsAmount decides
 * which of them is shown.
 */
#include "data/records/Discounts.h"
#include "gui/settings/TableMenu.h"
#include "setup/menus/Menus.h"
#include "setup/menus/OldFigures.h"

namespace {

constexpr uint16_t LastKept = 4, LastFixed = 6; // the till's own records: it writes them into bills by number

class DiscountsMenu : public TableMenu<DiscountChargeRecord> {
public:
    DiscountsMenu() : TableMenu({.Title = {Diz_ScontiMagg, "DISCOUNT/Surcharge"}, .Lock = TableType::Discounts}) {}

private:
    void Prepare(EventRecord&) override {
        const auto isFree = [this] { return Number > LastFixed; };
        // Record 1 has an editable value but fixed flags, 2 to 6 have neither open, and from 7 on
        // both can be edited.
        const auto hasValue = [this] { return Number == 1 || Number > LastFixed; };
        const auto isAmount = [this] { return Edited.IsAmount != 0; };
        const auto isPercent = [this] { return Edited.IsAmount == 0; };
        const auto rates = OptionList::VatRates();
        constexpr int32_t whole = 10000;
        Field percent = Field::Percent("%", FIELD(R, Value)).Limits(0, whole).Numbered(5);
        Fields.AddFields(Diz_ScontiMagg,
                         {
                             Field::Text("DESCRIPTION", FIELD(R, Name)),
                             Field::Flag("to Value", FIELD(R, IsAmount)).EditableIf(isFree),
                             Field::Flag("Discount", FIELD(R, IsDiscount)).EditableIf(isFree),
                             Field::Flag("Covers", FIELD(R, IsCover)).EditableIf(isFree),
                             Field::Amount("€", FIELD(R, Value)).ShownIf(isAmount).EditableIf(hasValue),
                             percent.ShownIf(isPercent).EditableIf(hasValue),
                             Field::Choice("Tax x Covers", FIELD(R, TaxIndex), rates).Numbered(6).EditableIf(hasValue),
                             Field::Flag("Coupon", FIELD(R, Coupon)).Numbered(7),
                         });
    }

    std::optional<ListRow> Line(uint16_t n, const R& record, bool exists) override {
        return ListRow{n, Text(record.Name), exists ? Stringx("|E", {record.Value}) : ""};
    }

    void Opened() override {
        if (IsNew) OldFigures_Tell(StatKind::Discount, Number);
    }

    // A cover charge is always a surcharge by amount.
    void Changed(uint16_t) override {
        // Command_Arguments looks for this very combination when it lists the cover charges for a
        // macro: an amount, no discount, marked as cover.
        if (!Edited.IsCover) return;
        Edited.IsAmount = 1;
        Edited.IsDiscount = 0;
    }

    // Records 5 and 6 can be erased after a question, although their flags and value can't be
    // edited.
    EraseRule MayErase(uint16_t n) override { return n <= LastKept ? Keep("the till needs it") : EraseRule::Asks; }
};

} // namespace

void Discounts_Screen(EventRecord& event) { DiscountsMenu().Run(event); }
