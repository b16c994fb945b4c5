// The calls of the ODBC driver manager that the designer uses. The manager is loaded at the first
// use, so that the designer needs neither it nor its headers. These are the calls that take bytes:
// with UTF-8 they pass every character through all drivers, which the wide ones do not.
#pragma once

#include <cstdint>

namespace designer::odbc {

using Handle = void*;
using Bytes = unsigned char*;
using Result = std::int16_t;
using Small = std::int16_t;
using Length = long;  // SQLLEN

enum : Result { kSuccess = 0, kSuccessWithInfo = 1, kNoData = 100 };
constexpr bool worked(Result result) {
    return result == kSuccess || result == kSuccessWithInfo;
}

enum HandleKind : Small { kEnvironment = 1, kConnection = 2, kStatement = 3 };
enum Attribute : std::int32_t { kAutoCommit = 102, kLoginTimeout = 103, kOdbcVersion = 200 };
enum : Small { kRollback = 1 };  // how a transaction ends
enum : std::uint16_t { kSystemName = 17 };
enum : Length { kNullData = -1, kNoTotal = -4 };
constexpr std::int32_t kTerminated = -3;  // in place of a text's length: a zero ends it
enum : std::uint16_t { kNoPrompt = 0, kFetchNext = 1, kFetchFirst = 2 };
enum : Small { kInput = 1 };

enum : std::uint16_t { kTypeName = 14 };

// Of columns and parameters.
enum Type : Small {
    kBit = -7,
    kBigInt = -5,
    kTinyInt = -6,
    kLongVarChar = -1,
    kNumeric = 2,
    kDecimal = 3,
    kInteger = 4,
    kSmallInt = 5,
    kFloat = 6,
    kReal = 7,
    kDouble = 8,
    kOldDate = 9,
    kOldTime = 10,
    kOldTimestamp = 11,
    kVarChar = 12,
    kDate = 91,
    kTime = 92,
    kTimestamp = 93,
};
// Of our variables.
enum : Small { kAsBytes = 1, kAsDouble = 8, kAsBit = -7, kAsInt32 = -16, kAsInt64 = -25 };

struct Manager {
    Result (*SQLAllocHandle)(Small kind, Handle parent, Handle* handle);
    Result (*SQLFreeHandle)(Small kind, Handle handle);
    Result (*SQLSetEnvAttr)(Handle environment, std::int32_t attribute, void* value,
                            std::int32_t length);
    Result (*SQLSetConnectAttr)(Handle connection, std::int32_t attribute, void* value,
                                std::int32_t length);
    Result (*SQLDriverConnect)(Handle connection, Handle window, Bytes text, Small length,
                               Bytes complete, Small room, Small* completeLength,
                               std::uint16_t completion);
    Result (*SQLDisconnect)(Handle connection);
    Result (*SQLGetInfo)(Handle connection, std::uint16_t what, void* value, Small room,
                         Small* length);
    Result (*SQLEndTran)(Small kind, Handle handle, Small end);
    Result (*SQLBindParameter)(Handle statement, std::uint16_t number, Small direction,
                               Small variable, Small type, unsigned long size, Small digits,
                               void* value, Length room, Length* length);
    Result (*SQLExecDirect)(Handle statement, Bytes text, std::int32_t length);
    Result (*SQLNumResultCols)(Handle statement, Small* count);
    Result (*SQLDescribeCol)(Handle statement, std::uint16_t number, Bytes name, Small room,
                             Small* length, Small* type, unsigned long* size, Small* digits,
                             Small* nullable);
    Result (*SQLColAttribute)(Handle statement, std::uint16_t number, std::uint16_t attribute,
                              Bytes text, Small room, Small* length, Length* value);
    Result (*SQLFetch)(Handle statement);
    Result (*SQLGetData)(Handle statement, std::uint16_t column, Small variable, void* value,
                         Length room, Length* length);
    Result (*SQLCancel)(Handle statement);
    Result (*SQLGetDiagRec)(Small kind, Handle handle, Small number, Bytes state,
                            std::int32_t* code, Bytes message, Small room, Small* length);
    Result (*SQLDataSources)(Handle environment, std::uint16_t direction, Bytes name, Small room,
                             Small* length, Bytes about, Small aboutRoom, Small* aboutLength);
    Result (*SQLDrivers)(Handle environment, std::uint16_t direction, Bytes name, Small room,
                         Small* length, Bytes attributes, Small attributesRoom,
                         Small* attributesLength);
};

// Null when there is no driver manager.
const Manager* manager();

// A handle that frees itself.
class Owned {
  public:
    Owned(HandleKind kind, Handle parent) : kind_(kind) {
        if (!worked(manager()->SQLAllocHandle(kind, parent, &handle_))) handle_ = nullptr;
    }
    ~Owned() {
        if (handle_) manager()->SQLFreeHandle(kind_, handle_);
    }
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;

    operator Handle() const { return handle_; }

  private:
    const HandleKind kind_;
    Handle handle_ = nullptr;
};

}  // namespace designer::odbc
