/*
 * Checks that files keep their content when the power fails, a process is killed, the disk is full
 * or a read fails, and that _CFile reports why a call failed. Replacement disks take the place of
 * the real one while they exist and are declared after the TestRoot, so they are gone before it. A
 * recurring rule is that whatever was acknowledged must be found again, and that a failed change
 * leaves the old content.
 */
#include "core/file/File.h"
#include "core/sync/Sync.h"

#include "DiskModel.h"
#include "KillDuring.h"
#include "SmallDisk.h"
#include "UnreadableDisk.h"
#include "core/file/FileSystem.h"

#include <gtest/gtest.h>

namespace {

const Path Folder = "\\Flash Disk";
const Path Target = "\\Flash Disk\\Counter.bin";

Buffer Text(std::string_view text) { return {text.begin(), text.end()}; }

// Packed to 26 bytes; otherwise two bytes of padding would follow Crc.
struct [[gnu::packed]] TestRecord {
    uint32_t Total;
    char Name[20];
    uint16_t Crc;
};

} // namespace

TEST(File, ReplaceLeavesTheOldOrTheNewFileAfterAnyCut) {
    const TestRoot root;
    // Written before the DiskModel exists, so the old file is there at each cut.
    ASSERT_TRUE(File_Replace(Target, Text("old")));
    DiskModel disk;
    ASSERT_TRUE(File_Replace(Target, Text("the new one")));
    disk.Acknowledge();
    disk.EachCut([&] {
        const auto found = File_Read(Target);
        ASSERT_TRUE(found);
        // After the acknowledgement only the new content will do; before it, either one, but never
        // a mixture or no file.
        EXPECT_TRUE(*found == Text("the new one") || (*found == Text("old") && disk.Acknowledged() == 0));
    });
}

TEST(File, AppendedLinesLastWhenAcknowledged) {
    const TestRoot root;
    DiskModel disk;
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(File_Append(Target, Text("line\n")));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        const auto found = File_Read(Target).value_or(Buffer());
        // Each line has 5 bytes, so after two acknowledgements at least 10 must be there. More is
        // fine, as a line may arrive before it is acknowledged.
        EXPECT_GE(found.size(), static_cast<size_t>(disk.Acknowledged()) * 5);
    });
}

TEST(File, KilledWritersLoseNothingAcknowledged) {
    const TestRoot root;
    const Path log = "\\Flash Disk\\Log.txt";
    for (int round = 0; round < Rounds(); round++) {
        TestRecord record{};
        const int saved = KillDuring(
            [&](int i) {
                record.Total = static_cast<uint32_t>(i);
                return Record_Save(Target, record) && File_Append(log, Text("0123456789"));
            },
            100 + round * 37 % 3000);
        TestRecord found{};
        ASSERT_TRUE(Record_Load(Target, found));
        // Both may be ahead of the count, since the kill can fall between a finished write and its
        // acknowledgement.
        EXPECT_GE(static_cast<int>(found.Total), saved);
        EXPECT_GE(File_GetSize(log), saved * 10);
        // The next round counts the log from zero again.
        File_Delete(log);
    }
}

TEST(File, OneThatCouldNotBeReadIsNotBegunAnew) {
    const TestRoot root;
    ASSERT_TRUE(File_Replace(Target, Text("old")));
    {
        const UnreadableDisk disk(Target.View());
        EXPECT_FALSE(File_Read(Target));
    }
    // The disk works again, but the file is still locked against replacing: a caller who couldn't
    // read it would otherwise overwrite good data with a fresh start. The successful read below
    // lifts this.
    EXPECT_FALSE(File_Replace(Target, Text("begun anew")));
    EXPECT_EQ(File_Read(Target), Text("old"));
    EXPECT_TRUE(File_Replace(Target, Text("changed")));
}

TEST(File, FullDiskKeepsWhatWasThere) {
    const TestRoot root;
    ASSERT_TRUE(File_Replace(Target, Text("old")));
    SmallDisk disk(4);
    EXPECT_FALSE(File_Replace(Target, Text("longer than that")));
    EXPECT_EQ(File_Read(Target), Text("old"));
    // Each attempt gets its four bytes anew, because the one before may have used them up.
    disk.Left = 4;
    EXPECT_FALSE(File_Append(Target, Text("longer than that")));
    // The part that did fit has been cut off again.
    EXPECT_EQ(File_Read(Target), Text("old"));
    disk.Left = 4;
    EXPECT_FALSE(File_Copy(Target, "\\Flash Disk\\None\\Copy.bin", true));
    EXPECT_EQ(Disk_List(Folder.View())->size(), 1u); // nothing is left beside it
}

