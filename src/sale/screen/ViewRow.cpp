/*
 * Turns one stored row of a bill into the cells that a list shows, and picks the row's ink and
 * background. ViewRow_Of makes a Formatter for a single call: Run drops the types that have no
 * place in a list, sends items to ShowItem and the rest through a common start and then
 * ShowByType, and both ways fill the same Shown. The colours are worked out apart from that, by
 * ViewColours, which remembers between calls which course was called and which has ended. Course
 * rows set that memory and the rows below are compared with it, so the answer for a dish depends
 * on the rows asked before it.
 */
#include "sale/screen/ViewRow.h"

#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "sale/bill/RowSelection.h"
#include "zones/Theme.h"

namespace {

// Letters of the font of signs
namespace Sign {
constexpr char Times = '\xFB', Called = '\xFC', Clock = '\xBB', Shared = '"', SharedInSplit = '/', Card = ';';
}

// Makes an empty cell of 0, so that a row with Seat 0 shows no seat at all.
std::optional<int32_t> UnlessZero(int32_t number) { return number ? std::optional(number) : std::nullopt; }

class Formatter {
public:
    // Bill and Row are kept as references and must outlive the object. Parts stays 0 unless the
    // row has ExtraSelection, and 0 switches off the prefixes such as "/3 " further down.
    Formatter(const TrackRecord& bill, const TrackRow& row, ViewUse use)
        : Bill(bill), Row(row), Use(use), Parts(row.ExtraSelection ? bill.SplitParts : 0) {}

    std::optional<ViewRow> Run() {
        constexpr RowTypes hidden{RowType::None, RowType::Document, RowType::FixedText};
        // The second test goes by the order of the enum: a type with a higher value than Promotion
        // stays hidden until this line lets it through.
        if (hidden(Row) || Row.Type > RowType::Promotion) return {};
        // A day menu takes the other way, where ShowByType gives it its count and the sign in both
        // uses.
        if (ItemRows(Row) && !Is(Row, RowType::DayMenu)) {
            ShowItem();
            return Shown;
        }
        const RowLook look = Row_Shown(Bill, Row);
        Shown.Text = look.Name;
        Shown.Seat = UnlessZero(Row.Seat);
        // A Sign of 0 leaves the cell empty instead of showing 0. With a Sign of -1, an amount of
        // 250 shows as -250.
        if (look.Sign) SetAmount(look.Sign * static_cast<int32_t>(Row.Amount));
        // Comes last, because the types overrule the text, seat and amount that were set above.
        return ShowByType() ? std::optional(Shown) : std::nullopt;
    }

private:
    // Each amount that is shown passes through here, so a row with SecondTotal has an empty amount
    // cell whatever its type.
    void SetAmount(int32_t amount) {
        if (!Row.SecondTotal) Shown.Amount = amount;
    }
    char Times() const { return Use == ViewUse::Sales ? Sign::Times : ' '; }

    // What a type shows beside its name and amount. False: nothing at all.
    bool ShowByType() {
        switch (Row.Type) {
        case RowType::Subtotal: Shown.Seat.reset(); break;
        case RowType::PercentDiscount:
        case RowType::PercentSurcharge:
        case RowType::FixedDiscount:
        case RowType::FixedSurcharge: ShowAdjustment(); break;
        case RowType::OpenCombo: Shown.Text = Row_OpenCourse(Row); break;
        case RowType::DayMenu:
        case RowType::Department:
            Shown.Count = Row.Quantity;
            Shown.Marker = Sign::Times;
            break;
        case RowType::Payment: ShowPayment(); break;
        case RowType::Covers: ShowCovers(); break;
        case RowType::Course:
            Shown.Seat.reset();
            Shown.Count = Row.Item;
            // The Amount of a course row is compared as a state here, not as money.
            if (Row.Amount == CourseCalled) Shown.Marker = Sign::Called;
            break;
        case RowType::ItemSurcharge:
        case RowType::ItemDiscount:
        case RowType::PercentOff:
        case RowType::PercentOn: ShowModifier(); break;
        // The one type that can still turn out hidden at this stage.
        case RowType::Promotion: return ShowPromotion();
        default: break;
        }
        return true;
    }

    void ShowAdjustment() {
        const bool percent = RowTypes{RowType::PercentDiscount, RowType::PercentSurcharge}(Row);
        // Item 0 gets the general word without a figure. Otherwise the name from Run stays, and a
        // percent type has its Quantity written behind it.
        if (Row.Item == 0)
            Shown.Text = Word(DiscountRows(Row) ? "Discount    " : "Surcharge   ");
        else if (percent)
            Shown.Text = Stringx("|t |E", {Shown.Text, Row.Quantity});
    }

