/*
 * Looks up values in up to two settings files, keeps each one parsed in memory, and edits the text
 * of such a file. layerSetting() holds one lock while it refreshes a file and searches it, the
 * user's before the machine's, so the first file with the key wins. What refresh() reads must pass
 * mayUseSettings() before it is parsed. withSetting() works on text alone and uses the same line
 * parser as the reader, so that both agree on what a section or a value is.
 */
#include "platform/settings_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <mutex>
#include <utility>

#include "platform/account.h"
#include "platform/file_state.h"
#include "platform/files.h"
#include "platform/fork_safe.h"
#include "platform/owners.h"
#include "platform/system_error.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {

// Gives a view into the argument, which has to outlive it. The carriage return counts as a blank,
// which drops the one left over from CRLF line ends.
std::string_view trimmed(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r";
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

// The name is a copy, but the value points into the parsed text and is valid only as long as that
// is.
struct Line {
    enum Kind { kOther, kSection, kValue } kind = kOther;
    std::string name;  // small letters
    std::string_view value;
};

Line parseLine(std::string_view text) {
    text = trimmed(text);
    if (text.empty() || text[0] == ';' || text[0] == '#') return {};
    // A lone "[" fails the test of the last character, so size() - 2 cannot wrap below zero here.
    if (text[0] == '[' && text.back() == ']')
        return {Line::kSection, lowered(trimmed(text.substr(1, text.size() - 2))), {}};
    // The first equals sign splits the line: "a=b=c" has the name "a" and the value "b=c".
    const std::size_t equals = text.find('=');
    if (equals == std::string_view::npos) return {};
    return {Line::kValue, lowered(trimmed(text.substr(0, equals))),
            trimmed(text.substr(equals + 1))};
}

template <typename Use>
void forEachLine(std::string_view text, Use&& use) {
    // A last line without a newline gives npos, which min() turns into the end of the text; start
    // then passes size() and the loop stops. For "a\nb" the calls get "a" at 0 and "b" at 2.
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        use(text.substr(start, end - start), start);
        start = end + 1;
    }
}

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

constexpr char kSystemFile[] = "/etc/oxelreport/settings.ini";

// One settings file as last read. During a shortage nobody may go on without it: what is for one
// printer would go to another.
struct SettingsFile {
    std::string path;
    std::optional<FileState> seen;
    std::map<std::string, std::string> values;  // "section\nname" in small letters
    bool isToldOf = false;                      // that it is not used

    void refresh() {
        // Taken before the content is read. A write in between then leaves an older state in
        // `seen`, and the next call reads again.
        const FileState now = FileState::of(path);
        if (seen && seen->isStill(now)) return;
        const std::string content = read();
        std::map<std::string, std::string> found;
        std::string section;
        forEachLine(content, [&](std::string_view text, std::size_t) {
            Line line = parseLine(text);
            if (line.kind == Line::kSection) section = line.name;
            // emplace() keeps the first of several lines with the same key, so a later duplicate
            // has no effect.
            if (line.kind == Line::kValue) found.emplace(section + '\n' + line.name, line.value);
        });
        // Both change only after the read has gone through. One that throws leaves the old state
        // behind, and the next call tries again.
        values = std::move(found);
        seen = now;
    }

  private:
    // Empty where there is none, or none that this account may use.
    std::string read() {
        // O_NONBLOCK keeps open() from waiting for a writer where the path names a FIFO; the lock
        // of layerSetting() is held meanwhile.
        File file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
        if (!file) {
            const int error = errno;
            throwUnlessMissing(error);
            if (error == EACCES || error == EPERM) tell("this account may not read it");
            return {};
        }
        if (!mayUseSettings(path)) {
            tell("it or its folder belongs to another user");
            return {};
        }
        file.keepForReading();
        std::string content;
        char block[4096];
        while (const std::size_t count = file.read(block, sizeof block))
            content.append(block, count);
        // A directory can be opened for reading and fails only here, with EISDIR, which counts as
        // missing.
        if (file.failed()) throwUnlessMissing(errno);
        return content;
    }

    void tell(const char* reason) {
        if (!std::exchange(isToldOf, true))
            std::fprintf(stderr, "%s is not used: %s.\n", path.c_str(), reason);
    }
};

struct SettingsFiles {
    ForkSafe<std::mutex> guard;
    std::array<SettingsFile, 2> files;
};

}  // namespace

