// The terminal's paths, such as "\Flash Disk\Q7R\Cfg", and where they lie on this machine: below one root folder, in
// which each volume is a folder. Names have one byte a letter there and UTF-8 here; upper and lower case don't matter.
#pragma once

#include <string>
#include <string_view>

constexpr std::string_view OwnDisk = "\\Flash Disk\\"; // all others can be taken out

const std::string& Root_Folder(); // Q7R_ROOT, or ~/.local/share/q7r; made when it is missing
int Root_Handle();                // of that folder, to open what lies below it
void Root_Set(std::string folder);
bool Root_Claim(); // for this program until it ends; false: another one works there

std::string Path_BelowRoot(std::string_view path);   // as it is written on this machine; the root itself is "."
std::string_view Path_Folder(std::string_view path); // what stands before the last backslash
std::string Path_OnHost(std::string_view path);      // absolute, for libraries that open files by name

std::string Name_OnHost(std::string_view name);
std::string Name_OfTerminal(std::string_view hostName);
std::string Name_Folded(std::string_view name); // equal for names that differ in upper and lower case only
