// The viewer in Qt Designer, and for programs that load the forms that it makes.
#include <QtUiPlugin/QDesignerCustomWidgetInterface>

#include "include/oxrvw101.h"

class OxViewerDesignerPlugin : public QObject, public QDesignerCustomWidgetInterface {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QDesignerCustomWidgetInterface_iid)
    Q_INTERFACES(QDesignerCustomWidgetInterface)

  public:
    QString name() const override { return QStringLiteral("COxrvw101Ctrl"); }
    QString group() const override { return QStringLiteral("Oxel Report"); }
    QString toolTip() const override { return QStringLiteral("帳票ビューア"); }
    QString whatsThis() const override { return toolTip(); }
    QString includeFile() const override { return QStringLiteral("oxrvw101.h"); }
    QIcon icon() const override { return {}; }
    bool isContainer() const override { return false; }
    QString domXml() const override {
        return QStringLiteral(
            "<ui language=\"c++\"><widget class=\"COxrvw101Ctrl\" name=\"viewer\"/></ui>");
    }

    // Only Designer itself does this; forms that a program loads work at once.
    void initialize(QDesignerFormEditorInterface*) override { isDesigner_ = true; }
    bool isInitialized() const override { return isDesigner_; }

    QWidget* createWidget(QWidget* parent) override {
        auto* const viewer = new COxrvw101Ctrl(parent);
        viewer->setDesignMode(isDesigner_);
        return viewer;
    }

  private:
    bool isDesigner_ = false;
};

#include "designer_plugin.moc"
