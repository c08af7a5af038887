// An owner helps his books along: with the till's disk and an evening's time, but without its signing key.
#include "Files.h"
#include "books/TillBooks.h"
#include "core/file/FileSystem.h"
#include "data/system/SystemData.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/store/FiscalStore.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

namespace fs = std::filesystem;

// Names the place where a change comes to light first. Blocked means that the start is refused,
// InTrail that the start adds fault rows to the audit trail, and ByAuditor that only reading the
// archives shows it.
enum class Noticed { Nothing, InTrail, ByAuditor, Blocked };

Path In(const char* file) { return Nf525_Path(NfFolder::Live, file); }
fs::path OnHost(const char* file) { return Path_OnHost(In(file).View()); }

// The day before was closed, and the morning's sale is on file.
class HelpedBooks : FiscalShop {
public:
    // The order of these steps gives the two copies their meaning. Yesterday holds sales 1 and 2
    // and no closing; Morning holds the closing and sale 3 as well. Sales 4 and 5 are in neither,
    // so bringing back Morning's sales loses two and bringing back Yesterday's loses three.
    HelpedBooks() {
        EXPECT_TRUE(Sell(1) && Sell(2));
        Keep(Yesterday);
        EXPECT_EQ(NF525_ClosePeriod(ReportPeriod::Day, 1, 1), Closure::Done);
        EXPECT_TRUE(Sell(3));
        Keep(Morning);
        EXPECT_TRUE(Sell(4) && Sell(5));
    }

    // Overwriting must be allowed, because the live file is normally still there and copy_file
    // would throw. Files named together come from the same moment and fit each other.
    void BringBack(const char* copy, std::initializer_list<const char*> files) {
        for (const char* file : files)
            fs::copy_file(Root.Folder + copy + file, OnHost(file), fs::copy_options::overwrite_existing);
    }
    // In the first line of that kind behind the text
    static void Change(const char* file, const char* behind, const std::string& from, const std::string& to) {
        std::string text = FileText(In(file));
        // rfind goes to the last place of the text behind, so the newest such row is changed. If
        // that text is missing, find starts at npos, finds nothing, and the assertion reports it.
        const size_t at = text.find(from, text.rfind(behind));
        ASSERT_NE(at, text.npos) << file;
        PutFile(In(file), text.replace(at, from.size(), to));
    }
    static void DropLastLine(const char* file) {
        // The search starts in front of the final line end and finds the one before it. The + 1
        // keeps that one, so the shortened file still ends with a whole line.
        const std::string text = FileText(In(file));
        PutFile(In(file), text.substr(0, text.rfind('\n', text.size() - 2) + 1));
    }
    static void SwapSales() {
        std::string text = FileText(In("Fiscal.csv"));
        // Each position points to the H itself, so a document is moved with its own line end.
        // Head, A, B, rest becomes head, B, A, rest, and no byte within a document changes.
        const size_t first = text.find("\nH;") + 1, second = text.find("\nH;", first) + 1,
                     third = text.find("\nH;", second) + 1;
        PutFile(In("Fiscal.csv"), text.substr(0, first) + text.substr(second, third - second) +
                                      text.substr(first, second - first) + text.substr(third));
    }

    // At the next start, or when the day is closed and its archives are looked at.
    static Noticed WhoNotices() {
        // Counted before the start, because only rows added by it tell that it noticed something.
        const size_t rows = Faults();
        if (!NF525_Start()) return Noticed::Blocked;
        if (Faults() > rows) return Noticed::InTrail;
        // A till that noticed nothing must go on working: it sells once more and closes day 2,
        // since the constructor has closed day 1. Only then are the books read, with the public
        // key alone.
        EXPECT_TRUE(Sell(6) && NF525_ClosePeriod(ReportPeriod::Day, 2, 1) == Closure::Done);
        const TillBooks books(Root_Folder() + "/Flash Disk/Q7R/Nf525", NfCrypto_GetPublicKeyPem160().View());
        return books.Faults.empty() ? Noticed::Nothing : Noticed::ByAuditor;
    }

