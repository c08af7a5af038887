/*
 * Charges a bill to a hotel room by writing it out as lines of key=value text and handing that to
 * the hotel's driver. Ensure reads the account and loads the driver, Initialize passes the account
 * on, and only then is an order sent or a room list fetched. tag_Lista builds the text in its
 * constructor, first the VAT groups, then the articles, then the totals. All of it shares
 * TheHotel, whose lock is held through each driver call.
 */
#include "print/devices/Hotel.h"

#include "core/DateTime.h"
#include "core/Money.h"
#include "data/bill/RowLook.h"
#include "data/bill/Rows.h"
#include "data/records/FtpRecord.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "print/devices/Drivers.h"

namespace {

// Codes 0 to 7 have a rate in the setup. Code 8 is one more group, at rate 0, for what has no VAT,
// so arrays by group need VatCodes + 1 places.
constexpr int VatCodes = 8;
constexpr RowTypes SoldRows = LineRows + RowTypes{RowType::Covers, RowType::FixedText};

struct HotelPluginBinding {
    Lock Guard;
    std::optional<Driver> Hotel;
    FtpRecord Account{};
    // Starts as true, so the driver counts as unsure until HotelPlugin_PutRight has run. It is
    // atomic because it is read without the lock, even while an order is under way.
    std::atomic<bool> IsUnsure = true;

    // The account is read anew at each call, so a change in the table counts from the next order.
    // The driver stays loaded until HotelPlugin_Release.
    bool Ensure(const Held&) {
        if (!TableRec_Read(HotelAccountPage, HotelAccount, RoomOf(Account))) return false;
        if (!Hotel || !*Hotel->Code) Hotel = Driver_Load(DeviceType::Hotel);
        return Hotel && *Hotel->Code;
    }

    // Needs a successful Ensure before it, as it uses Hotel unchecked. A driver without
    // Dll_Initialize counts as initialized, since Call then gives 0.
    bool Initialize(const Held&) const {
        return 0 == Hotel->Call("Dll_Initialize", Drivers_Folder(DeviceType::Hotel).CStr(), Text(Account.Host).CStr(),
                                Text(Account.User).CStr(), Text(Account.Password).CStr(), int{Account.Port},
                                Text(Account.WorkFolder).CStr());
    }
} TheHotel;

// The hotel's files have tabs between their fields.
std::string OneField(const Stringx& text) {
    // A line break inside a name would otherwise end its line early and start a false one. Letters
    // are compared as unsigned, or those above 127 would be negative where char is signed and turn
    // into blanks.
    std::string field(text.View());
    std::ranges::replace_if(
        field, [](uint8_t letter) { return letter < ' '; }, ' ');
    return field;
}

class tag_Lista {
public:
    explicit tag_Lista(const TrackRecord& bill) : Bill(bill) {
        int64_t taxed = 0;
        for (int code = 0; code < VatCodes; code++) {
            PutGroup(code, bill.VatBase[code], bill.VatAmount[code]);
            taxed += int64_t{bill.VatBase[code]} + bill.VatAmount[code];
        }
        // The ninth group takes what the eight others leave of the total. With 1000 + 200 and 500
        // + 50 in two groups and a total of 1900, taxed is 1750 and 150 goes here.
        PutGroup(VatCodes, bill.RunningTotal - taxed, 0);
        if (!bill.SendAmountOnly) PutArticles();
        Put("POS", Setup().PosNumber);
        Put("YYMMDD", Date_TodayYYMMDD());
        Put("HHMMSS", Time_NowHHMMSS());
        Put("TOT", bill.RunningTotal);
        // Has to come after PutArticles, which does the counting; it is 0 when only the amount is
        // sent.
        Put("QROWS", Articles);
    }

    std::string Lines;

private:
    static int RateOf(int code) { return code < VatCodes ? Setup().VatRates[code] : 0; }

