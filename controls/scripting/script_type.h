// A control as a QML module creates it: in a script its errors are exceptions with the text as
// `message` and the code as `number`. The controls themselves need no script engine.
#pragma once

#include <QJSEngine>
#include <QQmlExtensionPlugin>
#include <QtQml>

namespace ox::controls {

template <class Control>
class ScriptType : public Control, public QQmlParserStatus {
  public:
    // Names in a script are relative to it, where the control has relative names.
    void classBegin() override {
        if constexpr (requires { this->setBaseUrl(QUrl()); })
            if (const QQmlContext* const context = qmlContext(this))
                this->setBaseUrl(context->baseUrl());
    }
    void componentComplete() override {}

    ScriptType() {
        QObject::connect(this, &Control::failed, this,
                         [this](int number, const QString& text) { raise(number, text); });
    }

  private:
    void raise(int number, const QString& text) {
        QJSEngine* engine = qjsEngine(this);
        if (!engine) return;
        QJSValue error = engine->newErrorObject(QJSValue::GenericError, text);
        // Where C++ or another language has made the call no script runs, and an exception would
        // wait for the next one and break that.
        if (error.property(QStringLiteral("stack")).toString().isEmpty()) return;
        error.setProperty(QStringLiteral("number"), number);
        engine->throwError(error);
    }
};

}  // namespace ox::controls
