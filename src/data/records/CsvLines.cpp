/*
 * Turns database records and the settings into single lines of separated values. The functions
 * append fields to a Line in a fixed order and return it, whereupon it converts itself to a
 * Stringx. Nothing in a line names its columns, so the order of the calls is the format: a field
 * added in the middle moves those after it. Arrays and bit masks spread over several columns, and
 * codes that log a waiter in are replaced by a mark.
 */
#include "data/records/CsvLines.h"

#include "core/file/Csv.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

namespace {

// The adding methods return the object itself, so that calls chain, also on a temporary: it lives
// until the end of the return expression, when the text has been copied out.
class Line {
public:
    // Takes copies because bit fields can't be bound to non-const references. The comma fold runs
    // left to right, so columns follow the arguments. A negative value would wrap in the cast, -1
    // to 4294967295, so signed money belongs in Amount.
    template<class... V> Line& Numbers(V... values) {
        (Csv.Add("|l", static_cast<uint32_t>(values)), ...);
        return *this;
    }
    template<class V, size_t K> Line& Each(const V (&values)[K]) {
        for (const V& value : values) Numbers(+value);
        return *this;
    }
    // Bit 0 comes first: the word 5 with count 4 gives 1, 0, 1, 0.
    Line& Bits(uint32_t word, int count) { return Slots(word, count, 1); }
    // Lowest field first: the word 0x321 with count 3 and bits 4 gives 1, 2, 3. The shifts must
    // stay below 64, and bits below 32 for the mask.
    Line& Slots(uint64_t word, int count, int bits) { // fields of some bits each
        for (int i = 0; i < count; i++) Numbers(word >> i * bits & ((1u << bits) - 1));
        return *this;
    }
    template<size_t K> Line& Text(const char (&field)[K], uint16_t most = K) {
        // The smaller of the two limits bounds the read, so a larger most can't run past the
        // field, even one that is full and has no terminator.
        Stringx text(Record_Text(BytesOf(field), 0, std::min<size_t>(K, most)));
        text.Trim();
        Csv.Add("|t", text);
        return *this;
    }
    // A code that is set or removed shows in the line, but a change from one code to another
    // doesn't. The free function needs ::Text, since plain Text would find the method above.
    template<size_t K> Line& Secret(const char (&field)[K]) { // only whether there is one
        Csv.Add("|t", ::Text(field).IsEmpty() ? "" : "***");
        return *this;
    }
    Line& Amount(int32_t amount) {
        Csv.Add("|E", amount);
        return *this;
    }
    Line& End() { // of a list that is one field: its last value has its own separator
        // Goes straight to the text, past Add, because no value belongs to it.
        Csv.Text.AppendChar(';');
        return *this;
    }
    operator Stringx() const { return Csv.Text; }

private:
    CsvLine Csv;
};

} // namespace

// The number of columns depends on PriceLevels, MenuSets and the array sizes; changing one of them
// shifts what follows.
Stringx Record_CsvLine(uint16_t n, const PluRecord& item) {
    Line line;
    line.Numbers(n, item.Type, item.GroupIndex).Text(item.Description, 19);
    line.Numbers(item.KeyLook, item.Disabled, item.TaxFree, item.Weight, item.ShareOnBill, item.EndOfMeal,
                 item.NoKitchenSplit);
    for (const int32_t price : item.Prices) line.Amount(price);
    // All 32 bits get a column here, while the masks of waiters and track setups stop at
    // KitchenPrinters.
    line.Bits(item.PrinterMask, 32);
    for (int level = 0; level < PriceLevels; level++) line.Numbers(item.TaxIndex(level));
    line.Numbers(item.NoteIndex).Amount(item.Commission).Numbers(item.Priority, item.KeySize);
    line.Bits(item.MenuFlags, MenuSets).Each(item.LinkBytes).Each(item.Links);
    line.Numbers(item.NotOnHandhelds, item.OnReporting, item.OpenPrice, item.NoZeroPrice, item.NoExtraCombo,
                 item.Dispencer, item.Balance);
    return line.Amount(item.Cost).Numbers(item.OpenText, item.DeptIndex, item.StockLock, item.Stock, item.Favorite);
}

Stringx Record_CsvLine(uint16_t n, const GroupRecord& group) {
    return Line()
        .Numbers(n)
        .Text(group.Name, 19)
        .Amount(static_cast<int32_t>(group.MaxPrice))
        .Numbers(group.EnabledOnRqm, group.PrioritySort, group.NameSort, group.TaxFree, group.TaxIndex)
        .Numbers(group.HandheldKeyStyle, group.Category, group.AggregateReport)
        .Each(group.Grids)
        .Each(group.BackColours)
        .Each(group.KeyStyles)
        .Numbers(group.HandheldPicture);
}

