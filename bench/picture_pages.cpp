// Pages of a thousand cells with a logo and a photograph, as PDF: one page in a document of its own
// or a hundred in one. This system fills in a form and finds the pictures by their names on each
// page; libharu, cairo and Qt are given the same texts and rules, and load the pictures once.
#include <QBuffer>
#include <QGuiApplication>
#include <QPainter>
#include <QPdfWriter>
#include <cmath>
#include <string>
#include <vector>

#include "bench/pdf_documents.h"
#include "engine/api/field_setters.h"
#include "engine/job/page_encoder.h"
#include "engine/output/device.h"
#include "tests/support/temp_folder.h"

namespace {

// 20 columns by 50 rows make the thousand cells; all four programs loop over these two, so a
// change reaches each of them alike.
constexpr int kColumns = 20, kRows = 50;

// In points from the top left corner of the page.
constexpr int kLeft = 40, kTop = 180, kColumnWidth = 25, kRowHeight = 12, kFontSize = 7;
struct Place {
    int x, y, width, height;
};
// Width and height count pixels, the place counts points. Both keep their proportions: 640 by 200
// shrinks by 0.3 to 192 by 60, 800 by 600 by 0.225 to 180 by 135.
struct Picture {
    const char* name;
    int width, height;
    Place place;
};
// The position in this list is the picture's number for fileOf. pixelsOf tells the logo by its
// width, so no other picture may be 640 wide.
constexpr Picture kPictures[] = {{"logo", 640, 200, {40, 40, 192, 60}},
                                 {"photo", 800, 600, {380, 30, 180, 135}}};

// The values serve as an index in fileOf, so their order must be the one in which the files are
// written there.
enum class Format { kPng, kJpeg };

// A logo has few colours and smooth edges, a photograph another colour at each pixel.
std::vector<std::uint8_t> pixelsOf(const Picture& picture) {
    const auto stride = static_cast<std::size_t>(ox::dib24Stride(picture.width));
    std::vector<std::uint8_t> bits(stride * picture.height);
    // A fixed seed gives the same photograph, and so files of the same size, in every run.
    std::uint32_t noise = 1;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            std::uint8_t* pixel = &bits[stride * y + std::size_t{3} * x];
            if (picture.width == kPictures[0].width) {
                // Discs of radius 40 repeat every 100 pixels. The distance beyond the rim, cut to
                // 0 to 1, is the share of white: at 40.5 from the centre it is 0.5 and gives 127,
                // which makes the smooth edge.
                const double edge = std::hypot(x % 100 - 50, y % 100 - 50) - 40;
                const auto share = static_cast<std::uint8_t>(std::clamp(edge, 0.0, 1.0) * 255);
                // The lower limits are the colour of the disc: inside, where share is 0, the bytes
                // are 0x90, 0x40 and 0; outside all three are 255.
                pixel[0] = std::max<std::uint8_t>(share, 0x90);
                pixel[1] = std::max<std::uint8_t>(share, 0x40);
                pixel[2] = share;
                continue;
            }
            noise = noise * 1664525 + 1013904223;
            // Waves of a different length for each colour, plus three bits of noise. The sum stays
            // between 120 - 90 = 30 and 120 + 90 + 7 = 217, so the cast to a byte loses nothing
            // but the fraction.
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<std::uint8_t>(
                    120 + 90 * std::sin(x * 0.01 * (i + 1)) * std::cos(y * 0.013) +
                    (noise >> (24 + i) & 7));
        }
    return bits;
}

// The files lie on the disk as long as the program runs.
const std::string& fileOf(Format format, int picture) {
    // Has to stand before paths, whose initialiser writes into this folder. Both are made at the
    // first call; later calls only pick a name.
    static const ox::test::TempFolder folder;
    static const auto paths = [] {
        std::vector<std::string> made;
        for (const Format format : {Format::kPng, Format::kJpeg})
            for (const Picture& picture : kPictures) {
                const auto bits = pixelsOf(picture);
                const ox::PagePixels pixels{picture.width, picture.height, bits};
                const bool png = format == Format::kPng;
                made.push_back(folder.path() + '/' + picture.name + (png ? ".png" : ".jpg"));
                platform::replaceFile(
                    made.back(), png ? ox::encodePng(pixels) : ox::encodeJpeg(pixels, 90, false));
            }
        return made;
    }();
    // All pictures of one format lie together: the photograph as JPEG is 1 * 2 + 1, the fourth
    // path.
    return paths[static_cast<std::size_t>(format) * std::size(kPictures) + picture];
}

