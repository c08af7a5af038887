/*
 * Carries customers and cards made on a till without its server over to that server. When a time
 * alone begins, the numbers in each of the two tables are written to a file; a record whose number
 * is not in it counts as new and becomes a frame with its bytes and a pair of numbers. Once the
 * server is back, the frames are brought into the tables, customers before cards, since a card
 * names its holder. The map of numbers that comes out of this then rewrites the news of money.
 * Without the file from AwayPeople_Begin nothing is new.
 */
#include "net/client/AwayPeople.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "customers/CustomerPages.h"
#include "customers/cards/CardOperations.h"
#include "data/accounts/AccountStore.h"
#include "data/records/Cards.h"
#include "data/table/NewRecord.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/SessionCommands.h"
#include "net/client/MasterData.h"

namespace {

// In the news they stand as updates of their table: the numbers that they had alone, and have at the server.
struct Numbers {
    uint32_t Alone, There; // 0: it doesn't have them yet
};

template<class R> Path KnownFile() {
    return DataFolder(DataFolders::Tracks) +
           Stringx("\\AwayKnown|i.bin", {static_cast<int>(TableTraits<R>.Type)}).View();
}

// BringAll copies the data straight into a record, so a frame of any other length must not pass
// here.
template<class R> bool Is(const LinkFrame& frame) {
    return AwayPeople_IsOne(frame) && frame.Head.Subcode == static_cast<uint16_t>(TableTraits<R>.Type) &&
           frame.Data.size() == sizeof(R);
}

// What is still untold stays off the list, so it remains new in the next time alone. With an
// untold frame {12, 0} and the same bytes still at 12, number 12 is left out; with other bytes
// there it is listed. The list is searched by halving later and has to be ascending.
template<class R> bool NoteKnown(const std::vector<LinkFrame>& untold) {
    std::vector<uint16_t> known;
    for (const auto& one : Table<R>()) {
        const auto isIt = [&](const LinkFrame& frame) {
            const auto [alone, there] = Net::ParamsOf<Numbers>(frame.Head);
            const bool isHe = std::ranges::equal(frame.Data, BytesOf(one.Record)); // else the server's has this number
            return Is<R>(frame) && there == 0 && alone == one.Number && isHe;
        };
        if (std::ranges::none_of(untold, isIt)) known.push_back(one.Number);
    }
    return File_Replace(KnownFile<R>(), ArrayBytes(known));
}

bool IsOfGuest(const CustomerRecord&) { return true; }
bool IsOfGuest(const CardRecord& card) { return card.Type == CardType::CashLess || card.Type == CardType::Fidelity; }

template<class R> void AddNew(std::vector<LinkFrame>& news) {
    if (!File_Exists(KnownFile<R>())) return; // an older version has left the server
    const auto known = File_ReadList<uint16_t>(KnownFile<R>());
    for (const auto& one : Table<R>()) {
        if (std::ranges::binary_search(known, one.Number) || !IsOfGuest(one.Record)) continue;
        LinkFrame frame = Net::MakeFrame(Net::DbSyncUpdate::Code, Numbers{one.Number, 0}, one.Record);
        frame.Head.Subcode = static_cast<uint16_t>(TableTraits<R>.Type);
        news.push_back(std::move(frame));
    }
}

// Refreshes an untold record with what the table holds now. Once it has a number at the server, or
// its old one is on the list of known ones, that number may belong to somebody else here, and the
// frame keeps its data. So it does when the record is gone.
template<class R> void TakeChange(LinkFrame& frame) {
    if (!Is<R>(frame) || !File_Exists(KnownFile<R>())) return;
    const auto [alone, there] = Net::ParamsOf<Numbers>(frame.Head);
    TableCursor<R> now;
    const bool isKnown = there || std::ranges::binary_search(File_ReadList<uint16_t>(KnownFile<R>()), alone);
    if (!isKnown && now.Read(static_cast<uint16_t>(alone)))
        frame.Data.assign(BytesOf(now.Record).begin(), BytesOf(now.Record).end());
}

// Compares the bytes ahead of Crc. 0 means that there is no such customer.
uint16_t Find(const CustomerRecord& wanted) {
    const auto all = [](const CustomerRecord& record) { return BytesOf(record).first(offsetof(CustomerRecord, Crc)); };
    for (const auto& customer : Table<CustomerRecord>())
        if (std::ranges::equal(all(customer.Record), all(wanted))) return customer.Number;
    return 0;
}
uint16_t Find(const CardRecord& wanted) { return CCardCursor().FindByCode(Text(wanted.Code)); }

uint16_t FreeNumber(const CustomerRecord& customer) { return Customer_FreeNumber(customer, OldAccounts_Read()); }
uint16_t FreeNumber(const CardRecord&) { return Card_FreeNumber(); }

// This till's tables are the server's by now.
template<class R> uint16_t Bring(const R& record) {
    // Looking first makes a repeated attempt harmless: a record that was stored before the link
    // broke is found again and not stored twice.
    if (const uint16_t known = Find(record)) return known;
    const uint16_t number = FreeNumber(record);
    const bool isStored = number && MasterEdit<R>::Store(number, record) && Master_HasNumber(number, record);
    // While the tables are behind, 0 goes back even for a stored record. Its frame stays open, and
    // the next attempt meets it through Find.
    return isStored && !DBSync_IsBehind() ? number : uint16_t{0};
}

// Stops at the first record that gets no number. Those before it keep theirs in their frames, so
// the next call only has to enter them in the map and goes on from there.
template<class R> bool BringAll(std::vector<LinkFrame>& news, std::map<uint16_t, uint16_t>& numbers, auto prepare) {
    for (LinkFrame& frame : news) {
        if (!Is<R>(frame)) continue;
        Numbers known = Net::ParamsOf<Numbers>(frame.Head);
        if (known.There == 0) {
            R record;
            std::ranges::copy(frame.Data, RoomOf(record).begin());
            prepare(record);
            known.There = Bring(record);
            Net::PutParams(frame.Head, known);
        }
        if (known.There == 0) return false;
        numbers[static_cast<uint16_t>(known.Alone)] = static_cast<uint16_t>(known.There);
    }
    return true;
}

// A number that is not in the map is the same on both sides: with {12: 40}, 12 becomes 40 and 7
// stays 7.
uint16_t NumberThere(const std::map<uint16_t, uint16_t>& numbers, uint16_t alone) {
    const auto there = numbers.find(alone);
    return there == numbers.end() ? alone : there->second;
}

} // namespace

