#include "bill/ChronoFiles.h"
#include "bill/TrackIndex.h"
#include "data/records/Discounts.h"
#include "data/records/Macros.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetupStore.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "gui/settings/TableMenu.h"
#include "gui/widgets/ButtonSet.h"
#include "net/client/PeriodEnd.h"
#include "platform/Trouble.h"
#include "setup/tracks/TrackMenus.h"
#include "zones/TrackSetupsZones.h"

namespace {

constexpr uint8_t LeaveButtonPanel = 203;
constexpr int KitchenPrinters = 32, HotelNumbers = 1000;

OptionList Charges(bool covers) {
    const auto wanted = [covers](uint16_t, const DiscountChargeRecord& one) { return one.IsCover == covers; };
    return OptionList::Records<DiscountChargeRecord>(wanted).After("NONE");
}

OptionList Rooms() {
    RoomNameTable rooms{};
    Table_Read(1, rooms);
    std::vector<Stringx> names;
    for (const auto& name : rooms.Names)
        names.push_back(Text(name).IsEmpty() ? Stringx("# |2#", {names.size() + 1}) : Text(name));
    return OptionList::Names(names, 1).After("Disabled");
}

OptionList PreviewTimes() {
    std::vector<Stringx> names;
    for (int minutes = 5; minutes <= 60; minutes += 5) names.push_back({"|i min", {minutes}});
    return OptionList::Names(names, 1).After("Off");
}

class TrackSetupMenu : public TableMenu<TrackSetupRecord> {
public:
    TrackSetupMenu()
        : TableMenu({.Title = {Diz_Tracks, "TRACKS"},
                     .Lock = TableType::TrackSetups,
                     .Erasing = EraseRule::Never,
                     .Last = TrackKinds}) {}

private:
    void Prepare(EventRecord&) override;
    void AddOpeningFields();
    void AddKitchenFields();
    void AddListFields();
    void AddRoomFields();
    void AddButtonFields();

    void Opened() override;
    bool Store() override;
    void Update() override { EraseBills.ShowIf(IsManager && IsOpen() && TrackIndex_Count(Kind()) != 0); }
    void OnButton(EventRecord&, uint16_t) override;
    void OnOther(EventRecord& event) override {
        if (event.Code == LeaveButtonPanel && IsOpen()) Fields.Show();
    }
    uint8_t Kind() const { return static_cast<uint8_t>(Number - 1); }

