/*
 * Hands out signed proofs for a closed bill, for one guest, for several at once or for a typed
 * amount, until no parts or no money are left. Entering loads what may still be given into Left.
 * Each choice of a proof ends in Issue, which takes parts and amounts off Left, lets
 * Justificatif_Book sign and count that new state, and only then prints. ShowRest then redraws the
 * figures and sets the next proof back to the whole rest, so typed values last for one proof.
 */
#include "history/Justificatif.h"

#include "core/Money.h"
#include "core/board/Buzzer.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/screens/FiscalDesk.h"
#include "gui/screen/Ask.h"
#include "gui/screen/WatchedScreen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "link/Requests.h"
#include "print/PrintMessages.h"
#include "print/documents/Justificatif.h"
#include "print/ports/PrinterTable.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/Sale.h"
#include "zones/JustificatifZones.h"

namespace {

constexpr Msg SendToPrinter{0, "Send to printer ?"};

class JustificatifScreen : public Screen {
public:
    explicit JustificatifScreen(TrackRecord& bill) : Bill(bill) {}

private:
    using Zones = JustificatifZones;

    void Enter(EventRecord& event) override {
        const auto left = Justificatif_Left(Bill);
        if (!left) {
            Tell(FiscalSays::NotNow, {Word("Justificatif")});
            return Screen_Leave(event);
        }
        Left = *left;
        Zone_ShowLine(Zones::Document,
                      Stringx("|s n. |l/|i", {IsTicket() ? "Ticket" : "Facture", +Bill.CloseStamp, Bill.Terminal}));
        Zone_ShowLine(Zones::Figure, Stringx("|E", {+Bill.RunningTotal}), 'R');
        Zone_ShowLine(Zones::Figure + 1, Stringx("|i", {Bill.Covers}), 'R');
        for (uint8_t zone = Zones::TextBlock; zone <= Zones::TextBlockLast; zone++)
            TextBlocks.Add(TriState_AtZone(zone));
        TextBlocks.Select(Zones::TextBlock + SystemData_Get().JustificatifText);
        for (size_t i = 0; i < PartKeys.size(); i++) PartKeys[i].Place(static_cast<uint8_t>(Zones::Part + i));
        ShowRest();
    }

    bool IsTicket() const { return Bill.DocumentLetter == 'T'; }

    GrossAmounts Rest() const { return Justificatif_Rest(Left); }
    int32_t Total() const { return SumOf(Rest()); }
    // Left.Parts must not be 0 here, which is why On leaves the screen before ShowRest once no
    // parts remain.
    int32_t OnePart() const { return static_cast<int32_t>(Amount_DivRound(Total(), Left.Parts)); }

    void ShowRest() {
        NextParts = Left.Parts;
        NextAmount = Total();
        Zone_ShowLine(Zones::Figure + 2, Stringx("|i", {+Left.Parts}), 'R');
        Zone_ShowLine(Zones::Figure + 3, Stringx("|E", {OnePart()}), 'R');
        Zone_ShowLine(Zones::Figure + 4, Stringx("|E", {Total()}), 'R');
        for (size_t i = 0; i < PartKeys.size(); i++) {
            PartKeys[i].ShowIf(false);
            // Every key carries the whole rest, not a share: key 3 gives one proof that covers
            // three guests and all the money left.
            PartKeys[i].SetCaption(Stringx("|i: |E", {static_cast<int>(i) + 1, Total()}));
            // With 3 parts left only the keys 1 to 3 show, so a key can't take more parts than
            // there are.
            PartKeys[i].ShowIf(i < Left.Parts);
        }
        ShowNext();
    }

