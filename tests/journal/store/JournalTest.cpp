/*
 * Writes transactions to a journal file, harms the file, the process or the disk underneath, and
 * checks what can still be read. A test typically calls Write(), does its damage, calls Restart()
 * so that the journal looks at the file afresh, and counts with Checked(). Sizes and offsets rest
 * on one layout: a header of 512 bytes, then records of 33 bytes, a transaction being an opening,
 * its rows and a closing. Numbers run from 1 without gaps, so Checked() also notices a transaction
 * lost from the middle.
 */
#include "DiskModel.h"
#include "Repeats.h"
#include "core/file/FileSystem.h"
#include "core/store/PageStore.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/Maintenance.h"
#include "journal/store/Transaction.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>

namespace {

const Path File = "\\Flash Disk\\EJ.FLS";

// Stores rows + 2 records, since an opening and a closing go round the rows: Write(1) adds 3
// records or 99 bytes, Write(3) adds 5.
bool Write(int rows) {
    JournalTransaction transaction(Journal::Main);
    for (int i = 0; i < rows; i++) transaction.Add<JournalTail>().Tips = i;
    return transaction.Commit({});
}

// The number of transactions, after a look at each.
int Checked() {
    int count = 0;
    EXPECT_TRUE(Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t, std::span<const JournalRecord> records) {
        const auto opening = As<JournalOpening>(records.front());
        const auto closing = As<JournalClosing>(records.back());
        EXPECT_EQ(opening.Number, static_cast<uint32_t>(++count));
        EXPECT_EQ(closing.Number, opening.Number);
        EXPECT_EQ(closing.Count, records.size() - 1);
        for (const JournalRecord& record : records) EXPECT_TRUE(Journal_IsWhole(record));
        return Walk::Go;
    }));
    return count;
}

// Needed once a test has changed or deleted the file behind the journal's back. Journal_LookAnew
// wants the held lock as an argument, so the lock comes first.
void Restart() {
    const Held held(JournalLock);
    Journal_LookAnew(held, Journal::Main);
}

struct JournalTest : testing::Test {
    JournalTest() {
        PageStore_Attach(JournalStore, File);
        Restart();
    }
    const TestRoot Root;
};

// Writes until it is killed; tells of each entry that is in the journal.
[[noreturn]] void WriteOn(int told) {
    for (int i = 0;; i++) {
        // Six entries of 1 to 400 rows, then one change to what is already stored, over and over;
        // i = 11 gives 1 + 407 % 400 = 8 rows.
        const bool done = i % 7 == 6 ? Journal_SetDocumentFlag(Journal::Main, JournalView(File).Count(), true)
                                     : Write(1 + i * 37 % 400);
        const char entry = i % 7 == 6 ? 'm' : 'e';
        // The byte goes out after the call has succeeded, so the parent may demand each 'e' it
        // reads back from the journal.
        if (!done || write(told, &entry, 1) != 1) _exit(1);
    }
}

TEST_F(JournalTest, IsDownloadedWhenASoundRequestLiesBesideIt) {
    struct [[gnu::packed]] {
        char Mark[24] = "Tax office";
        uint16_t Crc = 0;
    } request;
    const Path requestFile = "\\Flash Disk\\EJ_DownLoadRequest.txt";
    const auto download = [] { return +Journal_ExportPeriod(Journal_PlanExport(Journal::Main, 0, true)); };
    ASSERT_TRUE(Write(3));
    EXPECT_EQ(download(), JournalExported::Done);
    // Crc is still 0 here, so the request is refused and the journal keeps its entry; the one from
    // Record_Save below is accepted and empties it.
    ASSERT_TRUE(File_Replace(requestFile, BytesOf(request)));
    EXPECT_EQ(download(), JournalExported::BadRequest);
    EXPECT_EQ(Checked(), 1);

    ASSERT_TRUE(Record_Save(requestFile, request));
    EXPECT_EQ(download(), JournalExported::Done);
    EXPECT_EQ(Checked(), 0);
    EXPECT_FALSE(File_Exists(requestFile));
    const Buffer copy = File_Read("\\Flash Disk\\EJ_00001.raw").value_or(Buffer());
    EXPECT_FALSE(std::ranges::search(copy, std::string_view("Tax office")).empty());
    EXPECT_TRUE(File_Exists("\\Flash Disk\\EJ_00001.FLS"));
}

TEST_F(JournalTest, KeepsAsideASaleWhoseEndWasDamaged) {
    ASSERT_TRUE(Write(1) && Write(3));
    Buffer bytes = *File_Read(File);
    // The last byte belongs to the closing of the second sale, which leaves its 3 + 2 = 5 records
    // without a whole end. They end up in the .bad file, flipped bit included, and the next sale
    // takes number 2.
    bytes.back() ^= 1;
    ASSERT_TRUE(File_Replace(File, bytes));
    Restart();
    ASSERT_TRUE(Write(1));
    EXPECT_EQ(Checked(), 2);
    EXPECT_EQ(File_Read(File + ".bad"), Buffer(bytes.end() - 5 * sizeof(JournalRecord), bytes.end()));
}