    // What belongs to the kind and lies elsewhere
    struct [[gnu::packed]] Beside {
        char Labels[QuickButtonCount][QuickButtonLabelLength + 1];
        uint32_t OrderCounter;
    };
    Beside Extra{}, ExtraBefore{};
    std::deque<CFieldPanel> ButtonPanels;
    ZoneButton EraseBills;
    bool IsManager = false;
};

void TrackSetupMenu::Prepare(EventRecord& event) {
    TrackSetups_CreateMissing();
    CWaiterCursor waiter;
    IsManager = !waiter.Read(event.OperatorNumber) || waiter.Record.Manager;
    EraseBills.Place(TrackSetupsZones::EraseBills);
    AddOpeningFields();
    AddKitchenFields();
    AddListFields();
    AddRoomFields();
    AddButtonFields();
    Fields.AddFields(Diz_Tracks, {
                                     Field::Flag("Kp Sorting by Plu", FIELD(R, KpSortByPlu)),
                                     Field::Flag("Move-Trk Ticket off", FIELD(R, NoMoveTicket)),
                                     Field::Flag("Show Cover", FIELD(R, ShowCovers)),
                                     Field::Flag({Diz_Comanda, "Condiment 2H"}, FIELD(R, KpCondiment2H)),
                                     Field::Flag({Diz_Comanda, "Cover 2H 2W"}, FIELD(R, KpCoverDouble)),
                                     Field::Flag("Double Table Id", FIELD(R, KpDoubleTableId)),
                                     Field::Flag("Big FullOrder Items", FIELD(R, KpBigFullOrder)),
                                 });
}

void TrackSetupMenu::AddOpeningFields() {
    const auto macros = OptionList::Records<MacroRecord>().After("NONE").Titled({Diz_Macro, "Macro"});
    const auto prices = OptionList::Rows(Diz_Tracks, {"Actual", "Price List 1", "Price List 2", "Price List 3",
                                                      "Price List 4", "Price List 5", "Price List 6"});
    Fields.AddFields(Diz_Tracks, {
                                     Field::Text("Description", FIELD(R, Name)),
                                     Field::Text("Short", FIELD(R, ShortName)),
                                     Field::Choice("Macro-Start", FIELD(R, StartMacro), macros),
                                     Field::Flag("Auto Track ID#", FIELD(R, AutoTrackId)),
                                     Field::Flag("Track Range", FIELD(R, TrackRange)),
                                     Field::Flag("Covers Always", FIELD(R, CoversAlways)),
                                     Field::Flag("Guest Request", FIELD(R, GuestRequest)),
                                     Field::Choice("Covers", FIELD(R, CoverCharge), Charges(true)),
                                     Field::Choice("Price list #", FIELD(R, PriceList), prices),
                                     Field::Choice("Discount/Surcharge", FIELD(R, DiscountSurcharge), Charges(false)),
                                     Field::Choice("Macro-End", FIELD(R, EndMacro), macros),
                                 });
}

void TrackSetupMenu::AddKitchenFields() {
    Fields.AddFields(Diz_Comanda, {
                                      Field::Flag("Logo", FIELD(R, KpLogo)),
                                      Field::Flag("PLU 2H", FIELD(R, KpPlu2H)),
                                      Field::Flag("PLU 2W", FIELD(R, KpPlu2W)),
                                      Field::Flag("Condiment 2W", FIELD(R, KpCondiment2W)),
                                      Field::Flag("Track 2H 2W", FIELD(R, KpTrackDouble)),
                                      Field::Flag("Counter 2H 2W", FIELD(R, KpCounterDouble)),
                                      Field::Flag("Date/Time 2H", FIELD(R, KpDateTime2H)),
                                      Field::Flag("Oper. 2H 2W", FIELD(R, KpOperatorDouble)),
                                  });
    for (int i = 0; i < KitchenPrinters; i++)
        Fields.AddField(Diz_Comanda, Field::Flag(Label("Complete order").Numbered(i + 1),
                                                 Field_Bits(FIELD(R, CompleteOrderPrinters), i)));
    Fields.AddFields(
        Diz_Comanda,
        {
            Field::Flag("Prices", FIELD(R, KpPrices)),
            Field::Flag("No Order ID", FIELD(R, KpNoOrderId)),
            Field::Flag("Cut on Level", FIELD(R, KpCutOnLevel)),
            Field::Flag("KP", FIELD(R, KpPrinterName)),
            Field::Flag("Print Cover", FIELD(R, KpCover)),
            Field::Flag("Customer", FIELD(R, KpCustomer)),
            Field::Choice("Barcode", FIELD(R, KpBarcode),
                          OptionList::Rows(Diz_BarcodeXComanda, {"NONE", "On Top", "On Bottom"})),
            Field::Choice("Number of Beep", FIELD(R, KpBeepMode),
                          OptionList::Rows(Diz_Tracks, {"Off", "10 sec", "1 sec"})),
            Field::Number("Counter x Order", FIELD(Beside, OrderCounter)).In(RoomOf(Extra)).Limits(0, 999'999),
        });
}

void TrackSetupMenu::AddListFields() {
    const auto orders =
        OptionList::Rows(Diz_TracksSort, {"ID #", "Opening Hour", "Modification Hour", "Customer", "Guest"});
    const auto columns = OptionList::Rows(Diz_TracksInfo, {"NONE", "ID #", "Waiter", "Customer Name", "Customer Tel.",
                                                           "Opening Hour", "Modification Hour", "Covers #", "Total",
                                                           "Level Course", "Starting Date", "Guest Name"});
    Fields.AddField(Diz_Tracks, Field::Flag("Increasing Sorting", FIELD(R, AscendingSort)));
    Fields.AddField(Diz_Tracks, Field::Choice("Sorting Mode..", FIELD(R, SortMode), orders));
    for (int i = 0; i < static_cast<int>(std::size(Edited.InfoColumns)); i++)
        Fields.AddField(Diz_Tracks, Field::Choice(Label("Info").Numbered(i + 1), FIELD_AT(R, InfoColumns[i]), columns));
    Fields.AddField(Diz_Comanda, Field::Flag("Guest", FIELD(R, KpGuest)));
    for (int i = 0; i < KitchenPrinters; i++) {
        const Stringx label("|t |2#", {Label("Disable KP").In(Diz_Tracks), i + 1});
        Fields.AddField(Diz_Tracks, Field::Flag(label, Field_Bits(FIELD(R, DisabledPrinters), i)));
    }
}

void TrackSetupMenu::AddRoomFields() {
    Fields.AddFields(Diz_Tracks, {
                                     Field::Choice("Auto Menu'", FIELD(R, AutoMenu), OptionList::Menus("NONE")),
                                     Field::Flag("No Print Menu' Row", FIELD(R, KpNoMenuRow)),
                                     Field::Flag("Auto Compacting", FIELD(R, AutoCompacting)),
                                     Field::Flag("Lock ZReport", FIELD(R, LockZReport)),
                                     Field::Number("Track ID Value", FIELD(R, TrackIdValue)).Counts(),
                                     Field::Choice("Track ID Reset Mode", FIELD(R, TrackIdReset),
                                                   OptionList::Rows(Diz_Tracks, {"Manual", "On ZReport"})),
                                     Field::Choice("Preview Track", FIELD(R, DangerTime), PreviewTimes()),
                                     Field::Flag("View Bill Report", FIELD(R, ViewBillReport)),
                                 });
    for (int i = 0; i < static_cast<int>(std::size(Edited.Rooms)); i++)
        Fields.AddField(Diz_Tracks, Field::Choice(Label("Room Name").Numbered(i + 1), FIELD_AT(R, Rooms[i]), Rooms()));
}

// Each quick button has a panel of its own behind its row.
void TrackSetupMenu::AddButtonFields() {
    const auto targets = OptionList::Rows(Diz_TableBrowserMode, {"RQM", "List", "Plan", "Reservation"});
    for (int i = 0; i < QuickButtonCount; i++) {
        const Label label = Label("Button Enabled").Numbered(i + 1);
        CFieldPanel& panel = ButtonPanels.emplace_back(Area, RoomOf(Edited));
        panel.Title = label.In(Diz_Tracks);
        panel.Idle = {Keys::Back.Icon, PanelCode::None, LeaveButtonPanel};
        panel.WithRow.Second = LeaveButtonPanel;
        panel.AddFields(
            Diz_Tracks,
            {
                Field::Flag("Button Enabled", FIELD_AT(R, QuickButtons[i].On)),
                Field::Choice("Open Track..", FIELD_AT(R, QuickButtons[i].Track), OptionList::Tracks("Current")),
                Field::Choice("Active Menu'..", FIELD_AT(R, QuickButtons[i].Menu), OptionList::Menus("Current")),
                Field::Choice("Goto", FIELD_AT(R, QuickButtons[i].Goto), targets),
                Field::Text("Text", FIELD_AT(Beside, Labels[i])).In(RoomOf(Extra)).EditableIf([] {
                    return !Till_IsClient();
                }),
            });
        Fields.AddField(Diz_Tracks,
                        Field::Flag(label, FIELD_AT(R, QuickButtons[i].On)).EditedBy([&panel] { panel.Show(); }));
    }
}

void TrackSetupMenu::Opened() {
    Before.TrackIdValue = Edited.TrackIdValue = SystemData_GetNumber(Kind());
    Extra.OrderCounter = SystemData_GetOrderCounter(Kind());
    for (int i = 0; i < QuickButtonCount; i++) QuickButton_Label(Kind(), i).CopyTo(Extra.Labels[i], '\0');
    ExtraBefore = Extra;
    const auto isAmong = [](const OptionList& list, uint32_t value) {
        return std::ranges::count(list.Entries(), value, &Option::Value);
    };
    if (!isAmong(Charges(true), Edited.CoverCharge)) Edited.CoverCharge = 0;
    if (!isAmong(Charges(false), Edited.DiscountSurcharge)) Edited.DiscountSurcharge = 0;
}

// Other tills go on counting meanwhile: a counter that nobody touched stays as it is now.
bool TrackSetupMenu::Store() {
    bool isStored = true;
    if (Edited.TrackIdValue != Before.TrackIdValue)
        isStored &= SystemData_SetNumber(Kind(), Kind() == HotelKind ? Edited.TrackIdValue % HotelNumbers
                                                                     : Edited.TrackIdValue);
    if (Extra.OrderCounter != ExtraBefore.OrderCounter)
        isStored &= SystemData_Change([&](SystemDataRecord& data) { data.OrderCounters[Kind()] = Extra.OrderCounter; });
    for (int i = 0; i < QuickButtonCount; i++) {
        if (Text(Extra.Labels[i]) == Text(ExtraBefore.Labels[i])) continue;
        isStored &= SystemData_SetStatusBits(RoomPages) && QuickButton_SetLabel(Kind(), i, Text(Extra.Labels[i]));
        if (Till_IsServer()) SystemData_NextCycle(); // the texts have no update of their own
    }
    return isStored && TrackSetup_Store(Number, Edited);
}

void TrackSetupMenu::OnButton(EventRecord& event, uint16_t) {
    if (!Confirm(SettingsSay::EraseAll, {Text(Before.Name)}) || !Confirm(SettingsSay::AreYouSure)) return;
    if (!OpenBills_EraseKinds(static_cast<uint8_t>(1 << Kind()), event.OperatorNumber))
        return Tell(SettingsSay::NotNow, {LastTrouble == Trouble::None ? Word("a bill is in use") : Stringx()});
    Chrono_DeleteOpen(Kind());
}

} // namespace

void TrackSetup_Screen(EventRecord& event) { TrackSetupMenu().Run(event); }
