#include "setup/system/PrinterMenu.h"

void PrinterMenu::AddPortFields(bool withFiscalB, std::function<void()> typeChanged) {
    std::vector<Option> types =
        OptionList::Rows(Dizionario, {"Thermal", "Fan Folder", "Slip", "Impact", "Fiscal Printer", "FPU Printer",
                                      "File", "VARDO F", "ZQ VARDO"})
            .Entries();
    if (!withFiscalB) types.erase(types.begin() + static_cast<int>(PrinterType::FiscalB));
    const auto ports = OptionList::Rows(Dizionario, {"Disabled", "Local", "LAN", "Bluetooth"});
    const auto isBluetooth = [this] { return Edited.Kind() == PortKind::Bluetooth; };
    Fields.AddFields(Dizionario,
                     {
                         Field::Text("Name", FIELD(R, Name)),
                         Field::Choice("Type", FIELD(R, Type), OptionList::Of(types)).OnChange(std::move(typeChanged)),
                         Field::Choice("Port type", FIELD(R, PortType), ports).OnChange([this, isBluetooth] {
                             if (isBluetooth()) Edited.Port = static_cast<uint8_t>(Number);
                         }),
                         Field::Number("ID Port", FIELD(R, Port)).EditableIf(std::not_fn(isBluetooth)),
                         Field::Choice("Backup Port", FIELD(R, BackupPrinter), OptionList::Records<R>().After("NONE")),
                         Field::Flag("No Check", FIELD(R, NoCheck)),
                     });
}

void PrinterMenu::AddOwnerFields() {
    Fields.AddField(Dizionario, Field::Number("POS ID", FIELD(R, PosId)));
    Fields.AddField(Dizionario, Field::ShortText("BT address", FIELD(R, BtAddress)));
}