TEST(File, ADiskThatFailsForAMomentIsTriedAgain) {
    // Lets each first try of a write or removal fail and the second succeed: an even Failed fails
    // and turns odd, an odd one works and turns even.
    struct Stumbling : Disk {
        Stumbling() { Disk_Use(this); }
        ~Stumbling() override { Disk_Use(nullptr); }
        int Stumble() {
            Failed++;
            errno = EIO;
            return -1;
        }
        int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
            return Failed % 2 == 0 ? Stumble() : (Failed++, Disk::Write(file, bytes, at));
        }
        int Remove(std::string_view path) override {
            return Failed % 2 == 0 ? Stumble() : (Failed++, Disk::Remove(path));
        }
        // Retries follow each other without waiting, so the test stays quick.
        void Pause(int) override {}
        int Failed = 0;
    };
    const TestRoot root;
    Stumbling disk;
    EXPECT_TRUE(File_Replace(Target, Text("old")) && File_Append(Target, Text("er")));
    {
        _CFile file;
        // Without AtEnd writing begins at the start, so "older" becomes "blder".
        EXPECT_TRUE(file.Open(Target, ShareAll) && file.Write(Text("b")));
    }
    EXPECT_EQ(File_Read(Target), Text("blder"));
    EXPECT_TRUE(File_Delete(Target));
    EXPECT_FALSE(File_Exists(Target));
}

TEST(File, FullDiskIsTriedForFiveSeconds) {
    const TestRoot root;
    SmallDisk disk(4);
    _CFile file;
    ASSERT_TRUE(file.Open(Target, Create));
    EXPECT_FALSE(file.Write(Text("longer")));
    EXPECT_EQ(file.Error(), FileError::WriteFailed);
    // The write must be retried for about 5000 ms in total before it gives up.
    EXPECT_NEAR(disk.Waited, 5000, 20);
    uint32_t place = 0;
    EXPECT_TRUE(file.Tell(place));
    // Four of the six bytes fitted, and the place stands after them.
    EXPECT_EQ(place, 4u);
}

TEST(File, DamagedRecordsLeaveTheOneInMemory) {
    const TestRoot root;
    TestRecord stored{1234, "Counter", 0}, read{7, "", 0};
    EXPECT_FALSE(Record_Load(Target, read));
    ASSERT_TRUE(Record_Save(Target, stored));
    auto bytes = *File_Read(Target);
    // Changes one bit of Total, and the same step below sets it right again.
    bytes[3] ^= 1;
    ASSERT_TRUE(File_Replace(Target, bytes));
    EXPECT_FALSE(Record_Load(Target, read));
    // A failed load leaves the caller's record as it was.
    EXPECT_EQ(read.Total, 7u);
    bytes[3] ^= 1;
    ASSERT_TRUE(File_Replace(Target, bytes));
    EXPECT_TRUE(Record_Load(Target, read));
    EXPECT_EQ(read.Total, 1234u);
}

TEST(File, OpenSaysWhyItFailed) {
    const TestRoot root;
    ASSERT_TRUE(File_Replace(Target, Text("0123456789")));
    _CFile file, other;
    EXPECT_FALSE(file.Open("\\Flash Disk\\None.bin", ShareAll));
    EXPECT_EQ(file.Error(), FileError::NotFound);
    EXPECT_FALSE(file.Open("\\USB Disk\\None.bin", ShareAll | Create));
    // The folder is what's lacking here, so Create doesn't help.
    EXPECT_EQ(file.Error(), FileError::OpenFailed);
    EXPECT_FALSE(file.Open(Folder, 0));
    EXPECT_EQ(file.Error(), FileError::Denied);

    ASSERT_TRUE(file.Open(Target, 0));
    EXPECT_FALSE(other.Open(Target, ReadOnly | ShareAll)); // the first one shares nothing
    EXPECT_EQ(other.Error(), FileError::Denied);
    // Asking for existence and size works even while the file is held without sharing.
    EXPECT_TRUE(File_Exists(Target));
    EXPECT_EQ(File_GetSize(Target), 10);
    // Opening again gives up the earlier, unshared hold; now others may read but not write.
    ASSERT_TRUE(file.Open(Target, ShareRead | ReadOnly));
    EXPECT_TRUE(other.Open(Target, ReadOnly | ShareAll));
    EXPECT_FALSE(other.Open(Target, ShareAll)); // would write
    ASSERT_TRUE(file.Close());
}

