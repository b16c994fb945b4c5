// A form of variable length: all its sections, one under the other. One of them is current and can
// be edited; the others show what they were when they were current last.
#pragma once

#include <QScrollBar>
#include <QWidget>
#include <memory>
#include <vector>

#include "designer/canvas/canvas_host.h"
#include "designer/canvas/section_view.h"

namespace designer {

class SplitView : public QWidget, public CanvasHost {
    Q_OBJECT

  public:
    SplitView(Document& document, QWidget* parent);

    // Another form, from its beginning and with all its sections.
    void showForm();
    // Sections have come, gone or moved.
    void rebuild();
    // After a change of section, zoom or settings.
    void refresh();
    // Brings a place of the current section into the middle.
    void centre(QPoint place);

    FormCanvas& canvas() override;
    QRect visiblePart() const override;
    bool scroll(Direction) override { return false; }
    void showPointer(QPoint place, QPoint snapped) override;

  Q_SIGNALS:
    void sectionAdded(FormCanvas* canvas);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    struct Section {
        std::unique_ptr<SectionView> view;
        bool open = true;
    };
    // What the pictures of all sections depend on.
    struct Look {
        int zoom = 0;
        QSize paper, area, pitch;
        std::int32_t canvasGridColour = 0, paperColour = 0;
        bool canvasGrid = false, fieldNames = false, keyFields = false;
        bool operator==(const Look&) const = default;
    };
    Look look() const;

    void addSection();
    void reveal(const SectionView& section);
    void keepOpen(std::size_t count);
    // Makes the section under the mouse current, where it stands.
    void turnTo(const FormCanvas& canvas);
    void drawAll();
    void layOut();
    void scrollAcross();
    void close(const SectionView* section);
    void dragHeight(const SectionView* section, int pixels);
    void setHeight(const SectionView* section, int pixels);
    int heightAfter(const SectionView* section, int pixels) const;
    int indexOf(const SectionView* section) const;
    int canvasWidth() const;

    Document& document_;
    QWidget base_;
    QWidget acrossFrame_;
    FormCanvas* current_ = nullptr;
    Ruler across_;
    QWidget corner_;
    QWidget feedback_;
    QScrollBar horizontal_;
    QScrollBar vertical_;
    std::vector<Section> sections_;
    std::size_t currentIndex_ = 0;
    Look drawn_;
    bool drawing_ = false;
    bool pressed_ = false;  // nothing moves under the mouse
};

}  // namespace designer
