/*
 * Keeps the money and points of cards in one file of equal records, found by card number, with a
 * copy on the storage card and a log for each card that was booked. A change runs from Load over a
 * step in memory to Commit, which saves the step first and then lets Finish write the log, the
 * points of the bill, the balance and its copy. CardBalances_Start finishes a step that was cut
 * off, so it has to run before anything is booked. Load and Commit ask for a Held, which shows
 * that their caller has locked Guard. News of balances carry differences from one till to another,
 * and marks of bills keep points from counting twice.
 */
#include "data/cards/CardBalances.h"
#include "core/Checksum.h"
#include "core/DateTime.h"
#include "core/Trace.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "core/file/StepNote.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBackup.h"
#include "data/cards/CardFiles.h"
#include "data/cards/CardPoints.h"
#include "data/records/Cards.h"
#include "data/records/Waiters.h"
#include "data/store/DatabaseBackup.h"
#include "data/store/RecordReader.h"
#include "data/system/Role.h"
#include "data/table/MasterEdit.h"

namespace {

Lock Guard; // whoever changes a balance reads, changes and writes it alone

// The record of card n begins at n times the record size. Numbers start at 1, so the first record
// belongs to no card.
Path Balances() { return CardFolder() + "\\CardValue.bin"; }
Path Mirror() { return CardBackupFolder() + "\\CardBackupValue.bin"; }

// The folder is copied with the balances still under their own name, and the move gives them the
// name of the copy as the last step. CopyWhatLags and CardBalances_Restore go by that name.
bool CopyAllToCard() {
    return Folder_CreatePath(CardBackupFolder()) && Folder_Copy(CardFolder(), CardBackupFolder()) &&
           File_Move(CardBackupFolder() + "\\" + Balances().FileName().View(), Mirror());
}

struct [[gnu::packed]] PointsOfBill {
    uint32_t Bill; // 0: none
    int32_t Points;
};

// A change on its way to the files. It is written first, so that a power cut finds all of it or nothing.
struct [[gnu::packed]] CardStep {
    uint16_t Card;
    // The balance as it will be afterwards, not a difference: writing it a second time after a
    // power cut changes nothing more.
    CardBalance Balance;
    CardLogRecord Entry{}; // without an operation: none
    PointsOfBill Given{};
    uint16_t Crc = 0;
};
Path StepFile() { return CardFolder() + "\\CardStep.bin"; }

// What the latest bills changed, the last one first: one that is booked again, or cancelled, counts once.
struct [[gnu::packed]] GivenPoints {
    // Newest first. When all places are taken, the oldest bill falls out and is unknown from then
    // on.
    PointsOfBill Last[1000];
    uint16_t Crc;
};
Path GivenPointsFile() { return CardFolder() + "\\CardPoints.bin"; }

// Moves the bill to the front and overwrites what was noted for it. If it stood at place 3, those
// at 0 to 2 move to 1 to 3.
bool NotePoints(const PointsOfBill& given) {
    GivenPoints all{};
    Record_Load(GivenPointsFile(), all);
    // The search ends before the last place, so a bill that isn't found gets just that one, the
    // oldest entry. There is always a place to rotate, and place + 1 stays within the array.
    const auto place = std::find_if(std::begin(all.Last), std::end(all.Last) - 1,
                                    [&](const PointsOfBill& bill) { return bill.Bill == given.Bill; });
    std::rotate(all.Last, place, place + 1);
    all.Last[0] = given;
    return Record_Save(GivenPointsFile(), all);
}

// It is known by what the journal tells of it too.
uint32_t MarkOfBill(const TrackRecord& bill) {
    // The seconds are cut off: 193045 becomes 1930.
    const uint32_t marks[] = {bill.EntryTerminal, bill.DocumentType, bill.CloseStamp, bill.StampDate,
                              bill.StampTime / 100u};
    // The lowest bit is set because a mark of 0 stands for no bill, and Finish would not note it.
    return Crc32_Compute(BytesOf(marks)) | 1;
}

// Nothing means that the list can't be read or doesn't hold the mark. That differs from 0, which
// stands for a bill that was noted but moved no points or was cancelled. The plus signs make plain
// values of packed fields, to which no reference can be bound.
std::optional<int> PointsGivenBy(uint32_t mark) {
    GivenPoints all{};
    if (!Record_Load(GivenPointsFile(), all)) return std::nullopt;
    const auto given = std::ranges::find(all.Last, mark, [](const PointsOfBill& one) { return +one.Bill; });
    return given == std::end(all.Last) ? std::nullopt : std::optional(+given->Points);
}
std::optional<int> PointsGivenBy(const TrackRecord& bill) { return PointsGivenBy(MarkOfBill(bill)); }

bool IsWhole(const CardBalance& balance) { return balance.Crc == Record_Crc(balance); }

// Also false for a record beyond the end of the file or with a wrong checksum. The balance may be
// overwritten by then, so callers must not use it after a failure.
bool ReadBalance(const Path& path, uint16_t card, CardBalance& balance) {
    _CFile file;
    return file.Open(path, ReadOnly | ShareRead) && file.Seek(int64_t{card} * sizeof balance) &&
           file.ReadExact(RoomOf(balance)) && IsWhole(balance);
}

// The checksum is set in a copy of the balance; the one the caller holds keeps its old checksum.
bool WriteBalance(const Path& path, uint16_t card, CardBalance balance) {
    balance.Crc = Record_Crc(balance);
    _CFile file;
    return file.Open(path, WriteThrough) && file.Seek(int64_t{card} * sizeof balance) && file.Write(BytesOf(balance));
}

// The money moves last, in its place in the file: on a full disk nothing has happened. Whoever tries again looks into
// the log and the points.
bool Finish(const CardStep& step) {
    if (step.Entry.Operation != CardOperation{} && !CardLog_Append(step.Card, step.Entry)) return false;
    if (step.Given.Bill && !NotePoints(step.Given)) return false;
    if (!WriteBalance(Balances(), step.Card, step.Balance)) return false;
    // A copy that fails doesn't undo the booking, for the money has already moved. CopyWhatLags
    // brings it up to date later.
    if (StorageCard_IsUsable() && !WriteBalance(Mirror(), step.Card, step.Balance))
        Trace(TraceClass::Data, TraceLevel::Error, "CardBalances", "no copy of card %d", {step.Card});
    return true;
}

bool Commit(const Held&, CardStep step) {
    if (!Record_Save(StepFile(), step)) return false;
    const bool done = Finish(step);
    // Deleted after a failure too: the caller is told that nothing was booked, so the next start
    // must not book it after all.
    File_Delete(StepFile());
    return done;
}

// Points stay between 0 and 65535. What can't be taken is added to PointsLacking: 30 points less
// 50 leave 0 and 20 lacking. What goes beyond the upper end is lost.
void ChangePoints(CardBalance& balance, int points) {
    const int64_t left = int64_t{balance.Points} + points;
    if (left < 0) balance.PointsLacking += static_cast<uint32_t>(-left);
    balance.Points = static_cast<uint16_t>(std::clamp<int64_t>(left, 0, 0xFFFF));
}

// Meant for differences between two states. When 50 are taken from 30 points, this goes from 30 to
// -20 and tells all 50, where Points alone would tell 30.
int32_t EarnedPoints(const CardBalance& balance) {
    return static_cast<int32_t>(balance.Points - balance.PointsLacking);
}

bool HasBalance(const CardRecord& card) { return card.Type == CardType::CashLess || card.Type == CardType::Fidelity; }

bool TakeFromCopy(uint16_t card, CardBalance& balance) {
    if (!StorageCard_IsUsable() || !ReadBalance(Mirror(), card, balance)) return false;
    // Mends the till's own file on the way. If that fails, the caller still has a good balance
    // from the copy.
    WriteBalance(Balances(), card, balance);
    return true;
}

// From the copy. Where there is none, or an old one, the last thing that was booked tells the money.
CardBalance BroughtBack(uint16_t card) {
    CardBalance balance{};
    // Emptied again because a failed read may leave half a record or a damaged one behind.
    if (!StorageCard_IsUsable() || !ReadBalance(Mirror(), card, balance)) balance = {};
    const std::vector<CardLogRecord> log = CardLog_Load(card);
    if (log.empty()) return balance;
    // Credited less Paid is always Amount, so both move by the same difference, and this has to
    // come before Amount is overwritten. With 50 credited, 30 paid and 20 left, a last log entry
    // of 35 gives 65 credited and 35 left.
    balance.Credited += log.back().Balance - balance.Amount;
    balance.Amount = log.back().Balance;
    // This record goes into the file as bytes, not through WriteBalance, so it needs its checksum
    // here.
    balance.Crc = Record_Crc(balance);
    return balance;
}

// The table of cards can be enlarged: the file follows it. Else it was cut off or lost, with what guests had paid in.
bool CompleteBalances() {
    const Path file = Balances();
    // One record more than the table has room for, since the first belongs to no card.
    const size_t size = (Table_Capacity<CardRecord>() + size_t{1}) * sizeof(CardBalance);
    if (File_GetSize(file) >= static_cast<int64_t>(size)) return true;
    // A lost file counts as one byte, less than a record, so every card in the table is brought
    // back. One that exists but can't be read ends the attempt and is left as it is.
    auto balances = File_Exists(file) ? File_Read(file) : Buffer{1};
    if (!balances) return false;
    // Rounded down: a file that breaks off within the record of card 40 gives 40, so that card is
    // brought back and those below it keep what they have.
    const size_t whole = balances->size() / sizeof(CardBalance);
    balances->resize(size);
    for (const auto& card : Table<CardRecord>()) {
        if (card.Number < whole) continue;
        const CardBalance balance = BroughtBack(card.Number);
        std::ranges::copy(BytesOf(balance), balances->begin() + static_cast<ptrdiff_t>(card.Number * sizeof balance));
    }
    return Folder_CreatePath(file.FolderPart()) && File_Replace(file, *balances);
}

// Nothing on a client, for a card that isn't in the table or is of a type without balance, and
// when neither the file nor the copy has a whole record.
std::optional<CardBalance> Load(const Held& held, uint16_t number) {
    CCardCursor card;
    CardBalance balance;
    if (Till_IsClient() || !card.Read(number) || !HasBalance(card.Record)) return std::nullopt;
    if (!ReadBalance(Balances(), number, balance) && !TakeFromCopy(number, balance)) return std::nullopt;
    // Once: what a guest earns after that day has not expired with it.
    const uint32_t expiry = card.Record.PointsExpiry;
    // The points hold through the day of expiry itself. PointsExpired remembers the day that was
    // dealt with, so the same one doesn't clear them again, while a later one does.
    if (balance.PointsExpired < expiry && expiry < Date_TodayYYMMDD()) {
        balance.Points = 0;
        balance.PointsExpired = expiry;
        // The result doesn't matter here: if it isn't stored, the next load finds the points
        // expired again.
        Commit(held, {number, balance});
    }
    return balance;
}

// Expects the balance after the booking, because BroughtBack takes the money from the last entry
// of the log.
CardLogRecord EntryOf(const CardBooking& booking, const CardBalance& balance) {
    CardLogRecord entry{};
    entry.Date = Date_TodayYYMMDD();
    entry.Time = static_cast<uint32_t>(Time_NowHHMM());
    entry.Operation = booking.Operation;
    entry.Terminal = booking.Terminal;
    entry.Waiter = booking.Waiter;
    CWaiterCursor waiter;
    // The last byte of the name stays 0, and a waiter who isn't found leaves it empty.
    if (waiter.Read(booking.Waiter)) waiter.Name.CopyToBuffer(entry.WaiterName, sizeof entry.WaiterName - 1, '\0');
    entry.Document = booking.Document;
    entry.DocumentNumber = booking.Number;
    entry.Amount = booking.Amount;
    entry.Balance = balance.Amount;
    return entry;
}

// How often the card was booked for this very document: what was cut off is done again, perhaps days later. Numbers
// begin anew some day, so only what happened since it was closed counts.
int TimesBooked(uint16_t card, const CardBooking& booking, const TrackRecord& bill) {
    return static_cast<int>(std::ranges::count_if(CardLog_Load(card), [&](const CardLogRecord& entry) {
        return entry.Operation == booking.Operation && entry.Document == booking.Document &&
               entry.DocumentNumber == booking.Number && entry.Terminal == booking.Terminal &&
               !Track_IsStampedAfter(bill, entry.Date, entry.Time);
    }));
}

// The shop's cards stay on its server when one of its clients is emptied.
bool EraseHere(uint16_t card) {
    return Till_IsClient() ? CCardCursor().Delete(card) : MasterEdit<CardRecord>::Erase(card);
}

// An empty copy, or one of some weeks ago, would give back the wrong money.
void CopyWhatLags() {
    if (Till_IsClient() || !StorageCard_IsUsable()) return;
    if (!File_Exists(Mirror())) return void(CopyAllToCard());
    const auto own = File_Read(Balances());
    auto copy = File_Read(Mirror());
    if (!own || !copy) return;
    const Buffer before = *copy;
    // Only ever made longer, so that records behind the end of the till's own file stay in the
    // copy.
    copy->resize(std::max(own->size(), copy->size()));
    for (size_t at = 0; at + sizeof(CardBalance) <= own->size(); at += sizeof(CardBalance)) {
        const Bytes record = Bytes(*own).subspan(at, sizeof(CardBalance));
        // A damaged record is passed over: the copy may hold the good one that TakeFromCopy needs.
        if (IsWhole(Record_From<CardBalance>(record)))
            std::ranges::copy(record, copy->begin() + static_cast<ptrdiff_t>(at));
    }
    if (*copy != before) File_Replace(Mirror(), *copy);
    // The pattern takes only names with an underscore, so the files of balances, steps and points,
    // which have none, are not copied here.
    for (const FolderEntry& log : Folder_Entries(CardFolder() + "\\*_*", Files))
        if (const Path onCard = CardBackupFolder() + "\\" + log.Name.View(); !File_Compare(log.Full(), onCard))
            File_Copy(log.Full(), onCard, true);
}

} // namespace

