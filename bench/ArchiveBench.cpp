/*
 * Times the packing of one test folder in two ways, by FolderArchive in this process and by cat
 * piped into gzip in a shell, with levels 2 and 9. Both take the folder from BackupFolder, which
 * writes it at the first call and keeps its path for later calls. Wall-clock time counts, because
 * gzip works in processes of its own.
 */
#include "core/archive/FolderArchive.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>
#include <random>

#include <benchmark/benchmark.h>

// A folder of 100 MB that looks like the till's own files: words, numbers, empty records.
static const std::string& BackupFolder() {
    static const std::string folder = [] {
        const auto path = std::filesystem::temp_directory_path() / "q7r-bench-archive";
        std::filesystem::create_directories(path / "Data");
        // The fixed seed gives the same bytes in each run, so that runs can be compared.
        std::mt19937 random(1);
        for (int i = 0; i < 10; i++) {
            std::ofstream file(path / "Data" / std::to_string(i));
            for (int size = 0; size < 10'000'000; size += 50) {
                std::string record = "Item " + std::to_string(random() % 5000) + " " + std::to_string(random());
                // The longest text, such as "Item 4999 4294967295", has 20 characters, so nothing
                // is cut and at least 30 zero bytes follow.
                record.resize(50, '\0');
                file << record;
            }
        }
        return path.string();
    }();
    return folder;
}

static void FolderArchive_Backup(benchmark::State& state) {
    Root_Set(BackupFolder());
    for (auto _ : state) {
        FolderArchive archive(static_cast<FolderArchive::Packing>(state.range(0)));
        if (!archive.Open("\\backup.qgz", true) || !archive.AddFolder("\\Data") || !archive.Commit()) {
            state.SkipWithError("not written");
        }
    }
}
BENCHMARK(FolderArchive_Backup)->Arg(2)->Arg(9)->Unit(benchmark::kMillisecond)->UseRealTime();

static void Gzip_Backup(benchmark::State& state) {
    // The result lies beside Data and not in it, or the next pass would pack it too.
    const std::string pack = "cat " + BackupFolder() + "/Data/* | gzip -" + std::to_string(state.range(0)) + " > " +
                             BackupFolder() + "/backup.gz";
    for (auto _ : state) {
        if (system(pack.c_str()) != 0) state.SkipWithError("no gzip");
    }
}
BENCHMARK(Gzip_Backup)->Arg(2)->Arg(9)->Unit(benchmark::kMillisecond)->UseRealTime();
