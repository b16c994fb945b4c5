// Forms come from anywhere too: whatever their records and texts say, a job fills and draws them,
// and an editor changes them, takes that back and saves them. A saved form reads as it was written.
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <random>

#include "designer-engine/section_compact.h"
#include "designer-engine/test_form.h"
#include "engine/form/error_codes.h"
#include "engine/form/field_names.h"
#include "engine/form/form_reader.h"
#include "engine/form/form_versions.h"
#include "engine/form/section_writer.h"
#include "engine/job/job.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/output/context.h"
#include "engine/output/output_kind.h"
#include "include/oxapi.h"
#include "platform/files.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"
#include "tests/fuzz/fuzzer.h"
#include "tests/support/temp_folder.h"

namespace {

using namespace ox;
using Random = std::mt19937;

constexpr std::int32_t kPercent = 10;  // small pictures are drawn by the same calls

// The comment of the form is what its fields show.
void fillFields(std::int32_t job) {
    // The values are set for the fields of the form's current page, so oxSetForm has to run before
    // this; print keeps to that order.
    const FormModel& form = findContext(job)->form;
    // The mutator below rewrites this comment for one input in eight, so the texts of fields,
    // grids, barcodes and graphs vary without any damage to the records.
    const char* const value = form.header.comment;
    for (const FieldRef& field : listFields(form.section(), DataFields::kAll)) {
        const std::string name(nameOf(form.section(), field));
        // A field gets all four kinds of value, whatever it was made for, so calls that do not fit
        // it run as well. Their codes are not looked at.
        oxSetFieldText(job, name.c_str(), value);
        oxSetFieldGrid(job, name.c_str(), 1, value);
        oxSetFieldBarcode(job, name.c_str(), value, nullptr);
        oxSetFieldGraph(job, name.c_str(), value);
    }
}

// No code is checked on the way: after a form that is refused, the later calls still run and have
// to cope with a job in that state.
void print(const std::string& path, OutputKind kind) {
    const std::int32_t job = createJob({.kind = static_cast<std::int32_t>(kind)});
    oxSetForm(job, path.c_str(), 1, "", kPercent, 0, 0);
    oxStartDoc(job, "", "");
    fillFields(job);
    oxDrawForm(job, OX_DRAW_ALL);
    oxEndPage(job);
    oxEndDoc(job);
    oxClose(job);
}

bool open(const TestForm& form, const std::string& path) {
    std::int32_t readOnly;
    // The flag is read only after a read that succeeded, since && stops at a negative code. A form
    // that opens read-only counts as not opened, because edit has to change it.
    return blyFormFileRead(form, path.c_str(), &readOnly) >= 0 && !readOnly;
}

void show(const TestForm& form) {
    // Window and context are made once per process and serve every later input.
    static const platform::HWND window = platform::createWindowSurface(100, 150);
    static const platform::HDC dc = platform::GetDC(window);
    blyPutVbInfo(form, 1, window, dc, 0, 96, kPercent, 1, 12000, 17000, 0, 0, 0, 0, 0, 0, 1, 0,
                 0xFFFFFF, 0, 0, 1, 1, 0, 1, 1);
    blyClearPicture(form);
    blyDrawAllObj(form);
}

void edit(const TestForm& form) {
    show(form);
    blyPutUndoBufferSize(form, 1000);
    // Undo does not bring back what no object uses, nor numbers of fields that are too high.
    compactSection(form.page(), Orphans::kDrop);
    listSortedFields(form.page());
    // Taken after the two clean-ups above and before the first change: this is the state that undo
    // has to reach again.
    const auto before = form.contents();
    form.selectAll();
    blyObjectsCopy(form);
    form.paste();
    blyObjectsGroup(form, true);
    blyObjectsChangeSize(form, 0, 0, 5000, 5000, 100, 100, 2000, 9000, true);
    blyObjectsUngroup(form, true);
    for (std::int32_t property = 1; property <= 57; ++property)
        blyObjectsChangeInfo(form, property, 1, 1, true);
    // Drawing the changed form comes before the comparison too, so a drawing that alters the
    // contents for good would also end in the abort.
    show(form);
    while (form.undo() >= 0) continue;
    // An abort is how a difference becomes a finding; libFuzzer keeps the input that led to it.
    if (form.contents() != before) std::abort();
    while (form.redo() >= 0) continue;
    // Redo has brought the changes back, so the form that the caller saves is the edited one.
    blyObjectsUnselect(form);
}

// Choices, lengths and what is far too large; half of them below 0.
std::int32_t anyNumber(Random& random) {
    // The shift keeps the sign. Of 32 random bits, 28 dropped leave -8 to 7, 16 dropped leave
    // -32768 to 32767, and 0 dropped leave the whole range.
    constexpr int kUnusedBits[] = {28, 16, 0};
    return static_cast<std::int32_t>(random()) >> kUnusedBits[random() % 3];
}

void changeNumber(std::span<std::byte> record, Random& random) {
    const std::size_t width = std::size_t{1} << random() % 3;
    // The place is a multiple of the width, which is 1, 2 or 4 bytes. In a record of 10 bytes a
    // width of 4 gives place 0 or 4. The record must be at least as long as the width, else this
    // divides by zero.
    const std::size_t at = random() % (record.size() / width) * width;
    const std::int32_t number = anyNumber(random);
    std::memcpy(record.data() + at, &number, width);
}

// One of the values that stand between tabs.
std::string withOtherValue(std::string text, Random& random) {
    // The text must not be empty. In "ab\tcd\te" a random place of 4 finds the tab at 2, so begin
    // is 3 and end is 5: the value "cd". Without a tab before it, npos + 1 wraps to 0, the start
    // of the text.
    const std::size_t begin = text.rfind('\t', random() % text.size()) + 1;
    const std::size_t end = std::min(text.find('\t', begin), text.size());
    std::string value = std::to_string(anyNumber(random));
    if (random() % 4 == 0) {
        // The spaces are only room to grow: "cd" is passed as 2 bytes with space for 22, and
        // resize cuts off what the mutation did not use.
        value = text.substr(begin, end - begin) + std::string(20, ' ');
        value.resize(LLVMFuzzerMutate(reinterpret_cast<std::uint8_t*>(value.data()), end - begin,
                                      value.size()));
    }
    return text.replace(begin, end - begin, value);
}

void change(SectionSlot& page, Random& random) {
    std::int32_t kind;
    do kind = static_cast<std::int32_t>(random() % (kKindCount + 1));
    while (kind < kKindCount && page.count(kind) == 0);
    // One number past the last kind stands for the page's own header. It is accepted even on an
    // empty page, so the loop above comes to an end.
    if (kind == kKindCount)
        return changeNumber(std::as_writable_bytes(std::span(&page.header.page, 1)), random);
    const auto index = static_cast<std::int32_t>(random() % page.count(kind));
    const std::string text = page.text(kind, index);
    // Three in four records with a text get a new value there; the others, and those without text,
    // change in their fixed bytes.
    if (!text.empty() && random() % 4 > 0) {
        page.replaceText(kind, index, withOtherValue(text, random));
        return;
    }
    const auto size = static_cast<std::size_t>(recordSizeOfKind(kind));
    // Records of a kind lie one behind the other: with a size of 20, index 2 covers bytes 40 to
    // 59.
    changeNumber(page.bytes(kind).subspan(index * size, size), random);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const test::TempFolder folder;
    const std::string path = folder.path() + "/form.oxf", again = folder.path() + "/again.oxf";
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before print opens it.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPdf}) print(path, kind);

    TestForm form;
    form.useWorkFile(folder.path() + "/work");
    // A result of 0 means that the converted form is in `again`, which is then opened in place of
    // the input.
    const bool isOld = blyFileConvVer7(path.c_str(), again.c_str()) == 0;
    if (!open(form, isOld ? again : path)) return 0;
    edit(form);
    // This replaces the input: from here on `path` holds the edited form.
    if (blyFormFileWrite(form, path.c_str()) < 0) return 0;
    TestForm reader;
    reader.useWorkFile(folder.path() + "/work again");
    // A form just written must open again, and writing it once more must give the same bytes. A
    // refusal is as much a finding as a difference.
    if (!open(reader, path) || blyFormFileWrite(reader, again.c_str()) < 0 ||
        platform::readFile(path) != platform::readFile(again))
        std::abort();
    return 0;
}

