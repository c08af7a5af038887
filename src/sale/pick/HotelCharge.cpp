/*
 * Puts an open bill on a hotel room. The screen first checks that the bill could be paid here,
 * then fetches the room list, narrows it by what is typed and charges the touched room: its number
 * and guest go into the bill, the slip is made, and finalising without a document sends it. If
 * that fails, the room is taken out again. HotelCharge_TakeBack goes the other way: it asks the
 * server and clears the room only once that was accepted.
 */
#include "sale/pick/HotelCharge.h"

#include "core/file/TextFile.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Devices.h"
#include "data/records/Documents.h"
#include "data/system/CodePage.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/lists/ChoiceGrid.h"
#include "gui/lists/SearchList.h"
#include "gui/screen/Messages.h"
#include "gui/screen/WatchedScreen.h"
#include "gui/settings/ValueRows.h"
#include "link/FetchFile.h"
#include "link/Requests.h"
#include "print/devices/Drivers.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Finalise.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"
#include "zones/Codes.h"
#include "zones/HotelChargeZones.h"
#include "zones/Screens.h"

#include <sstream>

namespace {

constexpr Msg HotelFailed{9, "Transmission to Hotel-SW_FAILED!", 202};
constexpr Msg NoSlip{39, "The slip was not printed_Charge the room ?"};
constexpr Msg OnlyAmount{9, "Processing Order Error_sending only Amount ?", 203};

using HotelRoom = std::array<Stringx, 5>; // as it is shown: room, guest, and what else the hotel says

// Fetched anew for this POS number at each call, then parsed. Empty if the transfer does not end
// as Last or the file can't be read; a list without usable lines is an empty vector instead, and
// the screen opens with no rooms.
std::optional<std::vector<HotelRoom>> HotelRoomList_Load() {
    constexpr size_t fieldCount = 10;
    const Path file("|t\\|s|2#.txt", {Drivers_Folder(DeviceType::Hotel), "RoomList", +Setup().PosNumber});
    if (PosLink_FetchFile(file, Net::FileKind::RoomList, Setup().PosNumber).Status != Net::FileStatus::Last) return {};
    auto text = File_ReadText(file);
    if (!text) return {};
    // Left in, the mark would become part of the first room's number, which is sent back to the
    // hotel.
    if (text->starts_with(Utf8Mark)) text->erase(0, Utf8Mark.size());
    std::vector<HotelRoom> rooms;
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);) {
        std::vector<std::string> fields;
        // The added ';' closes the last cell, so that an empty tenth field still counts; getline
        // would drop it. It also gives an empty line one empty cell, without which fields[0] would
        // not exist.
        std::istringstream cells(line + ';');
        for (std::string cell; std::getline(cells, cell, ';');) fields.push_back(cell);
        const bool hasRoom =
            fields[0].find_first_not_of(' ') != std::string::npos; // a spreadsheet's empty line has none
        // A line with more or fewer than ten fields is passed over whole, as its columns could not
        // be relied on. The other lines still count.
        if (fields.size() != fieldCount || !hasRoom) continue;
        for (std::string& field : std::span(fields).subspan(1))
            field = Shop_OwnLetters(field); // the hotel knows its rooms by theirs
        rooms.push_back({Stringx(fields[0]), Stringx(fields[1] + ' ' + fields[2]), Stringx(fields[4]),
                         Stringx(fields[3]), Stringx(fields[5])});
    }
    return rooms;
}

// Takes the first enabled hotel device that has a document, by record number from 1; 0 if there is
// none.
uint16_t HotelDocument() {
    for (uint16_t n = 1; n <= Table_Capacity<DeviceRecord>(); ++n) {
        DeviceRecord device;
        if (Table_Read(n, device) && device.Enabled && device.Type == DeviceType::Hotel && device.Document)
            return device.Document;
    }
    return 0;
}

// The guest signs a pre-bill.
bool HasSlip(Sale& sale) {
    CDocumentCursor slip;
    // If there is no such document, or it would finalise the bill, there is no slip to wait for
    // and the charge may go on.
    if (!slip.Read(HotelDocument()) || !slip.Record.NoFinalize) return true;
    // Asked before Bill_Finalise runs, while the bill is still as it was. The waiter gets the
    // question only if the slip was neither made nor queued.
    const bool isQueued = TrackQueue_Takes(sale.Bill, slip.Record);
    return Bill_Finalise(sale, slip.Number, true) == Finalised::Yes || isQueued || Confirm(NoSlip);
}

// Tries with the full order first. If the answer is AskSeat and the waiter agrees, the same bill
// goes once more with the amount alone. The flag is cleared at the start, or an earlier attempt
// would decide for this one.
Finalised SendToHotel(Sale& sale) {
    sale.Bill.SendAmountOnly = 0;
    const Finalised result = Bill_Finalise(sale, NoDocument);
    if (result != Finalised::AskSeat || !Confirm(OnlyAmount)) return result;
    sale.Bill.SendAmountOnly = 1;
    return Bill_Finalise(sale, NoDocument);
}

// A room that stays in the bill would be charged however it is paid.
void ChargeRoom(Sale& sale, const HotelRoom& room) {
    TrackRecord& bill = sale.Bill;
    // The guest's name is overwritten below and has to come back if the charge fails.
    const TrackHeader before = bill;
    room[0].CopyToBuffer(bill.RoomText, sizeof bill.RoomText - 1, '\0');
    room[1].CopyToBuffer(bill.GuestName, sizeof bill.GuestName - 1, '\0');
    bill.AccountCharge = 0; // if his account had refused it
    Promotions_TellLost(bill);
    // Empty means that the slip was missing and the waiter declined: nothing was sent, so no
    // failure is told. Every outcome but Yes clears the room and restores the name, but only No
    // brings the message.
    const std::optional<Finalised> result = HasSlip(sale) ? std::optional(SendToHotel(sale)) : std::nullopt;
    if (result == Finalised::Yes) return;
    std::ranges::fill(bill.RoomText, '\0');
    std::ranges::copy(before.GuestName, bill.GuestName);
    if (result == Finalised::No) Tell(HotelFailed);
}

