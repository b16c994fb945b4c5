// The user's parts: named objects as small pictures, kept in files and exchanged with the canvas by
// the clipboard.
#pragma once

#include <QLabel>
#include <QMainWindow>
#include <QPointer>
#include <QScrollBar>
#include <functional>
#include <vector>

#include "designer/parts/parts_file.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/sample_painter.h"

namespace designer {

class PartsWindow : public QMainWindow {
    Q_OBJECT

  public:
    PartsWindow(Document& document, QWidget* parent);

    // False: nothing has changed, and the user was told.
    bool openFile(const QString& path);
    bool saveFile(const QString& path);
    bool mayDiscard();

  protected:
    bool eventFilter(QObject* widget, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

  private:
    static constexpr int kNone = -1;
    struct Slot {
        Part part;
        QImage picture;  // none until it was seen
    };
    struct Tile {
        QLabel* picture;
        ByteLimitedText* name;
    };

    void addMenus();
    void listRecentFiles();
    void newList();
    void chooseFile();
    bool save();
    bool saveUnderName();
    void copy();
    void paste();
    void remove();
    void add();

    void setSlots(std::vector<Slot> slots);
    void layOut();
    void showTiles();
    void showTile(int tile);
    void addTile();
    void select(int tile);
    int freeTile() const;  // the first one in sight, or kNone
    void tell(Questions::Icon icon, const QString& message);

    Document& document_;
    SamplePainter painter_;
    RecentFiles recent_;
    std::vector<Slot> slots_;
    QString path_;
    std::vector<Part> stored_;  // what the file held when it was read or written last
    bool modified_ = false;
    int part_ = kNone;      // chosen last, also when it is out of sight
    int selected_ = kNone;  // tile
    bool chosen_ = false;   // by the user, and nothing was pasted there since

    QWidget* area_;
    QScrollBar* scroll_;
    QLabel* file_;
    std::vector<Tile> tiles_;
    int columns_ = 1;
    int rows_ = 1;
    std::vector<QAction*> recentActions_;
};

// Shows the window of parts; there is one.
void showParts(Document& document, QWidget* parent);

}  // namespace designer
