// Which pages are printed or written into a file, and the boxes in which the user says it.
#pragma once

#include <QLineEdit>
#include <optional>

#include "designer/document/questions.h"
#include "designer/widgets/picture_options.h"

namespace designer {

struct PageRange {
    enum Parity { kEvery, kOdd, kEven };

    int first = 1;
    int last = 1;
    int parity = kEvery;
    bool isAll = false;  // as "全ページ"

    bool has(int page) const { return parity == kEvery || page % 2 == (parity == kOdd ? 1 : 0); }
};

struct PageChoice {
    enum Kind { kAll, kCurrent, kRange };

    Kind kind = kAll;
    QString first;  // as typed
    QString last;
    int parity = PageRange::kEvery;
};

class PageBox : public QWidget {
    Q_OBJECT

  public:
    PageBox(const QString& title, bool offersCurrent);

    void setValue(const PageChoice& choice);
    // None, and told: there are no such pages. The wrong box has the focus then.
    std::optional<PageRange> range(int current, int count, Questions& questions,
                                   const QString& title = kProgramTitle);

  Q_SIGNALS:
    void edited(const PageChoice& choice);
    void finished();  // Enter in the last box

  protected:
    bool eventFilter(QObject* box, QEvent* event) override;

  private:
    void change(PageChoice::Kind kind);
    int option(PageChoice::Kind kind) const;

    const bool offersCurrent_;
    PageChoice choice_;
    PictureOptions* options_;
    QLineEdit* pages_[2];
};

}  // namespace designer
