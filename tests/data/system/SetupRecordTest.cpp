/*
 * Guards the layout of SetupRecord bit by bit. BitOf sets one field in a zeroed record and finds
 * the first bit that has changed, and each PLACE row puts that beside the byte and bit where the
 * field has to be. A field that is added, widened or moved shifts others and makes their rows
 * fail.
 */
#include "data/system/SetupRecord.h"

#include <gtest/gtest.h>

namespace {

using Record = SetupRecord;

// The first bit that a field holds: byte x 8 + bit.
template<class F> int BitOf(F set) {
    Record record{};
    set(record);
    const Bytes bytes = BytesOf(record);
    for (size_t bit = 0; bit < sizeof(Record) * 8; bit++) {
        // Binds as bit % 8 first, then the shift, then the mask. For 1644 that is byte 205,
        // shifted by 4.
        if (bytes[bit / 8] >> bit % 8 & 1) return static_cast<int>(bit);
    }
    return -1;
}

} // namespace

// Stores, exports and the other tills keep these places.
TEST(SetupRecord, FieldsKeepTheirPlaces) {
// A macro, since the field is needed both as a member to set and as text for the message. For an
// enum, take a value whose lowest bit is set.
#define PLACE(field, value, byte, bit)                                                                                 \
    {                                                                                                                  \
#field, BitOf([](Record& r) { r.field = value; }), (byte)*8 + (bit)                                            \
    }
    // Many fields do not start on a full byte. JournalExportTime2 begins at bit 1632 and
    // JournalExportTime3 at 1644, which leaves 12 bits between them, and one bit more in the first
    // would move the second. Of an array one element is enough to fix its place.
    const struct {
        const char* Name;
        int Found, Wanted;
    } places[] = {
        PLACE(Gateway[0], 1, 148, 0),
        PLACE(SubnetMask[3], 1, 163, 0),
        PLACE(LogonMode, Logon::Manual, 196, 0),
        PLACE(TouchBeepOff, 1, 196, 7),
        PLACE(LevelCourseDetail, 1, 197, 5),
        PLACE(CounterModeWindow, 1, 197, 7),
        PLACE(RestaurantNumber, 1, 199, 0),
        PLACE(BistrotDocument, 1, 201, 0),
        PLACE(ShowPluPrice, 1, 203, 1),
        PLACE(JournalExportTime2, 1, 204, 0),
        PLACE(JournalExportTime3, 1, 205, 4),
        PLACE(JournalExportTime4, 1, 208, 0),
        PLACE(AutoLogout, 1, 209, 4),
        PLACE(AutoCents, 1, 209, 6),
        PLACE(TrainingDevice, TrainingMedium::UsbDisk, 228, 0),
        PLACE(KpStockWarning, 1, 228, 7),
        PLACE(PeriodSelector, 1, 229, 3),
        PLACE(FiscalYearStart, 1, 229, 5),
        PLACE(SingleItemDocument, 1, 231, 0),
        PLACE(PosNumber, 1, 233, 0),
        PLACE(ReportResetByte, 1, 238, 0),
        PLACE(ReportToOwner, 1, 239, 4),
        PLACE(LastBillTicket, 1, 239, 7),
        PLACE(ReportPrinter, 1, 240, 0),
        PLACE(Drawer2Port, 1, 242, 4),
        PLACE(StandbyTime, 1, 243, 4),
        PLACE(DynamicKeyPages, 1, 243, 7),
        PLACE(JustificatifPrinter, 1, 244, 0),
        PLACE(JournalKind, JournalType::Main, 245, 0),
        PLACE(JournalExportTime1, 1, 245, 3),
        PLACE(AbsolutePriceChange, 1, 246, 7),
        PLACE(StartingHour, 1, 247, 0),
        PLACE(AutoFrenchMenu, 1, 250, 4),
        PLACE(JournalVariant, 1, 250, 6),
        PLACE(Rounding, 1, 251, 0),
        PLACE(Networked, 1, 251, 5),
        PLACE(Server, 1, 251, 6),
        PLACE(FirstSetupDone, 1, 252, 3),
        PLACE(JournalCopy, 1, 252, 5),
        PLACE(TicketPrinter, 1, 253, 0),
        PLACE(UntaxedItemsDocument, 1, 254, 0),
        PLACE(VoucherExpiry, 1, 255, 0),
        PLACE(Country, Region::GreekRetail, 256, 1),
        PLACE(TrainingStatistics, 1, 256, 7),
        PLACE(RemoteAssistance, Assistance::Shown, 257, 1),
        PLACE(TruncationUnit, 1, 257, 3),
        PLACE(KpCompacting, 1, 257, 7),
        PLACE(ReasonOnRefund, 1, 258, 6),
        PLACE(Language, UiLanguage::English, 259, 0),
        PLACE(SplitOrder, 1, 259, 7),
        PLACE(OrderCopyPrinter, 1, 260, 0),
        PLACE(BarcodeWeightModifier, 1, 262, 0),
        PLACE(ImportStamp, 1, 309, 0),
        PLACE(SavedSlotMapHead, 1, 385, 0),
        PLACE(ClockReferenceDate, 1, 387, 0),
        PLACE(ClockReferenceTime, 1, 389, 4),
        PLACE(ReportSectionLocks[0], 1, 391, 0),
        PLACE(VatRates[0], 1, 399, 0),
        PLACE(VatIndexChars[0], 1, 415, 0),
        PLACE(PosName[0], 1, 480, 0),
        PLACE(Crc, 1, 510, 0),
    };
#undef PLACE
    for (const auto& [name, found, wanted] : places) EXPECT_EQ(found, wanted) << name;
}