    void ShowPayment() {
        Shown.Seat.reset();
        if (Payment_IsCard(Row)) {
            Shown.Text = Stringx("|5#", {Row.Item});
            Shown.Marker = Sign::Card;
            // Run may have filled the amount already. It is cleared first so that a card row with
            // Amount 0 shows an empty cell.
            Shown.Amount.reset();
            if (Row.Amount) SetAmount(static_cast<int32_t>(Row.Amount));
            return;
        }
        CPaymentCursor payment;
        // If the record can't be read or is of another kind, the row keeps its empty count and
        // blank marker.
        if (payment.Read(Row.Item) && payment.GetKind() == PaymentKind::Other) {
            Shown.Count = Row.Quantity;
            Shown.Marker = Times();
        }
        // Replaces the amount that Run has set by the one in foreign money.
        if (Row.ForeignAmount && !Row.NoZeroPrice) SetAmount(Row.ForeignAmount);
    }

    void ShowCovers() {
        Shown.Count = Row.Quantity;
        // With 3 parts the name gets "/3 " in front and the seat stays. An undivided row loses its
        // seat and gets the sign instead.
        if (Parts) {
            Shown.Text = Stringx("/|l |t", {Parts, Shown.Text});
        } else {
            Shown.Seat.reset();
            Shown.Marker = Times();
        }
        if (Row.Amount == 0 && Setup().Country == Region::France) Shown.Amount.reset();
    }

    void ShowModifier() {
        constexpr uint16_t noWeight = 0xFFFF;
        // This Item value stands for a missing weight. The text is set before the record is looked
        // up, so it remains when the lookup fails.
        if (Row.Item == noWeight) Shown.Text = Word("No Weight");
        CModifierCursor modifier;
        if (!modifier.Read(Row.Item)) return;
        const ModifierType type = modifier.Record.Type;
        if (type == ModifierType::Measure) Shown.Text = ModifierText(Row, modifier.Name);
        // These two kinds show no amount, even where Run has set one.
        if (type == ModifierType::Measure || type == ModifierType::PriceLevel) Shown.Amount.reset();
    }

    bool ShowPromotion() {
        // Must be asked before the next test, which would otherwise hide these rows as well. Below
        // First, the kind of promotion decides.
        if (Row.Item >= BillItem::Discount) return true; // on the bill as a whole
        if (Row.Item >= BillItem::First) return false;
        switch (Row.Promo) {
        case PromoKind::Conversion:
        case PromoKind::Replaced:
        case PromoKind::Extra:
        case PromoKind::Saving:
        case PromoKind::Total: return true;
        case PromoKind::Points: Shown.Text = Stringx("|t |i", {Word("Points          "), Row.Points}); return true;
        default: return false;
        }
    }

    void ShowItem() {
        CPluCursor item;
        item.Read(Row.Item);
        const Stringx name = Row_Look(Bill, Row).Name;
        Shown.Seat = UnlessZero(Row.Seat);
        Shown.Count = Row.Quantity;
        const bool timed = item.Record.TimerMode != 0;
        Shown.Marker = timed ? Sign::Clock : Times();
        Shown.Text = timed ? TimedName(name) : name;
        // Together with the test in SetAmount this leaves three cases with an empty amount: drink
        // cards, rows without a price and rows with SecondTotal.
        if (item.Record.Type != PluType::DrinkCard && !Row.PriceMissing) SetAmount(static_cast<int32_t>(Row.Amount));

        // The first case that fits wins: a portion, then SecondTotal, then a row of a divided
        // bill. Portions 3 with Quantity 1 puts both PortionsTaken and 3 before the name; Portions
        // 3 with Quantity 3 puts only PortionsTaken there.
        if (Row_IsPortion(Row)) {
            const bool several = Row.Portions > 1 && Row.Portions > Row.Quantity;
            Shown.Text = several ? Stringx("|l |i x |t", {Row.PortionsTaken, Row.Portions, Shown.Text})
                                 : Stringx("|l |t", {Row.PortionsTaken, Shown.Text});
            Shown.Marker = Use == ViewUse::Split ? Sign::SharedInSplit : Sign::Shared;
        } else if (Row.SecondTotal) {
            Shown.Marker = Parts ? ' ' : Sign::Times;
            if (Parts) Shown.Text = Stringx("/|l |t", {Parts, Shown.Text});
        } else if (Parts && !Row.PriceMissing) {
            // Starts from the plain name again, so a timed item shows neither its clock nor its
            // time here.
            Shown.Text = Stringx("/|l |t", {Parts, name});
            Shown.Marker = ' ';
        }
    }

    Stringx TimedName(const Stringx& name) const {
        constexpr int nameWidth = 10;
        // Hours and minutes share one number: 1345 gives 1345 / 100 = 13 and 1345 % 100 = 45. Both
        // forms take the same arguments in the same order, so a change to one has to suit the
        // other.
        const uint32_t duration = Row.PriceMissing ? 0 : Row.StartTime;
        const char* form = Row.TimerRuns ? "|?s (|2#:|2#)" : "|?s (|ih|2#)"; // a moment, or how long it took
        return Stringx(form, {nameWidth, name, duration / 100, duration % 100});
    }