    void Put(const std::string& key, const Stringx& text) { Lines += key + '=' + OneField(text) + '\n'; }
    void Put(const std::string& key, int64_t number) { Put(key, std::to_string(number)); }

    void PutGroup(int code, int64_t net, int64_t tax) {
        const std::string group = std::to_string(code + 1);
        Put("TAX%" + group, RateOf(code));
        Put("IMPONIBILE" + group, net);
        Put("IMPOSTA" + group, tax);
    }

    void PutArticles() {
        // Attached rows leave this as it is, so it tells whether the row they hang on is a
        // subtotal.
        bool isOnSubtotal = false;
        for (int at = 0; at < Bill.RowCount; at++) {
            const TrackRow& row = Bill.Row[at];
            if (!AttachedRows(row)) isOnSubtotal = Is(row, RowType::Subtotal);
            if (isOnSubtotal && IsAdjustment(row) && !Row_IsFree(row))
                PutShares(row);
            else
                PutArticle(at);
        }
    }

    static bool IsAdjustment(const TrackRow& row) {
        return (AdjustmentRows(row) || Is(row, RowType::Promotion)) && row.Quantity != 0 && row.Amount != 0;
    }

    // What is taken off all that stands before lowers the VAT of each group, as on the ticket.
    void PutShares(const TrackRow& row) {
        // Of groups with equal sums the first is taken. The shares are worked out before the loop,
        // because PutLine changes Prices; the next adjustment is then shared by the lowered sums.
        const auto dearest = static_cast<size_t>(std::ranges::max_element(Prices) - Prices.begin());
        const auto shares = Spread(SignedAmount(row), Prices, dearest);
        for (int code = 0; code <= VatCodes; code++)
            if (shares[static_cast<size_t>(code)]) PutLine(row, code, shares[static_cast<size_t>(code)], 0);
    }

    int64_t SignedAmount(const TrackRow& row) const {
        return Row_Look(Bill, row).Sign < 0 ? -int64_t{row.Amount} : int64_t{row.Amount};
    }

    // The limit keeps higher codes within Prices and puts them into the group without VAT.
    int CodeOf(const TrackRow& row) const { return std::min<int>(Row_VatCode(Bill, row), VatCodes); }

    // Of its condiments and modifiers, which have no lines of their own.
    int64_t FurtherAmount(int at) const {
        // With at 3 and a run that ends at 6, rows 4 and 5 are looked at. Other attached rows are
        // left out of the sum.
        int64_t amount = 0;
        for (const TrackRow& row : Rows(Bill).first(EndOfRun(Bill, at, AttachedRows)).subspan(at + 1))
            if ((CondimentRows + ModifierRows)(row))
                amount += AddingRows(row) ? int64_t{row.Amount} : -int64_t{row.Amount};
        return amount;
    }

    void PutArticle(int at) {
        const TrackRow& row = Bill.Row[at];
        const bool isSold = SoldRows(row) && row.Quantity != 0;
        if (!isSold && !IsAdjustment(row)) return;
        // An article given away for nothing is listed with the amount it would have cost, not with
        // 0.
        const bool isLost = isSold && row.OfferReason && row.Amount == 0;
        if (isSold || row.VatCode != NoVat) LineCode = CodeOf(row); // a charge without one has that of its line
        PutLine(row, LineCode, isLost ? int64_t{row.OfferedAmount} : SignedAmount(row), isSold ? FurtherAmount(at) : 0);
    }

