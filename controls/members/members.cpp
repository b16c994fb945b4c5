/*
 * Lets a host use a control by the names or numbers of its members, through the meta object of its
 * class. invoke finds the member, reads or writes a property itself and leaves methods to call;
 * both fit the arguments with convert. done and fail keep the outcome of the last action, which
 * invoke also consults after a property has run. Saving and loading go through the same list of
 * stored properties, and the value texts come from the table given to the constructor.
 */
#include "controls/members/members.h"

#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

#include <QMetaMethod>
#include <QMetaProperty>
#include <QPointer>
#include <QScopedValueRollback>

#include "controls/members/property_stream.h"

namespace ox::controls {

namespace {

using namespace Qt::StringLiterals;

// Into the type of a parameter or property, as scripts expect: 9.0 and "9" are the number 9. False
// where nothing fits.
bool convert(QVariant& value, QMetaType type) {
    if (value.metaType() == type) return true;
    if (type.id() == QMetaType::QVariant) return true;
    // An empty value becomes the default of the type, such as 0 for a number.
    if (!value.isValid() || value.isNull()) {
        value = QVariant(type);
        return true;
    }
    if (type.id() != QMetaType::Int) return value.convert(type);

    bool isNumber = false;
    // Rounds to the nearest whole number, so 2.5 becomes 3. The range is tested in the negated
    // form because NaN fails every comparison and is refused that way too.
    const double number = std::round(value.toDouble(&isNumber));
    using Limits = std::numeric_limits<std::int32_t>;
    if (!isNumber || !(number >= Limits::min() && number <= Limits::max())) return false;
    value = static_cast<std::int32_t>(number);
    return true;
}

// Starts at the class's own properties and leaves inherited ones out. Their order is the order of
// the values in a saved stream, so moving a property in the class changes what old streams mean.
std::vector<QMetaProperty> savedProperties(const QMetaObject& info) {
    std::vector<QMetaProperty> saved;
    for (int i = info.propertyOffset(); i < info.propertyCount(); ++i)
        if (info.property(i).isStored()) saved.push_back(info.property(i));
    return saved;
}

// The name under which the class knows a member that was given by name or number.
QByteArray memberName(const QMetaObject& info, const QString& nameOrId) {
    const QByteArray given = nameOrId.toLatin1();
    for (int i = info.classInfoOffset(); i < info.classInfoCount(); ++i) {
        const QMetaClassInfo member = info.classInfo(i);
        // The class info has the member's name as its name and the number as its value. Names
        // match in any case, and the spelling of the class is returned, which the lookups that
        // follow need.
        if (given == member.value() || qstricmp(given.constData(), member.name()) == 0)
            return member.name();
    }
    return {};
}

}  // namespace

// The control, the class and the rows of texts are not copied and have to outlive this object.
Members::Members(QObject& control, const QMetaObject& classInfo, QString source,
                 std::span<const ValueText> texts)
    : control_(control), class_(classInfo), source_(std::move(source)), texts_(texts) {}

std::int32_t Members::done(std::int32_t result) {
    errorNumber_ = 0;
    errorDescription_.clear();
    return result_ = result;
}

std::int32_t Members::fail(std::int32_t number, const QString& description) {
    errorNumber_ = number;
    errorDescription_ = description;
    result_ = number;
    if (!quiet_) {
        const QMetaMethod failed = class_.method(class_.indexOfSignal("failed(int,QString)"));
        // Connected handlers run before this returns, so the control may be gone afterwards.
        failed.invoke(&control_, Qt::DirectConnection, Q_ARG(int, number),
                      Q_ARG(QString, description));
    }
    return number;
}

QVariant Members::invoke(const QVariant& member, const QVariantList& arguments) {
    const QByteArray name = memberName(class_, member.toString());
    if (name.isEmpty())
        return fail(kNoSuchMember, u"メンバーが見つかりません: %1"_s.arg(member.toString()));

    const int index = class_.indexOfProperty(name);
    // A name that is no property gives -1, which is below the offset as well, and is tried as a
    // method.
    if (index < class_.propertyOffset()) return call(name, arguments);
    const QMetaProperty property = class_.property(index);
    // Cleared first, so that a failure reported while the property is read or written can be told
    // afterwards.
    result_ = kDone;
    const QPointer<QObject> control(&control_);  // who is told of a failure may delete it
    if (arguments.isEmpty() && property.isReadable()) {
        const QVariant value = property.read(&control_);
        // The pointer is tested first, so nothing more is read once the control has been deleted.
        return control && result_ == kDone ? value : QVariant();
    }
    if (arguments.size() != 1 || !property.isWritable())
        return fail(kWrongCount, u"引数の数が違います: %1"_s.arg(QLatin1StringView(name)));
    QVariant value = arguments.front();
    if (!convert(value, property.metaType()))
        return fail(kWrongType, u"引数の型が違います: %1"_s.arg(QLatin1StringView(name)));
    property.write(&control_, value);
    return control ? result_ : QVariant();
}

QVariant Members::call(const QByteArray& name, const QVariantList& arguments) {
    // Overloads are told apart by the number of arguments alone; the first that fits is taken.
    int index = class_.methodOffset();
    const auto fits = [&](const QMetaMethod& method) {
        return method.name() == name && method.parameterCount() == arguments.size();
    };
    while (index < class_.methodCount() && !fits(class_.method(index))) ++index;
    if (index == class_.methodCount())
        return fail(kWrongCount, u"引数の数が違います: %1"_s.arg(QLatin1StringView(name)));
    const QMetaMethod method = class_.method(index);

    // metacall wants the address of the result, then those of the arguments.
    QVariantList values = arguments;
    QVariant result(method.returnMetaType());
    std::vector<void*> addresses{result.data()};
    for (int i = 0; i < values.size(); ++i) {
        const QMetaType type = method.parameterMetaType(i);
        if (!convert(values[i], type))
            return fail(kWrongType, u"引数の型が違います: %1"_s.arg(QLatin1StringView(name)));
        // A parameter of type QVariant wants the variant itself, any other the data inside it. The
        // addresses stay valid because values no longer changes its size.
        addresses.push_back(type.id() == QMetaType::QVariant ? &values[i] : values[i].data());
    }
    QMetaObject::metacall(&control_, QMetaObject::InvokeMetaMethod, index, addresses.data());
    return result;
}

QByteArray Members::saveProperties() {
    // In design mode properties are what was put, and none asks a printer or a document.
    const QScopedValueRollback stored(designMode_, true);
    QVariantList values;
    for (const QMetaProperty& property : savedProperties(class_))
        values.append(property.read(&control_));
    return writePropertyStream(values);
}

bool Members::loadProperties(const QByteArray& stream) {
    const std::vector<QMetaProperty> properties = savedProperties(class_);
    auto values = readPropertyStream(stream, std::ssize(properties));
    if (!values) return false;
    {
        // A value that the control refuses while loading raises no signal; the scope ends before
        // loaded is called.
        const QScopedValueRollback quiet(quiet_, true);
        for (std::size_t i = 0; i < properties.size(); ++i)
            if (QVariant& value = (*values)[i]; convert(value, properties[i].metaType()))
                properties[i].write(&control_, value);
    }
    if (loaded) loaded();
    // Clears the error that a refused value may have left.
    done();
    return true;
}

QVariantList Members::valueTexts(const QString& property) const {
    const QByteArray name = memberName(class_, property);
    QVariantList list;
    for (const ValueText& row : texts_)
        if (name == row.property)
            list.append(QVariantMap{{u"value"_s, row.value}, {u"text"_s, QString(row.text)}});
    return list;
}

QString Members::valueText(const QString& property) const {
    const QByteArray name = memberName(class_, property);
    const int index = class_.indexOfProperty(name);
    if (index < 0) return {};
    const ValueText* found = nullptr;
    const int value = class_.property(index).read(&control_).toInt();
    for (const ValueText& row : texts_) {
        if (name != row.property) continue;
        // A row for every other value only waits in reserve, the first of them if there are
        // several. A row with the exact value replaces it and ends the search, wherever it stands.
        if (row.value == value || (row.everyOther && !found)) found = &row;
        if (row.value == value) break;
    }
    if (!found) return {};
    return QString(found->shown ? found->shown : found->text);
}

}  // namespace ox::controls