// The KeyCode shows only as set or not set; the other texts are written as they stand.
Stringx Record_CsvLine(uint16_t n, const WaiterRecord& waiter) {
    Line line;
    line.Numbers(n).Secret(waiter.KeyCode).Text(waiter.Name).Text(waiter.City).Text(waiter.Address);
    line.Text(waiter.Telephone).Text(waiter.Mobile).Numbers(waiter.Commission);
    line.Numbers(waiter.SystemAccess, waiter.ZReportOnlyDaily, waiter.LastBillView, waiter.TrackPreview,
                 waiter.ChangeTableOwner);
    line.Numbers(waiter.DrawerMode, waiter.DrawerTerminal);
    line.Numbers(waiter.Disabled, waiter.AllTables, waiter.Manager, waiter.Training, waiter.VoidRefund,
                 waiter.AllowTraining, waiter.ChangePriceList, waiter.Finalize);
    line.Numbers(waiter.CashInOut, waiter.Reservation, waiter.DiscountSurcharge, waiter.PercentOnSale, waiter.Photo,
                 waiter.XZReportMode, waiter.DrawerDeclaration);
    line.Numbers(waiter.CreateCustomer, waiter.ChangePrice, waiter.ExcludeFromRqm, waiter.SendToHandhelds,
                 waiter.SelfConsume, waiter.Offer, waiter.Refund, waiter.CompleteMenu);
    // Eight fields of 4 bits, seven single bits and eight fields of 3 bits: 23 columns from three
    // members.
    line.Slots(waiter.MenuSlots, 8, 4).Bits(waiter.TrackKinds, 7).Slots(waiter.FirstTracks, 8, 3);
    line.Numbers(waiter.MaxWorkingHours, waiter.StockEditing, waiter.LockedOnBill, waiter.LastBillRecovery);
    return line.Bits(waiter.PrinterMask, KitchenPrinters);
}

// For a voucher payment, Price and Company are the voucher's value and its company, as
// CCompanyCursor::GetVoucherPayment stores them.
Stringx Record_CsvLine(uint16_t n, const PaymentRecord& payment) {
    return Line()
        .Numbers(n)
        .Text(payment.Name, 16)
        .Amount(payment.Price)
        .Numbers(payment.IsCash, payment.NotOnHandhelds, payment.Company, payment.Currency)
        .Numbers(payment.AccountPayment, payment.CompleteMenu, payment.OpenDrawer, payment.Gift);
}

// Value goes out as a bare number whether it is an amount or not, so a reader needs IsAmount from
// the same line.
Stringx Record_CsvLine(uint16_t n, const ModifierRecord& modifier) {
    return Line()
        .Numbers(n)
        .Text(modifier.Name, 19)
        .Numbers(modifier.IsAmount, modifier.ReducePrice, modifier.Type, modifier.OnReporting, modifier.FreePrice)
        .Numbers(modifier.Value);
}

// Previous and Next stay out: they only link the group's chain, and Group already tells where the
// condiment belongs.
Stringx Record_CsvLine(uint16_t n, const CondimentRecord& condiment) {
    return Line().Numbers(n).Text(condiment.Name).Amount(condiment.Price).Numbers(condiment.Group);
}

Stringx Record_CsvLine(uint16_t n, const CookRecord& cook) { return Line().Numbers(n).Text(cook.Text, 29); }

// A selection of the record: Country, Pec and MaxDebit, for example, are not in it. VatCode2 comes
// before VatCode1, as in the record.
Stringx Record_CsvLine(uint16_t n, const CustomerRecord& customer) {
    Line line;
    line.Numbers(n).Text(customer.FullName).Text(customer.City).Text(customer.Address).Text(customer.Address2);
    line.Text(customer.ZipCode).Text(customer.Province).Text(customer.VatCode2).Text(customer.VatCode1);
    line.Text(customer.Email).Text(customer.Telephone1).Text(customer.Telephone2).Text(customer.Telephone3);
    line.Numbers(customer.Discount, customer.TaxIndex, customer.TickBox16);
    return line.Text(customer.SdiCode, 10).Numbers(customer.SendDocByEmail);
}

// CompanyRecord derives from CustomerRecord, but this overload matches it exactly and so wins. The
// line is shorter, without e-mail and telephones, and the text limits are one less than the field
// sizes, such as 50 of 51 for FullName.
Stringx Record_CsvLine(uint16_t n, const CompanyRecord& company) {
    Line line;
    line.Numbers(n).Text(company.FullName, 50).Text(company.City, 30).Text(company.Address, 60);
    line.Text(company.ZipCode, 10).Text(company.Province, 10).Text(company.VatCode2, 20).Text(company.VatCode1, 20);
    return line.Numbers(company.Discount);
}