// The same page, row and column give the same text to every program. Page 1, row 2, column 3 is
// 7919 + 1262 + 291 = 9472; the remainder keeps it to five digits at most, without leading zeros.
std::string cell(std::int64_t page, int row, int column) {
    return std::to_string((page * 7919 + row * 631 + column * 97) % 100000);
}

ox::test::FormWriter formWith(Format format) {
    // The form wants twentieths of a point, counted from the margin. The margin is therefore taken
    // off positions but not off sizes: the logo's x is 40 * 20 - 567 = 233, its width 192 * 20 =
    // 3840.
    constexpr int kTwips = 20;
    constexpr int kMargin = 567;
    ox::test::FormWriter form;
    const int font = form.addFont("IPAGothic");
    ox::test::FormPage& page = form.addPage();
    for (int i = 0; i < std::ssize(kPictures); ++i) {
        const Place& at = kPictures[i].place;
        page.big(at.x * kTwips - kMargin, at.y * kTwips - kMargin, at.width * kTwips,
                 at.height * kTwips, 12, true,
                 std::string(kPictures[i].name) + "\t2\t0\t" + fileOf(format, i));
    }
    // One string with tabs describes the grid: its name, by which Engine fills it, the number of
    // columns and rows, then five entries for each column, of which the second is the width, 25 *
    // 20 = 500.
    std::string grid = "cells\t" + std::to_string(kColumns) + '\t' + std::to_string(kRows);
    for (int i = 0; i < kColumns; ++i)
        grid += "\t&&&&&&\t" + std::to_string(kColumnWidth * kTwips) + "\t0\t0\t0";
    page.grid(kLeft * kTwips - kMargin, kTop * kTwips - kMargin, kColumns * kColumnWidth * kTwips,
              kRows * kRowHeight * kTwips, font, kFontSize * 10, grid + "\t1\t1\t1");
    return form;
}

// The form is written before the measuring starts, and the folder has to outlive writeForms, which
// is given the path. The callback fills one page and returns how many rows were refused.
void Engine(benchmark::State& state, Format format, bool embedded) {
    const ox::test::TempFolder folder;
    const std::string form = folder.path() + "/form.oxf";
    formWith(format).save(form);
    bench::writeForms(state, form, embedded, [](ox::Job& job, std::int64_t page) {
        int errors = 0;
        for (int row = 0; row < kRows; ++row) {
            // A row goes in as one text with commas between the cells, as in 0,97,194 for the
            // start of page 0. Cells hold digits only, so none can be split by mistake.
            std::string cells = cell(page, row, 0);
            for (int i = 1; i < kColumns; ++i) cells += ',' + cell(page, row, i);
            // Rows count from 1 here. The comparison binds before the addition, so each refused
            // row adds one.
            errors += ox::setFieldGrid(job, "cells", row + 1, cells) != ox::kOk;
        }
        return errors;
    });
}

