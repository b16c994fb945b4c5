// Record files: documents that one job after the other adds to. A job may add only when it gives
// the texts that the file was begun with. Every part of it is scrambled with a key of the file's
// own, which obscures it and protects nothing. The exported calls only ask for their heads; a
// program that writes one gives a job a Recorder with a RecordFile.
//
// In this order: the magic number and the header, then each where it is not empty the forms,
// pictures, jobs, their ends, pages and names as tables, then their bytes. A scrambled part is a
// byte longer than what it holds.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/form/error_codes.h"
#include "engine/recording/call_sink.h"
#include "engine/recording/part_table.h"

namespace ox {

constexpr std::int32_t kRecordFileMagic = 0x037C8097;

#pragma pack(push, 1)
struct RecordHeader {
    std::int32_t reserved0;
    std::int32_t formNamesLength;  // lengths are those of scrambled parts, 0 where there is none
    std::int32_t pictureNamesLength;
    std::int16_t formCount;
    std::int16_t reserved14;
    std::int32_t formBytesLength;
    std::int16_t pictureCount;
    std::int16_t reserved22;
    std::int32_t pictureBytesLength;
    std::int16_t pageCount;
    std::int16_t reserved30;
    std::int32_t pageBytesLength;
    std::int16_t jobCount;
    std::int16_t reserved38;
    std::int32_t prologueBytesLength;
    std::int32_t epilogueBytesLength;
    std::int32_t reservedBytesLength;
    char documentText[31];
    char recordName[21];
    char keyText[21];
    char key[22];  // of all parts but this header
    char access[6];
    char written[24];  // local time
    std::uint8_t reserved177[3];
};
static_assert(sizeof(RecordHeader) == 180);

struct RecordedJobEntry {
    std::int32_t width;  // as given to the job
    std::int32_t height;
    std::int32_t offset;  // of the calls before its pages
    std::int32_t length;
    char keys[5][33];
    std::uint8_t reserved181[3];
};
static_assert(sizeof(RecordedJobEntry) == 184);

struct EpilogueEntry {
    std::int32_t offset;
    std::int32_t length;
};

struct RecordedPageEntry {
    std::int32_t offset;
    std::int32_t length;
    std::int32_t reserved8[2];
    std::int32_t job;  // from 1
    char ended[24];    // local time, twice
    char endedAgain[24];
};
static_assert(sizeof(RecordedPageEntry) == 68);
#pragma pack(pop)

// kOk, kCannotOpenFile, kFileTooShort or kNotARecordFile.
std::int32_t readRecordHeader(std::string_view path, RecordHeader&);

struct RecordTexts {
    std::string document;  // up to 30 bytes
    std::string name;      // 20
    std::string key;       // 20
    std::string access;    // 5
};

class RecordFile final : public CallSink {
  public:
    RecordFile(std::string path, RecordTexts texts)
        : path_(std::move(path)), texts_(std::move(texts)) {}

    // The file as it stands, or a new one: kOk, kFileTooShort, kNotARecordFile, or which of the
    // first three texts is another one in the file.
    std::int32_t open();

    void begin(std::int32_t width,
               std::int32_t height) override;  // opens the file again for the next document
    bool addCall(ByteView call) override;
    std::int32_t addForm(std::string_view name, ByteView bytes, const FileTime&) override;
    std::string addPicture(std::string_view name, ByteView bytes) override;
    using CallSink::addPicture;
    // The format has no place for them.
    bool hasExternalChar(const ExternalCharEntry&) const override { return true; }
    void addExternalChar(const ExternalCharEntry&, std::string_view, ByteView) override {}
    void endPrologue() override { stream_ = &page_; }
    bool endPage(const PageEntry&) override;
    void beginEpilogue() override { stream_ = &epilogue_; }
    std::int32_t finish(ReportOutput&) override;

  private:
    using Bytes = std::vector<std::uint8_t>;

    std::int32_t load(ByteView file);
    std::int32_t compareTexts(const RecordHeader&) const;
    void makeKey();
    std::string_view key() const { return {header_.key, sizeof header_.key - 1}; }
    Bytes scrambled(ByteView plain) const;
    Bytes unscrambled(ByteView stored) const;
    Bytes image();

    std::string path_;
    RecordTexts texts_;
    RecordHeader header_{};
    PartTable forms_;
    PartTable pictures_;
    std::vector<RecordedJobEntry> jobs_;
    std::vector<EpilogueEntry> epilogues_;
    std::vector<RecordedPageEntry> pages_;
    Bytes pageBytes_;
    Bytes prologueBytes_;
    Bytes epilogueBytes_;
    // The calls of the job that records now.
    Bytes prologue_;
    Bytes page_;
    Bytes epilogue_;
    Bytes* stream_ = &prologue_;
    bool isOpen_ = false;
};

}  // namespace ox