std::string lowered(std::string_view text) {
    std::string result(text);
    for (char& c : result)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + ('a' - 'A'));
    return result;
}

std::string userSettingsFile() {
    // A variable that is set but empty counts as not set.
    if (std::string own = environment("OXELREPORT_SETTINGS"); !own.empty()) return own;
    const std::string folder = homeFolder("XDG_CONFIG_HOME", ".config");
    return folder.empty() ? folder : folder + "/oxelreport/settings.ini";
}

bool mayUseSettings(const std::string& path) {
    if (path == environment("OXELREPORT_SETTINGS") || path == kSystemFile) return true;
    // Nothing where there is none.
    const auto isOurs = [](const std::string& name) -> std::optional<bool> {
        struct stat info {};
        if (::stat(name.c_str(), &info) == 0) return isTrusted(info);
        throwUnlessMissing(errno);
        return std::nullopt;
    };
    // The two defaults differ: a folder that is missing or closed to us refuses the file, while a
    // missing file in a folder of ours passes.
    return isOurs(folderOf(path)).value_or(false) && isOurs(path).value_or(true);
}

std::optional<std::string> layerSetting(std::string_view section, std::string_view name) {
    auto& [guard, files] = madeOnce([] { return SettingsFiles(); });
    const bool only = !environment("OXELREPORT_SETTINGS").empty();
    const std::array<std::string, 2> paths = {userSettingsFile(), only ? "" : kSystemFile};
    const std::string key = lowered(section) + '\n' + lowered(name);
    const std::uint32_t lastError = GetLastError();
    const std::lock_guard lock(guard);
    for (std::size_t i = 0; i < files.size(); ++i) {
        if (paths[i].empty()) continue;
        // The path is worked out anew at each call and may change with the environment. The whole
        // record is replaced, so that values of the old file cannot answer for the new one, and
        // the new one may be told of again.
        if (files[i].path != paths[i]) files[i] = {paths[i], {}, {}, false};
        files[i].refresh();
        SetLastError(lastError);  // a settings file that is not there is no error
        const auto found = files[i].values.find(key);
        if (found != files[i].values.end()) return found->second;
    }
    return std::nullopt;
}

std::optional<std::string> withSetting(std::string text, std::string_view section,
                                       std::string_view name, std::string_view value) {
    const auto fitsALine = [](std::string_view part) {
        // The length is given because the literal contains a NUL, at which a view made without it
        // would end.
        return part.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
    };
    // Refuses what parseLine() would read back differently: the name "a=b" would become "a", and
    // the value " x" would lose its blank.
    if (!fitsALine(section) || !fitsALine(name) || !fitsALine(value) || name.empty() ||
        name.find('=') != std::string_view::npos || trimmed(value) != value)
        return std::nullopt;

    // Behind the section's last line that says something; the old line of the value goes.
    std::size_t insertAt = std::string::npos;
    std::size_t oldStart = std::string::npos;
    std::size_t oldLength = 0;
    bool inSection = false;
    const std::string wantedSection = lowered(section);
    const std::string wantedName = lowered(name);
    forEachLine(text, [&](std::string_view lineText, std::size_t start) {
        const Line line = parseLine(lineText);
        if (line.kind == Line::kSection) inSection = line.name == wantedSection;
        if (!inSection || line.kind == Line::kOther) return;
        insertAt = start + lineText.size() + 1;
        // Only the first match is replaced, since that is the line whose value refresh() keeps.
        if (line.kind == Line::kValue && line.name == wantedName && oldStart == std::string::npos) {
            oldStart = start;
            oldLength = lineText.size() + 1;
        }
    });
    // The offsets above count a newline behind each line, even where the last one has none. In
    // "[a]\nx=1", 7 characters long, insertAt is 4 + 3 + 1 = 8, which is a valid position only
    // once this newline is there.
    if (!text.empty() && text.back() != '\n') text += '\n';
    const std::string newLine = std::string(name) + '=' + std::string(value) + '\n';
    if (oldStart != std::string::npos)
        text.replace(oldStart, oldLength, newLine);
    else if (insertAt != std::string::npos)
        text.insert(insertAt, newLine);
    else
        text += (text.empty() ? "[" : "\n[") + std::string(section) + "]\n" + newLine;

    return text;
}

}  // namespace platform::inline oxlayer
