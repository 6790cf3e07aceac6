// Files that this process alone writes and reads. They are private, and a program that is killed leaves none behind for
// long. Where there is none, errno says why, and the answer is -1.
#pragma once
#include <sys/types.h>
#include <string>

namespace ifc {

// A file without a name, which goes with its last user.
int openUnnamedFile(const std::string& folder);
std::string folderForUnnamedFiles();  // where TMPDIR says

// An empty file at a path, locked for as long as it is open. One that is there is in the way, unless it is a leftover.
int openOwnFile(const std::string& path, mode_t rights);

// Removes what a killed program of ours left there: a file that nobody else owns, with no more than these rights, and
// not locked. False: it is something else.
bool dropLeftover(const std::string& path, mode_t rights);

bool isFileAt(int file, const std::string& path);  // or else somebody has put another one there

}  // namespace ifc
