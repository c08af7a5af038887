/*
 * Serves two uses of one screen: from the sales screen it lets a voucher be picked, from elsewhere
 * it runs the table menu for company records. The picker shows the companies, then the vouchers of
 * the chosen one, and goes back to the sale either with a payment command or with nothing.
 * Vouchers are payment records that name a company and have a price.
 */
#include "data/keys/Commands.h"
#include "data/records/Customers.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/TableMenu.h"
#include "setup/menus/Menus.h"
#include "setup/menus/PaymentChanges.h"
#include "zones/CompaniesZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

class CompaniesMenu : public TableMenu<CompanyRecord> {
public:
    CompaniesMenu() : TableMenu({.Lock = TableType::Companies}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.AddFields(Diz_Cliente, {
                                          Field::Text("NAME", FIELD(R, FullName)),
                                          Field::Text("CITY", FIELD(R, City)),
                                          Field::Text("ADDRESS", FIELD(R, Address)),
                                          Field::Text("ZIP", FIELD(R, ZipCode)),
                                          Field::Text("COUNTRY", FIELD(R, Province)),
                                          Field::Text("VAT Code 2", FIELD(R, VatCode2)),
                                          Field::Text("VAT Code 1", FIELD(R, VatCode1)),
                                          Field::Percent("Discount %", FIELD(R, Discount)).Limits(0, 10000),
                                      });
    }

    bool Store() override { return Company_Store(Number, Edited); }
    bool Erase(uint16_t n) override { return Company_Erase(n); }
};

void CloseWaysToSettings() {
    constexpr Rect help{660, 100, 1023, 487}, tabs{0, 488, 1023, 767};
    for (const Rect& area : {help, tabs}) App.FillRect(ClassCApp::ScreenLayer, area, Theme::Page);
    // Exit lies outside the range that is switched off. It gets the code Back instead, which the
    // picker's OnOther turns into a return to the sale.
    ScreenLayout_EnableZones(CompaniesZones::Exit + 1, CompaniesZones::Count - 1, false);
    if (ScreenLayout_Zone(CompaniesZones::Exit).On) CurrentLayout.Zones[CompaniesZones::Exit].Code = PanelCode::Back;
}

// For the sale: first the company, then the value of its voucher.
class VoucherPicker : public SettingsScreen {
    void Prepare(EventRecord&) override {
        CloseWaysToSettings();
        Companies.Idle = Vouchers.Idle = Keys::Back;
        Companies.WithRow = {4, PanelCode::Open, PanelCode::Back};
        Vouchers.WithRow = Keys::PickOrBack;
        Vouchers.HasNumbers = false;
        for (const RecordRow& company : Records<CompanyRecord>())
            Companies.Rows.push_back({company.Record, company.Name});
        Companies.Show();
    }

    void OnOther(EventRecord& event) override {
        switch (event.Code) {
        case PanelCode::Open: return ShowVouchers(Companies.SelectedNumber());
        // Both lists use this code: going back from the vouchers also ends at the sale, not at the
        // companies.
        case PanelCode::Back: return Screen_GoTo(event, Screens::Sales);
        // The sale is given the number of the voucher's payment record, not its value.
        case PanelCode::Pick:
            Screen_Post(event, Screens::Sales, static_cast<uint8_t>(Command::Payment), 0, Vouchers.SelectedNumber(), 0);
        }
    }

    void ShowVouchers(uint16_t company) {
        // Adds rows without clearing earlier ones. This holds as long as no key of the voucher
        // list leads back to the companies; with such a way back, vouchers of two companies would
        // mix.
        for (const auto& payment : Table<PaymentRecord>())
            if (payment.Record.Company == company && payment.Record.Price != 0)
                Vouchers.Rows.push_back({payment.Number, {"|E", {payment.Record.Price}}});
        Vouchers.Show();
    }

    ListPanel Companies{Area}, Vouchers{Area};
};

} // namespace

void Companies_Screen(EventRecord& event) {
    if (event.CurScreen != Screens::Sales) return CompaniesMenu().Run(event);
    VoucherPicker().Run(event);
}