// Keeps Amount equal to Credited less Paid. A setting books the difference as credit: from 20 to
// 50 adds 30 to Credited, which must be worked out before Amount changes. Nothing here stops a
// payment from taking Amount below 0.
void CardBalance_Apply(CardBalance& balance, const CardBooking& booking) {
    switch (booking.Operation) {
    case CardOperation::Payment:
        balance.Amount -= booking.Amount;
        balance.Paid += booking.Amount;
        balance.Payments++;
        return;
    case CardOperation::Reload:
        balance.Amount += booking.Amount;
        balance.Credited += booking.Amount;
        return;
    case CardOperation::Setting:
        balance.Credited += booking.Amount - balance.Amount;
        balance.Amount = booking.Amount;
        balance.Settings++;
    }
}

bool CardBalances_Start() {
    if (Till_IsClient()) return true;
    // First of all, so that the record a waiting step writes has its place in the file.
    if (!CompleteBalances()) return false;
    CardStep step;
    // If it can't be finished, the note stays for the next start. One that can't be loaded is
    // dropped below; its change had not begun, since Commit goes on only after saving it whole.
    if (StepNote_Load(StepFile(), step) && !Finish(step)) return false;
    // A note left behind would be carried out at a later start and put an old balance over newer
    // ones, so the start fails instead.
    if (File_Exists(StepFile()) && !File_Delete(StepFile())) return false;
    CopyWhatLags();
    return true;
}

