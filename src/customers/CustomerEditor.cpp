/*
 * Lets the operator change a customer draft in a window whose layout comes from the skin. A
 * touched zone goes through FieldOf to Edit, which opens a menu or asks the keyboard and passes
 * the answer to the draft; the buttons go through Press. After each of these events Draw writes
 * all fields anew from the draft. The changes land in the caller's draft at once, even if the
 * window is then left without confirming, so the caller must look at EditorEnd before it stores
 * anything.
 */
#include "customers/CustomerEditor.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "customers/CustomerMessages.h"
#include "customers/DeskScreen.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/PopupMenu.h"
#include "zones/Codes.h"
#include "zones/Theme.h"

namespace {

constexpr uint16_t SwitchOn = 347, SwitchOff = 346, PublicPicture = 393, PrivatePicture = 394;

// Its zones are the fields.
class FieldWindow : public CWidget {
public:
    // Write and Place index the zones without a check, so a skin with fewer than 23 zones is
    // refused here. The window is then destroyed, which the editor notices through IsCreated.
    FieldWindow() {
        if (!LoadWindow(SkinFile("EditCustom.bin")) ||
            Window->Zones.size() < static_cast<size_t>(CustomerField::ZoneCount)) {
            Destroy();
            return;
        }
        SetImage(SkinFile("EditCustom.bmp"));
        SavesBackground = false;
        DrawAt(Window->X0, Window->Y0);
    }

    // Takes a zone, not just any field: Pec lies behind the last one. Zones that the skin has
    // switched off stay empty.
    void Write(CustomerField field, const Stringx& text) const {
        if (!Window->Zones[static_cast<size_t>(field)].On) return;
        const Rect box = Place(field);
        DrawInBox(ClassCApp::ScreenLayer, {box.X0 + 8, box.Y0 + 3, box.X1 - 6, box.Y1 - 3}, text.View(),
                  {Window->Font, Window->Ink, Window->Back, 'L', 'C'}, Breaks::Never);
    }

    // The caption ends 8 pixels left of the zone and is aligned to the right: for a zone that
    // begins at 400 it fills 270 to 392. The labels are padded with blanks, which have to go, or
    // they would push the text away from its zone.
    void WriteBefore(CustomerField field, Stringx label) const {
        constexpr int width = 130, gap = 8;
        const Rect box = Place(field);
        label.Trim();
        DrawInBox(ClassCApp::ScreenLayer, {box.X0 - width, box.Y0, box.X0 - gap, box.Y1}, label.View(),
                  {{Face::Impact, Theme::CaptionSize}, Theme::Soft, NoColour, 'R', 'C'}, Breaks::Never);
    }

private:
    // The zones are measured from the window's corner, while drawing needs places on the screen.
    Rect Place(CustomerField field) const {
        const WindowZone& zone = Window->Zones[static_cast<size_t>(field)];
        return {Window->X0 + zone.X0, Window->Y0 + zone.Y0, Window->X0 + zone.X1, Window->Y0 + zone.Y1};
    }
};

class CustomerEditor : public Popup<EditorEnd> {
public:
    explicit CustomerEditor(CustomerDraft&);

private:
    // These come back as the KeyId of a button event and are told apart in Press. From EmailKey on
    // they count up, so AccountKey is 104; a new one must not repeat 19 or 21.
    enum ButtonValue : uint16_t {
        PublicBodyKey = 19,
        TaxKey = 21,
        EmailKey = 100,
        EmployeeKey,
        CountryKey,
        CollectabilityKey,
        AccountKey
    };

    void On(EventRecord&) override;
    void Draw();
    KeyboardQuestion QuestionFor(CustomerField, uint16_t zoneValue) const;
    void Edit(CustomerField, uint16_t zoneValue);
    void Press(uint16_t button);
    void ChooseTax();
    void ChooseCountry();
    void ChooseCollectability();