    void ShowNext() const {
        Zone_ShowLine(Zones::Next, Stringx("|i", {NextParts}), 'R');
        Zone_ShowLine(Zones::Next + 1, Stringx("|E", {NextAmount}), 'R');
    }

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) return Screen_Leave(event);
        // The text keys have lower numbers than the part keys, and choosing a text needs no
        // printer.
        if (event.Code == EventCode::Button && event.KeyId < Zones::Part) return ChooseText(event.KeyId);
        if (event.Code == ZoneCode::Choose) return Ask(event.Arg);
        if (event.Code != ZoneCode::Confirm && event.Code != EventCode::Button) return;
        // Asked before anything is issued, because Issue books the proof before it prints.
        if (!Printer_IsReady(Setup().JustificatifPrinter)) return Printer_TellFault(Setup().JustificatifPrinter);
        if (event.Code == EventCode::Button)
            Issue(static_cast<uint16_t>(event.KeyId - Zones::Part + 1), Rest());
        else if (event.Arg == 'A')
            IssueAll();
        else
            IssueNext();
        if (Total() <= 0 || Left.Parts == 0) return Screen_Leave(event);
        ShowRest();
    }

    void ChooseText(uint16_t zone) {
        // The choice goes into the system data, where Issue and the next Enter read it. The mask
        // keeps it within 0 to 3, one for each of the four text keys.
        if (TextBlocks.Select(zone))
            SystemData_Change([&](SystemDataRecord& data) { data.JustificatifText = (zone - Zones::TextBlock) & 3; });
    }

    void Ask(uint8_t what) {
        // Parts and amount are typed independently, so one proof may cover 2 guests with any
        // amount up to the rest. Giving up the entry keeps the former value.
        if (what == 'P' && Left.Parts > 1)
            NextParts = static_cast<uint16_t>(AskNumber(Word("Parts").CStr(), 1, Left.Parts).value_or(NextParts));
        if (what == 'M') NextAmount = AskNumber(Word("Montant").CStr(), 1, Total(), 2).value_or(NextAmount);
        ShowNext();
    }

    void IssueNext() {
        if (NextParts == 0 || NextAmount <= 0) return Buzzer_BeepLong();
        // The whole rest is taken as it stands by VAT code. Shared out anew, it could leave a cent
        // in one code and too much in another.
        Issue(NextParts, NextAmount == Total() ? Rest() : Justificatif_ShareOf(Bill, NextAmount));
    }

    // All alike, whatever rounding leaves.
    void IssueAll() {
        // Worked out once before the loop, as each Issue changes Left and with it OnePart. 100.00
        // for 3 guests gives three proofs of 33.33, and the last cent goes on none of them.
        const GrossAmounts each = Left.Parts == 1 ? Rest() : Justificatif_ShareOf(Bill, OnePart());
        while (Left.Parts > 0 && Issue(1, each)) {
        }
    }

    // Signed, noted, printed: what has no signature is not handed out.
    bool Issue(uint16_t parts, const GrossAmounts& amounts) {
        // The count of proofs is also the number of this one: after 2 printed, it is number 3.
        Left.Printed++;
        Left.Parts -= parts;
        for (size_t i = 0; i < amounts.size(); i++) Left.Amounts[i] = Left.Amounts[i] - amounts[i];
        if (!Justificatif_Book(Bill, Left)) {
            // Without parts, the loop of IssueAll ends and On leaves the screen, so nothing more
            // is issued from a state that was not booked.
            Left.Parts = 0;
            Fiscal_TellResult(false);
            return false;
        }
        const char* reference = IsTicket() ? "(T|i) Ticket |l/|2#" : "(F|i) Facture |l/|2#";
        const Justificatif proof{.Number = Left.Printed,
                                 .Operator = Bill.CurrentOperator,
                                 .Parts = parts,
                                 .Reference = {reference, {+Bill.DocumentType, +Bill.CloseStamp, Bill.EntryTerminal}},
                                 .Date = {"|1D |O", {+Bill.StampDate, Bill.StampTime / 100}},
                                 .Amounts = amounts,
                                 .TextBlock = SystemData_Get().JustificatifText};
        // Repeats the printing only, never the booking. Giving up returns false, which also stops
        // IssueAll, but the parts stay taken.
        while (!Print_Justificatif(proof, Setup().JustificatifPrinter)) {
            Printer_TellFault(Setup().JustificatifPrinter);
            if (!Confirm(SendToPrinter)) return false; // it counts as handed out: there is no other way to get it
        }
        return true;
    }

    void Leave(EventRecord&) override {
        if (Till_IsClient()) PosLink_ReleaseClaim();
        // Bill is the sale's own bill, so the closed one is cleared from it here.
        if (Bill.CloseStamp != 0) Track_New(Bill);
    }

    void Turn(EventRecord& event) override { Screen_FollowKey(event); }
    bool TakesKeys() const override { return true; }

    TrackRecord& Bill;
    // What is left after the last Issue, by parts and by VAT code.
    JustificatifRecord Left{};
    uint16_t NextParts = 0;
    int32_t NextAmount = 0;
    CButtonBar TextBlocks{4};
    std::array<ZoneButton, Zones::PartLast - Zones::Part + 1> PartKeys;
};

} // namespace

void Justificatif_Screen(Sale& sale) {
    SaleView().Hide();
    JustificatifScreen(sale.Bill).Run(sale.Event);
}