void Haru(benchmark::State& state, Format format, bool embedded) {
    bench::writeByHaru(state, embedded, [&](HPDF_Doc document, HPDF_Font font) {
        // Loaded once for the document and drawn on each of its pages. The images belong to the
        // document and are not released here.
        HPDF_Image images[std::size(kPictures)];
        for (int i = 0; i < std::ssize(kPictures); ++i)
            images[i] =
                (format == Format::kPng ? HPDF_LoadPngImageFromFile : HPDF_LoadJpegImageFromFile)(
                    document, fileOf(format, i).c_str());
        for (std::int64_t number = 0; number < state.range(0); ++number) {
            HPDF_Page page = HPDF_AddPage(document);
            HPDF_Page_SetWidth(page, 595);
            HPDF_Page_SetHeight(page, 842);
            for (int i = 0; i < std::ssize(kPictures); ++i) {
                const Place& at = kPictures[i].place;
                // PDF counts y upwards from the bottom and places an image by its lower left
                // corner: the logo lands at 842 - 40 - 60 = 742.
                HPDF_Page_DrawImage(page, images[i], at.x, 842 - at.y - at.height, at.width,
                                    at.height);
            }
            HPDF_Page_SetLineWidth(page, 0.7F);
            // One line more than there are rows, so that the last row is closed too; the columns
            // below do the same.
            for (int row = 0; row <= kRows; ++row) {
                HPDF_Page_MoveTo(page, kLeft, 842 - kTop - row * kRowHeight);
                HPDF_Page_LineTo(page, kLeft + kColumns * kColumnWidth,
                                 842 - kTop - row * kRowHeight);
                HPDF_Page_Stroke(page);
            }
            for (int i = 0; i <= kColumns; ++i) {
                HPDF_Page_MoveTo(page, kLeft + i * kColumnWidth, 842 - kTop);
                HPDF_Page_LineTo(page, kLeft + i * kColumnWidth, 842 - kTop - kRows * kRowHeight);
                HPDF_Page_Stroke(page);
            }
            HPDF_Page_SetFontAndSize(page, font, kFontSize);
            // libharu refuses paths and images inside a text object, so pictures and lines have to
            // be finished before this.
            HPDF_Page_BeginText(page);
            // The baseline lies 9 points below the top of a cell 12 high, which leaves 3 for what
            // hangs below it. The first row is written at 842 - 180 - 9 = 653.
            for (int row = 0; row < kRows; ++row)
                for (int i = 0; i < kColumns; ++i)
                    HPDF_Page_TextOut(page, kLeft + i * kColumnWidth,
                                      842 - kTop - row * kRowHeight - 9,
                                      cell(number, row, i).c_str());
            HPDF_Page_EndText(page);
        }
    });
}

// The caller owns the surface and has to destroy it.
cairo_surface_t* cairoPicture(Format format, int picture) {
    const std::string& path = fileOf(format, picture);
    if (format == Format::kPng) return cairo_image_surface_create_from_png(path.c_str());
    // A PDF takes the file as it is; the surface only says how large it is.
    const Picture& size = kPictures[picture];
    cairo_surface_t* surface =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, size.width, size.height);
    // cairo keeps the pointer and makes no copy, so the bytes live on the heap until the callback
    // below deletes them, when the surface lets go of its data.
    auto* file = new std::vector<std::uint8_t>(*platform::readFile(path));
    cairo_surface_set_mime_data(
        surface, CAIRO_MIME_TYPE_JPEG, file->data(), file->size(),
        [](void* data) { delete static_cast<std::vector<std::uint8_t>*>(data); }, file);
    return surface;
}

void Cairo(benchmark::State& state, Format format) {
    bench::writeByCairo(state, kFontSize, [&](cairo_t* cairo) {
        cairo_surface_t* images[std::size(kPictures)];
        for (int i = 0; i < std::ssize(kPictures); ++i) images[i] = cairoPicture(format, i);
        for (std::int64_t page = 0; page < state.range(0); ++page) {
            for (int i = 0; i < std::ssize(kPictures); ++i) {
                const Place& at = kPictures[i].place;
                cairo_save(cairo);
                cairo_translate(cairo, at.x, at.y);
                // A pixel of the surface would be a whole point; 192 / 640 = 0.3 brings the logo
                // to its place. Without the cast the integer division would give 0.
                cairo_scale(cairo, double(at.width) / kPictures[i].width,
                            double(at.height) / kPictures[i].height);
                // A source is fixed in the coordinates that hold when it is set, so this has to
                // follow the translation and the scaling.
                cairo_set_source_surface(cairo, images[i], 0, 0);
                cairo_paint(cairo);
                cairo_restore(cairo);
            }
            cairo_set_source_rgb(cairo, 0, 0, 0);
            for (int row = 0; row <= kRows; ++row) {
                cairo_move_to(cairo, kLeft, kTop + row * kRowHeight);
                cairo_rel_line_to(cairo, kColumns * kColumnWidth, 0);
                cairo_stroke(cairo);
            }
            for (int i = 0; i <= kColumns; ++i) {
                cairo_move_to(cairo, kLeft + i * kColumnWidth, kTop);
                cairo_rel_line_to(cairo, 0, kRows * kRowHeight);
                cairo_stroke(cairo);
            }
            for (int row = 0; row < kRows; ++row)
                for (int i = 0; i < kColumns; ++i) {
                    cairo_move_to(cairo, kLeft + i * kColumnWidth, kTop + row * kRowHeight + 9);
                    cairo_show_text(cairo, cell(page, row, i).c_str());
                }
            cairo_show_page(cairo);
        }
        for (cairo_surface_t* image : images) cairo_surface_destroy(image);
    });
}

