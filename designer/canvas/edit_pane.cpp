#include "designer/canvas/edit_pane.h"

#include <QPaintEvent>

#include "designer/document/document.h"
#include "designer/widgets/surface.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

class Canvas : public QWidget {
  public:
    Canvas(Document& document, QWidget* parent) : QWidget(parent), document_(document) {
        setAttribute(Qt::WA_OpaquePaintEvent);
        const auto redraw = [this] { update(); };
        connect(&document, &Document::formReplaced, this, redraw);
        connect(&document, &Document::pageChanged, this, redraw);
        connect(&document, &Document::objectsChanged, this, redraw);
        connect(&document, &Document::selectionChanged, this, redraw);
        connect(&document, &Document::viewChanged, this, redraw);
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        if (surface_.fit(size(), devicePixelRatioF())) {
            CanvasView view;
            view.window = surface_.window();
            view.dc = surface_.dc();
            view.dpi = surface_.dpi();
            view.canvas = size() * kTwipsPerPixel;
            view.frame = {{}, view.canvas};
            document_.setView(view);
        }
        const std::int32_t form = document_.handle();
        blyClearPicture(form);
        blyDrawGrid(form, 0);
        blyDrawAllObj(form);
        blyObjectsDrawSelectBox(form);
        QPainter painter(this);
        surface_.paint(painter, event->rect());
    }

  private:
    Document& document_;
    Surface surface_;
};

}  // namespace

class EditPane::Parts {
  public:
    Parts(Document& document, QWidget* pane) : canvas(document, pane) {}
    Canvas canvas;
    ObjectKind tool = ObjectKind::kNone;
};

EditPane::EditPane(Document& document, QWidget* parent)
    : QWidget(parent), parts_(std::make_unique<Parts>(document, this)) {
    const auto fit = [this, &document] {
        const QSize page = document.canvasPage().page * document.zoom() / 100 / kTwipsPerPixel;
        parts_->canvas.resize(page.boundedTo({4000, 4000}));
    };
    connect(&document, &Document::formReplaced, this, fit);
    connect(&document, &Document::pageChanged, this, fit);
    connect(&document, &Document::viewChanged, this, fit);
    fit();
}

EditPane::~EditPane() = default;

void EditPane::setTool(ObjectKind kind) {
    parts_->tool = kind;
}

ObjectKind EditPane::tool() const {
    return parts_->tool;
}

bool EditPane::commitInlineEdit() {
    return true;
}

}  // namespace designer
