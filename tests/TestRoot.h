// A terminal's disk of its own for one test: an empty root with the volume "\Flash Disk". Gone with the object.
#pragma once

#include "platform/Paths.h"

#include <cstdlib>
#include <filesystem>
#include <string>

class TestRoot {
public:
    TestRoot() : Folder(NewFolder()) {
        std::filesystem::create_directory(Folder + "/Flash Disk");
        Root_Set(Folder);
    }
    ~TestRoot() {
        Root_Set(Outer);
        std::error_code ignored;
        std::filesystem::remove_all(Folder, ignored);
    }
    TestRoot(const TestRoot&) = delete;
    TestRoot& operator=(const TestRoot&) = delete;

    const std::string Folder;

private:
    static std::string NewFolder() {
        // In memory a flush costs nothing; what a power cut leaves is for the DiskModel to tell.
        const bool hasMemory = std::filesystem::exists("/dev/shm");
        const std::filesystem::path parent = hasMemory ? "/dev/shm" : std::filesystem::temp_directory_path();
        std::string name = (parent / "q7r-XXXXXX").string();
        return mkdtemp(name.data()) ? name : std::string();
    }
    const std::string Outer = Root_Folder();
};
