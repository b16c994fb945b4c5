// Writes PDF documents of A4 pages again and again, by this system, cairo and libharu. A benchmark
// gives what is on the pages.
#pragma once

#include <benchmark/benchmark.h>
#include <cairo-ft.h>
#include <cairo-pdf.h>
#include <hpdf.h>

#include <string>

#include "engine/api/draw_form.h"
#include "engine/job/job_context.h"
#include "engine/pdf/pdf_writer.h"
#include "tests/support/test_job.h"

namespace bench {

// Three templates, one for each PDF library, write a whole document in every round and report its
// size. The benchmark passes a callable for the content; the templates do the rest, from creating
// the document to freeing it. No document goes to disk: this system copies it to memory, cairo
// hands it to a callback and libharu keeps it in a stream. Cairo and embedding libharu read their
// font from this file.
constexpr char kFontFile[] = "/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf";

// Shown beside the times, so that a fast result can be weighed against a larger file. It is the
// size of the last document.
inline void report(benchmark::State& state, std::size_t size) {
    state.counters["pdfBytes"] = static_cast<double>(size);
}

// fill(job, page) gives the fields of a page their values and returns how many failed.
template <class Fill>
void writeForms(benchmark::State& state, const std::string& form, bool embedded, Fill fill) {
    ox::FormRequest request;
    request.path = form;
    ox::JobRequest kind;
    kind.kind = static_cast<std::int32_t>(ox::OutputKind::kPdf);
    std::size_t size = 0;
    for (auto _ : state) {
        const std::int32_t handle = ox::createJob(kind);
        // The reference holds only until closeJob, so everything that needs the job, the copying
        // included, comes before that.
        ox::Job& job = *ox::findJob(handle);
        if (embedded) job.pdfWriter->embedFont(job.view.targetDc, "*");
        // Failures are counted and the steps go on, so the job is closed even after an error and
        // the round is marked only then.
        int errors = ox::setForm(job, request) != ox::kOk;
        errors += ox::startDocument(job, "bench", "") != ox::kOk;
        for (std::int64_t page = 0; page < state.range(0); ++page) {
            errors += fill(job, page);
            errors += ox::drawForm(job, 1) != ox::kOk;
            errors += ox::endPage(job) != ox::kOk;
        }
        errors += ox::endDocument(job) != ox::kOk;
        // The document must be ended before its size is asked for, and the size gives the buffer
        // that copyDocument fills.
        std::string document(static_cast<std::size_t>(ox::documentSize(job)), '\0');
        errors += ox::copyDocument(job, document.data()) != ox::kOk;
        ox::closeJob(handle);
        size = document.size();
        if (errors > 0) state.SkipWithError("not written");
    }
    report(state, size);
}

// draw(cairo) draws and shows all pages of one document in black lines of 0.7 points.
template <class Draw>
void writeByCairo(benchmark::State& state, double fontSize, Draw draw) {
    // The font file is opened once, outside the timed loop; only the cairo objects are made anew
    // for each document.
    FT_Library library = nullptr;
    FT_Face file = nullptr;
    FT_Init_FreeType(&library);
    FT_New_Face(library, kFontFile, 0, &file);
    std::size_t size = 0;
    for (auto _ : state) {
        // The callback adds to this, so without the reset the sizes of all rounds would be summed.
        size = 0;
        // Cairo hands over the document piece by piece. The bytes are counted and dropped, so
        // neither memory nor disk for them is part of the time.
        const auto count = [](void* total, const unsigned char*, unsigned length) {
            *static_cast<std::size_t*>(total) += length;
            return CAIRO_STATUS_SUCCESS;
        };
        cairo_surface_t* surface = cairo_pdf_surface_create_for_stream(count, &size, 595, 842);
        cairo_font_face_t* face = cairo_ft_font_face_create_for_ft_face(file, 0);
        cairo_t* cairo = cairo_create(surface);
        cairo_set_font_face(cairo, face);
        cairo_set_font_size(cairo, fontSize);
        cairo_set_line_width(cairo, 0.7);
        draw(cairo);
        cairo_destroy(cairo);
        cairo_font_face_destroy(face);
        // Finishing writes what is left of the document to the callback; the size is complete only
        // after it.
        cairo_surface_finish(surface);
        cairo_surface_destroy(surface);
    }
    FT_Done_Face(file);
    FT_Done_FreeType(library);
    report(state, size);
}

// draw(document, font) adds all pages of one document.
template <class Draw>
void writeByHaru(benchmark::State& state, bool embedded, Draw draw) {
    std::size_t size = 0;
    for (auto _ : state) {
        HPDF_Doc document = HPDF_New(nullptr, nullptr);
        HPDF_SetCompressionMode(document, HPDF_COMP_ALL);
        HPDF_Font font = nullptr;
        // The two fonts take different bytes: the embedded one expects UTF-8, the other the
        // double-byte text of 90ms-RKSJ-H. draw must choose its texts to match. In both cases the
        // encodings are registered before the font is asked for.
        if (embedded) {
            HPDF_UseUTFEncodings(document);
            font = HPDF_GetFont(document, HPDF_LoadTTFontFromFile(document, kFontFile, HPDF_TRUE),
                                "UTF-8");
        } else {
            HPDF_UseJPFonts(document);
            HPDF_UseJPEncodings(document);
            font = HPDF_GetFont(document, "MS-Gothic", "90ms-RKSJ-H");
        }
        draw(document, font);
        if (HPDF_SaveToStream(document) != HPDF_OK) state.SkipWithError("not written");
        // The stream belongs to the document, so its size is read before the document is freed.
        size = HPDF_GetStreamSize(document);
        HPDF_Free(document);
    }
    report(state, size);
}

}  // namespace bench