void CardBalances_CopyAnew() {
    const Held held(Guard);
    CopyWhatLags();
}

std::optional<CardBalance> Card_Balance(uint16_t card) {
    const Held held(Guard);
    return Load(held, card);
}

// Only for a number whose card is no longer in the table; for a card that exists this gives 0,
// whatever it holds.
int32_t Card_MoneyLeft(uint16_t number) {
    const Held held(Guard);
    CardBalance balance;
    return !CCardCursor().Read(number) && ReadBalance(Balances(), number, balance) ? +balance.Amount : 0;
}

std::optional<CardBalance> Card_Book(uint16_t card, const CardBooking& booking) {
    const Held held(Guard);
    auto balance = Load(held, card);
    if (!balance) return std::nullopt;
    CardBalance_Apply(*balance, booking);
    return Commit(held, {card, *balance, EntryOf(booking, *balance)}) ? balance : std::nullopt;
}

// Leaves neither a log entry nor a mark of a bill, so a call that is repeated counts again.
std::optional<CardBalance> Card_AddPoints(uint16_t card, int points) {
    const Held held(Guard);
    auto balance = Load(held, card);
    if (!balance) return std::nullopt;
    ChangePoints(*balance, points);
    return Commit(held, {card, *balance}) ? balance : std::nullopt;
}

