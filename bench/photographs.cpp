// A PDF page with a photograph of 12 megapixels that the process has not seen before, or that it
// has. This system goes through its markers; Qt decodes it; libharu takes it as it is.
#include <QGuiApplication>
#include <QPainter>
#include <QPdfWriter>
#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "bench/pdf_documents.h"
#include "engine/api/free_pictures.h"
#include "engine/job/page_encoder.h"
#include "engine/output/device.h"
#include "tests/support/temp_folder.h"

namespace {

// Makes a photograph by calculation, encodes it as JPEG and times how long each library takes to
// put it on a PDF page. writePages prepares the photo file and an empty place for the document,
// then calls the given function, which only gets the two paths. Success is judged by the size of
// the document alone. For a new photograph the file is changed before every round; for a known one
// it is written once and used again.
constexpr int kWidth = 4000, kHeight = 3000;
constexpr int kQuality = 85;

std::vector<std::uint8_t> photograph() {
    const auto stride = static_cast<std::size_t>(ox::dib24Stride(kWidth));
    std::vector<std::uint8_t> bits(stride * kHeight);
    // A fixed start gives the same photograph in every run. The product wraps at 32 bits, and the
    // top three bits add a grain of 0 to 7.
    std::uint32_t noise = 1;
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x) {
            noise = noise * 1664525 + 1013904223;
            // Waves and grain stay between 30 and 217, and the colour shift below adds at most 30
            // either way, so every value fits a byte without clamping.
            const double grey = 120 + 60 * std::sin(x * 0.003) * std::cos(y * 0.005) +
                                30 * std::sin(x * 0.07 + y * 0.05) + (noise >> 29);
            for (int i = 0; i < 3; ++i)
                bits[stride * y + std::size_t{3} * x + i] =
                    static_cast<std::uint8_t>(grey + 15 * i * std::sin(x * 0.002 * i));
        }
    return ox::encodeJpeg({kWidth, kHeight, bits}, kQuality, false);
}

// write(photo, path) makes the document.
template <class Write>
void writePages(benchmark::State& state, bool isNew, Write write) {
    // Encoded once for all benchmarks. The count goes on across them too, so a photograph changed
    // for one is not met again by the next.
    static const std::vector<std::uint8_t> original = photograph();
    static std::uint16_t count = 0;
    const ox::test::TempFolder folder;
    const std::string path = folder.path() + "/photo.jpg", document = folder.path() + "/page.pdf";
    std::vector<std::uint8_t> photo = original;
    // The last values of the quantisation table make it another photograph.
    constexpr std::uint8_t kTable[] = {0xFF, 0xDB};
    // The marker and its length take 4 bytes and the table number one more, so the 64 values are
    // at 5 to 68 and this is the last of them.
    const auto last = std::ranges::search(photo, kTable).begin() + 4 + 64;
    std::size_t size = 0;
    for (auto _ : state) {
        state.PauseTiming();
        // Removed before each round, so that an old document cannot pass for the result of a write
        // that failed.
        platform::deleteFile(document);
        if (isNew || size == 0) {
            ++count;
            // Neither value may be 0, as a quantisation step of 0 is not valid. Count 254 gives
            // 255 and 1, count 255 gives 1 and 2.
            last[0] = static_cast<std::uint8_t>(count % 255 + 1);
            last[-1] = static_cast<std::uint8_t>(count / 255 + 1);
            platform::replaceFile(path, photo);
            // This write, while the clock stands, makes the photograph known to the process before
            // the first timed one.
            if (!isNew) write(path, document);
        }
        state.ResumeTiming();
        write(path, document);
        size = static_cast<std::size_t>(std::max<std::int64_t>(platform::fileLength(document), 0));
        // The document holds the picture, so one far smaller than the photo means that it is
        // missing. A file that does not exist counts as 0.
        if (size < photo.size() / 2) state.SkipWithError("not written");
    }
    bench::report(state, size);
}

void Engine(benchmark::State& state, bool isNew) {
    writePages(state, isNew, [](const std::string& path, const std::string& document) {
        ox::JobRequest request;
        request.outputPath = document;
        request.kind = static_cast<std::int32_t>(ox::OutputKind::kPdf);
        const std::int32_t handle = ox::createJob(request);
        ox::Job& job = *ox::findJob(handle);
        int errors = ox::startDocument(job, "bench", "") != ox::kOk;
        // The frame is 16000 by 12000, four to three like the photograph; the other libraries draw
        // with the same proportions.
        errors += ox::drawFreeImage(job, {1000, 1000, 17000, 13000}, 0, 2, path) != ox::kOk;
        errors += ox::endPage(job) != ox::kOk;
        errors += ox::endDocument(job) != ox::kOk;
        errors += ox::closeJob(handle) != ox::kOk;
        // writePages sees only the file, so a failed step is reported by removing it.
        if (errors > 0) platform::deleteFile(document);
    });
}

void Haru(benchmark::State& state) {
    writePages(state, true, [](const std::string& path, const std::string& file) {
        HPDF_Doc document = HPDF_New(nullptr, nullptr);
        HPDF_Page page = HPDF_AddPage(document);
        HPDF_Image image = HPDF_LoadJpegImageFromFile(document, path.c_str());
        HPDF_Page_DrawImage(page, image, 50, 400, 400, 300);
        HPDF_SaveToFile(document, file.c_str());
        HPDF_Free(document);
    });
}

void Qt(benchmark::State& state) {
    // Count and arguments are static because Qt keeps referring to them for as long as the
    // application object lives.
    static int count = 1;
    static char name[] = "bench", *arguments[] = {name, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    static const QGuiApplication application(count, arguments);
    writePages(state, true, [](const std::string& path, const std::string& document) {
        QPdfWriter writer(QString::fromStdString(document));
        // Declared after the writer and so destroyed before it: the painter ends the page, then
        // the writer closes the file. The document is whole when the function returns.
        QPainter painter(&writer);
        painter.drawImage(QRect(500, 500, 4000, 3000), QImage(QString::fromStdString(path)));
    });
}

BENCHMARK_CAPTURE(Engine, newOne, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Engine, knownOne, false)->Unit(benchmark::kMillisecond);
BENCHMARK(Haru)->Unit(benchmark::kMillisecond);
BENCHMARK(Qt)->Unit(benchmark::kMillisecond);

}  // namespace
