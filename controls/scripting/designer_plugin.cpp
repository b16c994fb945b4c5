// The controls in Qt Designer, and for programs that load the forms that it makes.
#include <QMetaProperty>
#include <QtUiPlugin/QDesignerCustomWidgetCollectionInterface>

#include "include/oxforms.h"
#include "include/oxrvw101.h"

namespace {

// Runs as well where a program loads a form; initialize() is called by Designer alone.
template <class Widget>
class ControlEntry : public QDesignerCustomWidgetInterface {
  public:
    ControlEntry(const char* header, const char* object, QString title)
        : header_(header), object_(object), title_(std::move(title)) {}

    // The class in domXml() comes from here too, since Designer has to find the same name in both.
    // The meta object gives it with its namespace, if it has one.
    QString name() const override { return Widget::staticMetaObject.className(); }
    QString group() const override { return QStringLiteral("Oxel Report"); }
    QString toolTip() const override { return title_; }
    QString whatsThis() const override { return title_; }
    QString includeFile() const override { return header_; }
    QIcon icon() const override { return {}; }
    bool isContainer() const override { return false; }
    void initialize(QDesignerFormEditorInterface*) override { isDesigner_ = true; }
    bool isInitialized() const override { return isDesigner_; }

    // All three texts go into one arg() call, which replaces the places at once. With chained
    // calls a "%1" inside a property's value would be taken for a place.
    QString domXml() const override {
        return QStringLiteral(
                   "<ui language=\"c++\"><widget class=\"%1\" name=\"%2\">%3</widget></ui>")
            .arg(name(), object_, properties());
    }

    QWidget* createWidget(QWidget* parent) override {
        auto* const widget = new Widget(parent);
        // A form widget gets its design view in Designer alone and is left as built elsewhere. The
        // other kind is told the mode in both cases, so a program that loads a form sets it to
        // false.
        if constexpr (std::is_base_of_v<OxFormWidget, Widget>) {
            if (isDesigner_) widget->showDesign();
        } else {
            widget->setDesignMode(isDesigner_);
        }
        return widget;
    }

  private:
    // What the property window is to show of a control that is no widget itself.
    static QString properties() {
        QString xml;
        if constexpr (std::is_base_of_v<OxFormWidget, Widget>) {
            // A control made just to read its initial values. control() may return a reference,
            // which has to be stripped to declare an object, and design mode is set before the
            // first property is read.
            std::remove_reference_t<decltype(std::declval<Widget>().control())> control;
            control.setDesignMode(true);
            const QMetaObject& info = control.staticMetaObject;
            // Starting at propertyOffset() leaves out what the base classes declare, such as
            // objectName.
            for (int i = info.propertyOffset(); i < info.propertyCount(); ++i) {
                const QMetaProperty property = info.property(i);
                if (!property.isStored()) continue;
                const bool isText = property.typeId() == QMetaType::QString;
                // Whatever is not a QString is written as a number, so a stored property of
                // another type needs a branch of its own here. The escaping keeps a "<" or "&" in
                // a value from breaking the XML, and stdset 0 has the value set through
                // setProperty().
                xml += QStringLiteral("<property name=\"%1\" stdset=\"0\"><%2>%3</%4></property>")
                           .arg(QLatin1StringView(property.name()),
                                isText ? QStringLiteral("string notr=\"true\"")
                                       : QStringLiteral("number"),
                                property.read(&control).toString().toHtmlEscaped(),
                                isText ? QStringLiteral("string") : QStringLiteral("number"));
            }
        }
        return xml;
    }

    const QString header_;
    const QString object_;
    const QString title_;
    bool isDesigner_ = false;
};

}  // namespace

class OxDesignerPlugin : public QObject, public QDesignerCustomWidgetCollectionInterface {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QDesignerCustomWidgetCollectionInterface_iid)
    Q_INTERFACES(QDesignerCustomWidgetCollectionInterface)

  public:
    // The pointers lead to members of this object, so they hold as long as the plugin does. The
    // entries are mutable because this const method has to give them out as changeable.
    QList<QDesignerCustomWidgetInterface*> customWidgets() const override {
        return {&viewer_, &printing_, &spoolWriter_};
    }

  private:
    mutable ControlEntry<COxrvw101Ctrl> viewer_{"oxrvw101.h", "viewer",
                                                QStringLiteral("帳票ビューア")};
    mutable ControlEntry<Oxrlib101Widget> printing_{"oxforms.h", "report",
                                                    QStringLiteral("帳票印刷")};
    mutable ControlEntry<OxwlibWidget> spoolWriter_{"oxforms.h", "spoolWriter",
                                                    QStringLiteral("スプール書き込み")};
};

#include "designer_plugin.moc"