std::vector<CardBalance> CardBalances_All() {
    const Held held(Guard);
    const auto file = File_Read(Balances());
    std::vector<CardBalance> all(file ? file->size() / sizeof(CardBalance) : 0);
    if (!all.empty()) std::copy_n(file->data(), all.size() * sizeof all[0], RoomOf(all[0]).data());
    // Damaged records are taken from the copy and mended in the file too. One that is whole in
    // neither place stays damaged in the list, so callers have to check.
    for (uint16_t card = 1; card < all.size(); card++)
        if (!IsWhole(all[card])) TakeFromCopy(card, all[card]);
    return all;
}

// The known balances are an earlier result of CardBalances_All, with the card number as index. A
// card beyond their end is compared with an empty balance.
std::vector<CardNews> CardNews_Since(const std::vector<CardBalance>& known) {
    std::vector<CardNews> news;
    const std::vector<CardBalance> all = CardBalances_All();
    for (uint16_t card = 1; card < all.size(); card++) {
        const CardBalance &now = all[card], before = card < known.size() ? known[card] : CardBalance{};
        if (!IsWhole(now) || !IsWhole(before) || std::ranges::equal(BytesOf(now), BytesOf(before))) continue;
        // After a setting the amount itself is told, otherwise the difference. From 20, a reload
        // of 50 and a payment of 30 give an Amount of 20 and 30 Paid.
        const bool wasSet = now.Settings != before.Settings;
        news.push_back({.Card = card,
                        .WasSet = wasSet,
                        .Amount = wasSet ? now.Amount : now.Amount - before.Amount,
                        .Paid = now.Paid - before.Paid,
                        .Payments = static_cast<uint16_t>(now.Payments - before.Payments),
                        .Points = EarnedPoints(now) - EarnedPoints(before)});
    }
    return news;
}

