// The members of the viewer by their published names.
#include "include/oxrvw101.h"

#include <QPaintEvent>

#include "controls/viewer/viewer.h"

using ox::controls::isFileKind;
using ox::controls::Viewer;
using ox::controls::ViewerError;
using ox::controls::ViewerSettings;

OX_CONTROL_HELPERS(COxrvw101Ctrl, d->members)

COxrvw101Ctrl::COxrvw101Ctrl(QWidget* parent)
    : QWidget(parent), d(std::make_unique<Viewer>(*this)) {
    // Focus by click and by Tab is what lets focusNextPrevChild lead the keyboard from the page to
    // its first field.
    setFocusPolicy(Qt::StrongFocus);
    // Qt then does not clear the background before a paint event, so Viewer::paint has to cover
    // the whole rectangle that it is given; whatever it leaves out keeps old pixels.
    setAttribute(Qt::WA_OpaquePaintEvent);
}

// Defined here and not in the class, because destroying the Viewer behind d needs its complete
// type, which viewer.h supplies.
COxrvw101Ctrl::~COxrvw101Ctrl() = default;

QUrl COxrvw101Ctrl::baseUrl() const {
    return d->baseUrl;
}
void COxrvw101Ctrl::setBaseUrl(const QUrl& url) {
    d->baseUrl = url;
}

QSize COxrvw101Ctrl::sizeHint() const {
    return {640, 480};
}

// Properties that keep any value.
#define OX_KEPT(Type, name)                                \
    Type COxrvw101Ctrl::name() {                           \
        return d->settings.name;                           \
    }                                                      \
    int COxrvw101Ctrl::set##name(Type value) {             \
        return d->put<Type>(&ViewerSettings::name, value); \
    }
// The name serves three times: as the getter, as the end of the setter's name and as the member of
// ViewerSettings. The type has to be that of the member, because put receives a pointer to it.
OX_KEPT(QString, DocName)
OX_KEPT(QString, PrinterDevMode)
OX_KEPT(QString, PrinterName)
OX_KEPT(int, LeftMargin)
OX_KEPT(int, TopMargin)
OX_KEPT(int, ToolBar)
OX_KEPT(int, BorderStyle)
OX_KEPT(int, OuterColor)
OX_KEPT(int, FieldFrame)
OX_KEPT(int, PopupMenu)
OX_KEPT(int, FormDrag)
OX_KEPT(QString, Password)
OX_KEPT(int, CharacterSet)
OX_KEPT(QString, SaveFileName)
#undef OX_KEPT

// Numbers within a range.
#define OX_RANGED(name, isGood, error)                     \
    int COxrvw101Ctrl::name() {                            \
        return d->settings.name;                           \
    }                                                      \
    int COxrvw101Ctrl::set##name(int value) {              \
        if (!(isGood)) return d->fail(ViewerError::error); \
        return d->put<int>(&ViewerSettings::name, value);  \
    }
OX_RANGED(Page, value >= 1, kPage)
OX_RANGED(MaxPage, value == -1 || (value >= 1 && value <= 10000), kPageRange)
OX_RANGED(MinPage, value >= 1 && value <= 10000, kPageRange)
OX_RANGED(Copies, value >= 1 && value <= 10000, kCopies)
OX_RANGED(LabelNo, value >= 1, kLabelNo)
OX_RANGED(OutDevice, value == 0 || isFileKind(static_cast<ox::OutputKind>(value)), kOutDevice)
#undef OX_RANGED

QString COxrvw101Ctrl::FileName() {
    return d->settings.FileName;
}
int COxrvw101Ctrl::setFileName(QString value) {
    // Not a plain put as for the kept properties: the name decides which document is meant, so
    // Viewer handles the change.
    return d->putFileName(value);
}

QString COxrvw101Ctrl::DataFileName() {
    return d->settings.DataFileName;
}
int COxrvw101Ctrl::setDataFileName(QString value) {
    return d->putDataFileName(value);
}

int COxrvw101Ctrl::Scale() {
    return d->settings.Scale;
}
int COxrvw101Ctrl::setScale(int value) {
    return d->putScale(value);
}
int COxrvw101Ctrl::ScaleValue() {
    // The same setting as Scale under a second name. Both setters go through putScale, so the two
    // cannot drift apart.
    return d->settings.Scale;
}
int COxrvw101Ctrl::setScaleValue(int value) {
    return d->putScale(value);
}