    // Only a reference: the caller's draft has to outlive the window.
    CustomerDraft& Draft;
    // Members are built in the order in which they stand, so the window is drawn before the first
    // button is made, and it is destroyed after the last one.
    FieldWindow Fields;
    CTriStateButton Email{{EmailKey, {510, 555, 0, 0}, SwitchOn, SwitchOff}};
    CTriStateButton Employee{{EmployeeKey, {740, 225, 0, 0}, SwitchOn, SwitchOff}};
    CTriStateButton Account{{AccountKey, {295, 610, 0, 0}, SwitchOn, SwitchOff}};
    CTriStateButton Public{{PublicBodyKey, {700, 64, 0, 0}, PublicPicture, PrivatePicture}};
    CButton Choices[3]{CButton({CountryKey, {745, 285, 810, 320}}), CButton({CollectabilityKey, {150, 425, 230, 460}}),
                       CButton({TaxKey, {155, 360, 230, 390}})};
};

// If the skin could not be loaded, the editor closes with an empty EditorEnd, which the caller
// takes for a cancelled one.
CustomerEditor::CustomerEditor(CustomerDraft& draft) : Draft(draft) {
    if (!Fields.IsCreated()) {
        Close({});
        return;
    }
    StatusBar.Refresh(true);
    // This zone needs its caption from the draft, because it holds Pec for a new customer and the
    // greatest debit for a known one.
    Fields.WriteBefore(CustomerField::MaxDebit, Draft.Label(Draft.FieldOf(CustomerField::MaxDebit)));
    for (CButton& choice : Choices) choice.Show();
    Draw();
}

// All zones are written each time, not just the touched one, since one choice can change two
// fields: a foreign country may also fill SdiCode. The zone gives the place and FieldOf the
// content, which differ for a new customer's Pec.
void CustomerEditor::Draw() {
    for (int i = 0; i < static_cast<int>(CustomerField::ZoneCount); i++) {
        const auto field = static_cast<CustomerField>(i);
        Fields.Write(field, Draft.Shown(Draft.FieldOf(field)));
    }
    const auto look = [](bool on) { return on ? ButtonLook::Selected : ButtonLook::Normal; };
    Email.SetState(look(Draft.Record.SendDocByEmail));
    Employee.SetState(look(Draft.Record.TickBox16));
    Account.SetState(look(Draft.Record.TickBox22));
    Public.SetState(look(Draft.Record.PublicAdministration));
}

void CustomerEditor::On(EventRecord& event) {
    // Checked at every event, before anything is done with it: without the operator's key the
    // window closes as cancelled.
    if (!OperatorKey_Check()) return Close({});
    if (event.Code == EventCode::None) Event_ReadAnswer(event); // else the next keyboard would find it
    switch (event.Code) {
    case ZoneCode::Confirm:
        // A nameless customer is held back here, and the window stays open with all that was
        // typed.
        if (Draft.MayBeNameless || !Text(Draft.Record.FullName).IsEmpty()) return Close({.IsConfirmed = true});
        return Tell(CustomerSays::NotNow, {Stringx("|t: |t", {Word("needs"), Draft.Label(CustomerField::Name)})});
    case ZoneCode::Back: return Close({});
    // Arg is the index of the touched zone, and KeyId carries the value that the skin gave it,
    // which QuestionFor takes apart.
    case ZoneCode::Choose: Edit(Draft.FieldOf(static_cast<CustomerField>(event.Arg)), event.KeyId); break;
    case EventCode::Button: Press(event.KeyId); break;
    default: return;
    }
    Draw();
}

// The zone gives the mode of the keyboard, and above it the longest text.
KeyboardQuestion CustomerEditor::QuestionFor(CustomerField field, uint16_t zoneValue) const {
    // The low byte is the mode and the high byte the longest text: 0x1E02 means mode 2 and 30
    // letters.
    KeyboardQuestion question{.Title = Draft.Label(field), .Mode = static_cast<KeyMode>(zoneValue & 0xFF)};
    question.Rules.Most = zoneValue >> 8;
    question.Rules.MayBeScanned = field == CustomerField::Siret || field == CustomerField::VatNumber;
    // A room of 0 marks a number, which starts from its present value instead of a text.
    if (const auto room = static_cast<int>(Draft.Room(field))) {
        const bool isMailAddress = field == CustomerField::Email || field == CustomerField::Pec;
        if (!isMailAddress) question.Page = KeyboardPage::Capitals;
        question.Start = Draft.Shown(field);
        // Pec is typed in the zone of MaxDebit, whose value describes an amount, so mode and
        // length are replaced before the limit below is applied.
        if (field == CustomerField::Pec) question.Mode = KeyMode::Text, question.Rules.Most = room;
        // The skin may shorten a text but not lengthen it: 40 letters for a room of 30 become 30,
        // and so does 0. Take would refuse a longer one after it had been typed.
        if (question.Rules.Most == 0 || question.Rules.Most > room) question.Rules.Most = room;
    } else {
        question.Page = question.Mode == KeyMode::Number ? KeyboardPage::Digits : KeyboardPage::Amount;
        question.Rules.Default = Draft.Value(field);
    }
    const bool isItalian = Setup().Language == UiLanguage::Italian && Draft.Shown(CustomerField::Country) == "IT";
    // Has to come after the choice of the page above, which has already set capitals for these two
    // text fields.
    if (isItalian && (field == CustomerField::ZipCode || field == CustomerField::VatNumber))
        question.Page = KeyboardPage::Digits;
    if (field == CustomerField::City) question.Memory = DataRoot() + "\\Cfg\\KeybTips\\KeybCityTips.txt";
    return question;
}

// Zones and the tax button both come through here, so the right is checked before any menu or
// keyboard opens. The tax counts as a discount only where prices exclude it.
void CustomerEditor::Edit(CustomerField field, uint16_t zoneValue) {
    // Or he would give to a regular what he may not give on a bill.
    const bool lowersBills = field == CustomerField::Discount || (field == CustomerField::Tax && Setup().TaxExcluded);
    if (lowersBills && !May(Draft.By.Record, Right::DiscountSurcharge))
        return Tell(CustomerSays::NotAllowed, {Waiter_Lacking(Draft.By, Right::DiscountSurcharge)});
    // These three have to leave before the keyboard is asked. Country is a text field as well and
    // could otherwise be typed freely, past TakeCountry.
    if (field == CustomerField::Tax) return ChooseTax();
    if (field == CustomerField::Country) return ChooseCountry();
    if (field == CustomerField::Collectability) return ChooseCollectability();
    const auto typed = Keyboard_Ask(QuestionFor(field, zoneValue));
    if (!typed) return;
    if (!Draft.Take(field, typed->Text, typed->Value)) return Tell(CustomerSays::WrongValue);
    // The draft already holds the doubtful number by now. The window therefore closes unconfirmed
    // and names the other customer, and the caller decides what to say.
    if (const uint16_t holder = field == CustomerField::VatNumber ? Draft.OtherHolderOfVatNumber() : 0)
        Close({.CodeHolder = holder});
}

void CustomerEditor::Press(uint16_t button) {
    CustomerRecord& record = Draft.Record;
    switch (button) {
    case EmailKey: record.SendDocByEmail ^= 1; return;
    case EmployeeKey: record.TickBox16 ^= 1; return;
    case AccountKey: record.TickBox22 ^= 1; return;
    case PublicBodyKey: record.PublicAdministration ^= 1; return;
    // Goes through Edit and not straight to ChooseTax, because the right to give discounts is
    // checked there. The 0 is never read, as no keyboard follows.
    case TaxKey: return Edit(CustomerField::Tax, 0);
    case CountryKey: return ChooseCountry();
    case CollectabilityKey: return ChooseCollectability();
    }
}

// Rates of zero are left out, so each row carries its index in the setup instead of its place in
// the menu: with the rates 2000, 0 and 1000 the second row stands for index 2.
void CustomerEditor::ChooseTax() {
    CPopupMenu menu;
    for (size_t index = 0; index < std::size(Setup().VatRates); index++)
        if (Setup().VatRates[index] != 0) menu.AddItem(1, CustomerTax_Name(index), static_cast<int32_t>(index));
    menu.AddItem(1, CustomerTax_Name(CustomerRecord::NoTax), CustomerRecord::NoTax);
    menu.Load(1);
    constexpr int lowestForAll = 494; // nine rows stand above it
    const auto rates = std::ranges::count_if(Setup().VatRates, [](uint16_t rate) { return rate != 0; });
    // The row for no tax comes on top of the rates: six of them make seven rows and still use 404,
    // seven make eight and use 494.
    const auto chosen = menu.Run(250, rates < 7 ? -404 : -lowestForAll, Word("VAT %"), false);
    if (chosen) Draft.Record.TaxIndex = *chosen & 15;
}

void CustomerEditor::ChooseCountry() {
    std::vector<Stringx> codes;
    CPopupMenu menu;
    // If the file cannot be read, the menu has no countries and the draft stays as it is.
    const Buffer file = File_Read(SkinFile("Countries.txt")).value_or(Buffer());
    for (const Stringx& line : Stringx(std::string(file.begin(), file.end())).Split('\n', true)) {
        Stringx code, name;
        // A line without an equals sign is skipped before either list grows. Code and name are
        // always added together, so the row that is chosen is also the index of its code.
        if (!line.SplitAt('=', code, name)) continue;
        codes.push_back(code);
        menu.AddItemAuto(1, name);
    }
    menu.Load(1);
    if (const auto chosen = menu.Run(475, 30, Word("Codice Nazione"), false, 12))
        Draft.TakeCountry(codes[static_cast<size_t>(*chosen)]);
}

// The row itself is stored as VatCollectability, so the order of the names is part of the data:
// the third row is kept as 2.
void CustomerEditor::ChooseCollectability() {
    CPopupMenu menu;
    for (size_t index = 0; index < 4; index++) menu.AddItemAuto(1, Collectability_Name(index));
    menu.Load(1);
    if (const auto chosen = menu.Run(275, 425, Dict_Text({Diz_Cliente, "Esigibilità IVA"}), false))
        Draft.Record.VatCollectability = *chosen & 3;
}

} // namespace

EditorEnd CustomerEditor_Run(CustomerDraft& draft) { return CustomerEditor(draft).Run(); }
