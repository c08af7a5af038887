#include "net/client/AwayBooks.h"

#include "bill/stock/StockControl.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "data/accounts/AccountNews.h"
#include "data/accounts/AccountStore.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/screen/StatusBar.h"
#include "link/ServerLink.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/FrameFile.h"
#include "net/client/AwayPeople.h"
#include "reports/form/Lines.h"

#include <random>

namespace {

constexpr uint32_t UntoldAlarm = 0x10080000;

Path NewsFolder() { return DataFolder(DataFolders::Tracks) + "\\AwayMoney"; }
Path CardsFile() { return NewsFolder() + "\\Cards.bin"; } // as they stood
Path AccountsFile() { return NewsFolder() + "\\Accounts.bin"; }
Path StockFile() { return NewsFolder() + "\\Stock.bin"; }
Path MarkFile() { return NewsFolder() + "\\Mark.bin"; }

// Each time alone has a file of its own: it is written anew until this till is a client again.
Path NewsFile(uint32_t mark) { return NewsFolder() + Stringx("\\News|l.bin", {mark}).View(); }
Path PlaceFile() { return NewsFolder() + "\\ServersPlace.bin"; }
Path AllNews() { return NewsFolder() + "\\News*.bin"; }

// Without what each closing of the day empties.
std::vector<SoldStock> SoldSince(const std::vector<StockLevel>& known) {
    std::vector<SoldStock> sold;
    for (const StockLevel& before : known) {
        const StockEntry now = StockControl_GetLevel(before.Item);
        CPluCursor item;
        if (now.Item && now.Level != before.Level && item.Read(before.Item) && !item.Record.StockAutoReset)
            sold.push_back({before.Item, static_cast<int16_t>(before.Level - now.Level)});
    }
    return sold;
}

std::vector<LinkFrame> CollectNews(uint32_t mark) {
    std::vector<LinkFrame> news;
    const std::vector<SoldStock> sold = SoldSince(File_ReadList<StockLevel>(StockFile()));
    for (size_t i = 0; i < sold.size(); i += Net::StockPerFrame) {
        const auto some = std::span(sold).subspan(i).first(std::min(sold.size() - i, Net::StockPerFrame));
        news.push_back(Net::FrameOf<Net::StockNews>({mark++}, {some.begin(), some.end()}));
    }
    for (const CardNews& card : CardNews_Since(File_ReadList<CardBalance>(CardsFile())))
        news.push_back(Net::FrameOf<Net::CardNews>({mark++}, card));
    for (AccountNews& account : AccountNews_Since(File_ReadList<AccountState>(AccountsFile()))) {
        account.Movement.Mark = mark++;
        news.push_back(Net::FrameOf<Net::AccountNews>({account.Customer},
                                                      {account.Movement, {account.Text.begin(), account.Text.end()}}));
    }
    AwayPeople_AddNew(news);
    return news;
}

// One that is gone at the server, or its disk is full.
void TellRefused(const LinkFrame& frame) {
    if (frame.Head.Command == Net::StockNews::Code) return; // no money
    Stringx owner;
    int32_t amount = 0;
    if (const auto card = Net::RequestOf<Net::CardNews>(frame); card && frame.Head.Command == Net::CardNews::Code) {
        owner = Stringx("|t |i", {Dict_Text({Diz_Card, "CARD"}), card->Data.Card});
        amount = card->Data.Amount;
    } else if (const auto account = Net::RequestOf<Net::AccountNews>(frame)) {
        CCustomerCursor customer;
        customer.Read(account->Question.Customer);
        owner = customer.Name;
        amount = account->Data.First.Amount;
    }
    StatusBar.AddMessage(UntoldAlarm, Stringx("|t |t |t", {Dict_Text({Diz_Msg, "Paid without the server :"}), owner,
                                                           Money_Text(amount)}));
}

// True: it need not be told again.
bool TellServer(const LinkFrame& frame) {
    const auto answer = Server().Exchange(frame, {}, frame.Head.Command, Net::CardNews::WaitMs);
    if (answer && answer->Head.Param1 == Net::Refused) TellRefused(frame);
    return answer && answer->Head.Param1 == Net::Accepted;
}

// It can be spent or paid elsewhere by now: alone again, this till would take it for the guest's once more.
void ForgetHere(const LinkFrame& told) {
    if (!Till_IsClient()) return; // it is the server by now
    if (const auto card = Net::RequestOf<Net::CardNews>(told); card && told.Head.Command == Net::CardNews::Code)
        Card_Forget(card->Data.Card);
    else if (told.Head.Command == Net::AccountNews::Code)
        AccountChange(Net::RequestOf<Net::AccountNews>(told)->Question.Customer).Forget();
}

} // namespace

bool AwayBooks_Begin() {
    std::vector<LinkFrame> untold;
    for (const FolderEntry& file : Folder_Entries(AllNews(), Look::Files))
        std::ranges::copy(Frames_Read(file.Full()), std::back_inserter(untold));
    const uint32_t mark = std::random_device()() / 2 + 1; // each of the news has one of those behind it
    // From the disk: in memory only once the server was there. The till goes on with these.
    const auto stock = File_ReadList<StockLevel>(DataFolder(DataFolders::Database) + "\\StockControlData.bin");
    File_Delete(PlaceFile());
    return AwayPeople_Begin(untold) && Folder_CreatePath(NewsFolder()) &&
           File_Replace(CardsFile(), ArrayBytes(CardBalances_All())) &&
           File_Replace(AccountsFile(), ArrayBytes(AccountStates())) && File_Replace(StockFile(), ArrayBytes(stock)) &&
           File_Replace(MarkFile(), BytesOf(mark));
}

bool AwayBooks_End() {
    const std::vector<uint32_t> mark = File_ReadList<uint32_t>(MarkFile());
    if (mark.empty()) return true;
    for (const FolderEntry& file : Folder_Entries(AllNews(), Look::Files)) {
        std::vector<LinkFrame> untold = Frames_Read(file.Full());
        AwayPeople_TakeChanges(untold);
        if (!Frames_Keep(file.Full(), untold)) return false;
    }
    return Frames_Keep(NewsFile(mark[0]), CollectNews(mark[0]));
}

void AwayBooks_Forget() { Folder_Empty(NewsFolder()); }

void AwayBooks_Tell() {
    StatusBar.RemoveMessage(UntoldAlarm);
    for (const FolderEntry& file : Folder_Entries(AllNews(), Look::Files)) {
        std::vector<LinkFrame> news = Frames_Read(file.Full());
        const auto there = AwayPeople_Bring(news);
        if (!Frames_Keep(file.Full(), news) || !there) continue;
        std::erase_if(news, [&](const LinkFrame& one) {
            if (AwayPeople_IsOne(one) || !TellServer(AwayPeople_Renumber(one, *there))) return false;
            ForgetHere(one);
            return true;
        });
        if (std::ranges::all_of(news, AwayPeople_IsOne)) news.clear();
        Frames_Keep(file.Full(), news);
    }
}

// What it has now doesn't begin with what it had when it left. It may get them once more, after a power cut or because
// the card was not to be used yet: what was booked alone still waits then.
bool AwayBooks_TakePlace() {
    if (!File_Exists(MarkFile())) return File_Exists(PlaceFile());
    return File_Replace(PlaceFile(), {}) && File_Delete(MarkFile());
}

void AwayBooks_TellItself() {
    if (!File_Exists(PlaceFile())) return;
    AwayBooks_Tell();
    if (Folder_Entries(AllNews(), Look::Files).empty()) File_Delete(PlaceFile());
}
