/*
 * Shows the programming screen of the shop's documents, a TableMenu over DocumentRecord whose
 * fields are laid out in two batches by Prepare. The running counter gets special care, since
 * DocCounters holds it and printing can move it while the record is open. Opened reads it and
 * remembers what was shown, Saving decides whether a typed counter may be used, and Store writes
 * the counter and then the record. Saving has to come before Store, because Store turns a counter
 * of 0 into 1 and would hide that none was given.
 */
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "fiscal/store/DocumentStore.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/TableMenu.h"
#include "platform/BoardTraits.h"
#include "print/documents/DocumentTemplate.h"
#include "setup/menus/DocumentChanges.h"
#include "setup/menus/Menus.h"
#include "setup/menus/SharedOptions.h"

namespace {

// Guards the fields that a board with Reduced set shows but does not let anyone change: the
// counter, its reset on the Z report, disabled printing and the unprinted progressive.
bool IsFullModel() { return !Board().Reduced; }

// Offers just the printers whose number lies in the range for documents; the first and the last
// number both belong to it.
OptionList DocumentPrinters() {
    return OptionList::Records<PrinterRecord>(
        [](uint16_t n, const PrinterRecord&) { return n >= FirstDocumentPrinter && n <= LastDocumentPrinter; });
}

// The stored value is the model's own number from the list, not its place in it, so models may be
// reordered without changing what a document refers to.
OptionList Models() {
    std::vector<Option> models;
    for (const auto& [number, name] : DocModels_List()) models.push_back({number, name});
    return OptionList::Of(models).After("NONE");
}

class DocumentsMenu : public TableMenu<DocumentRecord> {
public:
    DocumentsMenu() : TableMenu({.Title = {Diz_Documenti, "DOCUMENTS"}, .Lock = TableType::Documents}) {}

private:
    void Prepare(EventRecord&) override;
    void AddContents();
    void AddPrinting();
    void Default(R& record, uint16_t n) override { DocumentRecord_Default(record, n); }
    // Both get the same value, so that a later difference can come only from the operator or from
    // Saving. With a counter of 57 both are 57; if 100 is typed, Edited.Counter differs from
    // CounterShown and will be written. A new document begins with 0 in both, which stands for
    // "not given".
    void Opened() override { Edited.Counter = CounterShown = IsNew ? 0 : DocCounters_Get(Number); }
    bool Erase(uint16_t n) override { return Document_Erase(n); }

    // Settles the counter before anything is written. The answer is false, after a message to the
    // operator, when a typed counter is already taken by a fiscal document.
    bool Saving() override {
        // A counter of 0 under a document number that already has fiscal document 1 means that the
        // numbering has begun before.
        const bool goesOn = Edited.Counter == 0 && FiscalDocuments_HaveNumber(Number, 1); // behind an erased one
        // The numbering continues instead of starting again. If DocCounters gives 13, a new
        // document gets 13 here; as 0 was shown, Store sees a difference and sets 13.
        if (goesOn) Edited.Counter = DocCounters_Get(Number);
        // A counter that was continued or left alone is not looked up among the fiscal documents;
        // just a newly typed one has to prove that it is free.
        const bool isSame = goesOn || Edited.Counter == CounterShown;
        const bool isFree = isSame || !FiscalDocuments_HaveNumber(Number, Edited.Counter);
        if (!isFree) Tell(SettingsSay::NotNow, {Word("before the day is closed")});
        return isFree;
    }

    // Documents may have been printed meanwhile: a counter that nobody touched stays as it is now.
    bool Store() override {
        // At least one row is stored, even if the field was left at 0.
        if (Edited.RowCount == 0) Edited.RowCount = 1;
        // Numbering begins at 1. For a new document without earlier fiscal ones this makes 1 out
        // of the shown 0, so the line below also sets the counter.
        if (Edited.Counter == 0) Edited.Counter = 1;
        // The counter goes first: if it can't be set, the record is not stored and the whole save
        // counts as failed.
        return (Edited.Counter == CounterShown || DocCounters_Set(Number, Edited.Counter)) &&
               Document_Store(Number, Edited);
    }