// As if the guest paid here.
bool IsReadyToPay(Sale& sale) {
    // The first refusal ends it, so an incomplete bill leaves its drink cards and promotions
    // untouched.
    if (!Bill_IsComplete(sale)) return false;
    if (sale.Bill.ServiceMode < BillOffer::Whole) Bill_SettleDrinkCards(sale.Bill);
    return Promo_Apply(sale);
}

// Rooms keeps the whole list and Shown points into it, in the order of the grid's rows, so that a
// selected row finds its room. Rooms must not change while Shown is in use, or the pointers would
// dangle.
class HotelCharge : public SettingsScreen {
public:
    explicit HotelCharge(Sale& sale) : TheSale(sale) {}

private:
    using Zones = HotelChargeZones;

    void Prepare(EventRecord& event) override {
        if (TheSale.Bill.Training) { // the hotel would charge a true guest
            TellNotAllowed(TheSale);
            return Screen_GoTo(event, Screens::Sales);
        }
        if (TheSale.Bill.PaidTotal) { // the hotel would charge all of it
            Bill_TellPayments(PaymentCheck::OtherPayments);
            return Screen_GoTo(event, Screens::Sales);
        }
        // A bill without rows skips this check and may still look through the rooms, but Update
        // does not offer it the Charge button.
        if (TheSale.Bill.RowCount && !IsReadyToPay(TheSale)) return Screen_GoTo(event, Screens::Sales);
        SaleView().Hide();
        Grid.Lay(Zones::Rooms, {{CellType::Text, 110}, {CellType::Text, 250}});
        Charge.Place(Zones::Charge);
        if (auto rooms = HotelRoomList_Load()) {
            Rooms = std::move(*rooms);
            return HotelRooms_Fill();
        }
        Tell(SaleSays::Failure, {Word("the hotel sent no list of rooms")});
        Screen_GoTo(event, Screens::Sales);
    }

    // Grid and Shown are emptied and filled in step, which keeps their indexes equal. A room stays
    // if its number or its guest matches the search.
    void HotelRooms_Fill() {
        Grid.Clear();
        Shown.clear();
        for (const HotelRoom& room : Rooms) {
            if (!NameMatches(room[0], Stringx(Search)) && !NameMatches(room[1], Stringx(Search))) continue;
            Shown.push_back(&room);
            Grid.Add({room[0], room[1]});
        }
        Grid.Show();
        Zone_DrawValue(Zones::Search, Stringx(Search));
    }

    // Without a selected row the details are drawn empty, or those of the room before would stay
    // on the screen.
    void Update() override {
        const auto row = Grid.SelectedRow();
        for (size_t line = 0; line < std::tuple_size_v<HotelRoom>; ++line)
            Zone_DrawValue(Zones::Detail + line, row ? (*Shown[*row])[line] : Stringx(""));
        Charge.ShowIf(row && TheSale.Bill.RowCount);
    }

    void On(EventRecord& event) override { Grid.On(event) ? Update() : SettingsScreen::On(event); }

    void Turn(EventRecord& event) override { Screen_FollowKey(event); }

    void OnOther(EventRecord& event) override {
        constexpr size_t longest = 41;
        enum : uint8_t { Delete = 24, Clear = 27 };
        if (event.Code == ZoneCode::Back) return Screen_GoTo(event, Screens::Sales);
        if (event.Code != ZoneCode::Keypad) return;
        if (event.Arg == Clear) Search.clear();
        if (event.Arg == Delete && !Search.empty()) Search.pop_back();
        // Delete and Clear lie below the space, so they are not added as letters. At 41 characters
        // further ones are ignored.
        if (event.Arg >= ' ' && Search.size() < longest) Search += static_cast<char>(event.Arg);
        HotelRooms_Fill();
    }

    // The screen is left whether or not the charge went through; ChargeRoom has told a failure by
    // then.
    void OnButton(EventRecord& event, uint16_t) override {
        ChargeRoom(TheSale, *Shown[*Grid.SelectedRow()]);
        Screen_GoTo(event, SystemData.PendingTable ? Screens::TableSplit : Screens::Sales);
    }

    Sale& TheSale;
    std::vector<HotelRoom> Rooms;
    std::vector<const HotelRoom*> Shown;
    std::string Search;
    ChoiceGrid Grid;
    ZoneButton Charge;
};

} // namespace

void HotelCharge_Screen(Sale& sale) { HotelCharge(sale).Run(sale.Event); }

// The room and the order number are cleared only after Accepted, so a refusal or a missing answer
// leaves the bill charged to the room. When there is nothing to charge, the waiter may try once
// more with the amount alone.
std::optional<bool> HotelCharge_TakeBack(TrackRecord& bill) {
    std::optional<uint32_t> result = PosLink_HotelCharge(bill);
    if (result == Net::HotelCharge::NothingToCharge && Confirm(OnlyAmount)) {
        bill.SendAmountOnly = 1;
        result = PosLink_HotelCharge(bill);
    }
    if (result != Net::Accepted) return result ? std::optional(false) : std::nullopt;
    bill.HotelOrderNumber = 0;
    std::ranges::fill(bill.RoomText, '\0');
    return true;
}
