/*
 * Loads a shared library from the terminal's disk and looks up its functions; if loading fails,
 * Handle stays null and so does each address.
 */
#include "platform/Library.h"

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <dlfcn.h>

Library::Library(std::string_view path) {
    const bool isName = path.find('\\') == std::string_view::npos;
    const std::string place = isName ? "\\Windows\\" + std::string(path) : std::string(path);
    // RTLD_NOW makes missing symbols fail here, not at a later call.
    if (Disk_Look(place)) Handle = dlopen(Path_OnHost(place).c_str(), RTLD_NOW | RTLD_LOCAL);
}

Library::~Library() {
    if (Handle) dlclose(Handle);
}

void* Library::Address(const char* name) const { return Handle ? dlsym(Handle, name) : nullptr; }