// The mark names this piece of news, as MarkOfBill names a bill, and must not be 0. When it is
// sent again, the mark is found and the answer is true without another booking.
bool CardNews_Book(const CardNews& news, uint32_t mark, uint16_t terminal) {
    const Held held(Guard);
    auto balance = Load(held, news.Card);
    if (!balance) return false;
    if (PointsGivenBy(mark)) return true;
    const int32_t added = news.WasSet ? news.Amount - balance->Amount : +news.Amount;
    balance->Amount += added;
    // The news don't tell credits, but they follow: 20 more on the card and 30 paid mean that 50
    // were credited.
    balance->Credited += added + news.Paid;
    balance->Paid += news.Paid;
    balance->Payments += news.Payments;
    ChangePoints(*balance, news.Points);
    CardStep step{news.Card, *balance, {}, {mark, news.Points}};
    const CardOperation operation = added < 0 ? CardOperation::Payment : CardOperation::Reload;
    // The log gets one entry for the whole change: 15 less is a payment of 15. When credits and
    // payments cancel out there is none, though Paid and Credited still grow.
    if (added != 0) step.Entry = EntryOf({operation, std::abs(added), 0, terminal}, *balance);
    return Commit(held, step);
}

int Card_PointsSpentOn(const TrackRecord& bill) {
    int points = 0;
    for (const TrackRow& row : Rows(bill))
        if (IsFidelityDiscount(row) && !row.SecondTotal) points += static_cast<int32_t>(row.Amount) / PointWorth;
    return points;
}

// True also when there is nothing to do: the card has no balance here, or the bill is noted
// already. False asks for another try.
bool Card_TakePointsOf(const TrackRecord& bill, bool mayBeBookedYet) {
    const Held held(Guard);
    auto balance = Load(held, bill.PromotionCard);
    if (!balance || (mayBeBookedYet && PointsGivenBy(bill))) return true;
    const int before = balance->Points, points = bill.Points - Card_PointsSpentOn(bill);
    // A refunded bill works the other way round: what it earned is taken and what it spent comes
    // back.
    ChangePoints(*balance, bill.ReasonIndex ? -points : points);
    // Notes what really moved, not what was asked for. If 50 were to be taken from 30 points, -30
    // is noted, and a cancellation gives back 30.
    return Commit(held, {bill.PromotionCard, *balance, {}, {MarkOfBill(bill), balance->Points - before}});
}

bool Card_ReturnPointsOf(const TrackRecord& cancelled) {
    const Held held(Guard);
    auto balance = Load(held, cancelled.PromotionCard);
    const int given = PointsGivenBy(cancelled).value_or(0);
    if (!balance || given == 0) return true;
    ChangePoints(*balance, -given);
    // The bill stays in the list with 0 points, so a second cancellation finds nothing to return.
    return Commit(held, {cancelled.PromotionCard, *balance, {}, {MarkOfBill(cancelled), 0}});
}