    const TrackRecord& Bill;
    const TrackRow& Row;
    const ViewUse Use;
    const uint8_t Parts; // of which the row is one share, 0: undivided
    ViewRow Shown;
};

namespace Tint {
constexpr Colour Highlight = Theme::Gold, HighlightInk = Theme::Inkt;
constexpr Colour Chosen = Theme::Ok, SentCourse = 0x1A8462;
constexpr Colour OnHold = Theme::BadInk, Promotion = 0x8080FF, Offered = 0x32AD5A, OfferedBright = 0xB4F0C6;
constexpr Colour FromMenu = 0xBBBC64, WithoutPrice = 0xFF00FF;
constexpr Colour OtherSeat = 0xE9D577, EarlierSeatInk = 0x008000;
} // namespace Tint

} // namespace

std::optional<ViewRow> ViewRow_Of(const TrackRecord& bill, const TrackRow& row, ViewUse use) {
    return Formatter(bill, row, use).Run();
}

ViewColours::Pair ViewColours::Of(const TrackRow& row) {
    const Pair own{.Ink = InkOf(row), .Back = BackOf(row)};
    // With a seat filter on, the remaining rows share one background, and the ink tells whether
    // their seat is paid. Marked rows and courses keep their own colours.
    if (!Bill.SeatFilter || row.Marked || Is(row, RowType::Course)) return own;
    return {IsSeatPaid(Bill, row) ? Tint::EarlierSeatInk : Theme::Black, Tint::OtherSeat};
}

Colour ViewColours::BackOf(const TrackRow& row) {
    // Comes before the test for a mark, because BackOfCourse has to note a called course even when
    // its row is marked. Otherwise the dishes below would be coloured by an earlier course.
    if (Is(row, RowType::Course)) return BackOfCourse(row);
    if (row.Marked) return Theme::RowMarked;
    // Stay plain even when they are highlighted or sent.
    if (RowTypes{RowType::Subtotal, RowType::Payment}(row)) return Grounds.Plain;
    if (row.Highlighted) return Tint::Highlight;
    if (Use == ViewUse::Sales) {
        // SentCourse holds one number, that of the last ended course noted so far. A row's own
        // CallState gives the same colour without it.
        if (row.Course == SentCourse || row.CallState == CourseCall::Ended) return Tint::SentCourse;
        if (IsServedNow(row)) return Theme::CourseNow;
    } else if (IsShared(row)) {
        return Tint::Chosen;
    }
    return row.Sent ? Grounds.Sent : Grounds.Plain;
}

bool ViewColours::IsServedNow(const TrackRow& row) const {
    // Dishes without a course count as current once the bill has courses: Course 0 with
    // CourseCount 3 is served now.
    const bool isCurrent = row.Course == CurrentCourse || (row.Course == 0 && Bill.CourseCount != 0);
    return Use == ViewUse::Sales && (isCurrent || row.CallState == CourseCall::Called);
}

bool ViewColours::IsShared(const TrackRow& row) const {
    return Use != ViewUse::Sales && Is(row, RowType::Item) && row.Portions && !row.PriceMissing;
}

Colour ViewColours::BackOfCourse(const TrackRow& row) {
    // Noted before the returns below, and also used by the last line: a course that has just been
    // called is compared with its own number there.
    if (row.Amount == CourseCalled || row.Amount == CourseFired) CurrentCourse = row.Course;
    if (row.Marked) return Theme::RowMarked;
    if (row.CallState == CourseCall::Ended) {
        SentCourse = row.Course;
        return Tint::SentCourse;
    }
    return row.Course == CurrentCourse ? Theme::CourseNow : Theme::CourseWaiting;
}

Colour ViewColours::InkOf(const TrackRow& row) const {
    // The tests stand in order of rank: a highlighted row without a price gets the highlight's
    // ink, not the one for a missing price.
    if (row.Highlighted) return Tint::HighlightInk;
    if (Is(row, RowType::OpenCombo)) return row.Marked ? Theme::White : Tint::OnHold;
    if (Is(row, RowType::Promotion)) return row.Marked ? Theme::White : Tint::Promotion;
    // The brighter ink is for rows whose state can give them a coloured background.
    if (row.SecondTotal) return IsServedNow(row) || IsShared(row) ? Tint::OfferedBright : Tint::Offered;
    if (row.LinkGroup) return Theme::Gold;
    // The top bit of Sequence is a flag: 0x80000005 passes, 0x7FFFFFFF doesn't.
    if (row.Sequence >> 31) return Tint::FromMenu;
    if (row.OnHold) return row.Marked || Is(row, RowType::Payment) ? Theme::White : Tint::OnHold;
    return row.PriceMissing ? Tint::WithoutPrice : Theme::White;
}
