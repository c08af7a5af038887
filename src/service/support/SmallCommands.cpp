#include "bill/TrackIndex.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"
#include "handheld/orders/HandheldDesk.h"
#include "handheld/stations/Bluetooth.h"
#include "platform/Registry.h"
#include "service/Hooks.h"
#include "service/diag/DiagPage.h"
#include "service/support/SupportJobs.h"

namespace {

constexpr int WaiterPictureSize = 130;
constexpr int UsualAssistancePort = 51'000;

// "WAI00012.jpg"
bool IsWaiterPicture(const Stringx& name) {
    const Stringx number = name.Mid(3, 5);
    return name.Length() == 12 && number.IsInteger() && number.ToLong() >= 1 &&
           number.ToLong() <= Table_Capacity<WaiterRecord>();
}

bool ImportWaiterPicture(const FolderEntry& source, const Path& target) {
    if (!Display_DrawImageFit(target, WaiterPictureSize, WaiterPictureSize, CImage(source.Full()), 0xFFFFFF))
        return false;
    const CImage preview(target);
    App.DrawImage(ClassCApp::ScreenLayer, preview, (App.Width() - preview.Width()) / 2,
                  App.Height() - 50 - preview.Height());
    return true;
}

template<class R> uint16_t FirstRecordWith(bool (*isWanted)(const R&)) {
    const Held held(TableLock<R>());
    return TheTable<R>.FindIf(isWanted);
}

// By the road of the handhelds' bills, which needs no screen. One that somebody works on stays as it is.
void Reassign(BillKey key, const Holder& manager, uint16_t preBill) {
    HandheldDesk& desk = HandheldBills();
    const auto bill = std::make_unique<TrackRecord>();
    const OpenAnswer answer = desk.Open(key, manager, *bill);
    if (answer == OpenAnswer::Loaded) {
        bill->CurrentOperator = manager.Waiter;
        bill->DocumentType = preBill;
        bill->StartsNewBill = 1;
        bill->PrintFailed = 0;
        if (desk.Store(*bill, manager, {}) == Kept::Yes) return desk.Complete(*bill, manager);
    }
    if (answer == OpenAnswer::Loaded || answer == OpenAnswer::New) desk.Release(key, manager);
}

} // namespace

bool WaiterImages_Import(const Path& folder) {
    const Path own = DataFolder(DataFolders::Waiters) + "\\";
    std::vector<Stringx> fresh;
    for (const FolderEntry& source : Folder_Entries(folder + "\\WAI*.jpg", Files)) {
        const Stringx name = source.Name.FileTitle() + ".bmp";
        if (IsWaiterPicture(source.Name) && ImportWaiterPicture(source, own + name.View())) fresh.push_back(name);
    }
    if (fresh.empty()) return false;
    for (const FolderEntry& picture : Folder_Entries(own + "*.bmp", Files)) {
        if (std::ranges::none_of(fresh, [&](const Stringx& name) { return name.IsSame(picture.Name.View()); }))
            File_Delete(picture.Full());
    }
    return true;
}

bool OpenBills_Reassign() {
    const uint16_t preBill = FirstRecordWith<DocumentRecord>([](const auto& type) -> bool { return type.NoFinalize; });
    const uint16_t manager = FirstRecordWith<WaiterRecord>([](const auto& waiter) -> bool { return waiter.Manager; });
    if (preBill == 0 || manager == 0) return false;
    const Holder holder{.Terminal = Setup().PosNumber, .Waiter = manager};
    for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds))
        Reassign({static_cast<uint8_t>(open.Kind), open.Number}, holder, preBill);
    return true;
}

bool Support_ConnectAssistance(const Stringx& argument) {
    std::vector<Stringx> parts = argument.Split('.', true);
    parts.resize(5);
    const bool hasAddress =
        std::none_of(parts.begin(), parts.begin() + 4, [](const Stringx& part) { return part.IsEmpty(); });
    const std::string host = hasAddress
                                 ? std::string(Stringx("|t.|t.|t.|t", {parts[0], parts[1], parts[2], parts[3]}).View())
                                 : Registry_Read("Support", "AssistanceHost").value_or("");
    const int port = parts[4].IsEmpty() ? 0 : parts[4].ToLong();
    return !host.empty() && RemoteAssist_Connect(host, port ? port : UsualAssistancePort);
}

void SupportNotice_Show() {
    const Modal shade;
    const CImage notice(Icon_File(71));
    App.DrawImage(ClassCApp::ScreenLayer, notice, (App.Width() - notice.Width()) / 2,
                  (App.Height() - notice.Height()) / 2);
    const auto showStations = [](bool isSeen) { // to handhelds that are to be paired
        for (size_t station = 0; station < 5; station++) Bluetooth_Stations().SetVisible(station, isSeen);
    };
    showStations(true);
    CDiagPage::WaitTouch();
    showStations(false);
}