Stringx Record_CsvLine(uint16_t n, const DocumentRecord& document) {
    Line line;
    // The counter isn't part of the record but is fetched by the document's number, so lines of an
    // unchanged record can differ once the counter has moved.
    line.Numbers(n).Text(document.Name, 20).Numbers(document.Printer, DocCounters_Get(n)).Text(document.Title, 15);
    line.Numbers(document.TitleDouble, document.OpenDrawer, document.Header, document.Footer);
    line.Numbers(document.Logo, document.NoZeroPrice, document.ItemsOnly, document.NotOnHandhelds, document.SortByDept);
    line.Numbers(document.NoTime, document.AlwaysCustomer, document.PrintCustomer);
    line.Numbers(document.ShowVatCode1, document.ShowVatCode2, document.ShowTelephone, document.ShowVatRates);
    line.Numbers(document.Payments, document.Change, document.Consolidate, document.NoCut, document.Beeper);
    line.Numbers(document.NoFinalize, document.ResetOnZReport, document.DisablePrinting, document.Suspended);
    line.Numbers(document.BluetoothPrint, document.Suffix, document.RowCount, document.TopOffset, document.Forward);
    line.Numbers(document.ExtraCopies, document.TwinDocument, document.Model);
    line.Numbers(document.NoPrintProgressive, document.TrainingDocument, document.Invisible, document.BillPerGuest);
    line.Numbers(document.ShortMode, document.HeaderOnly, document.QrCode, document.GroupCategories);
    return line.Numbers(document.CoverDouble, document.Range, document.Barcode, document.InvoiceForm);
}

Stringx Record_CsvLine(uint16_t n, const PrinterRecord& printer) {
    Line line;
    line.Numbers(n).Text(printer.Name, 18).Numbers(printer.Type, printer.PortType, printer.Port);
    line.Numbers(printer.BackupPrinter, printer.NoCheck, printer.VoiceOff, printer.TimeOut);
    // Lower and upper bounds alternate: ranges 1 to 5 and 10 to 20 give 1, 5, 10, 20. End then
    // closes them as one field.
    for (size_t i = 0; i < std::size(printer.RangeMin); i++) line.Numbers(+printer.RangeMin[i], +printer.RangeMax[i]);
    return line.End().Numbers(printer.PosId).Text(printer.BtAddress);
}

Stringx Record_CsvLine(uint16_t n, const CardRecord& card) {
    Line line;
    line.Numbers(n, card.Type);
    // A waiter card's code is hidden like a KeyCode, other cards show theirs. Either way it takes
    // one column, so those after it keep their places.
    const bool logsIn = card.Type == CardType::Waiter;
    logsIn ? line.Secret(card.Code) : line.Text(card.Code);
    return line.Text(card.SecondText).Numbers(card.Holder, card.Disabled, card.Function);
}

Stringx Record_CsvLine(uint16_t n, const DiscountChargeRecord& discount) {
    return Line()
        .Numbers(n)
        .Text(discount.Name, 19)
        .Numbers(discount.IsAmount, discount.IsDiscount, discount.IsCover)
        .Amount(discount.Value)
        .Numbers(discount.TaxIndex, discount.Coupon);
}

Stringx Record_CsvLine(uint16_t n, const NoteRecord& note) {
    Line line;
    line.Numbers(n);
    // Type and text alternate, and empty lines are written too, so the number of columns is the
    // same for each note.
    for (size_t i = 0; i < std::size(note.Lines); i++) line.Numbers(note.LineTypes[i]).Text(note.Lines[i], 40);
    return line;
}

Stringx Record_CsvLine(uint16_t n, const TrackSetupRecord& setup) {
    Line line;
    line.Numbers(n).Text(setup.Name, 19).Text(setup.ShortName, 6).Numbers(setup.StartMacro);
    line.Numbers(setup.AutoTrackId, setup.TrackRange, setup.PriceList, setup.CoversAlways, setup.GuestRequest,
                 setup.ViewBillReport);
    line.Numbers(setup.CoverCharge, setup.DiscountSurcharge, setup.EndMacro, setup.TrackIdValue);
    for (const BillColumn column : setup.InfoColumns) line.Numbers(column);
    line.Numbers(setup.AscendingSort, setup.SortMode, setup.PriceListByRange);
    line.Numbers(setup.KpLogo, setup.KpPlu2H, setup.KpPlu2W, setup.KpCondiment2W, setup.KpTrackDouble,
                 setup.KpCounterDouble, setup.KpDateTime2H, setup.KpOperatorDouble);
    line.Numbers(setup.KpPrices, setup.KpNoOrderId, setup.KpCutOnLevel, setup.KpPrinterName, setup.KpCover,
                 setup.KpCustomer, setup.KpBarcode);
    line.Numbers(setup.KpGuest, setup.KpNoMenuRow, setup.AutoCompacting, setup.LockZReport, setup.KpSortByPlu,
                 setup.KpBeepMode, setup.KpDoubleTableId);
    // One column for each kitchen printer, while CompleteOrderPrinters at the end goes out as a
    // single number.
    line.Bits(setup.DisabledPrinters, KitchenPrinters);
    line.Numbers(setup.KpCondiment2H, setup.KpCoverDouble, setup.KpBigFullOrder, setup.AutoMenu);
    line.Numbers(setup.TrackIdReset, setup.DangerTime, setup.NoMoveTicket, setup.ShowCovers).Each(setup.Rooms);
    return line.Numbers(setup.CompleteOrderPrinters);
}

