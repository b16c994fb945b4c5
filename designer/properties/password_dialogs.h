// The password that guards the design of a form.
#pragma once

#include <QWidget>

#include "designer/document/document.h"

namespace designer {

// Asks for it until it is right, or the user gives up or reads only. What Questions::askPassword
// answers with.
Questions::PasswordAnswer showPasswordDialog(
    Questions& questions, QWidget* parent,
    const std::function<bool(const QString& password)>& isRight);

// Gives the open form a password, another one or none.
void showNewPasswordDialog(Document& document, QWidget* parent);

}  // namespace designer
