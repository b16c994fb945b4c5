// The area where the form is shown and edited: canvas, rulers, scroll bars and the box for texts
// that are typed in place.
#pragma once

#include <QWidget>
#include <memory>

#include "designer/document/object_record.h"

namespace designer {

class Document;

class EditPane : public QWidget {
    Q_OBJECT

  public:
    explicit EditPane(Document& document, QWidget* parent = nullptr);
    ~EditPane() override;

    // What the next drag on the canvas draws; kNone selects.
    void setTool(ObjectKind kind);
    ObjectKind tool() const;

    // False: what was typed is refused, and the box stays open.
    bool commitInlineEdit();

  Q_SIGNALS:
    void toolFinished();  // the selection tool is in force again
    void contextMenuWanted(QPoint globalPosition);
    void objectDialogWanted();  // for the selected object; open it after this signal has returned
    void statusChanged();

  private:
    class Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace designer
