/*
 * Maps the terminal's paths to host paths below a test root and works on files through them. The
 * checks cover letter case, names in the terminal's character set, steps upward and symbolic
 * links. One test repeats the work with a system call forbidden, in a process of its own.
 */
#include "platform/Paths.h"

#include "TestRoot.h"
#include "platform/Disk.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#include <cerrno>
#include <fstream>

namespace {

void Make(const std::string& file) { std::ofstream(Root_Folder() + '/' + file) << "x"; }

// As in a sandbox that doesn't know it.
bool ForbidOpenat2() {
    // Loads the number of the system call. If it is openat2, the next rule answers ENOSYS;
    // otherwise the jump skips that rule and the call is allowed.
    sock_filter rules[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_openat2, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENOSYS),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog program{std::size(rules), rules};
    // Without the first call a process lacking privileges may not install a filter. The filter
    // then stays until the process ends.
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
}

} // namespace

TEST(Paths, FindsNamesWithoutRegardToCase) {
    const TestRoot root;
    std::filesystem::create_directories(root.Folder + "/Flash Disk/q7r/Dati");
    Make("Flash Disk/q7r/Dati/T\xC3\xBCrky.dic");
    // Folders that exist take the host's spelling, while a new name keeps the one given. The byte
    // DC is a capital U umlaut and must find the small one, stored as two bytes in UTF-8. Steps
    // above the root stop there.
    const struct {
        const char *Path, *Host;
    } cases[] = {
        {"\\Flash Disk\\q7r\\Dati", "Flash Disk/q7r/Dati"},
        {".\\FLASH DISK\\Q7R\\dati\\T\xDCRKY.DIC", "Flash Disk/q7r/Dati/T\xC3\xBCrky.dic"},
        {"flash disk//q7r\\New.bin", "Flash Disk/q7r/New.bin"},
        {"\\USB Disk\\New.bin", "USB Disk/New.bin"},
        {"\\Flash Disk\\..\\..\\..\\etc\\passwd", "etc/passwd"},
        {"..", "."},
        {"", "."},
    };
    for (const auto& [path, host] : cases) EXPECT_EQ(Path_BelowRoot(path), host) << path;
}

TEST(Paths, SeesNewAndRemovedFilesAtOnce) {
    const TestRoot root;
    // Repeated quickly, so that a remembered listing of the folder would give a wrong name.
    for (int i = 0; i < 50; i++) {
        EXPECT_EQ(Path_BelowRoot("\\flash disk\\A.TXT"), "Flash Disk/A.TXT");
        Make("Flash Disk/a.txt");
        EXPECT_EQ(Path_BelowRoot("\\flash disk\\A.TXT"), "Flash Disk/a.txt");
        std::filesystem::remove(root.Folder + "/Flash Disk/a.txt");
    }
}

TEST(Paths, LinksDoNotLeadOutOfTheRoot) {
    const TestRoot root;
    std::filesystem::create_symlink("/etc", root.Folder + "/Flash Disk/out");
    EXPECT_EQ(TheDisk().Open("\\Flash Disk\\out\\passwd", ReadOnly), -1);
    EXPECT_EQ(TheDisk().Remove("\\Flash Disk\\out\\passwd"), -1);
    EXPECT_EQ(TheDisk().Rename("\\Flash Disk\\out\\passwd", "\\Flash Disk\\stolen"), -1);
    EXPECT_FALSE(Disk_List("\\Flash Disk\\out"));
}

TEST(Paths, StayBelowTheRootWithoutOpenat2) {
    const TestRoot root;
    std::filesystem::create_directory(root.Folder + "/Flash Disk/Cfg");
    std::filesystem::create_symlink("/etc", root.Folder + "/Flash Disk/out");
    // Runs in the child process of EXPECT_EXIT, as the filter can't be taken back. The exit code
    // tells which step failed.
    const auto work = [] {
        if (!ForbidOpenat2()) _exit(1);
        const int made = TheDisk().Open("\\Flash Disk\\Cfg\\a.txt", Create);
        if (made == -1 || TheDisk().Rename("\\flash disk\\cfg\\A.TXT", "\\Flash Disk\\b.txt") != 0) _exit(2);
        // The three entries are Cfg, out and the renamed b.txt.
        if (Disk_List("\\Flash Disk").value_or(std::vector<DiskEntry>()).size() != 3) _exit(3);
        if (TheDisk().Open("\\Flash Disk\\none.txt", ReadOnly) != -1 || errno != ENOENT) _exit(4);
        _exit(TheDisk().Open("\\Flash Disk\\out\\passwd", ReadOnly) == -1 ? 0 : 5);
    };
    EXPECT_EXIT(work(), testing::ExitedWithCode(0), "");
}

TEST(Paths, NamesKeepTheirLettersBothWays) {
    std::string all;
    // Zero is left out because it ends a name.
    for (int letter = 1; letter < 256; letter++) all += static_cast<char>(letter);
    EXPECT_EQ(Name_OfTerminal(Name_OnHost(all)), all);
}
