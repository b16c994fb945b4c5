// The QML module of a control, built once for each: OX_CONTROL_HEADER, OX_CONTROL_CLASS and, as
// scripts name it, OX_CONTROL_TYPE.
#include OX_CONTROL_HEADER

#include "controls/scripting/script_type.h"

class OxControlModule : public QQmlExtensionPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QQmlExtensionInterface_iid)

  public:
    void registerTypes(const char* module) override {
        qmlRegisterType<ox::controls::ScriptType<OX_CONTROL_CLASS>>(module, 1, 0, OX_CONTROL_TYPE);
    }
};

#include "qml_plugin.moc"