TEST(File, ReadsAndWritesAtItsPlace) {
    const TestRoot root;
    _CFile file;
    EXPECT_FALSE(file.Write(Text("x")));
    EXPECT_EQ(file.Error(), FileError::NotOpen);
    ASSERT_TRUE(file.Open(Target, WriteThrough | AtEnd | ShareAll | Create));
    EXPECT_TRUE(file.Write(Text("0123456789")));
    // Zero bytes at a valid address: an empty write is refused as well.
    EXPECT_FALSE(file.Write(Text("").empty() ? Bytes(Text("x")).first(0) : Bytes()));
    // Counts from the end: 10 - 4 = 6, so the next byte read is '6'.
    ASSERT_TRUE(file.Seek(-4, 2));

    Buffer room(100);
    uint32_t count = 0;
    // Read accepts fewer bytes than there is room for and gives their count; ReadExact takes that
    // as a failure.
    EXPECT_TRUE(file.Read(room, count));
    EXPECT_EQ(count, 4u);
    EXPECT_EQ(room[0], '6');
    EXPECT_FALSE(file.ReadExact(room));
    EXPECT_EQ(file.Error(), FileError::ReadFailed);
    EXPECT_FALSE(file.Seek(0, 3));
    EXPECT_FALSE(file.Seek(-1));
    EXPECT_EQ(file.Error(), FileError::SeekFailed);

    const Path copy = "\\Flash Disk\\Copy.bin";
    ASSERT_TRUE(File_Replace(copy, Text("there")));
    EXPECT_FALSE(file.CopyTo(copy, false));
    EXPECT_EQ(file.Error(), FileError::TargetExists);
    EXPECT_TRUE(file.IsOpen());
    EXPECT_TRUE(file.CopyTo(copy, true));
    // After CopyTo the object belongs to the copy and stands at its end, so the "!" goes there and
    // the source stays as it was.
    EXPECT_TRUE(file.Write(Text("!")));
    EXPECT_EQ(File_Read(copy), Text("0123456789!"));
    EXPECT_EQ(File_Read(Target), Text("0123456789"));
}

TEST(File, MovesToAnotherVolume) {
    const TestRoot root;
    std::filesystem::create_directory(root.Folder + "/USB Disk");
    ASSERT_TRUE(File_Replace(Target, Text("moved")));
    struct TwoVolumes : Disk {
        TwoVolumes() { Disk_Use(this); }
        ~TwoVolumes() override { Disk_Use(nullptr); }
        int Rename(std::string_view from, std::string_view to) override {
            // The first four characters are enough to tell the two volumes apart. EXDEV is what a
            // rename between file systems gives, so File_Move has to copy and delete instead.
            if (from.substr(0, 4) == to.substr(0, 4)) return Disk::Rename(from, to);
            errno = EXDEV;
            return -1;
        }
    } disk;
    EXPECT_TRUE(File_Move(Target, "\\USB Disk\\Counter.bin"));
    EXPECT_FALSE(File_Read(Target));
    EXPECT_EQ(File_Read("\\USB Disk\\Counter.bin"), Text("moved"));
    // The source is gone by now, and the failed move must not harm the target.
    EXPECT_FALSE(File_Move(Target, "\\USB Disk\\Counter.bin"));
    EXPECT_EQ(File_Read("\\USB Disk\\Counter.bin"), Text("moved"));
}

TEST(File, VanishedVolumeIsAnErrorAtOnce) {
    const TestRoot root;
    std::filesystem::create_directory(root.Folder + "/USB Disk");
    _CFile file;
    ASSERT_TRUE(file.Open("\\USB Disk\\Backup.bin", Create));
    std::filesystem::remove_all(root.Folder + "/USB Disk");
    // On POSIX systems an open file can still be written after its name is removed, so the error
    // has to come from the file code noticing that the volume is gone.
    EXPECT_FALSE(file.Write(Text("lost")));
    EXPECT_EQ(file.Error(), FileError::WriteFailed);
    EXPECT_FALSE(File_Replace("\\USB Disk\\Backup.bin", Text("lost")));
    EXPECT_FALSE(File_Append("\\USB Disk\\Backup.bin", Text("lost")));
}

TEST(ThreadsAndFiles, TwoWritersOfOneFileTakeTurns) {
    const TestRoot root;
    const auto write = [](void*) -> uint32_t {
        bool done = true;
        for (int i = 0; i < 25; i++) {
            done &= File_Append("\\Flash Disk\\Log.txt", Text("0123456789"));
            done &= File_Replace(Target, Buffer(1000 + static_cast<size_t>(i), 'x'));
            // The file is replaced by 1000 to 1024 bytes each time, so a shorter result would mean
            // that a half-written file was seen.
            done &= File_Read(Target).value_or(Buffer()).size() >= 1000;
        }
        return done;
    };
    Handle threads[4];
    for (Handle& thread : threads) thread = Thread_Start(write, nullptr);
    for (Handle& thread : threads) {
        uint32_t done = 0;
        EXPECT_TRUE(Thread_WaitExit(thread, &done));
        EXPECT_EQ(done, 1u);
        Handle_CloseSlot(thread);
    }
    // 4 threads × 25 appends × 10 bytes; a smaller size would mean that writers had overwritten
    // each other.
    EXPECT_EQ(File_GetSize("\\Flash Disk\\Log.txt"), 1000);
}

TEST(File, IsNotCalledWipedWhileItCanBeRead) {
    const TestRoot root;
    const Path secret = "\\Flash Disk\\Secret.bin";
    ASSERT_TRUE(File_Replace(secret, Buffer(100, 's')));
    {
        // Room for 50 of the 100 bytes, so the content can't be overwritten completely and
        // File_Wipe must not report success.
        const SmallDisk disk(50);
        EXPECT_FALSE(File_Wipe(secret));
    }
    EXPECT_TRUE(File_Wipe(secret));
    EXPECT_FALSE(File_Exists(secret));
}
