#include "core/file/Folder.h"
#include "data/records/Devices.h"
#include "data/records/FtpRecord.h"
#include "gui/settings/TableMenu.h"
#include "net/client/BillNews.h"
#include "print/devices/DevicePlugins.h"
#include "print/devices/Drivers.h"
#include "setup/menus/SharedOptions.h"
#include "setup/system/SystemMenus.h"

namespace {

class DevicesMenu : public TableMenu<DeviceRecord> {
public:
    DevicesMenu() : TableMenu({.Erasing = EraseRule::Never}) {}

private:
    void Prepare(EventRecord&) override {
        const auto of = [this](auto... types) { return [=, this] { return ((Edited.Type == types) || ...); }; };
        const auto isWired = of(DeviceType::Dispenser, DeviceType::Scale);
        const auto isHotel = of(DeviceType::Hotel);
        const Room hotel = RoomOf(Hotel);
        Fields.AddFields(
            Dizionario,
            {
                Field::Flag("Enabled", FIELD(R, Enabled)),
                Field::Choice("Type", FIELD(R, Type),
                              OptionList::Rows(Dizionario, {"NONE", "Dispencer", "Scale", "Hotel", "RFID"})),
                Field::Choice("Name", FIELD(R, Driver), {"", [this] { return Drivers(); }}),
                Field::Choice("Connection Type", FIELD(R, Connection),
                              OptionList::Rows(Dizionario, {"Local", "LAN"}).Titled("Port type"))
                    .ShownIf(isWired),
                Field::Number("Port", FIELD(R, Port))
                    .ShownIf(of(DeviceType::Dispenser, DeviceType::Scale, DeviceType::Rfid)),
                Field::Address("IP Address", FIELD(R, IpAddress)).ShownIf(isWired),
                Field::Choice("Modifier", FIELD(R, Modifier), SharedOptions::WeightModifiers())
                    .ShownIf(of(DeviceType::Scale)),
                Field::Choice("Document", FIELD(R, Document), SharedOptions::Documents()).ShownIf(isHotel),
                Field::Number("Ftp Port", FIELD(FtpRecord, Port)).In(hotel).ShownIf(isHotel),
                Field::Text("Server", FIELD(FtpRecord, Host), TextFill::Zeros).In(hotel).ShownIf(isHotel),
                Field::Text("Username", FIELD(FtpRecord, User), TextFill::Zeros).In(hotel).ShownIf(isHotel),
                Field::Secret("Password", FIELD(FtpRecord, Password)).In(hotel).ShownIf(isHotel),
                Field::Text("Workdir", FIELD(FtpRecord, WorkFolder), TextFill::Zeros).In(hotel).ShownIf(isHotel),
            });
    }

    std::vector<Option> Drivers() const {
        constexpr size_t most = 25;
        std::vector<Option> drivers;
        if (Edited.Type == DeviceType::None || Edited.Type > DeviceType::Rfid) return drivers;
        for (const FolderEntry& file : Folder_Entries(Drivers_Folder(Edited.Type) + "\\*.dll", Files)) // "nnn_Name.dll"
            if (drivers.size() < most)
                drivers.push_back({static_cast<uint32_t>(file.Name.ToLong()), file.Name.FileTitle().Mid(4)});
        return drivers;
    }

    std::optional<ListRow> Line(uint16_t n, const R&, bool) override {
        return ListRow{n, DeviceRecord_GetDriverName(n)};
    }
    bool Saving() override {
        const bool isServers =
            Till_IsClient() && (Edited.Type == DeviceType::Hotel || Before.Type == DeviceType::Hotel);
        if (isServers) Tell(SettingsSay::OnlyOnServer);
        return !isServers;
    }
    void Opened() override { TableRec_Read(HotelAccountPage, HotelAccount, RoomOf(Hotel)); }
    bool Store() override {
        return (Edited.Type != DeviceType::Hotel || TableRec_Write(HotelAccountPage, HotelAccount, RoomOf(Hotel))) &&
               TableMenu::Store();
    }
    void Leave(EventRecord&) override {
        DevicePlugins_TellSilent(DevicePlugins_Bind());
        PosLink_TellPoured();
    }

    FtpRecord Hotel{};
};

} // namespace

void DevicePage_Screen(EventRecord& event) { DevicesMenu().Run(event); }
