// The program's version, in the forms that files, prints and other tills know.
#pragma once

constexpr char FullRelease[] = "4.03.33.01.109NF"; // documents, log-on, audit trail
constexpr char ShortRelease[] = "4.03.33";         // dumps and announcements
constexpr char JournalRelease[] = "03.33.109NF";
