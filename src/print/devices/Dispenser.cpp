#include "print/devices/Dispenser.h"

#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/system/Dictionary.h"
#include "gui/screen/StatusBar.h"
#include "platform/Thread.h"
#include "print/devices/DevicePlugins.h"
#include "print/devices/Drivers.h"

namespace {

constexpr uint32_t FirstAlarm = 0x10040000, FirstUnsure = 0x100A0000;
constexpr uint32_t PouredByHandMs = PouredByHandMinutes * 60'000;

using BillName = std::pair<uint8_t, uint16_t>; // kind and number

enum class Credit { NotTaken, Taken, Unanswered }; // as drivers say it; the last: it may have been taken

struct DispenserPluginBinding {
    Lock Guard; // the driver serves one caller at a time
    std::optional<Driver> Machine;
    bool Connected = false;

    bool Connect() {
        const DeviceRecord& device = Machine->Device;
        if (device.Connection == 0) {
            Machine->Call("Dll_CloseCom");
            return Connected = Machine->Call("Dll_OpenCom", static_cast<uint8_t>(device.Port));
        }
        if (Machine->Call("Dll_CloseConnection")) Thread_Sleep(100);
        return Connected = Machine->Call("Dll_CreateConnection", +device.IpAddress, device.Port, 1000);
    }

    Credit SendCredit(uint16_t bill, uint16_t item, int quantity) {
        const Held held(Guard);
        if (!Machine || item == 0 || quantity == 0) return Credit::Taken;
        if (!Connected && !Connect()) return Credit::NotTaken;
        const Credit credit{Machine->Call("Dll_SendCredit", bill, item, static_cast<int16_t>(quantity))};
        Connected = credit == Credit::Taken;
        return credit;
    }
} TheDispenser;

struct {
    Lock Guard;
    std::set<BillName> Bills;
    std::map<uint16_t, uint32_t> Unsure; // numbers of bills, and since when
} Failed;

// What may have arrived is not sent again, or it is poured twice: people look whether the guest has it.
bool IsSent(const TrackRecord& bill, Credit credit) {
    const Held held(Failed.Guard);
    if (credit == Credit::Unanswered) Failed.Unsure[bill.Number] = Ticks_Now();
    return credit != Credit::NotTaken;
}

// Of a menu that is sold as one row: its drink.
uint16_t Poured(RowType type, uint16_t n) {
    CPluCursor item;
    if (type != RowType::Menu) return ItemRows(type) ? n : 0;
    item.Read(n);
    for (const Component& part : Composition_Read(item).Parts())
        if (item.Read(part.Item) && item.Record.Dispencer) return part.Item;
    return 0;
}

bool DispenserPlugin_SendTrackRows(TrackRecord& bill, bool back) {
    const bool isTaken = back != (bill.ReasonIndex != 0); // a refund takes back what it names
    for (TrackRow& row : Rows(bill)) {
        if (!ItemRows(row) || row.CreditMode != (back ? Dispensed::Credited : Dispensed::Due)) continue;
        const int quantity = isTaken ? -row.Quantity : row.Quantity;
        if (!IsSent(bill, TheDispenser.SendCredit(bill.Number, Poured(row.Type, row.Item), quantity))) return false;
        row.CreditMode = back ? Dispensed::Due : Dispensed::Credited;
    }
    if (!back && bill.CreditMode) bill.CreditMode = Dispensed::Credited;
    return true;
}

// What was taken back since the last round.
bool DispenserPlugin_SendOrderRows(TrackRecord& bill) {
    for (OrderEvent& event : std::span(bill.Events, bill.EventCount)) {
        if (event.IsRound || !event.ForDispenser) continue;
        const uint16_t drink = Poured(static_cast<RowType>(event.Type), event.Item);
        if (!IsSent(bill, TheDispenser.SendCredit(bill.Number, drink, -event.Quantity))) return false;
        event.ForDispenser = 0;
    }
    return true;
}

// A machine that doesn't take back what it has poured must not keep the next guest from his drink.
bool SendToDispenser(TrackRecord& bill, bool back) {
    if (bill.Training) return true; // the drink would be a true one, which nobody pays
    const bool isTakenBack = DispenserPlugin_SendOrderRows(bill);
    const bool isDone = DispenserPlugin_SendTrackRows(bill, back) && isTakenBack;
    const uint8_t kind = bill.Kind;
    const uint16_t number = bill.Number;
    const Held held(Failed.Guard);
    if (isDone)
        Failed.Bills.erase({kind, number});
    else
        Failed.Bills.insert({kind, number});
    return isDone;
}

} // namespace

bool DispenserPlugin_Bind(std::optional<Driver> driver) {
    const Held held(TheDispenser.Guard);
    if (TheDispenser.Machine)
        TheDispenser.Machine->Call(TheDispenser.Machine->Device.Connection ? "Dll_CloseConnection" : "Dll_CloseCom");
    TheDispenser.Machine = std::move(driver);
    return !TheDispenser.Machine || TheDispenser.Connect();
}

bool DispenserPlugin_IsBound() {
    const Held held(TheDispenser.Guard);
    return TheDispenser.Machine.has_value();
}

bool Dispenser_Serve(TrackRecord& bill) { return SendToDispenser(bill, false); }
bool Dispenser_TakeBack(TrackRecord& bill) { return SendToDispenser(bill, true); }

void Dispenser_Order(const TrackRecord& bill, bool takesBack) {
    struct Order {
        TrackRecord Bill;
        bool TakesBack;
        uint32_t Since;
    };
    static std::vector<Order> late;
    const auto isDone = [](Order& order) { return SendToDispenser(order.Bill, order.TakesBack); };
    std::erase_if(late, [](const Order& order) { return Ticks_Now() - order.Since > PouredByHandMs; });
    Order order{bill, takesBack, Ticks_Now()};
    if (isDone(order)) // a silent machine is asked only once
        std::erase_if(late, isDone);
    else
        late.push_back(order);
}

void DispenserPlugin_ShowFailures() {
    static std::set<uint32_t> shown;
    std::set<uint32_t> alarms;
    {
        const Held held(Failed.Guard);
        std::erase_if(Failed.Unsure, [](const auto& entry) { return Ticks_Now() - entry.second > PouredByHandMs; });
        for (const auto& [kind, number] : Failed.Bills) alarms.insert(FirstAlarm + number);
        for (const auto& [number, since] : Failed.Unsure) alarms.insert(FirstUnsure + number);
    }
    if (shown == alarms) return;
    std::ranges::for_each(shown, [](uint32_t code) { StatusBar.RemoveMessage(code); });
    const Stringx text("|t |t", {Word("No Reply from device"), DevicePlugins_Name(DeviceType::Dispenser)});
    for (const uint32_t code : alarms) StatusBar.AddMessage(code, text);
    shown = std::move(alarms);
}