    static constexpr const char *Yesterday = "/yesterday/", *Morning = "/morning/";

private:
    static bool Sell(uint32_t number) {
        // Amounts are in cents, so this sale of 100 appears as the ";1,00;" that the cases look
        // for.
        TrackRecord bill = ClosedBill({Item(1), ::Row(RowType::Payment, Cash, 100)}, number);
        return NF525_RegisterDocument(bill, FiscalKind::Sale);
    }
    // Without the recursive option the copy takes the files of the live folder but no folders
    // inside it.
    void Keep(const char* copy) const { fs::copy(OnHost("Fiscal.csv").parent_path(), Root.Folder + copy); }
    static size_t Faults() {
        const std::string trail = FileText(In("PisteDaudit.csv"));
        size_t faults = 0;
        // A row with 90 between semicolons counts as a fault. The at++ steps past a hit, or the
        // same one would be found forever.
        for (size_t at = 0; (at = trail.find(";90;", at)) != trail.npos; at++) faults++;
        return faults;
    }
};

using Books = HelpedBooks;

TEST(HelpedBooks, TellOfIt) {
    const struct {
        const char* What;
        Noticed Expected;
        void (*Help)(Books&);
    } cases[] = {
        {"nothing", Noticed::Nothing, [](Books&) {}},
        {"a sale that isn't the last is cheaper", Noticed::InTrail,
         [](Books&) {
             std::string text = FileText(In("Fiscal.csv"));
             // Takes the first T row, while the next case changes the last one. The start has to
             // notice both.
             const size_t at = text.find(";1,00;", text.find("\nT;"));
             PutFile(In("Fiscal.csv"), text.replace(at, 6, ";0,50;"));
         }},
        {"the last sale is cheaper", Noticed::InTrail,
         [](Books&) { Books::Change("Fiscal.csv", "\nT;", ";1,00;", ";0,50;"); }},
        {"two sales change places", Noticed::Blocked, [](Books&) { Books::SwapSales(); }},
        {"the morning's sales", Noticed::InTrail,
         [](Books& books) { books.BringBack(Books::Morning, {"Fiscal.csv"}); }},
        {"yesterday's sales", Noticed::InTrail,
         [](Books& books) { books.BringBack(Books::Yesterday, {"Fiscal.csv"}); }},
        {"fewer sales, and no counters", Noticed::InTrail,
         [](Books& books) {
             books.BringBack(Books::Morning, {"Fiscal.csv"});
             File_Delete(In("TaxCounter.bin"));
         }},
        {"no trail", Noticed::Blocked, [](Books&) { File_Delete(In("PisteDaudit.csv")); }},
        {"another key", Noticed::Blocked, [](Books&) { fs::remove_all(Root_Folder() + "/host/secrets"); }},
        {"another turnover", Noticed::Blocked,
         [](Books&) { Books::Change("GrandTotal.csv", "\nH;", ";2,00;", ";1,00;"); }},
        {"no closing", Noticed::Blocked, [](Books& books) { books.BringBack(Books::Yesterday, {"GrandTotal.csv"}); }},
        {"no closing, and no archive of it", Noticed::ByAuditor,
         [](Books& books) {
             // With GrandTotal.csv alone the start is refused, as in the case before. With
             // ArchiveInfo.csv from the same copy it goes through, and the archives tell of the
             // closing.
             books.BringBack(Books::Yesterday, {"GrandTotal.csv", "ArchiveInfo.csv"});
         }},
        {"no numbers", Noticed::InTrail, [](Books&) { File_Delete(In("DocumentProg.csv")); }},
        {"yesterday's numbers", Noticed::InTrail,
         [](Books& books) { books.BringBack(Books::Yesterday, {"DocumentProg.csv"}); }},
        // What docs/INSTALLING.md names
        {"sales vanish with their counters", Noticed::Nothing,
         [](Books& books) {
             // Sales and both counter files come from one moment and agree, unlike in the cases
             // above that bring back Fiscal.csv alone.
             books.BringBack(Books::Morning, {"Fiscal.csv", "TaxCounter.bin", "TaxCtrlCounter.bin"});
         }},
        {"the end of the trail", Noticed::Nothing, [](Books&) { Books::DropLastLine("PisteDaudit.csv"); }},
        {"the newest archive", Noticed::Nothing,
         [](Books&) { Files_Delete(Nf525_Path(NfFolder::ArchiveStore, "Archive*.zip")); }},
    };
    for (const auto& c : cases) {
        // Each case gets its own books, since Help changes the files for good.
        Books books;
        c.Help(books);
        EXPECT_EQ(Books::WhoNotices(), c.Expected) << c.What;
    }
}

} // namespace
