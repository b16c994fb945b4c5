// Members that draw and fill the page.
#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "engine/api/field_setters.h"
#include "engine/form/error_codes.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "include/oxrapi101.h"

using namespace ox::controls;
using enum PrintingError;

namespace {

// The CharacterSet at which every text that asks goesWide() takes the wide route.
constexpr int kUnicode = 1;

// What code page 932 lacks would become "?" on its way, whatever the host has set.
bool goesWide(const PrintingControl& d, const QString& text) {
    // Either condition is enough: with kUnicode the text is not looked at, otherwise its marked
    // form decides.
    return d.settings.CharacterSet == kUnicode || platform::utf8OfMarked(marked(text)).has_value();
}

QString endCellsAtZeros(const QString& cells, char separator) {
    return QString::fromStdU16String(ox::endCellsAtZeros(cells.toStdU16String(), separator));
}

// The text of a barcode has a check digit and its start and stop characters more than the data, and
// "千" in an address becomes "1000".
constexpr std::size_t kBarcodeRoom = 200;

// call(job) gives the engine's result, told(result) the error of one that is not 0.
template <class Call, class Tell>
int whileRunning(PrintingControl& d, Call call, Tell tell) {
    // Checked before call runs, so the lambdas can use the job, and look it up, without a test of
    // their own. tell gets any result but 0, negative or positive, and what it returns becomes the
    // member's result.
    if (!d.job) return d.fail(kNotStarted);
    const std::int32_t result = call(d.job);
    return result ? tell(result) : d.members.done();
}

template <class Call>
int draw(PrintingControl& d, Call call) {
    return whileRunning(d, call, [&](std::int32_t result) { return d.fail(kDrawing, result); });
}

// Fields have errors of their own, so fieldError() picks one by the engine's result, which goes
// along as the detail.
template <class Call>
int setField(PrintingControl& d, Call call) {
    return whileRunning(d, call,
                        [&](std::int32_t result) { return d.fail(fieldError(result), result); });
}

// size is what the host claims and may be less than the array: of 12 bytes, 10 or 12 pass, 13 or
// -1 do not. A null array fails even with size 0.
bool holds(const QByteArray& data, int size) {
    return size >= 0 && size <= data.size() && !data.isNull();
}

}  // namespace

int COxrlib101Ctl::DrawLine(int sx, int sy, int ex, int ey) {
    return draw(*d, [&](std::int32_t job) { return oxDrawLine(job, sx, sy, ex, ey); });
}

int COxrlib101Ctl::DrawBox(int sx, int sy, int ex, int ey, int round, int roundptr) {
    return draw(*d,
                [&](std::int32_t job) { return oxDrawBox(job, sx, sy, ex, ey, round, roundptr); });
}

int COxrlib101Ctl::DrawEllipse(int sx, int sy, int ex, int ey) {
    return draw(*d, [&](std::int32_t job) { return oxDrawEllipse(job, sx, sy, ex, ey); });
}

int COxrlib101Ctl::DrawArc(int sx, int sy, int ex, int ey, int mx1, int my1, int mx2, int my2,
                           int arcmode) {
    return draw(*d, [&](std::int32_t job) {
        return oxDrawArc(job, sx, sy, ex, ey, mx1, my1, mx2, my2, arcmode);
    });
}

int COxrlib101Ctl::DrawPolygon(int close, int mode, const QString& points) {
    // The points go over as one string. The temporary from encoded() lives until the engine's call
    // has returned, which keeps its c_str() valid that long.
    return draw(*d, [&](std::int32_t job) {
        return oxDrawPolygon(job, close, mode, encoded(points).c_str());
    });
}

int COxrlib101Ctl::DrawImage(int sx, int sy, int ex, int ey, int dpi, int BackMode,
                             const QString& image) {
    return whileRunning(
        *d,
        [&](std::int32_t job) {
            return oxDrawImage(job, sx, sy, ex, ey, dpi, BackMode, path(image).c_str());
        },
        [&](std::int32_t result) {
            // For a named file this engine result means that there is no picture; DrawImageData()
            // takes the same result as bad data.
            return d->fail(result == ox::kCannotOpenFile ? kNoPicture : kDrawing, result);
        });
}

