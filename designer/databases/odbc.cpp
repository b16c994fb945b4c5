/*
 * Loads the ODBC driver manager when it is asked for and keeps its functions in one table for the
 * whole program. load() gives a table only when the library and each function were found, and
 * manager() hands out a pointer to the kept copy.
 */
#include "designer/databases/odbc.h"

#include <QLibrary>
#include <mutex>
#include <optional>

namespace designer::odbc {
namespace {

std::optional<Manager> load() {
    // QLibrary leaves the library loaded when it goes out of scope, so the functions can still be
    // called after load() returns.
    QLibrary library(QStringLiteral("odbc"), 2);
    Manager manager{};
    bool complete = library.load();
    // After the first failure the rest become null without a search. The cast takes its type from
    // the field, so nothing checks that Manager declares a function as the library has it.
    const auto find = [&](auto& function, const char* name) {
        function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(
            complete ? library.resolve(name) : nullptr);
        complete = complete && function;
    };
    find(manager.SQLAllocHandle, "SQLAllocHandle");
    find(manager.SQLFreeHandle, "SQLFreeHandle");
    find(manager.SQLSetEnvAttr, "SQLSetEnvAttr");
    find(manager.SQLSetConnectAttr, "SQLSetConnectAttr");
    find(manager.SQLDriverConnect, "SQLDriverConnect");
    find(manager.SQLDisconnect, "SQLDisconnect");
    find(manager.SQLGetInfo, "SQLGetInfo");
    find(manager.SQLEndTran, "SQLEndTran");
    find(manager.SQLBindParameter, "SQLBindParameter");
    find(manager.SQLExecDirect, "SQLExecDirect");
    find(manager.SQLNumResultCols, "SQLNumResultCols");
    find(manager.SQLDescribeCol, "SQLDescribeCol");
    find(manager.SQLColAttribute, "SQLColAttribute");
    find(manager.SQLFetch, "SQLFetch");
    find(manager.SQLGetData, "SQLGetData");
    find(manager.SQLCancel, "SQLCancel");
    find(manager.SQLGetDiagRec, "SQLGetDiagRec");
    find(manager.SQLDataSources, "SQLDataSources");
    find(manager.SQLDrivers, "SQLDrivers");
    return complete ? std::optional(manager) : std::nullopt;
}

}  // namespace

// Who is told that it is missing installs it and tries again.
const Manager* manager() {
    static std::mutex guard;
    static std::optional<Manager> loaded;
    const std::lock_guard lock(guard);
    // Only a success is kept, and it is not replaced later, so the pointer stays valid without the
    // lock.
    if (!loaded) loaded = load();
    return loaded ? &*loaded : nullptr;
}

}  // namespace designer::odbc
