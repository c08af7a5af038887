#include "data/bill/TrackRecord.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// Sets one field of an empty record to 1 and tells which bit of the record that is.
template<class R> int BitOf(const std::function<void(R&)>& set) {
    R record{};
    set(record);
    const Bytes bytes = BytesOf(record);
    for (size_t bit = 0; bit < bytes.size() * 8; ++bit) {
        if (bytes[bit / 8] >> bit % 8 & 1) return static_cast<int>(bit);
    }
    return -1;
}

template<class R> struct Place {
    const char* Field;
    int Byte, Bit;
    std::function<void(R&)> Set;
};

struct One { // of whatever type the field has
    template<class T>
    requires std::is_scalar_v<T>
    operator T() const { return static_cast<T>(1); }
};

#define AT(record, byte, bit, field)                                                                                   \
    {                                                                                                                  \
#field, byte, bit, [](record & r) { r.field = One(); }                                                         \
    }

template<class R> void Check(std::initializer_list<Place<R>> places) {
    for (const auto& place : places) EXPECT_EQ(BitOf<R>(place.Set), place.Byte * 8 + place.Bit) << place.Field;
}

} // namespace

// Other tills, handhelds and stored files read these very bits.
TEST(TrackRecord, RowFieldsStandWhereOthersReadThem) {
    Check<TrackRow>({
        AT(TrackRow, 1, 0, Item),          AT(TrackRow, 3, 0, Quantity),       AT(TrackRow, 5, 0, RoundQuantity),
        AT(TrackRow, 7, 0, PrinterMask),   AT(TrackRow, 11, 0, Sent),          AT(TrackRow, 11, 1, Marked),
        AT(TrackRow, 11, 2, Seat),         AT(TrackRow, 12, 0, WorkIndex),     AT(TrackRow, 13, 0, Amount),
        AT(TrackRow, 16, 4, OnHold),       AT(TrackRow, 16, 6, Locked),        AT(TrackRow, 16, 7, Attached),
        AT(TrackRow, 17, 1, CreditMode),   AT(TrackRow, 17, 3, LastCourse),    AT(TrackRow, 17, 4, OfferReason),
        AT(TrackRow, 17, 6, StockBooked),  AT(TrackRow, 17, 7, PortionPaid),   AT(TrackRow, 18, 0, Fresh),
        AT(TrackRow, 18, 4, VatCode),      AT(TrackRow, 19, 0, SecondTotal),   AT(TrackRow, 19, 1, KeepsQuantity),
        AT(TrackRow, 19, 2, OnScale),      AT(TrackRow, 19, 3, Saved),         AT(TrackRow, 19, 4, Weighed),
        AT(TrackRow, 19, 5, PriceMissing), AT(TrackRow, 19, 6, NoZeroPrice),   AT(TrackRow, 19, 7, StockTracked),
        AT(TrackRow, 20, 0, LinkGroup),    AT(TrackRow, 21, 0, MenuPosition),  AT(TrackRow, 22, 0, Sequence),
        AT(TrackRow, 25, 7, TimerRuns),    AT(TrackRow, 26, 0, UsedByGroup),   AT(TrackRow, 27, 0, Step),
        AT(TrackRow, 27, 4, Commission),   AT(TrackRow, 27, 5, WaiterSlot),    AT(TrackRow, 28, 0, ExtraSelection),
        AT(TrackRow, 29, 0, Transferred),  AT(TrackRow, 29, 1, Shared),        AT(TrackRow, 29, 2, CallState),
        AT(TrackRow, 29, 4, Course),       AT(TrackRow, 30, 0, Timed),         AT(TrackRow, 30, 1, StartDay),
        AT(TrackRow, 33, 0, Extra),        AT(TrackRow, 35, 0, PortionsTaken), AT(TrackRow, 36, 0, Portions),
    });
    Check<TrackRow>({AT(TrackRow, 17, 0, OnPreBill)});
    Check<OrderEvent>({
        AT(OrderEvent, 0, 1, ForDispenser),
        AT(OrderEvent, 1, 0, Type),
        AT(OrderEvent, 1, 6, Amount),
        AT(OrderEvent, 5, 0, Quantity),
        AT(OrderEvent, 7, 0, Item),
        AT(OrderEvent, 9, 0, Component),
        AT(OrderEvent, 11, 0, VatCode),
        AT(OrderEvent, 11, 4, Course),
        AT(OrderEvent, 12, 0, Reason),
        AT(OrderEvent, 12, 5, Measured),
        AT(OrderEvent, 12, 7, StockBooked),
    });
}

