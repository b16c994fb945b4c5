// Other programs, and what was installed beside this library.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform::inline oxlayer {

// The file of this library, or of the program that has it inside; empty when the system cannot
// tell.
std::string libraryPath();

// Where a file or folder lies, "bin/name" say, that was installed or built with this library. Empty
// when it is not there.
std::string installedPath(std::string_view name);

// Starts a program that the host need not know of: it is no child of this process, so that nothing
// has to be waited for and no signal comes at its end. Of the host's files it gets the one given,
// as its standard input. False when it cannot be started.
bool startProgram(std::vector<std::string> command, int input = -1);

}  // namespace platform::inline oxlayer
