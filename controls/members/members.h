// What stands behind the helpers of every control (include/oxcontrol.h): members by name or number,
// errors, texts of values. A control owns one Members and defines its helpers by
// OX_CONTROL_HELPERS.
//
//     std::int32_t COxsampleCtl::setCopies(int value) {
//         if (value < 1) return d->members.fail(kBadCopies, u"..."_s);
//         d->copies = value;
//         return d->members.done();
//     }
#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "include/oxcontrol.h"

namespace ox::controls {

constexpr std::int32_t kDone = 0;
constexpr std::int32_t kNothingDone = 1;  // a member that only works at run time, in design mode

// Errors of a call that reaches no member.
constexpr std::int32_t kNoSuchMember = static_cast<std::int32_t>(0x80020003);
constexpr std::int32_t kWrongType = static_cast<std::int32_t>(0x80020005);
constexpr std::int32_t kWrongCount = static_cast<std::int32_t>(0x8002000E);

// One value that a property window offers.
struct ValueText {
    const char* property;
    std::int32_t value;
    const char* text;             // UTF-8
    const char* shown = nullptr;  // for the current value, where that differs from text
    bool everyOther = false;      // also shown for values that have no text of their own
};

class Members {
  public:
    // classInfo is the control's own staticMetaObject; the texts live as long as the program.
    Members(QObject& control, const QMetaObject& classInfo, QString source,
            std::span<const ValueText> texts);

    // The end of every put and method. Both give the result to return; fail() tells `failed` too.
    std::int32_t done(std::int32_t result = kDone);
    std::int32_t fail(std::int32_t number, const QString& description);
    // While true, members marked as run mode only return done(kNothingDone), or an empty value.
    bool isLoading() const { return quiet_; }
    // After properties were loaded.
    std::function<void()> loaded;

    QObject& control() const { return control_; }

    bool designMode() const { return designMode_; }
    void setDesignMode(bool on) { designMode_ = on; }

    std::int32_t result() const { return result_; }  // of the last member

    QVariant invoke(const QVariant& member, const QVariantList& arguments);
    std::int32_t errorNumber() const { return errorNumber_; }
    const QString& errorDescription() const { return errorDescription_; }
    const QString& errorSource() const { return source_; }
    QByteArray saveProperties();
    bool loadProperties(const QByteArray& stream);
    QVariantList valueTexts(const QString& property) const;
    QString valueText(const QString& property) const;

  private:
    QVariant call(const QByteArray& name, const QVariantList& arguments);

    QObject& control_;
    const QMetaObject& class_;
    const QString source_;
    const std::span<const ValueText> texts_;
    std::int32_t result_ = kDone;
    std::int32_t errorNumber_ = 0;
    QString errorDescription_;
    bool designMode_ = false;
    bool quiet_ = false;  // loading: refused values are no news
};

}  // namespace ox::controls

// In the control's .cpp: its helpers, served by the Members that `members` names.
#define OX_CONTROL_HELPERS(Class, members)                                          \
    QVariant Class::invoke(const QVariant& member, const QVariantList& arguments) { \
        return members.invoke(member, arguments);                                   \
    }                                                                               \
    int Class::errorNumber() const {                                                \
        return members.errorNumber();                                               \
    }                                                                               \
    QString Class::errorDescription() const {                                       \
        return members.errorDescription();                                          \
    }                                                                               \
    QString Class::errorSource() const {                                            \
        return members.errorSource();                                               \
    }                                                                               \
    QByteArray Class::saveProperties() {                                            \
        return members.saveProperties();                                            \
    }                                                                               \
    bool Class::loadProperties(const QByteArray& s) {                               \
        return members.loadProperties(s);                                           \
    }                                                                               \
    QVariantList Class::valueTexts(const QString& p) const {                        \
        return members.valueTexts(p);                                               \
    }                                                                               \
    QString Class::valueText(const QString& p) const {                              \
        return members.valueText(p);                                                \
    }                                                                               \
    void Class::setDesignMode(bool on) {                                            \
        members.setDesignMode(on);                                                  \
    }                                                                               \
    bool Class::designMode() const {                                                \
        return members.designMode();                                                \
    }