Stringx Record_CsvLine(uint16_t n, const MenuRecord& menu) {
    return Line()
        .Numbers(n)
        .Text(menu.Name, 19)
        .Numbers(menu.Enabled, menu.PriceList, menu.Automatic)
        .Bits(menu.Weekdays, 7)
        .Numbers(menu.StartTime, menu.FirstGroup);
}

Stringx Record_CsvLine(uint16_t n, const MacroRecord& macro) {
    Line line;
    line.Numbers(n).Text(macro.Name, 19).Numbers(macro.Timed).Bits(macro.Weekdays, 7).Numbers(macro.StartTime);
    // SlotCount comes from the record, so the size of Steps bounds it too. A step takes three
    // columns: two steps add six values, no steps add none. The length therefore varies, and End
    // marks where the list stops.
    for (size_t i = 0; i < std::min<size_t>(macro.SlotCount, std::size(macro.Steps)); i++)
        line.Numbers(macro.Steps[i].Code, macro.Steps[i].Argument, macro.Steps[i].HasArgument);
    return line.End();
}

Stringx Record_CsvLine(uint16_t n, const CurrencyRecord& currency) {
    // Rate stays in thousandths, 1085 for 1.085. The 0 is a constant column with no field of the
    // record behind it.
    return Line().Numbers(n).Text(currency.Name, 19).Numbers(currency.Rate, 0);
}

Stringx Settings_CsvLine(const SetupRecord& s) {
    Line line;
    // As the settings stand on their screen
    line.Numbers(s.LogonMode, s.CustomerDisplayMode, s.AutoLevelCourse, s.LevelCourseDetail, s.DovovoTicket);
    line.Numbers(s.SingleItemMode, s.BonusTicket, s.TaxExcluded, s.SplitOrder, s.UntaxedItemsDocument);
    // ActivePriceList is the one value here that comes from SystemData instead of s, so the line
    // can change while the setup record doesn't.
    line.Numbers(s.VoucherExpiry, s.SingleItemDocument, SystemData_Get().ActivePriceList, s.CustomerDisplayPort);
    line.Numbers(s.Drawer1Port, s.Drawer2Port, s.StartingHour, s.Rounding, s.ExtendedTouchMode);
    line.Bits(s.StatusBarItems, 7).Numbers(s.TruncationUnit, s.AbsolutePriceChange, s.AutoBackupReport);
    line.Numbers(s.KpCompacting, s.EcrCounterMode, s.CounterModeWindow, s.RefundDocument, s.PrintRefundDocument);
    line.Numbers(s.SignatureOnRefund, s.ReasonOnRefund, s.SummaryDocument, s.StandbyTime, s.ViewRefund);
    line.Numbers(s.NoDefaultPayment, s.PrintingOnCounter, s.EcrInputMode, s.WidePrinting, s.PresetLevelCourse);
    line.Numbers(s.DirectFunction, s.TouchBeepOff, s.ReportToOwner, s.LastBillTicket, s.BarcodeWeightModifier);
    line.Numbers(s.ReportBigPlu, s.KpStockWarning, s.AutoFrenchMenu, s.NoTaxOnCommissions, s.BistrotDocument);
    line.Numbers(s.NoSaveMealVoucher, s.MemoryRecovery, s.ShowPluPrice, s.AutoLogout, s.AutoCents);
    // And what other screens set
    line.Numbers(s.PosNumber, s.RestaurantNumber, s.Country, s.Language, s.Networked, s.Server, s.JournalKind);
    line.Numbers(s.JournalVariant, s.JournalCopy, s.TrainingDevice, s.TrainingJournal, s.TrainingStatistics);
    return line.Numbers(s.PeriodSelector, s.FiscalYearStart, s.ReportPrinter, s.TicketPrinter, s.OrderCopyPrinter,
                        s.GenericPrinter);
}