int COxrlib101Ctl::DrawImageData(int sx, int sy, int ex, int ey, int dpi, int BackMode,
                                 int dataSize, const QByteArray& imageData) {
    // Only with a job: without one whileRunning() must answer kNotStarted, whatever the data is
    // like. The test has to come first, because the engine gets a bare pointer and dataSize and
    // cannot compare them with the array.
    if (d->job && !holds(imageData, dataSize)) return d->fail(kPictureData);
    return whileRunning(
        *d,
        [&](std::int32_t job) {
            return oxDrawImageData(job, sx, sy, ex, ey, dpi, BackMode, imageData.constData(),
                                   dataSize);
        },
        [&](std::int32_t result) {
            return d->fail(result == ox::kCannotOpenFile ? kPictureData : kDrawing, result);
        });
}

int COxrlib101Ctl::DrawText(int sx, int sy, int ex, int ey, int charpitch, int linepitch,
                            int format, int angle, int linefeed, int kinsoku, int wordlap,
                            const QString& text) {
    // Both routes take the same layout numbers and differ in the text alone: wide(text), or the
    // encoded bytes for the narrow call.
    const auto call = [&](std::int32_t job) {
        if (goesWide(*d, text))
            return oxDrawTextW(job, sx, sy, ex, ey, charpitch, linepitch, format, angle, linefeed,
                               kinsoku, wordlap, wide(text));
        return oxDrawText(job, sx, sy, ex, ey, charpitch, linepitch, format, angle, linefeed,
                          kinsoku, wordlap, encoded(text).c_str());
    };
    return whileRunning(*d, call,
                        [&](std::int32_t result) { return d->failDrawing(kDrawing, result); });
}

int COxrlib101Ctl::DrawGraph(int Graphtype, int sx, int sy, int width, int height,
                             const QString& data, const QString& fontinfo, const QString& numinfo,
                             const QString& info1, const QString& info2) {
    return whileRunning(
        *d,
        [&](std::int32_t job) {
            // data and fontinfo go over encoded, numinfo and the two info texts marked.
            // endCellsAtZeros() works on UTF-16, so it has to run before the encoding.
            return oxDrawGraph(job, Graphtype, sx, sy, width, height,
                               encoded(endCellsAtZeros(data, ',')).c_str(),
                               encoded(fontinfo).c_str(), marked(numinfo).c_str(),
                               marked(info1).c_str(), marked(info2).c_str());
        },
        [&](std::int32_t result) { return d->failDrawing(kDrawing, result); });
}

int COxrlib101Ctl::DrawBarcode(int sx, int sy, int barheight, const QString& barsize, int chargap,
                               int codetype, int checkdigit, int angle, const QString& Barcode) {
    const std::string data = marked(Barcode);
    // In code page 932 "千" takes two bytes and "1000" four, hence the factor 2. For 13 bytes of
    // data the buffer has 2 * 13 + 200 = 226. The zeros it starts with also end the text for
    // c_str().
    std::string text(2 * data.size() + kBarcodeRoom, '\0');
    return whileRunning(
        *d,
        [&](std::int32_t job) {
            const std::int32_t result = oxDrawBarcodeEx(
                job, sx, sy, barheight, encoded(barsize).c_str(), chargap, codetype, checkdigit,
                angle, data.c_str(), static_cast<std::int32_t>(text.size()), text.data());
            // Taken over only on success, so after a refused barcode the text of the last good one
            // stays.
            if (result == 0) d->barcode = decoded(text.c_str());
            return result;
        },
        [&](std::int32_t result) {
            // Two results have errors of their own, so that the host can tell a wrong length from
            // a wrong character; the rest become kDrawing. The engine's number goes along in each
            // case.
            return d->fail(result == ox::kBarcodeLength      ? kBarcodeLength
                           : result == ox::kBarcodeCharacter ? kBarcodeCharacter
                                                             : kDrawing,
                           result);
        });
}