    void PutLine(const TrackRow& row, int code, int64_t amount, int64_t further) {
        // Condiments count towards the VAT and the group sum, though IMPORTO and IMPORTO9 show the
        // two parts apart. A free row gets its line but adds nothing to Prices, so later subtotal
        // adjustments are shared without it.
        const int64_t whole = amount + further;
        if (!Row_IsFree(row)) Prices[code] += static_cast<int32_t>(whole);
        const int64_t net = Setup().TaxExcluded ? whole : Amount_WithoutVat(whole, RateOf(code));
        // A slot outside the bill's table means that the bill's own waiter is named.
        const uint16_t waiter = row.WaiterSlot < WaiterRoom ? Bill.WaiterSlots[row.WaiterSlot] : Bill.Waiter;
        CWaiterCursor seller;
        seller.Read(waiter);

        const std::string key = Stringx("|3#", {Articles++}).CStr();
        Put(key + "DESC", Row_Look(Bill, row).Name);
        Put(key + "QNT", SoldRows(row) ? row.Quantity : 1);
        Put(key + "TAX", code);
        Put(key + "IMPORTO", amount);
        Put(key + "IMPORTO9", further);
        Put(key + "IMPONIBILE", net);
        // With tax included, the VAT is the remainder, so both parts add up to the whole however
        // the net was rounded: 1200 with a net of 1000 gives 200.
        Put(key + "IMPOSTA", Setup().TaxExcluded ? Amount_Percent(whole, RateOf(code)) : whole - net);
        Put(key + "TYPE", static_cast<int>(row.Type));
        Put(key + "PLU", row.Item);
        Put(key + "WAI", waiter);
        Put(key + "WNAME", Text(seller.Record.Name));
        Put(key + "OFFERT", Row_IsFree(row));
    }

    std::array<int32_t, VatCodes + 1> Prices{}; // so far, of each VAT group
    // An adjustment without a VAT code that comes before any sold row falls into the group without
    // VAT.
    int LineCode = VatCodes;
    const TrackRecord& Bill;
    int Articles = 0;
};

} // namespace

void HotelPlugin_Release() {
    const Held held(TheHotel.Guard);
    TheHotel.Hotel.reset();
}

// The temporary Held lives until the end of the statement, so the lock covers all of Ensure.
bool HotelPlugin_Ensure() { return TheHotel.Ensure(Held(TheHotel.Guard)); }

HotelResult HotelPlugin_SendOrder(uint32_t number, const TrackRecord& bill, bool refund) {
    const Held held(TheHotel.Guard);
    if (!TheHotel.Ensure(held) || !TheHotel.Hotel->Has("Dll_SendOrder")) return HotelResult::NoDriver;
    if (!bill.SendAmountOnly && !AnyRow(bill, SoldRows)) return HotelResult::NothingToCharge;
    TheHotel.Initialize(held);
    // Set before the call, so that other threads see it while the driver is still busy. It stays
    // set after a success too, until HotelPlugin_PutRight clears it.
    TheHotel.IsUnsure = true;
    // The temporary strings and the list live until the call has returned; the driver gets
    // pointers into them.
    const int result =
        TheHotel.Hotel->Call("Dll_SendOrder", Drivers_Folder(DeviceType::Hotel).CStr(), std::to_string(number).c_str(),
                             OneField(Text(bill.RoomText)).c_str(), tag_Lista(bill).Lines.c_str(), int{refund});
    return result == 1 ? HotelResult::Sent : HotelResult::Refused;
}

bool HotelPlugin_GetRoomList(const Path& path) {
    const Held held(TheHotel.Guard);
    // Has must be asked first: here 0 means success, and Call also gives 0 for a function that is
    // not there.
    if (!TheHotel.Ensure(held) || !TheHotel.Hotel->Has("Dll_GetRoomList")) return false;
    TheHotel.Initialize(held);
    return TheHotel.Hotel->Call("Dll_GetRoomList", path.CStr()) == 0;
}

bool HotelPlugin_IsUnsure() { return TheHotel.IsUnsure; }

bool HotelPlugin_PutRight() {
    const Held held(TheHotel.Guard);
    // Without a hotel or a driver nothing can be unsure, so that counts as put right.
    TheHotel.IsUnsure = TheHotel.Ensure(held) && !TheHotel.Initialize(held);
    return !TheHotel.IsUnsure;
}