bool AwayPeople_Begin(const std::vector<LinkFrame>& untold) {
    return NoteKnown<CustomerRecord>(untold) && NoteKnown<CardRecord>(untold);
}

void AwayPeople_AddNew(std::vector<LinkFrame>& news) {
    AddNew<CustomerRecord>(news);
    AddNew<CardRecord>(news);
}

void AwayPeople_TakeChanges(std::vector<LinkFrame>& untold) {
    for (LinkFrame& frame : untold) {
        TakeChange<CustomerRecord>(frame);
        TakeChange<CardRecord>(frame);
    }
}

bool AwayPeople_IsOne(const LinkFrame& frame) { return frame.Head.Command == Net::DbSyncUpdate::Code; }

bool AwayPeople_IsNew(uint16_t customer) {
    const Path known = KnownFile<CustomerRecord>();
    return customer && File_Exists(known) && !std::ranges::binary_search(File_ReadList<uint16_t>(known), customer);
}

std::optional<NumbersThere> AwayPeople_Bring(std::vector<LinkFrame>& news) {
    NumbersThere there;
    if (std::ranges::none_of(news, AwayPeople_IsOne)) return there;
    // Runs for the cards only, when the map of customers is complete; a holder made alone would
    // otherwise keep a number that means another customer at the server.
    const auto setHolder = [&](CardRecord& card) { card.Holder = NumberThere(there.Customers, card.Holder); };
    const bool areThere = !DBSync_IsBehind() && BringAll<CustomerRecord>(news, there.Customers, [](auto&) {}) &&
                          BringAll<CardRecord>(news, there.Cards, setHolder);
    return areThere ? std::optional(there) : std::nullopt;
}

// Works on a copy, so the caller's frame keeps the numbers of this till. An account's customer
// stands in the parameters and a card's number in the data, hence the two ways of writing back.
LinkFrame AwayPeople_Renumber(LinkFrame money, const NumbersThere& there) {
    if (auto account = Net::RequestOf<Net::AccountNews>(money);
        account && money.Head.Command == Net::AccountNews::Code) {
        account->Question.Customer = NumberThere(there.Customers, account->Question.Customer);
        Net::PutParams(money.Head, account->Question);
    }
    if (auto card = Net::RequestOf<Net::CardNews>(money); card && money.Head.Command == Net::CardNews::Code) {
        card->Data.Card = NumberThere(there.Cards, card->Data.Card);
        money.Data.assign(BytesOf(card->Data).begin(), BytesOf(card->Data).end());
    }
    return money;
}