// Of the form's bytes most changes would be damage that its reader refuses.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t room, unsigned seed) {
    Random random(seed);
    FormMemorySource source(std::as_bytes(std::span(data, size)));
    FormModel form;
    if (readFormPage(source, {}, form) != kOk) return LLVMFuzzerMutate(data, size, room);
    if (random() % 8 == 0) {
        std::uint8_t* const comment = data + offsetof(FormHeader, comment);
        // The result is the new length and so the place of the closing 0: a comment that grows
        // from 5 to 9 bytes gets it at index 9. The file keeps its size.
        comment[LLVMFuzzerMutate(comment, std::strlen(form.header.comment), 256)] = 0;
        return size;
    }
    // Pages count from 1 and the directory from 0, hence the + 1 here and the - 1 below.
    readRuntimeSection(source, static_cast<std::int32_t>(random() % form.directory.size()) + 1,
                       form);
    for (std::size_t changes = random() % 2 + 1; changes > 0; --changes)
        change(form.section(), random);
    const std::int32_t version = form.header.version;
    const std::vector<std::byte> page = storedSection(form.section(), version);
    // A copy, because the loop below changes the directory while the old offset and length are
    // still needed.
    const SectionEntry old = form.directory[form.currentPage - 1];
    // Negative when the page became shorter.
    const std::int32_t growth = static_cast<std::int32_t>(page.size()) - old.length;
    if (size + growth > room) return size;
    // Pages stored behind this one move along. If a page of 200 bytes at offset 300 grows to 230,
    // one at 500 goes to 530.
    for (SectionEntry& entry : form.directory)
        if (entry.offset > old.offset) entry.offset += growth;
    form.directory[form.currentPage - 1].length += growth;
    std::uint8_t* const place = data + form.header.dataStart + old.offset;
    // The rest of the file moves first, else a longer page would overwrite its beginning. Both
    // ranges may overlap, so this is memmove.
    std::memmove(place + page.size(), place + old.length, data + size - place - old.length);
    std::memcpy(place, page.data(), page.size());
    std::memcpy(data + storedSizes(version).headerBytes, form.directory.data(),
                form.directory.size() * sizeof(SectionEntry));
    return size + growth;
}