TEST(TrackRecord, HeaderFieldsStandWhereOthersReadThem) {
    Check<TrackHeader>({
        AT(TrackHeader, 6, 0, RunningTotal),
        AT(TrackHeader, 14, 0, PreBillSavings),
        AT(TrackHeader, 18, 0, PrintFailMask),
        AT(TrackHeader, 22, 0, OpenDate),
        AT(TrackHeader, 24, 4, ExtraRecordCount),
        AT(TrackHeader, 25, 0, TimerStopped),
        AT(TrackHeader, 25, 1, ServiceMode),
        AT(TrackHeader, 26, 0, SlipChange),
        AT(TrackHeader, 30, 0, OpenTime),
        AT(TrackHeader, 32, 2, Ordered),
        AT(TrackHeader, 32, 4, ReasonIndex),
        AT(TrackHeader, 33, 2, AskEmployee),
        AT(TrackHeader, 33, 3, AccountCharge),
        AT(TrackHeader, 33, 4, State),
        AT(TrackHeader, 34, 0, Covers),
        AT(TrackHeader, 35, 0, Paid),
        AT(TrackHeader, 35, 1, OnServer),
        AT(TrackHeader, 35, 2, Training),
        AT(TrackHeader, 35, 3, KeepBill),
        AT(TrackHeader, 35, 4, Kind),
        AT(TrackHeader, 36, 0, LinkedTrack),
        AT(TrackHeader, 38, 0, CoursesSent),
        AT(TrackHeader, 38, 4, CoursesEnded),
        AT(TrackHeader, 39, 0, CourseCount),
        AT(TrackHeader, 39, 4, HoldFrom),
        AT(TrackHeader, 40, 0, DocumentNumber),
        AT(TrackHeader, 42, 0, AddedVat),
        AT(TrackHeader, 46, 0, VatAmount[0]),
        AT(TrackHeader, 78, 0, VatBase[0]),
        AT(TrackHeader, 110, 0, PrintFailed),
        AT(TrackHeader, 110, 1, NoChronology),
        AT(TrackHeader, 110, 2, EndOfMeal),
        AT(TrackHeader, 110, 3, SplitCounter),
        AT(TrackHeader, 111, 1, VatOverride),
        AT(TrackHeader, 111, 5, HasCardPayment),
        AT(TrackHeader, 111, 6, StampTime),
        AT(TrackHeader, 114, 0, EventCount),
        AT(TrackHeader, 116, 0, PaidTotal),
        AT(TrackHeader, 120, 0, Customer),
        AT(TrackHeader, 122, 0, DocumentType),
        AT(TrackHeader, 124, 0, PartsClosed),
        AT(TrackHeader, 124, 7, PaysByParts),
        AT(TrackHeader, 125, 4, PartsOpen),
        AT(TrackHeader, 126, 0, CloseStamp),
        AT(TrackHeader, 130, 0, NextLinkGroup),
        AT(TrackHeader, 132, 0, CalledCourses),
        AT(TrackHeader, 134, 0, StampDate),
        AT(TrackHeader, 136, 4, LastCourseCall),
        AT(TrackHeader, 138, 0, CardIndex),
        AT(TrackHeader, 140, 0, Terminal),
        AT(TrackHeader, 141, 0, HasStockItems),
        AT(TrackHeader, 141, 1, CreditMode),
        AT(TrackHeader, 141, 3, SecondTotalSlot),
        AT(TrackHeader, 141, 6, OrderDue),
        AT(TrackHeader, 141, 7, StartsNewBill),
        AT(TrackHeader, 142, 0, DocumentPrinted),
        AT(TrackHeader, 142, 1, SplitParts),
        AT(TrackHeader, 142, 5, Provisional),
        AT(TrackHeader, 142, 6, ClosedOnce),
        AT(TrackHeader, 142, 7, GiftBill),
        AT(TrackHeader, 143, 0, SeatFilter),
        AT(TrackHeader, 144, 0, EntryTerminal),
        AT(TrackHeader, 145, 0, Owner),
        AT(TrackHeader, 147, 0, PrintedMask),
        AT(TrackHeader, 151, 0, TaxIdentifier[0]),
        AT(TrackHeader, 167, 0, WaiterSlots[0]),
        AT(TrackHeader, 181, 0, VoidQuantities[0]),
        AT(TrackHeader, 195, 0, VoidAmounts[0]),
        AT(TrackHeader, 223, 0, Operator),
        AT(TrackHeader, 225, 0, GuestName[0]),
        AT(TrackHeader, 256, 0, VoidCount),
        AT(TrackHeader, 257, 0, ShortSignature[0]),
        AT(TrackHeader, 267, 0, DocumentLetter),
        AT(TrackHeader, 268, 0, RoomText[0]),
        AT(TrackHeader, 289, 0, HotelOrderNumber),
        AT(TrackHeader, 293, 0, VoucherExcess),
        AT(TrackHeader, 298, 0, SecondTotal),
        AT(TrackHeader, 302, 0, Change),
        AT(TrackHeader, 306, 0, SplitId),
        AT(TrackHeader, 308, 0, AccountBalance),
        AT(TrackHeader, 312, 0, ExcludedPayments),
        AT(TrackHeader, 316, 0, EmployeeName[0]),
        AT(TrackHeader, 337, 0, EmployeeInfo[0]),
        AT(TrackHeader, 358, 0, PromotionCard),
        AT(TrackHeader, 360, 0, Points),
    });
}

