// The class of the printing control: properties that only keep a value, options, and the job. Other
// members stand in *_members.cpp.
#include "include/oxrlib101.h"

#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "desktop/window_picture.h"
#include "engine/form/token_list.h"
#include "engine/job/settings.h"
#include "include/oxrapi101.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"

using namespace ox::controls;
using enum PrintingError;

OX_CONTROL_HELPERS(COxrlib101Ctl, d->members)

COxrlib101Ctl::COxrlib101Ctl(QObject* parent)
    : QObject(parent), d(std::make_unique<PrintingControl>(*this)) {}

// Defined where PrintingControl is complete, which unique_ptr needs to delete it.
COxrlib101Ctl::~COxrlib101Ctl() = default;

// Needs a member of the same name in PrintingSettings: the getter reads it directly, and the
// setter hands putNumber() a pointer to it, so one routine serves these properties.
// OX_NUMBER(Copies) makes Copies() and setCopies().
#define OX_NUMBER(Name)                                      \
    int COxrlib101Ctl::Name() {                              \
        return d->settings.Name;                             \
    }                                                        \
    int COxrlib101Ctl::set##Name(int value) {                \
        return d->putNumber(&PrintingSettings::Name, value); \
    }
#define OX_TEXT(Name)                                      \
    QString COxrlib101Ctl::Name() {                        \
        return d->settings.Name;                           \
    }                                                      \
    int COxrlib101Ctl::set##Name(QString value) {          \
        return d->putText(&PrintingSettings::Name, value); \
    }

// clang-format off
OX_NUMBER(BackMode)
OX_NUMBER(BkColor)
OX_NUMBER(CharOverFlow)
OX_NUMBER(ColorMode)
OX_NUMBER(Copies)
OX_NUMBER(DrawFormMode)
OX_NUMBER(FillPattern)
OX_NUMBER(FontAngle)
OX_NUMBER(FontBold)
OX_NUMBER(FontItalic)
OX_NUMBER(FontScale)
OX_NUMBER(FontSize)
OX_NUMBER(FormScale)
OX_NUMBER(FrColor)
OX_NUMBER(FromPage)
OX_NUMBER(ImageHeight)
OX_NUMBER(ImageWidth)
OX_NUMBER(LeftMargin)
OX_NUMBER(LineStyle)
OX_NUMBER(LineWidth)
OX_NUMBER(MaxPage)
OX_NUMBER(MinPage)
OX_NUMBER(OutDevice)
OX_NUMBER(OutLine)
OX_NUMBER(PageNo)
OX_NUMBER(SetPrinter)
OX_NUMBER(Temporary)
OX_NUMBER(ToPage)
OX_NUMBER(TopMargin)
OX_NUMBER(PrintMode)
OX_NUMBER(CharacterSet)
OX_NUMBER(Collate)
OX_NUMBER(AllowSelection)
OX_NUMBER(JpegQuality)
OX_NUMBER(JpegProgressive)
OX_NUMBER(TiffCompression)

OX_TEXT(DocName)
OX_TEXT(FieldName)
OX_TEXT(FontName)
OX_TEXT(FormName)
OX_TEXT(FormPath)
OX_TEXT(GridSeparator)
OX_TEXT(ImageFileName)
OX_TEXT(ImagePath)
OX_TEXT(NumOverFlow)
OX_TEXT(OutFileName)
OX_TEXT(PageKey)
OX_TEXT(PrinterName)
OX_TEXT(DocumentDataType)
OX_TEXT(TempPathName)
OX_TEXT(XpsDriverName)
// clang-format on

int COxrlib101Ctl::WinHdc() {
    return d->winHdc;
}

int COxrlib101Ctl::setWinHdc(int value) {
    d->winHdc = value;
    return d->members.done();
}

int COxrlib101Ctl::PrnHdc() {
    return d->prnHdc;
}

int COxrlib101Ctl::setPrnHdc(int value) {
    d->prnHdc = value;
    return d->members.done();
}

int COxrlib101Ctl::LastDllError() {
    return d->lastDllError;
}

QString COxrlib101Ctl::Barcode() {
    return d->has(Needs::kRunMode) ? d->barcode : QString();
}

// While a form is designed the text is dropped, yet the call still counts as done.
int COxrlib101Ctl::setBookMark(QString value) {
    if (!designMode()) d->bookMark = value;
    return d->members.done();
}

int COxrlib101Ctl::Start() {
    return d->start();
}

int COxrlib101Ctl::StartDoc() {
    return Start();
}

// Closes the page just drawn. A host has to call it for the last page too, or End() fails because
// a page is open.
int COxrlib101Ctl::NewPage() {
    return d->endPage();
}