void KillWhileWriting(int kills) {
    int entries = 0;
    for (int run = 0; run < kills; run++) {
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t till = fork();
        if (till == 0) WriteOn(told[1]);
        // The parent must close its own copy of the writing end, or the reads below would not see
        // the pipe end when the till dies.
        close(told[1]);
        char entry;
        for (int i = 0; i < 22 + run % 5 && read(told[0], &entry, 1) == 1; i++) entries += entry == 'e';
        kill(till, SIGKILL);
        while (read(told[0], &entry, 1) == 1) entries += entry == 'e';
        close(told[0]);
        int state;
        waitpid(till, &state, 0);
        EXPECT_TRUE(WIFSIGNALED(state));
        // At most ten runs lie between two looks, and a kill can hide one untold entry per run,
        // hence the margin of 10.
        if (run % 10 == 9 || run == kills - 1) {
            const int stored = Checked();
            EXPECT_GE(stored, entries);
            EXPECT_LE(stored, entries + 10); // written, but killed before it could tell
            entries = stored;
        }
    }
    // Of 22 bytes 3 are 'm', so five runs tell of at least 19 + 20 + 21 + 22 + 23 = 105 entries,
    // 21 a run.
    EXPECT_GE(entries, kills * 20);
}

TEST_F(JournalTest, EntriesSurviveKills) {
    for (int day = 0; day < Repeats(1, 20); day++) {
        KillWhileWriting(50);
        ASSERT_TRUE(File_Delete(File)); // or reading it all takes ever longer
        Restart();
    }
}

TEST_F(JournalTest, APowerCutCostsNothingThatWasReported) {
    DiskModel disk;
    for (int rows = 1; rows <= 3; rows++) {
        ASSERT_TRUE(Write(rows));
        disk.Acknowledge();
    }
    ASSERT_TRUE(Journal_SetDocumentFlag(Journal::Main, JournalView(File).Count(), true));
    disk.EachCut([&] {
        Restart();
        ASSERT_TRUE(Write(1));
        // At least, not exactly: an entry may reach the disk before it is acknowledged. The 1 is
        // the entry written just above.
        EXPECT_GE(Checked(), disk.Acknowledged() + 1);
    });
}

TEST_F(JournalTest, CutsOffWhatAPowerCutLeft) {
    // Less than a record, three records and a byte of zeros, and the length of one record filled
    // with '*', the mark of a closing. The size below proves that nothing of them stays: 512 + 33
    // * 4 * 2 = 776 after the first round.
    const auto tails = {Buffer(10, '@'), Buffer(33 * 3 + 1, 0), Buffer(33, '*')};
    int count = 0;
    for (const Buffer& tail : tails) {
        ASSERT_TRUE(Write(2));
        ASSERT_TRUE(File_Append(File, tail));
        Restart();
        ASSERT_TRUE(Write(2));
        count += 2;
        EXPECT_EQ(Checked(), count);
        EXPECT_EQ(File_GetSize(File), 512 + 33 * 4 * count);
    }
}

TEST_F(JournalTest, ADiskThatFailsCostsNothing) {
    struct : Disk {
        int Read(int, std::span<uint8_t>, int64_t) override { return -1; }
        void Pause(int) override {}
    } unreadable;
    ASSERT_TRUE(Write(2) && Write(2));
    Restart();
    Disk_Use(&unreadable);
    EXPECT_FALSE(Write(2));
    Disk_Use(nullptr);
    EXPECT_TRUE(Write(2));
    // Two from before and one from after; the failed write used up no number.
    EXPECT_EQ(Checked(), 3);
}

TEST_F(JournalTest, EveryFieldHasItsPlace) {
    JournalClosing closing{};
    closing.VoidReason = 3, closing.OfOneSeat = 1, closing.Period = 0x01020304;
    closing.OnAccount = 1, closing.HasEvents = 1, closing.Event = 17;
    closing.Change = 500, closing.ChangeAsSlip = 1, closing.Opened = {260131, 1230};
    closing.VatOverride = 15, closing.DocumentPrinted = 1, closing.Moved = 1, closing.Letter = 'T';
    closing.SlipChange = 9, closing.RefundReason = 7;
    {
        JournalTransaction transaction(Journal::Main);
        auto& coffee = transaction.Add<JournalRow>(JournalKind::Item);
        coffee = {JournalKind::Item, {'C', 'o', 'f', 'f', 'e', 'e'}, 300, -250, 2, 1, 15, 0};
        ASSERT_TRUE(transaction.Commit(closing));
        EXPECT_EQ(transaction.Place(), 0u);
    }
    const Buffer stored = File_Read(File).value_or(Buffer());
    ASSERT_EQ(stored.size(), 512u + 3 * 33);
    const uint8_t row[] = {'A', 'C', 'o', 'f', 'f', 'e',  'e', 0,    0,    0,    0,    0, 0, 0, 0,   0,
                           0,   0,   0,   0,   0,   0x2C, 1,   0x06, 0xFF, 0xFF, 0xFF, 2, 0, 0, 0xF8};
    // Opened packs two numbers into 32 bits: the date 260131 (0x3F823) in the low 20, the time
    // 1230 (0x4CE) in the high 12, stored as 23 F8 E3 4C. Event 17 lies above three flag bits: 17
    // * 8 + 5 = 0x8D. The last 4 of the 33 bytes are not compared.
    const uint8_t end[] = {'*', 1,    0,    0,    0,    0x23, 2,    0,    4,   3, 2, 1, 0x8D, 0xF4, 1,
                           0,   0x80, 0x23, 0xF8, 0xE3, 0x4C, 0xF0, 0x82, 'T', 9, 0, 0, 0,    7};
    EXPECT_TRUE(std::equal(std::begin(row), std::end(row), stored.begin() + 512 + 33));
    EXPECT_EQ(Buffer(stored.begin() + 512 + 66, stored.begin() + 512 + 66 + 29),
              Buffer(std::begin(end), std::end(end)));
}