TEST(TrackRecord, TailFieldsStandWhereOthersReadThem) {
    Check<TrackRecord>({
        AT(TrackRecord, 364 + 37 + 1, 0, Row[1].Item),
        AT(TrackRecord, 8134, 0, Texts[0].Text[0]),
        AT(TrackRecord, 8294, 0, Events[0].IsRound),
        AT(TrackRecord, 8619 + 1, 0, Voids[0].Quantity),
        AT(TrackRecord, 8819, 0, SavedRowCount),
        AT(TrackRecord, 8820, 0, CurrentWaiterSlot),
        AT(TrackRecord, 8821, 0, WaiterShares[0]),
        AT(TrackRecord, 8849, 0, ItemShares[0]),
        AT(TrackRecord, 8877, 0, CurrentOperator),
        AT(TrackRecord, 8879, 0, Changed),
        AT(TrackRecord, 8879, 2, NewCourse),
        AT(TrackRecord, 8879, 4, ToLastCourse),
        AT(TrackRecord, 8879, 7, Voided),
        AT(TrackRecord, 8880, 0, RoundHeader),
        AT(TrackRecord, 8881, 0, PartGross[0]),
        AT(TrackRecord, 8913, 0, PartNet[0]),
        AT(TrackRecord, 8945, 0, CurrentCourse),
        AT(TrackRecord, 8946, 0, SplitCovers),
        AT(TrackRecord, 8948, 0, ChosenLink),
        AT(TrackRecord, 8951, 0, ChosenParts),
        AT(TrackRecord, 8955, 0, JournalPosition),
        AT(TrackRecord, 8959, 0, ClosingRecord),
        AT(TrackRecord, 8963, 0, LastPaymentSequence),
        AT(TrackRecord, 8964, 0, Currency),
        AT(TrackRecord, 8966, 0, ShownSeat),
        AT(TrackRecord, 8967, 0, LastSeat),
        AT(TrackRecord, 8967, 1, RoundReason),
        AT(TrackRecord, 8967, 6, VoidReason),
        AT(TrackRecord, 8969, 0, JoinedKind),
        AT(TrackRecord, 8970, 0, JoinedNumber),
    });
    Check<TrackSummary>({
        AT(TrackSummary, 4, 0, OpenDate),
        AT(TrackSummary, 6, 4, Kind),
        AT(TrackSummary, 8, 0, OpenTime),
        AT(TrackSummary, 10, 2, Covers),
        AT(TrackSummary, 20, 0, RunningTotal),
        AT(TrackSummary, 28, 0, Owner),
    });
}
