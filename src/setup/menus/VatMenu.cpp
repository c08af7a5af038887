/*
 * Edits the eight VAT rates with their letters and labels on one screen. Prepare loads them into
 * Entries, and Enter sends the operator away again on a client till or while the day is open.
 * Nothing is stored until Leave, which writes rates and letters to the setup and labels to their
 * own table, then informs the other tills and the audit trail.
 */
#include "data/records/TaxRates.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/settings/SettingsScreen.h"
#include "link/Requests.h"
#include "reports/stats/StatUpkeep.h"
#include "setup/menus/Menus.h"

namespace {

constexpr int Rates = 8;

// Gathers for the screen what is stored in two places: rate and letter in the setup, the label in
// a table of its own.
struct [[gnu::packed]] VatEntry {
    uint16_t Rate;
    char Index[1];
    char Label[21];
};

class VatMenu : public BlockMenu {
public:
    VatMenu() : BlockMenu(RoomOf(Entries)) {}

private:
    void Prepare(EventRecord&) override {
        for (int i = 0; i < Rates; i++) {
            Load(i);
            const Room entry = RoomOf(Entries[i]);
            const Stringx name("VAT |i%", {i + 1});
            Fields.AddFields(Diz_Tax, {
                                          Field::Percent({Diz_Tax, name.CStr()}, FIELD(VatEntry, Rate)).In(entry),
                                          Field::Letter("Index", FIELD(VatEntry, Index)).In(entry),
                                          Field::Text("Label", FIELD(VatEntry, Label)).In(entry),
                                      });
        }
    }

    // The rates change only between a closing and the next document, and for all tills: the server signs their sales.
    void Enter(EventRecord& event) override {
        BlockMenu::Enter(event);
        if (Till_IsClient())
            Tell(SettingsSay::OnlyOnServer);
        else if (IsDayClosed())
            return;
        Screen_Leave(event);
    }

    // Also tells the operator when the answer is no, so it should be asked only where that message
    // is wanted.
    static bool IsDayClosed() {
        if (NF525_ReadOutOfWork()) return true;
        Tell(SettingsSay::NotNow, {Word("before the day is closed")});
        return false;
    }

    void Load(int i) {
        Entries[i].Rate = Setup().VatRates[i];
        Entries[i].Index[0] = Setup().VatIndexChars[i];
        // Labels are numbered from 1, entries from 0. Without a stored label the entry stays
        // empty.
        if (TableCursor<VatLabelRecord> label; label.Read(static_cast<uint16_t>(i + 1)))
            std::ranges::copy(label.Record.Label, Entries[i].Label);
    }

    bool StoreLabel(int i) {
        const auto n = static_cast<uint16_t>(i + 1);
        TableCursor<VatLabelRecord> label;
        const Stringx before = label.Read(n) ? Text(label.Record.Label) : Stringx("");
        // An unchanged label is not written and does not set HasNewLabel, so the other tills are
        // not disturbed for it.
        if (before == Text(Entries[i].Label)) return true;
        HasNewLabel = true;
        Text(Entries[i].Label).CopyTo(label.Record.Label, '\0');
        return label.Write(n);
    }

    bool StoreLabels() {
        bool areStored = true;
        // The &= calls StoreLabel for each rate even after a failure; an && with the result first
        // would skip the rest.
        for (int i = 0; i < Rates; i++) areStored &= StoreLabel(i);
        return areStored;
    }

    void Leave(EventRecord& event) override {
        // A copy, because Setup() gives the new values once they are saved and the old ones are
        // still compared below.
        const SetupRecord before = Setup();
        SetupEdit settings;
        Stringx rates = "";
        for (int i = 0; i < Rates; i++) {
            settings->VatRates[i] = Entries[i].Rate;
            settings->VatIndexChars[i] = Entries[i].Index[0];
            rates += Stringx("|E;", {Entries[i].Rate}).View();
        }
        const SetupRecord& next = *settings.operator->();
        // The rates are compared first, so new letters or labels alone neither need a closed day
        // nor bring up its message.
        if (!TaxRates_AreSame(before, next) && !IsDayClosed()) return settings.Discard(); // another till has sold
        // If the old rates can't be kept for the reports, the new ones are discarded and the
        // labels stay unwritten too.
        const bool isKept = Report_KeepOldRates(before, next);
        if (!isKept) settings.Discard();
        const bool areNamed = isKept && StoreLabels(); // first: the clients are to hear of new rates at once
        if (!isKept || !settings.Save() || !areNamed) Tell(SettingsSay::Failure);
        // Compared with what the setup holds now, not with what was typed: if the save failed and
        // left it as it was, no change is announced or audited.
        const bool hasNewRates = !std::ranges::equal(BytesOf(before), BytesOf(Setup()));
        if (Till_IsServer() && (hasNewRates || HasNewLabel)) {
            SystemData_NextCycle();
            PosLink_SendTillsAway();
        }
        // New labels alone send the tills away but leave no entry in the audit trail.
        if (!hasNewRates) return;
        NF525_AuditEvent(AuditedOn::EveryTill, AuditType::SpecialFunction, event.OperatorNumber,
                         AuditCode::EditTaxTable, rates);
    }

    VatEntry Entries[Rates]{};
    bool HasNewLabel = false;
};

} // namespace

void Vat_Screen(EventRecord& event) { VatMenu().Run(event); }
