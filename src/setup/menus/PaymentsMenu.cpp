/*
 * Shows the programming screen of the payments and keeps their kinds apart: cash, perhaps in a
 * foreign currency, or the voucher of a company. The change handlers of the fields clear whatever
 * the new choice excludes. Storing and erasing go through Payment_Store and Payment_Erase, so that
 * the companies' counts stay right. A button beside the list turns a photo from a USB stick into
 * the picture of the selected payment.
 */
#include "core/file/DataFolders.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/system/SystemData.h"
#include "gui/draw/PictureWriter.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/IconPicker.h"
#include "setup/menus/Menus.h"
#include "setup/menus/OldFigures.h"
#include "setup/menus/PaymentChanges.h"
#include "zones/PaymentsZones.h"

namespace {

class PaymentsMenu : public TableMenu<PaymentRecord> {
public:
    PaymentsMenu()
        : TableMenu({.Title = {Diz_Pagamento, "PAYMENTS"},
                     .Lock = TableType::Payments,
                     .Last = static_cast<uint16_t>(Table_Capacity<PaymentRecord>() - 1)}) {} // reports count the change

private:
    // The fields exclude one another: choosing a company clears cash and currency, a change of
    // cash clears the company, and a currency can be chosen only for cash. Numbers up to
    // PaymentAccount have a locked price, cash flag and company.
    void Prepare(EventRecord&) override {
        const auto isFree = [this] { return Number > PaymentAccount; };
        const auto mayBeOther = [this] { return Number > PaymentAccount && !Edited.Gift; }; // than cash
        Fields.ValueX = 320;
        Fields.AddFields(
            Diz_Pagamento,
            {
                Field::Text("DESCRIPTION", FIELD(R, Name)),
                Field::Amount("PRICE", FIELD(R, Price)).EditableIf(isFree),
                Field::Flag("CASH", FIELD(R, IsCash)).EditableIf(mayBeOther).OnChange([this] { CashChanged(); }),
                Field::Flag("No Send to PIKO", FIELD(R, NotOnHandhelds)),
                Field::Choice("TICKET LUNCH", FIELD(R, Company), OptionList::Records<CompanyRecord>())
                    .EditableIf(mayBeOther)
                    .OnChange([this] { Edited.IsCash = Edited.Currency = 0; }),
                Field::Choice("Currency", FIELD(R, Currency), OptionList::Records<CurrencyRecord>().After("NONE"))
                    .EditableIf([this] { return Edited.IsCash; })
                    .OnChange([this] { CurrencyChanged(); }),
                Field::Flag("Use to Account", FIELD(R, AccountPayment)).EditableIf([this] {
                    // A voucher can't be used for the account, nor can a gift or the account
                    // payment itself.
                    return Edited.Company == 0 && !IsAlwaysCash();
                }),
                Field::Flag("Use to Complete Menu'", FIELD(R, CompleteMenu)).Locked(),
                Field::Flag("Open DK", FIELD(R, OpenDrawer)),
                Field::Flag("Gift", FIELD(R, Gift)).OnChange([this] { KeepAlwaysCash(); }),
            });
        Picture.Place(PaymentsZones::Picture);
    }

    // A payment without a fixed price gets an empty column instead of a zero.
    std::optional<ListRow> Line(uint16_t n, const R& record, bool) override {
        return ListRow{n, Text(record.Name), record.Price ? Stringx("|E", {record.Price}) : ""};
    }

    bool IsAlwaysCash() const { return Edited.Gift || Number == PaymentAccount; }
    // The cash rule is applied on opening too, so a record stored without it is shown corrected. A
    // new record may take the number of an erased one, hence the warning about old amounts.
    void Opened() override {
        KeepAlwaysCash();
        if (IsNew) OldFigures_Tell(StatKind::Payment, Number);
    }

    // Does nothing for other payments, so switching "Gift" off leaves the cash flag set until
    // someone changes it.
    void KeepAlwaysCash() {
        if (!IsAlwaysCash()) return;
        Edited.IsCash = 1;
        Edited.Company = 0;
    }

    void CashChanged() {
        Rename(Label("Cash").In(Dizionario));
        Edited.Company = 0;
        if (!Edited.IsCash) Edited.Currency = 0;
    }

    // The payment takes the name of its currency; going back to "NONE" gives it the till's own
    // word for cash.
    void CurrencyChanged() {
        const Stringx ownMoney = Label("Cash").In(Dizionario);
        Rename(Edited.Currency ? OptionList::Records<CurrencyRecord>().NameOf(Edited.Currency) : ownMoney);
    }

    // The width is one less than the field, which leaves a byte for the closing zero.
    void Rename(const Stringx& name) { Stringx("|?a", {int{sizeof Edited.Name - 1}, name}).CopyTo(Edited.Name, '\0'); }

    bool Store() override { return Payment_Store(Number, Edited); }
    void Saved() override { SystemData_SetDataState(DataState::Changed); }
    EraseRule MayErase(uint16_t n) override {
        return n <= PaymentAccount ? Keep("the till needs it") : EraseRule::Asks;
    }
    bool Erase(uint16_t n) override { return Payment_Erase(n); }

    // The button needs both a selected payment to receive the picture and at least one photo to
    // choose from.
    void Turn(EventRecord&) override { Picture.ShowIf(List.HasSelection() && !Photos.Now().empty()); }

    void OnButton(EventRecord&, uint16_t) override {
        // The list is taken once, so the chosen index still fits it if the stick is pulled out
        // meanwhile.
        const std::vector<Path> photos = Photos.Now();
        const auto chosen = IconPicker_Run(photos);
        if (!chosen) return;
        const TouchZone size = ScreenLayout_Zone(PaymentsZones::Picture);
        // The file is named after the number selected in the list and written at once, without
        // waiting for the record to be saved.
        const Path key("|s\\PAYM|5#.bmp", {DataFolder(DataFolders::Payments), List.SelectedNumber()});
        if (!Display_DrawImageFit(key, size.X1, size.Y1, CImage(photos[*chosen]), 0xFFFFFF)) Tell(SettingsSay::Failure);
    }

    ZoneButton Picture;
    UsbPictures Photos;
};

} // namespace

void Payments_Screen(EventRecord& event) { PaymentsMenu().Run(event); }