int COxrlib101Ctl::End() {
    return d->end(false);
}

int COxrlib101Ctl::EndDoc() {
    return End();
}

// Takes the same way as End(), but true gives the document up, so the output file stays as it was.
int COxrlib101Ctl::Abort() {
    return d->end(true);
}

int COxrlib101Ctl::AbortDoc() {
    return Abort();
}

int COxrlib101Ctl::RefreshProperties() {
    return d->refresh();
}

// Reports success and does nothing else; the document is written by End().
int COxrlib101Ctl::SaveFile() {
    return d->members.done();
}

QByteArray COxrlib101Ctl::DocumentData() {
    // Asks for the output kind set now, not the one the document was made with. After a PDF,
    // putting OutDevice to 2 makes this fail, and putting it back to 9 gives the bytes again.
    if (!isFileKind(d->outputKind()) || d->document.isEmpty())
        return d->fail(kDocumentData), QByteArray();
    return d->document;
}

QByteArray COxrlib101Ctl::PdfData() {
    // Unlike DocumentData(), this gives an empty array without an error when the kind is PDF but
    // there is no document.
    if (d->outputKind() != ox::OutputKind::kPdf) return d->fail(kDocumentData), QByteArray();
    return d->document;
}

int COxrlib101Ctl::SetParam(int lmode, const QString& param) {
    constexpr int kWinHdc = 32;
    constexpr int kPrnHdc = 33;
    // These may change while a job runs; the others have to be put before it starts.
    const bool isForRunningJob = lmode == ox::SetStringKey::kBookmark ||
                                 lmode == ox::SetLongKey::kQrCorrection ||
                                 lmode == ox::SetLongKey::kMicroQrCorrection;
    if (d->job && !isForRunningJob) return d->fail(kAlreadyStarted);
    // Settings 32 and 33 have no rule in the options, which would refuse them, so they are dealt
    // with first.
    if (lmode == kWinHdc) return setWinHdc(ox::toNumber(param.toStdString()));
    if (lmode == kPrnHdc) return setPrnHdc(ox::toNumber(param.toStdString()));
    if (!d->options.set(lmode, param)) return d->fail(kParameter);
    // A running job gets the new value at once. A setting is either a text or a number, so one of
    // the two calls finds nothing to send.
    if (d->job) {
        d->options.handOverText(d->job, lmode);
        d->options.handOverNumber(d->job, lmode);
    }
    return d->members.done();
}

int COxrlib101Ctl::Key(int index, const QString& text) {
    // Comes before the check of the index, so in design mode Key(9, "x") returns the result
    // already kept and not the error for a wrong index.
    if (!d->has(Needs::kRunMode)) return d->members.result();
    if (index < 1 || index > 5) return d->fail(kKeyIndex);
    if (d->outputKind() == ox::OutputKind::kPdf) {
        QString value;
        const std::int32_t setting = EngineSettings::pdfSetting(text, value);
        if (setting && d->job) return d->fail(kAlreadyStarted);
        // What stands behind a second colon is left out, and SetParam() takes it.
        if (ox::PdfSetting::isPassword(setting) && text.count(u':') > 1) return d->fail(kParameter);
        // A setting of 0 stands for an unknown option name, which is accepted without effect.
        return !setting || d->options.set(setting, value) ? d->members.done() : d->fail(kParameter);
    }
    // Kept even when a job runs, which then also gets it unless it is empty. Index 1 goes out as
    // kFirstKey itself and index 5 as kFirstKey + 4.
    d->options.setKey(index, text);
    if (d->job && !text.isEmpty())
        if (const std::int32_t error =
                d->sendText(ox::SetStringKey::kFirstKey + index - 1, encoded(text)))
            return error;
    return d->members.done();
}

int COxrlib101Ctl::EmbedFont(const QString& FontName) {
    if (d->job) return d->fail(kAlreadyStarted);
    // addFont() fails for a full list, and that is told as kNoFontFile. Whether the font exists is
    // not looked at here.
    return d->options.addFont(FontName) ? d->members.done() : d->fail(kNoFontFile);
}

// The context is also the key under which windowImage() finds the window again, so a host passes
// back the number it got here. 0 means that no window or no context could be had.
int COxrlib101Ctl::newWindow(int width, int height, int dpi) {
    const platform::HWND window = platform::createWindowSurface(width, height, dpi);
    const platform::HDC dc = window ? platform::GetDC(window) : 0;
    if (dc) d->windows[dc] = window;
    return dc;
}

QImage COxrlib101Ctl::windowImage(int winHdc) const {
    const auto found = d->windows.find(winHdc);
    return found == d->windows.end() ? QImage() : ox::windowPicture(found->second);
}