int COxrlib101Ctl::DrawForm() {
    // DrawFormMode is read at each call, so the host can change it between two forms of one job.
    return whileRunning(
        *d, [&](std::int32_t job) { return oxDrawForm(job, d->settings.DrawFormMode); },
        [&](std::int32_t result) { return d->failDrawing(PrintingError::kDrawForm, result); });
}

int COxrlib101Ctl::DrawSection() {
    return whileRunning(
        *d, [&](std::int32_t job) { return oxDrawSection(job, d->settings.DrawFormMode); },
        [&](std::int32_t result) {
            // A positive result is a full page rather than a failure of the engine, and is
            // reported without its number: 1 gives kPageFull, -1 gives kDrawSection with -1.
            return result > 0 ? d->fail(kPageFull) : d->fail(kDrawSection, result);
        });
}

int COxrlib101Ctl::SetFieldText(const QString& FieldName, const QString& text) {
    return setField(*d, [&](std::int32_t job) {
        return goesWide(*d, text)
                   ? oxSetFieldTextW(job, wide(FieldName), wide(text))
                   : oxSetFieldText(job, encoded(FieldName).c_str(), encoded(text).c_str());
    });
}

int COxrlib101Ctl::SetFieldGrid(const QString& FieldName, int line, const QString& cells) {
    return setField(*d, [&](std::int32_t job) {
        // The separator belongs to the job, so it is looked up here, after whileRunning() has seen
        // that there is one. goesWide() then judges the changed text, which is the one that is
        // sent.
        const QString text = endCellsAtZeros(cells, ox::findJob(job)->gridCellSeparator);
        return goesWide(*d, text)
                   ? oxSetFieldGridW(job, wide(FieldName), line, wide(text))
                   : oxSetFieldGrid(job, encoded(FieldName).c_str(), line, encoded(text).c_str());
    });
}

int COxrlib101Ctl::SetFieldBarcode(const QString& FieldName, const QString& Barcode) {
    const std::string data = marked(Barcode);
    // The same room, and the same rule for d->barcode, as in DrawBarcode(); but failures go
    // through fieldError().
    std::string text(2 * data.size() + kBarcodeRoom, '\0');
    return setField(*d, [&](std::int32_t job) {
        const std::int32_t result =
            oxSetFieldBarcodeEx(job, encoded(FieldName).c_str(), data.c_str(),
                                static_cast<std::int32_t>(text.size()), text.data());
        if (result == 0) d->barcode = decoded(text.c_str());
        return result;
    });
}

int COxrlib101Ctl::SetFieldGraph(const QString& FieldName, const QString& graphdata) {
    return setField(*d, [&](std::int32_t job) {
        // The separator is a comma here, whatever the job uses for grids.
        return oxSetFieldGraph(job, encoded(FieldName).c_str(),
                               encoded(endCellsAtZeros(graphdata, ',')).c_str());
    });
}

int COxrlib101Ctl::SetFieldImage(const QString& FieldName, const QString& ImageFileName) {
    return setField(*d, [&](std::int32_t job) {
        return oxSetFieldImage(job, encoded(FieldName).c_str(), path(ImageFileName).c_str());
    });
}

int COxrlib101Ctl::SetFieldImageData(const QString& FieldName, int dataSize,
                                     const QByteArray& imageData) {
    // As in DrawImageData(): the length is settled before the engine gets the pointer, and a
    // missing job still gives kNotStarted.
    if (d->job && !holds(imageData, dataSize)) return d->fail(kPictureData);
    return setField(*d, [&](std::int32_t job) {
        return oxSetFieldImageData(job, encoded(FieldName).c_str(), dataSize,
                                   imageData.constData());
    });
}

int COxrlib101Ctl::SetFieldLong(const QString& FieldName, int lmode, int lvalue) {
    return setField(*d, [&](std::int32_t job) {
        return oxSetFieldLong(job, encoded(FieldName).c_str(), lmode, lvalue);
    });
}

int COxrlib101Ctl::SetFieldString(const QString&, int, const QString&) {
    return d->members.done();
}
