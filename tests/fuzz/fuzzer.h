// The programs of this folder look for files that the sources beside them name and that end in a
// crash, a hang or a difference:
//
//     CC=clang-16 CXX=clang++-16 cmake --preset fuzz && cmake --build --preset fuzz
//     build-fuzz/bin/form_fuzzer -max_len=30000 -use_counters=0 -mutate_depth=1 FOLDER
//
// The folder has files to begin with, such as samples/forms, and keeps what reaches new code. Small
// ones with a chart, a grid and so on find most. The options suit runs that take long: one change
// after the other. With -fork=6 -ignore_crashes=1 -ignore_timeouts=1 -ignore_ooms=1 six processes
// go on after what they find. Clang 16 is the oldest that reads the sources.
#pragma once

#include <cstddef>
#include <cstdint>

// What fontconfig keeps until the process ends is no leak of ours.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}
extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t room);
