// What the controls have in common, for C++. A control is a Qt object whose members are found by
// name or number while the program runs, so that scripts, Qt Designer and C++ use the same ones.
//
// Members have the names of the control's own table and begin with a capital letter; helpers begin
// with a small one. A property put gives its result as a method does: 0, 1 for a member that does
// nothing while a form is designed, or below 0 the number of an error.
#pragma once

#include <QByteArray>
#include <QMetaObject>
#include <QObject>
#include <QString>
#include <QVariant>
#include <QVariantList>

// One line for each member in the class, in its public part, declares all there is of it: its
// number, the type of a property, its name. A property P is served by `type P()` and `int
// setP(type)`. Saved properties come in the order of the property stream.
#define OX_ID(id, name) Q_CLASSINFO(#name, #id)
#define OX_SAVED(id, type, name)                                                 \
    OX_ID(id, name) Q_PROPERTY(type name READ name WRITE set##name) type name(); \
    int set##name(type value);
#define OX_PROPERTY(id, type, name)                                                            \
    OX_ID(id, name)                                                                            \
    Q_PROPERTY(type name READ name WRITE set##name DESIGNABLE false STORED false) type name(); \
    int set##name(type value);
#define OX_READ_ONLY(id, type, name) \
    OX_ID(id, name) Q_PROPERTY(type name READ name DESIGNABLE false STORED false) type name();
#define OX_WRITE_ONLY(id, type, name) \
    OX_ID(id, name)                   \
    Q_PROPERTY(type name WRITE set##name DESIGNABLE false STORED false) int set##name(type value);
// A method with its parameters. A property with an index is OX_ID and two methods of its name: one
// that reads it, and one that puts it and has the new value as its last argument.
#define OX_METHOD(id, name, ...) OX_ID(id, name) Q_INVOKABLE int name(__VA_ARGS__);

// The helpers of every control; stands once in its class, after Q_OBJECT and the members' lines.
#define OX_CONTROL                                                                                \
  public:                                                                                         \
    /* A member by its name in any letter case or by its number: a property is read without       \
     * arguments and put with one, a method is called. Gives the value that was read, else the    \
     * result. */                                                                                 \
    Q_INVOKABLE QVariant invoke(const QVariant& member, const QVariantList& arguments = {});      \
    /* The error of the last put or method, 0 when it had none; a read that succeeds keeps it. */ \
    Q_INVOKABLE int errorNumber() const;                                                          \
    Q_INVOKABLE QString errorDescription() const;                                                 \
    Q_INVOKABLE QString errorSource() const;                                                      \
    /* The saved properties. Loading keeps the old value of a property that refuses the new one;  \
     * false: these are no properties of this control, nothing has changed. */                    \
    Q_INVOKABLE QByteArray saveProperties();                                                      \
    Q_INVOKABLE bool loadProperties(const QByteArray& stream);                                    \
    /* What a property window offers for a property, a list of {value, text}, and shows for its   \
     * current value; empty where it has no such texts. */                                        \
    Q_INVOKABLE QVariantList valueTexts(const QString& property) const;                           \
    Q_INVOKABLE QString valueText(const QString& property) const;                                 \
    /* Only a form designer sets this: properties keep their values and nothing else happens. */  \
    void setDesignMode(bool on);                                                                  \
    bool designMode() const;                                                                      \
  Q_SIGNALS:                                                                                      \
    /* A put or a method had an error, also one that was carried out later. */                    \
    void failed(int number, const QString& description);                                          \
                                                                                                  \
  private:
