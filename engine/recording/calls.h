// The calls of the runtime interface that a report document records. Each is one struct, used at
// the exported call, by the recorder and by the player:
//
//   kKind  its number in the document
//   block  its fields in the order of the document, see call_block.h
//   run    does it
//   check  where a recording job must not draw: what it refuses, and else leaves open a page. A
//   call
//          without one runs on a recording job too, which has no device to draw on.
//
// Texts are in code page 932, lengths in 0.01 mm. A new kind is one struct here and its name in
// RecordedCalls.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>

#include "engine/api/draw_form.h"
#include "engine/api/field_setters.h"
#include "engine/api/free_charts.h"
#include "engine/api/free_pictures.h"
#include "engine/api/free_shapes.h"
#include "engine/api/free_text.h"
#include "engine/barcode/barcode.h"
#include "engine/job/job_context.h"
#include "engine/job/job_form.h"
#include "engine/job/job_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/job/settings.h"
#include "engine/recording/byte_coders.h"

namespace ox {

// Calls that stand for themselves.
template <std::uint16_t kind>
struct PlainCall {
    static constexpr std::uint16_t kKind = kind;
    static void block(auto&, auto&) {}
};

// Values of fields.

struct SetFieldText {
    static constexpr std::uint16_t kKind = 1;
    std::string_view name;
    std::string_view text;

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.text); }
    std::int32_t run(OutputContext& job) const { return setFieldText(job, name, text); }
};

struct SetFieldGrid {
    static constexpr std::uint16_t kKind = 2;
    std::string_view name;
    std::int32_t row = 0;
    std::string_view text;

    static void block(auto& call, auto& b) {
        b.text(call.name), b.int16(call.row), b.text(call.text);
    }
    std::int32_t run(OutputContext& job) const { return setFieldGrid(job, name, row, text); }
};

struct SetFieldTextW {
    static constexpr std::uint16_t kKind = 43;
    std::u16string name;
    std::u16string text;

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.text); }
    std::int32_t run(OutputContext& job) const { return setFieldTextW(job, name, text); }
};

struct SetFieldGridW {
    static constexpr std::uint16_t kKind = 44;
    std::u16string name;
    std::int32_t row = 0;
    std::u16string text;

    static void block(auto& call, auto& b) {
        b.text(call.name), b.int16(call.row), b.text(call.text);
    }
    std::int32_t run(OutputContext& job) const { return setFieldGridW(job, name, row, text); }
};

struct SetFieldBarcode {
    static constexpr std::uint16_t kKind = 3;
    std::string_view name;
    std::string_view data;

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.data); }
    std::int32_t run(OutputContext& job) const { return setFieldBarcode(job, name, data); }
};

struct SetFieldGraph {
    static constexpr std::uint16_t kKind = 5;
    std::string_view name;
    std::string_view data;

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.data); }
    std::int32_t run(OutputContext& job) const { return setFieldGraph(job, name, data); }
    bool hasValue() const { return !data.empty(); }
    SetFieldGraph withoutValue() const { return {name, {}}; }
};

// A picture is a file of this machine when it is set, and a picture of the document when it is
// played.
struct SetFieldImage {
    static constexpr std::uint16_t kKind = 4;
    std::string_view name;
    std::string_view picture;  // empty: none

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.picture); }
    std::int32_t run(OutputContext& job) const { return setFieldImage(job, name, picture); }
    bool hasValue() const { return !picture.empty(); }
    SetFieldImage withoutValue() const { return {name, {}}; }
};

struct SetFieldImageData {
    static constexpr std::uint16_t kKind = 47;
    std::string_view name;
    std::string_view picture;  // once it is recorded
    ByteView data;

    static void block(auto& call, auto& b) { b.text(call.name), b.text(call.picture); }
    std::int32_t run(OutputContext& job) const {
        return picture.empty() ? setFieldImageData(job, name, data)
                               : setFieldImage(job, name, picture);
    }
};

struct SetFieldLong {
    static constexpr std::uint16_t kKind = 31;
    std::string_view name;
    std::int32_t key = 0;
    std::int32_t value = 0;

    static void block(auto& call, auto& b) {
        b.text(call.name), b.int16(call.key), b.int32(call.value);
    }
    std::int32_t run(OutputContext& job) const { return setFieldLong(job, name, key, value); }
};

// Settings.

struct SetLong {
    static constexpr std::uint16_t kKind = 6;
    std::int32_t key = 0;
    std::int32_t value = 0;

    static void block(auto& call, auto& b) { b.int16(call.key), b.gap(2), b.int32(call.value); }
    std::int32_t run(Job& job) const { return setLong(job, key, value); }
};

struct SetString {
    static constexpr std::uint16_t kKind = 7;
    std::int32_t key = 0;
    std::string_view text;

    static void block(auto& call, auto& b) { b.int16(call.key), b.text(call.text); }
    std::int32_t run(Job& job) const { return setString(job, key, text); }
};

struct SetStringW {
    static constexpr std::uint16_t kKind = 41;
    std::int32_t key = 0;
    std::u16string text;

    static void block(auto& call, auto& b) { b.int16(call.key), b.text(call.text); }
    std::int32_t run(Job& job) const { return setStringW(job, key, text); }
};

struct SetFont {
    static constexpr std::uint16_t kKind = 10;
    std::string_view face;
    std::int32_t size = 0;
    std::int32_t italic = 0;
    std::int32_t bold = 0;
    std::int32_t widthPercent = 100;
    std::int32_t angle = 0;

    static void block(auto& call, auto& b) {
        b.text(call.face), b.int16(call.size), b.int16(call.italic), b.int16(call.bold);
        b.int16(call.widthPercent), b.int16(call.angle);
    }
    std::int32_t run(Job& job) const {
        return setFreeFont(job, {std::string(face), size, bold, italic, widthPercent, angle});
    }
};

// The document and its pages.

using BeginJob = PlainCall<11>;
using CloseJob = PlainCall<13>;

struct FormCall {
    std::int32_t form = 0;  // its number in the document, once it is recorded
    std::int32_t page = 1;
    std::string_view pageKey;
    std::int32_t zoom = 100;  // no reader uses it
    std::int32_t offsetX = 0;
    std::int32_t offsetY = 0;
    std::string_view path;

    static void block(auto& call, auto& b) {
        b.int16(call.form), b.int16(call.page), b.text(call.pageKey), b.int16(call.zoom);
        b.place(call.offsetX), b.place(call.offsetY);
    }
    std::int32_t run(Job& job) const {
        const std::string number = std::to_string(form);
        return setForm(
            job, {form ? std::string_view(number) : path, page, pageKey, zoom, offsetX, offsetY});
    }
};
struct SetForm : FormCall {
    static constexpr std::uint16_t kKind = 14;
};
// Names the form of the sections that follow, and loads none of it. 0: there is no form from here
// on.
struct SetSectionForm : FormCall {
    static constexpr std::uint16_t kKind = 50;
};

struct SetSection {
    static constexpr std::uint16_t kKind = 45;
    std::string_view name;

    static void block(auto& call, auto& b) { b.text(call.name); }
    std::int32_t run(Job& job) const { return setSection(job, name); }
};

struct SetDevMode {
    static constexpr std::uint16_t kKind = 15;
    std::int32_t file = 0;  // of settings: its number among the forms
    std::int32_t mode = 1;
    std::string_view printer;
    std::string_view settings;

    static void block(auto& call, auto& b) {
        b.int16(call.file), b.int16(call.mode), b.text(call.printer), b.text(call.settings);
    }
    std::int32_t run(Job& job) const {
        constexpr std::int32_t kForThisJob = 1;
        return choosePrinter(job, {printer, settings, {}, mode != kForThisJob});
    }
};

struct StartDoc {
    static constexpr std::uint16_t kKind = 17;
    std::string_view name;
    std::string_view outputFile;  // not recorded

    static void block(auto& call, auto& b) { b.text(call.name); }
    std::int32_t run(Job& job) const { return startDocument(job, name, outputFile); }
};

struct EndPage : PlainCall<18> {
    std::int32_t run(Job& job) const { return endPage(job); }
};
struct EndDoc : PlainCall<19> {
    std::int32_t run(Job& job) const { return endDocument(job); }
};
struct AbortDoc : PlainCall<20> {
    std::int32_t run(Job& job) const { return abortDocument(job); }
};

struct DrawForm {
    static constexpr std::uint16_t kKind = 21;
    std::int32_t mode = 1;

    static void block(auto& call, auto& b) { b.int16(call.mode); }
    std::int32_t run(Job& job) const { return drawForm(job, mode); }
};

struct DrawSection {
    static constexpr std::uint16_t kKind = 46;
    std::int32_t mode = 1;

    static void block(auto& call, auto& b) { b.int32(call.mode); }
    std::int32_t run(Job& job) const { return drawSection(job, mode); }
};

// Free drawing.

void blockOf(auto& box, auto& b) {
    b.place(box.sx), b.place(box.sy), b.place(box.ex), b.place(box.ey);
}

struct DrawLine {
    static constexpr std::uint16_t kKind = 22;
    FreeBox line;

    static void block(auto& call, auto& b) { blockOf(call.line, b); }
    std::int32_t check(Job& job) const { return openPageToDraw(job); }
    std::int32_t run(Job& job) const { return drawFreeLine(job, line); }
};

struct DrawBox {
    static constexpr std::uint16_t kKind = 23;
    FreeBox box;
    std::int32_t radius = 0;
    std::int32_t corners = 0;

    static void block(auto& call, auto& b) {
        blockOf(call.box, b), b.place(call.radius), b.int16(call.corners), b.gap(2);
    }
    std::int32_t check(Job& job) const { return openPageToDraw(job); }
    std::int32_t run(Job& job) const {
        return drawFreeBox(job, box, radius, corners, FreeStyle::kPlain);
    }
};

struct DrawEllipse {
    static constexpr std::uint16_t kKind = 24;
    FreeBox box;

    static void block(auto& call, auto& b) { blockOf(call.box, b); }
    std::int32_t check(Job& job) const { return openPageToDraw(job); }
    std::int32_t run(Job& job) const { return drawFreeEllipse(job, box, FreeStyle::kPlain); }
};

struct DrawArc {
    static constexpr std::uint16_t kKind = 25;
    FreeBox box;
    FreeBox rays;  // through its two points
    std::int32_t mode = 1;

    static void block(auto& call, auto& b) {
        blockOf(call.box, b), blockOf(call.rays, b), b.int16(call.mode), b.gap(2);
    }
    std::int32_t check(Job& job) const { return checkFreeArc(job, mode); }
    std::int32_t run(Job& job) const {
        return drawFreeArc(job, box, {rays.sx, rays.sy}, {rays.ex, rays.ey}, mode);
    }
};

struct DrawPolygon {
    static constexpr std::uint16_t kKind = 26;
    std::int32_t close = 0;
    std::int32_t mode = 1;
    std::string_view points;

    static void block(auto& call, auto& b) {
        b.int16(call.close), b.int16(call.mode), b.text(call.points);
    }
    std::int32_t check(Job& job) const { return checkFreePolygon(job, close, mode, points); }
    std::int32_t run(Job& job) const { return drawFreePolygon(job, close, mode, points); }
};

struct ImageCall {
    FreeBox box;
    std::int32_t dpi = 0;
    std::int32_t mode = 1;
    std::string_view picture;  // as of a field

    static void block(auto& call, auto& b) {
        blockOf(call.box, b), b.int32(call.dpi), b.int16(call.mode), b.text(call.picture);
    }
    std::int32_t check(Job& job) const { return checkFreeImage(job, box, dpi, mode); }
};
struct DrawImage : ImageCall {
    static constexpr std::uint16_t kKind = 27;
    std::int32_t run(Job& job) const { return drawFreeImage(job, box, dpi, mode, picture); }
};
struct DrawImageData : ImageCall {
    static constexpr std::uint16_t kKind = 48;
    ByteView data;
    std::int32_t run(Job& job) const {
        return picture.empty() ? drawFreeImageData(job, box, dpi, mode, data)
                               : drawFreeImage(job, box, dpi, mode, picture);
    }
};

struct FreeTextCall {
    FreeBox box;
    FreeTextFormat format;

    static void block(auto& call, auto& b) {
        auto& format = call.format;
        blockOf(call.box, b), b.int16(format.charPitch), b.int16(format.linePitch);
        b.int16(format.align), b.int16(format.direction), b.int16(format.lineFeed);
        b.int16(format.kinsoku), b.int16(format.wordWrap), b.text(call.text);
    }
    std::int32_t check(Job& job) const { return checkFreeText(job, format); }
};
struct DrawText : FreeTextCall {
    static constexpr std::uint16_t kKind = 28;
    std::string_view text;
    std::int32_t run(Job& job) const;
};
struct DrawTextW : FreeTextCall {
    static constexpr std::uint16_t kKind = 42;
    std::u16string text;
    std::int32_t run(Job& job) const {
        return drawFreeText(job, box, format, text, TextSource::kUnits);
    }
};

struct DrawGraph {
    static constexpr std::uint16_t kKind = 29;
    GraphRequest graph;

    static void block(auto& call, auto& b) {
        auto& graph = call.graph;
        b.int16(graph.kind), b.gap(2), b.place(graph.x), b.place(graph.y), b.place(graph.width);
        b.place(graph.height), b.text(graph.data), b.text(graph.fontInfo), b.text(graph.numInfo);
        b.text(graph.info1), b.text(graph.info2), b.gap(2);
    }
    std::int32_t check(Job& job) const { return tryGraph(job, graph); }
    std::int32_t run(Job& job) const { return drawGraph(job, graph); }
};

struct DrawBarcode {
    static constexpr std::uint16_t kKind = 30;
    std::int32_t sx = 0;
    std::int32_t sy = 0;
    std::int32_t barHeight = 0;
    std::string_view barSize;
    std::int32_t charGap = 0;
    std::int32_t kind = 0;
    std::int32_t checkDigit = 0;
    std::int32_t angle = 0;
    std::string_view data;
    std::string* readable = nullptr;  // receives the symbol's text

    static void block(auto& call, auto& b) {
        b.place(call.sx), b.place(call.sy), b.place(call.barHeight), b.text(call.barSize);
        b.int16(call.charGap), b.int16(call.kind), b.int16(call.checkDigit), b.int16(call.angle);
        b.text(call.data);
    }
    std::int32_t check(Job& job) const;  // the data of one-dimensional kinds
    std::int32_t run(Job& job) const;
    std::int32_t measure(Job& job) const { return draw(job, false); }  // gives the text alone

  private:
    std::int32_t draw(Job& job, bool paints) const;
};

using RecordedCalls =
    std::tuple<SetFieldText, SetFieldGrid, SetFieldBarcode, SetFieldImage, SetFieldGraph, SetLong,
               SetString, SetFont, BeginJob, CloseJob, SetForm, SetDevMode, StartDoc, EndPage,
               EndDoc, AbortDoc, DrawForm, DrawLine, DrawBox, DrawEllipse, DrawArc, DrawPolygon,
               DrawImage, DrawText, DrawGraph, DrawBarcode, SetFieldLong, SetStringW, DrawTextW,
               SetFieldTextW, SetFieldGridW, SetSection, DrawSection, SetFieldImageData,
               DrawImageData, SetSectionForm>;

}  // namespace ox