bool Card_Forget(uint16_t card) {
    const Held held(Guard);
    if (Till_IsClient()) WriteBalance(Balances(), card, {}); // which only counts when this till works alone again
    // An empty balance goes through Commit, so the copy on the storage card is emptied as well.
    // The log is deleted even if this fails.
    const bool isKept = Till_IsClient() || Commit(held, {card, {}});
    return CardLog_Delete(card) && isKept;
}

// Each payment is booked and locked by itself, so a failure leaves the earlier ones booked. A
// repeat with mayBeBookedYet finds those in the log and books only the rest.
static bool BookPayments(const TrackRecord& bill, CardOperation operation, uint16_t waiter, bool mayBeBookedYet) {
    bool all = true;
    std::map<uint16_t, int> paid; // how often the bill was paid with each card
    for (const TrackRow& row : Rows(bill)) {
        if (!Payment_IsCard(row) || row.Amount == 0) continue;
        const CardBooking booking{
            operation, static_cast<int32_t>(row.Amount), waiter, bill.Terminal, bill.DocumentType, bill.CloseStamp};
        // With two payments by the same card and one entry in the log, the first row sees 1 > 0
        // and is skipped, the second sees 1 > 1 and is booked. Without a document number the bill
        // can't be recognised, so its rows are booked.
        const bool isBooked =
            mayBeBookedYet && bill.CloseStamp != 0 && TimesBooked(row.Item, booking, bill) > paid[row.Item];
        paid[row.Item]++;
        if (isBooked || Card_Book(row.Item, booking)) continue;
        Trace(TraceClass::Data, TraceLevel::Error, "CardBalances", "card %d is not booked", {+row.Item});
        if (Card_Balance(row.Item)) all = false; // one that is gone must not hold up this bill and all behind it
    }
    return all;
}

bool CardLog_DebitBill(const TrackRecord& bill, bool mayBeBookedYet) {
    return BookPayments(bill, CardOperation::Payment, bill.CurrentOperator, mayBeBookedYet);
}

bool CardLog_ReturnBill(const TrackRecord& cancelled, uint16_t waiter) {
    // Looks for reloads only, so the payments logged for the same bill don't count as already
    // returned.
    return BookPayments(cancelled, CardOperation::Reload, waiter, true);
}

int32_t Fidelity_Discount(uint16_t number, const CardBalance& balance, int32_t amount) {
    CCardCursor card;
    card.Read(number);
    if (card.Record.Disabled || balance.Points < card.Record.MinimumPoints) return 0;
    // 0 sets no limit; otherwise at most so many points are used at once.
    const uint16_t most = card.Record.DiscountPoints;
    const int32_t points = most != 0 && most <= balance.Points ? most : balance.Points;
    // Rounded down to whole points, so that Card_PointsSpentOn divides without a remainder. If a
    // point were worth 10, an amount of 347 with 25 points would give 250, and with 40 points 340.
    // A negative amount gives 0.
    return std::clamp(amount / PointWorth * PointWorth, 0, points * PointWorth);
}

bool CardBalances_BackUp() {
    const Held held(Guard);
    if (!File_Exists(Balances())) return Folder_Create(CardBackupFolder());
    return CopyAllToCard();
}

bool CardBalances_Restore() {
    const Held held(Guard);
    auto files = File_Exists(Mirror()) ? Staged::Copy(CardBackupFolder(), CardFolder()) : std::nullopt;
    // The renaming takes place among the unpacked files, before Install puts them in the place of
    // the till's own.
    return files && File_Move(files->Unpacked(Mirror().FileName()), files->Unpacked(Balances().FileName())) &&
           files->Install();
}

bool Cards_Clear() {
    {
        const Held held(Guard);
        Folder_Delete(CardFolder());
        // The copy has to go before the new start, or CompleteBalances would bring the old money
        // back from it.
        if (StorageCard_IsUsable()) Folder_Delete(CardBackupFolder());
        if (File_Exists(Balances())) return false;
    }
    if (!CardBalances_Start()) return false; // which locks them itself
    const MasterBatch batch;
    bool erased = true;
    // Goes on after a card that can't be erased, and reports it at the end. Fidelity cards stay in
    // the table.
    for (const auto& card : Table<CardRecord>())
        if (card.Record.Type == CardType::CashLess && !EraseHere(card.Number)) erased = false;
    return erased;
}