int COxrvw101Ctrl::Locked() {
    return d->settings.Locked;
}
int COxrvw101Ctrl::setLocked(int value) {
    return d->putLocked(value);
}

int COxrvw101Ctrl::LayoutTypes() {
    return d->settings.LayoutTypes;
}
int COxrvw101Ctrl::setLayoutTypes(int value) {
    return d->putLayout(value);
}

int COxrvw101Ctrl::PageCount() {
    return d->pageCount();
}
int COxrvw101Ctrl::LastDllError() {
    return d->lastDllError;
}
QString COxrvw101Ctrl::LastDllErrorMsg() {
    // Made from the kept number at the time of asking, so text and number belong together.
    return ox::controls::keptTextOf(d->lastDllError);
}

QString COxrvw101Ctrl::XmlData() {
    return d->xmlData();
}
int COxrvw101Ctrl::setXmlData(QString value) {
    return d->putXmlData(value);
}
QString COxrvw101Ctrl::XmlError() {
    return d->xmlError;
}

QByteArray COxrvw101Ctrl::DocumentData() {
    return d->documentData();
}
int COxrvw101Ctrl::setDocumentData(QByteArray value) {
    return d->putDocumentData(value);
}

int COxrvw101Ctrl::ReadyState() {
    return d->readyState;
}
int COxrvw101Ctrl::setReadyState(int value) {
    // A host may delete the control while it is told of the new state. A result other than 0 is
    // therefore returned at once, before d is touched again.
    const std::int32_t gone = d->setReadyState(value);
    return gone ? gone : d->members.done();
}

int COxrvw101Ctrl::NextPage() {
    // No check of the range here: goToPage brings the number back to a page that exists. With Page
    // at 100 in a document of 4 pages, PrevPage asks for 99 and arrives at 4.
    return d->goToPage(d->settings.Page + 1);
}
int COxrvw101Ctrl::PrevPage() {
    return d->goToPage(d->settings.Page - 1);
}
int COxrvw101Ctrl::PageCopy() {
    // The same call as Show, under another published name.
    return d->show();
}
int COxrvw101Ctrl::PrintDialog() {
    return d->print(true);
}
int COxrvw101Ctrl::PrintOut() {
    return d->print(false);
}
int COxrvw101Ctrl::SaveFile() {
    return d->saveFile();
}
int COxrvw101Ctrl::Show() {
    return d->show();
}
int COxrvw101Ctrl::ShowFileDialog(int mode) {
    return d->showFileDialog(mode);
}
int COxrvw101Ctrl::SetParam(int lmode, const QString& param) {
    return d->setParameter(lmode, param);
}
int COxrvw101Ctrl::EmbedFont(const QString& FontName) {
    return d->embedFont(FontName);
}

QString COxrvw101Ctrl::Key(int Index) {
    return d->key(Index);
}
QString COxrvw101Ctrl::FieldData(const QString& FieldName) {
    return d->fieldData(FieldName);
}
int COxrvw101Ctrl::FieldData(const QString& FieldName, const QString& value) {
    return d->putFieldData(FieldName, value);
}

void COxrvw101Ctrl::paintEvent(QPaintEvent* event) {
    // Limited to the part that Qt reports as damaged.
    d->paint(event->rect());
}
void COxrvw101Ctrl::resizeEvent(QResizeEvent*) {
    d->resize();
}
void COxrvw101Ctrl::showEvent(QShowEvent*) {
    d->becomeVisible();
}
void COxrvw101Ctrl::mousePressEvent(QMouseEvent* event) {
    d->pressMouse(*event);
}
void COxrvw101Ctrl::mouseMoveEvent(QMouseEvent* event) {
    d->dragMouse(*event);
}
void COxrvw101Ctrl::mouseReleaseEvent(QMouseEvent*) {
    d->releaseMouse();
}
void COxrvw101Ctrl::wheelEvent(QWheelEvent* event) {
    d->turnWheel(*event);
}
bool COxrvw101Ctrl::focusNextPrevChild(bool next) {
    // Tab enters the fields when it goes forwards and the page itself has the focus. Backwards,
    // from a child, or where goToFirstField finds nothing to enter, the usual order of Qt applies.
    // The tests before goToFirstField must come first, since that call already moves the focus.
    return (next && hasFocus() && isVisible() && d->goToFirstField()) ||
           QWidget::focusNextPrevChild(next);
}