// Texts need an application object, and there may be just one in a process, so all benchmarks of
// Qt share it. It keeps references to count and arguments, which are static for that reason. The
// platform is set before it is built, and a value already in the environment stays.
void startQt() {
    static int count = 1;
    static char name[] = "bench", *arguments[] = {name, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    static const QGuiApplication application(count, arguments);
}

void Qt(benchmark::State& state, Format format) {
    startQt();
    std::size_t size = 0;
    for (auto _ : state) {
        QBuffer document;
        document.open(QIODevice::WriteOnly);
        {
            // Painter and writer end with this block, the painter first as it was declared last.
            // That completes the PDF, so the size may be read only after it.
            QPdfWriter writer(&document);
            // At 72 dots to the inch a unit is a point, and without margins the origin is the
            // corner of the page, so the constants serve unchanged.
            writer.setResolution(72);
            writer.setPageSize(QPageSize(QPageSize::A4));
            writer.setPageMargins({});
            QPainter painter(&writer);
            std::vector<QImage> images;
            for (int i = 0; i < std::ssize(kPictures); ++i)
                images.emplace_back(QString::fromStdString(fileOf(format, i)));
            QFont font("IPAGothic");
            font.setPointSize(kFontSize);
            painter.setFont(font);
            // The function's own name hides the namespace, hence the leading colons. The pen
            // colours the texts as well as the lines.
            painter.setPen(QPen(::Qt::black, 0.7));
            for (std::int64_t page = 0; page < state.range(0); ++page) {
                // The writer begins with a page of its own; a call for the first one would leave
                // an empty page in front.
                if (page > 0) writer.newPage();
                for (int i = 0; i < std::ssize(kPictures); ++i) {
                    const Place& at = kPictures[i].place;
                    painter.drawImage(QRect(at.x, at.y, at.width, at.height), images[i]);
                }
                for (int row = 0; row <= kRows; ++row)
                    painter.drawLine(kLeft, kTop + row * kRowHeight,
                                     kLeft + kColumns * kColumnWidth, kTop + row * kRowHeight);
                for (int i = 0; i <= kColumns; ++i)
                    painter.drawLine(kLeft + i * kColumnWidth, kTop, kLeft + i * kColumnWidth,
                                     kTop + kRows * kRowHeight);
                for (int row = 0; row < kRows; ++row)
                    for (int i = 0; i < kColumns; ++i)
                        painter.drawText(kLeft + i * kColumnWidth, kTop + row * kRowHeight + 9,
                                         QString::fromStdString(cell(page, row, i)));
            }
        }
        size = static_cast<std::size_t>(document.size());
    }
    bench::report(state, size);
}

// The argument is the number of pages, which the functions read as state.range(0).
#define PAGES(...) BENCHMARK_CAPTURE(__VA_ARGS__)->Arg(1)->Arg(100)->Unit(benchmark::kMillisecond)
PAGES(Engine, png, Format::kPng, false);
PAGES(Haru, png, Format::kPng, false);
PAGES(Engine, pngEmbedded, Format::kPng, true);
PAGES(Haru, pngEmbedded, Format::kPng, true);
PAGES(Cairo, pngEmbedded, Format::kPng);
PAGES(Qt, pngEmbedded, Format::kPng);
PAGES(Engine, jpeg, Format::kJpeg, false);
PAGES(Haru, jpeg, Format::kJpeg, false);
PAGES(Engine, jpegEmbedded, Format::kJpeg, true);
PAGES(Haru, jpegEmbedded, Format::kJpeg, true);
PAGES(Cairo, jpegEmbedded, Format::kJpeg);
PAGES(Qt, jpegEmbedded, Format::kJpeg);

}  // namespace
