/*
 * Edits currencies with their names and rates. The menu's rule is to erase at once, but MayErase
 * first searches the payments and refuses while one of them names the currency.
 */
#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "gui/settings/TableMenu.h"
#include "setup/menus/Menus.h"

namespace {

class CurrenciesMenu : public TableMenu<CurrencyRecord> {
public:
    CurrenciesMenu()
        : TableMenu({.Title = {Diz_Valute, "Currency"}, .OnlyOnServer = true, .Erasing = EraseRule::AtOnce}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.AddField(Diz_Valute, Field::Text("Currency Name", FIELD(R, Name)));
        Fields.AddField(Diz_Valute, Field::Thousandths("Change", FIELD(R, Rate)));
    }

    std::optional<ListRow> Line(uint16_t n, const R& currency, bool exists) override {
        return ListRow{n, Text(currency.Name), exists ? Stringx("|F", {currency.Rate}) : ""};
    }

    // Its notes would be taken as the shop's own money.
    EraseRule MayErase(uint16_t n) override {
        // The first payment found with this currency ends the search and is named in the message;
        // only without such a payment does the menu's own rule apply.
        for (const CPaymentCursor& payment : Table<CPaymentCursor>()) {
            if (payment.Record.Currency != n) continue;
            Tell(SettingsSay::NotNow, {Stringx("|t: |t", {Word("PAYMENTS"), payment.Name})});
            return EraseRule::Refused;
        }
        return Rules.Erasing;
    }
};

} // namespace

void Currency_Screen(EventRecord& event) { CurrenciesMenu().Run(event); }