    // The counter as it was when the record was opened; Saving and Store compare with it to find
    // out whether it was changed.
    uint32_t CounterShown = 0;
};

void DocumentsMenu::Prepare(EventRecord&) {
    Fields.ValueX = 350;
    AddContents();
    AddPrinting();
}

// What stands on the paper.
void DocumentsMenu::AddContents() {
    const auto drawer = OptionList::Rows(Diz_CashDrawerMode, {"Disabled", "On Request", "On Finalization"});
    const auto position =
        OptionList::Rows(Diz_CustomPos, {"NONE", "On Top", "On Bottom"}).Titled({Diz_CustomPos, "Position"});
    // The numbers are given one by one and have gaps at 14 and 16, so a field's number does not
    // follow from its place in this list.
    Fields.AddFields(Diz_Documenti,
                     {
                         Field::Text("Description", FIELD(R, Name)).Numbered(1),
                         Field::Choice("ID # Port", FIELD(R, Printer), DocumentPrinters()).Numbered(2),
                         Field::Number("Counter", FIELD(R, Counter)).Counts().Numbered(3).EditableIf(IsFullModel),
                         Field::Text("Title", FIELD(R, Title)).Numbered(4),
                         Field::Flag("Title 2H 2W", FIELD(R, TitleDouble)).Numbered(5),
                         Field::Choice("Open DK", FIELD(R, OpenDrawer), drawer).Numbered(6),
                         Field::Choice("Header", FIELD(R, Header), SharedOptions::FixedLines()).Numbered(7),
                         Field::Choice("Footer", FIELD(R, Footer), SharedOptions::FixedLines()).Numbered(8),
                         Field::Flag("Logo", FIELD(R, Logo)).Numbered(9),
                         Field::Flag("No 0 Price", FIELD(R, NoZeroPrice)).Numbered(10),
                         Field::Flag("Items only", FIELD(R, ItemsOnly)).Numbered(11),
                         Field::Flag("No Send to Piko", FIELD(R, NotOnHandhelds)).Numbered(12),
                         Field::Flag("Sort x Dept", FIELD(R, SortByDept)).Numbered(13),
                         Field::Flag("No Time", FIELD(R, NoTime)).Numbered(15),
                         Field::Flag("Always Customer", FIELD(R, AlwaysCustomer)).Numbered(17).EditableIf([this] {
                             // While the document is suspended the flag is locked, because the
                             // change of "Suspended" below has set it; otherwise it could be taken
                             // away again.
                             return !Edited.Suspended;
                         }),
                         Field::Choice("Print Customer", FIELD(R, PrintCustomer), position).Numbered(18),
                         Field::Flag("VAT Code 1", FIELD(R, ShowVatCode1)).Numbered(19),
                         Field::Flag("VAT Code 2", FIELD(R, ShowVatCode2)).Numbered(20),
                         Field::Flag("Telephone", FIELD(R, ShowTelephone)).Numbered(21),
                         Field::Flag("% VAT", FIELD(R, ShowVatRates)).Numbered(22),
                         Field::Flag("Payments", FIELD(R, Payments)).Numbered(23),
                         Field::Flag("Change", FIELD(R, Change)).Numbered(24),
                     });
}

// How the paper is printed. The field numbers go on at 25, where AddContents ended with 24.
void DocumentsMenu::AddPrinting() {
    const auto folding = OptionList::Rows(Diz_CompattaDoc, {"NONE", "by Items", "by Groups"})
                             .Titled({Diz_CompattaDoc, "Consolidate Mode"});
    const auto copies = OptionList::Rows(Diz_Documenti, {"1", "2", "3", "4"});
    Fields.AddFields(
        Diz_Documenti,
        {
            Field::Choice("Consolidate", FIELD(R, Consolidate), folding).Numbered(25),
            Field::Flag("No CUT", FIELD(R, NoCut)).Numbered(26),
            Field::Flag("Beeper", FIELD(R, Beeper)).Numbered(27),
            Field::Flag("No finalize", FIELD(R, NoFinalize)).Numbered(28),
            Field::Flag("Set Prog. On ZReport", FIELD(R, ResetOnZReport)).Numbered(29).EditableIf(IsFullModel),
            Field::Flag("Disable Printing", FIELD(R, DisablePrinting)).Numbered(30).EditableIf(IsFullModel),
            Field::Flag("Suspended", FIELD(R, Suspended)).Numbered(31).OnChange([this] {
                // Suspending a document switches "Always Customer" on. Ending the suspension does
                // not switch it off: the |= keeps what is set, and the flag just becomes editable
                // again.
                Edited.AlwaysCustomer |= Edited.Suspended;
            }),
            Field::Flag("Bluetooth Print", FIELD(R, BluetoothPrint)).Numbered(32),
            Field::Flag("Suffix", FIELD(R, Suffix)).Numbered(33),
            Field::Number("Number of Rows", FIELD(R, RowCount)).Numbered(34),
            Field::Number("Top Offset", FIELD(R, TopOffset)).Numbered(35),
            Field::Number("Forward", FIELD(R, Forward)).Numbered(36),
            Field::Choice("Number of Copies", FIELD(R, ExtraCopies), copies).Numbered(37),
            Field::Choice("Twice", FIELD(R, TwinDocument), SharedOptions::Documents()).Numbered(38),
            Field::Choice("Model", FIELD(R, Model), Models()).Numbered(39),
            Field::Flag("No Print Progressive", FIELD(R, NoPrintProgressive)).Numbered(40).EditableIf(IsFullModel),
            Field::Flag("Training Document", FIELD(R, TrainingDocument)).Numbered(41),
            Field::Flag("Unvisible", FIELD(R, Invisible)).Numbered(42),
            Field::Flag("Bill per Guest", FIELD(R, BillPerGuest)).Numbered(43),
            Field::Flag("Short Mode", FIELD(R, ShortMode)).Numbered(44),
            Field::Flag("PAS IMP.<25", FIELD(R, HeaderOnly)).Numbered(45),
            Field::Flag("QRCode", FIELD(R, QrCode)).Numbered(46),
            Field::Flag("Print Group Categories", FIELD(R, GroupCategories)).Numbered(47),
            Field::Flag("Cover 2H2W", FIELD(R, CoverDouble)).Numbered(48),
            Field::Flag("Range", FIELD(R, Range)).Numbered(49),
            Field::Flag("Barcode", FIELD(R, Barcode)).Numbered(50),
        });
}

} // namespace

// The menu lives for this one call, so CounterShown and the edited record start afresh each time
// the screen is opened.
void Documents_Screen(EventRecord& event) { DocumentsMenu().Run(event); }