TEST_F(JournalTest, MarksOnlyTheDocumentsItIsAskedFor) {
    {
        JournalTransaction transaction(Journal::Main);
        transaction.Add<JournalHeading>(JournalKind::TableBill);
        ASSERT_TRUE(transaction.Commit({}));
    }
    // Records count from 1: opening 1, heading 2, closing 3. A mark needs the heading and a
    // cancellation the closing; each call refuses the other's record, and 4 lies past the end.
    EXPECT_TRUE(Journal_MarkDocument(Journal::Main, 2, true));
    EXPECT_FALSE(Journal_MarkDocument(Journal::Main, 3, true));
    EXPECT_TRUE(Journal_MarkDocumentCancelled(Journal::Main, 3, 5));
    EXPECT_FALSE(Journal_MarkDocumentCancelled(Journal::Main, 2, 5));
    EXPECT_FALSE(Journal_SetDocumentFlag(Journal::Main, 4, true));
    EXPECT_EQ(Checked(), 1);
    const auto records = Journal_ReadTransaction(Journal::Main, 1);
    ASSERT_EQ(records.size(), 2u);
    EXPECT_TRUE(As<JournalHeading>(records[0]).Marked);
    const auto closing = As<JournalClosing>(records[1]);
    EXPECT_EQ(closing.Event, static_cast<uint8_t>(JournalEvent::CancelledBill));
    EXPECT_EQ(closing.VoidReason, 5);
    JournalClosing sealed = closing;
    // Sealing a copy again gives the same CRC, so the cancellation has renewed the inner seal of
    // the closing it changed.
    sealed.SealInner();
    EXPECT_EQ(+sealed.InnerCrc, +closing.InnerCrc);
    EXPECT_TRUE(Journal_ReadTransaction(Journal::Main, 2).empty());
}

TEST_F(JournalTest, ARepairedCopyHoldsWhatIsWhole) {
    const Path copy = "\\Flash Disk\\copy.FLS";
    for (int i = 0; i < 4; i++) ASSERT_TRUE(Write(1)); // three records each
    const Buffer good = *File_Read(File);
    const struct {
        size_t From, To; // what is lost
        size_t Kept;     // records
        bool Complete;
    } cases[] = {{0, 0, 12, true},
                 {512 + 33 * 4, 512 + 33 * 4 + 5, 9, true},
                 {512 + 33 * 11, good.size(), 11, true},
                 {512 + 33 * 10 + 3, 512 + 33 * 10 + 4, 9, false}};
    for (const auto& c : cases) {
        Buffer damaged = good;
        // Erasing shifts what follows, so later records no longer lie at multiples of 33 behind
        // the header. Five bytes gone from the fifth record cost its whole transaction, 12 - 3 =
        // 9; a missing last closing costs one record, 11.
        damaged.erase(damaged.begin() + static_cast<ptrdiff_t>(c.From), damaged.begin() + static_cast<ptrdiff_t>(c.To));
        ASSERT_TRUE(File_Replace(File, damaged));
        EXPECT_EQ(Journal_RepairCopy(copy, File), c.Complete);
        EXPECT_EQ(File_GetSize(copy), static_cast<int64_t>(512 + 33 * c.Kept)) << c.From;
    }
}

TEST_F(JournalTest, TellsWhenItIsNearlyFull) {
    EXPECT_TRUE(Journal_IsEmpty(Journal::Main));
    ASSERT_TRUE(Journal_CreateFile(Journal::Main));
    EXPECT_TRUE(Journal_IsEmpty(Journal::Main));
    // 561 * 9900 = 5,553,900 bytes behind the header are not yet nearly full; 561 more are.
    ASSERT_TRUE(File_Append(File, Buffer(561 * 9900)));
    EXPECT_FALSE(Journal_IsNearlyFull(File));
    ASSERT_TRUE(File_Append(File, Buffer(561)));
    EXPECT_TRUE(Journal_IsNearlyFull(File));
}

} // namespace
