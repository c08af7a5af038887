#include "journal/ArchiveExport.h"

#include "Shop.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "gui/screen/Messages.h"
#include "journal/store/JournalFile.h"
#include "journal/xml/XmlExport.h"
#include "platform/Disk.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

namespace {

const Path Stick = "\\USB Disk";

struct Exported : testing::Test {
    Exported() {
        AnswerMessage = [](const Msg&, const Stringx&) { return true; };
        shop.Settings([](SetupRecord& settings) { settings.Country = Region::Spain; });
        EXPECT_TRUE(Folder_CreatePath(OfJournal("EjStore\\2612")) && Folder_Create(Stick));
    }
    ~Exported() override { AnswerMessage = nullptr; }
    static Path OfJournal(const char* name) { return Journal_Path(Journal::Main).FolderPart() + "\\" + name; }
    static void Leave(std::initializer_list<const char*> names) {
        for (const char* name : names) EXPECT_TRUE(File_Replace(OfJournal(name), Buffer(100, 'x')));
    }
    static std::string In(const Path& folder) {
        std::string names;
        for (const FolderEntry& file : Folder_Entries(folder + "\\*", Files | Deep))
            names.append(file.Name.View()) += ' ';
        return names;
    }
    Shop shop;
};

TEST_F(Exported, WhatIsClosedGoesToTheStickButWhatTheBackOfficeWaitsFor) {
    Leave({"EJ.fls", "EJ01_261224_180000.Qgz", "EJ_00001.FLS", "KRT1.txt", "EjStore\\EJ7.zip", "EjStore\\EJ7.sha1",
           "EjStore\\2612\\EJ00001_01_261201_180000_000001.zip", "EjStore\\2612\\EJ00001_01_261202_180000_000002.zip",
           "notes.txt"});
    EXPECT_TRUE(GfeXml_Queue("EJ00001_01_261202_180000_000002"));
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::Done);
    EXPECT_EQ(In(Stick), "ej00001_01_261201_180000_000001.zip ej01_261224_180000.qgz ej7.sha1 ej7.zip krt1.txt ");
    EXPECT_EQ(In(OfJournal("")),
              "EJ.fls EJ00001_01_261202_180000_000002.zip notes.txt EJ00001_01_261202_180000_000002.tosend ");
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::NothingThere);
    EXPECT_EQ(Journal_ExportArchives(Journal::Training), ArchiveExport::NothingThere);
}

TEST_F(Exported, WhatIsInNoArchiveStays) {
    Leave({"EJ_00001.FLS", "EJ1.xml", "KRT1.txt"});
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::Australia; });
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::Done);
    EXPECT_EQ(In(Stick), "ej1.xml ");
    EXPECT_EQ(In(OfJournal("")), "EJ_00001.FLS KRT1.txt ");
}

TEST_F(Exported, ADayThatIsClosedMeanwhileStays) {
    struct ClosingMeanwhile : Disk {
        int Rename(std::string_view from, std::string_view to) override {
            const int result = Disk::Rename(from, to);
            if (to.ends_with("qgz")) Leave({"EJ_00002.FLS", "EJ_DownLoadData.txt"});
            return result;
        }
    } disk;
    Leave({"EJ01_261224_180000.Qgz", "EJ_00001.FLS"});
    Disk* const usual = Disk_Use(&disk);
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::Done);
    Disk_Use(usual);
    EXPECT_EQ(In(OfJournal("")), "EJ_00001.FLS EJ_00002.FLS EJ_DownLoadData.txt ");
}

struct DiskWithoutTexts : Disk {
    int Rename(std::string_view from, std::string_view to) override {
        return to.ends_with("txt") ? -1 : Disk::Rename(from, to);
    }
};

TEST_F(Exported, AFailureMovesNothing) {
    Leave({"EJ01.qgz", "KRT1.txt"});
    const std::string before = In(OfJournal(""));
    DiskWithoutTexts disk;
    Disk* const usual = Disk_Use(&disk);
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::Failed);
    Disk_Use(usual);
    EXPECT_EQ(In(Stick), "");

    std::filesystem::resize_file(Path_OnHost(OfJournal("KRT1.txt").View()), int64_t{1} << 43);
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::NoRoom);
    EXPECT_TRUE(Folder_Delete(Stick));
    EXPECT_EQ(Journal_ExportArchives(Journal::Main), ArchiveExport::NoDisk);
    EXPECT_EQ(In(OfJournal("")), before);
}

} // namespace
