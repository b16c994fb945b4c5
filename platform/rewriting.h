// New content for an existing file without a new file in its place. Who reads it without
// File::keepForReading() may see a part of both, so this is only for files whose folder allows
// nothing else, or whose people would lose access.
#pragma once

#include <string>

#include "platform/files.h"

namespace platform::inline oxlayer {

// Room is reserved first, and after a failure the old content comes back. Until then a copy of it
// ("form.oxf.before-…") lies beside the file, in the user's home or with the temporary files. It
// stays there when this process is killed or the old content cannot be written back. The new one is
// on the disk when this returns.
bool rewriteFile(const std::string& path, File& content);

// So many bytes at the beginning of the file, or all where it is shorter, are zeros while it is
// written, and stay so when this process is killed. Nobody takes it for whole then: readFile()
// fails.
constexpr std::size_t kUnfinishedZeros = 4096;

// From the beginning of the one to where the other stands.
bool copyContent(File& from, File& to);

}  // namespace platform::inline oxlayer
