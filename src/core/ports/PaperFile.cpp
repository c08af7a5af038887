#include "core/ports/PaperFile.h"
#include "platform/Paths.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

struct State {
    const char* Name;
    uint8_t Bits[4]; // added to the answers to requests 1 to 4
};
constexpr State States[] = {
    {"ready", {}},
    {"off-line", {0x08}},
    {"cover open", {0x08, 0x04}},
    {"paper end", {0x08, 0x20, 0x00, 0x60}},
    {"last sheet", {0x00, 0x00, 0x00, 0x60}}, // the paper ends within what is printed
    {"paper low", {0x00, 0x00, 0x00, 0x0C}},
    {"mark error", {0x00, 0x00, 0x04}},
};

} // namespace

PaperFile::PaperFile(const std::string& name) : File(Root_Folder() + "/host/devices/" + name) {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(File).parent_path(), ignored);
    if (pipe2(Pipe, O_CLOEXEC | O_NONBLOCK) != 0) Pipe[0] = Pipe[1] = -1;
}

PaperFile::~PaperFile() {
    close(Pipe[0]);
    close(Pipe[1]);
}

bool PaperFile::Write(Bytes bytes) {
    const bool isRequest = bytes.size() == 3 && bytes[0] == 0x10 && bytes[1] == 0x04 && bytes[2] >= 1 && bytes[2] <= 4;
    if (!isRequest) {
        std::ofstream paper(File, std::ios::binary | std::ios::app);
        return !!paper.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }
    std::string wanted = "ready";
    std::ifstream stored(File + ".state");
    std::getline(stored, wanted);
    for (const State& state : States) {
        const uint8_t answer = 0x12 | state.Bits[bytes[2] - 1];
        if (wanted == state.Name) return write(Pipe[1], &answer, 1) == 1;
    }
    return true; // any other state: it says nothing
}
