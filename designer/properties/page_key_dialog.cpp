// The key of the current page or section.
#include "designer/document/text_bytes.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "ｾｸｼｮﾝｷｰの指定";

// Counted in bytes, so fewer characters fit when they take more than one.
constexpr int kKeyBytes = 32;

// Works on a copy of the key, which reaches the document only when apply succeeds. Cancelling
// therefore has nothing to undo.
class PageKeyDialog : public Dialog {
  public:
    PageKeyDialog(Document& document, QWidget* parent)
        : Dialog(parent, "PageKeyForm",
                 document.isVariable() ? "セクションキーの指定" : "ページキーの指定"),
          document_(document),
          key_(document.pageSettings().key) {
        auto* box = new ByteLimitedEdit("TextPageKey", {kKeyBytes});
        box->setAccessibleName(windowTitle());
        box->setMinimumWidth(240);
        bind(box, key_);
        body()->addWidget(box);
        addButtons({kOk, kCancel});
        // A form that is read-only can still be looked at.
        button(kOk)->setEnabled(!document.isReadOnly());
        refresh();
        // Done after refresh, so that typing replaces the whole key.
        box->selectAll();
    }

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kPageKey; }
    // Returns false when the key was not taken over. The search for duplicates runs for variable
    // forms only; for others the loop ends before its first round.
    bool apply() override {
        if (!document_.canEdit()) return false;
        // Blanks are trimmed on both sides of the comparison, so keys that differ only in these
        // count as the same.
        const QString key = trimBlanks(key_);
        // Sections are called by their keys, pages may share one.
        for (int page = 1; document_.isVariable() && page <= document_.pageCount(); ++page) {
            // The current section is passed over, or an unchanged key would clash with itself.
            if (page == document_.page() || trimBlanks(document_.pageKey(page)) != key) continue;
            enterBox("TextPageKey");
            document_.questions().tell(Questions::Icon::kNone, "セクションキーが重複しています。",
                                       kMessageTitle);
            return false;
        }
        return document_.setPageKey(key);
    }

  private:
    Document& document_;
    QString key_;
};

}  // namespace

void showPageKeyDialog(Document& document, QWidget* parent) {
    PageKeyDialog(document, parent).exec();
}

}  // namespace designer
