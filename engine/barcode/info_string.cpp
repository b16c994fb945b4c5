/*
 * A comma-separated settings string is turned into a BarcodeCall. The kind is read first, because
 * it decides at which places the other settings stand.
 */
#include <initializer_list>
#include <string>

#include "engine/barcode/barcode.h"
#include "engine/barcode/params.h"
#include "engine/form/token_list.h"

namespace ox {

namespace {

// Each token followed by a comma.
std::string commaList(const TokenList& tokens, std::initializer_list<std::int64_t> indexes) {
    std::string result;
    for (const std::int64_t index : indexes) (result += tokens[index]) += ',';
    return result;
}

}  // namespace

BarcodeCall barcodeCallFromInfo(std::string_view info,
                                const std::optional<std::string>& fieldValue) {
    constexpr std::int32_t kTenthMm = 10;
    const TokenList tokens{std::string(info)};
    BarcodeCall call;
    call.kind = tokens.number(1);
    const BarcodeTokens places = barcodeTokens(call.kind);
    if (isMatrixKind(call.kind)) {
        // Matrix kinds keep their options together from token 2 on.
        for (std::int32_t i = 0; i < places.options; ++i) (call.barSize += tokens[2 + i]) += ',';
    } else {
        call.charGap = tokens.number(12);
        call.checkDigit = tokens.number(13);
        // Four sizes are picked from their own places and filled up with zeros, so that this list
        // has eight entries too.
        call.barSize = call.kind == kBarcodeCustomer
                           ? commaList(tokens, {4, 5, 8, 9}) + "0,0,0,0,"
                           : commaList(tokens, {4, 5, 6, 7, 8, 9, 10, 11});
    }
    // Multiplied in 64 bits, so that the product cannot overflow before toInt32 narrows it.
    call.barHeight = toInt32(std::int64_t{tokens.number(places.height)} * kTenthMm);
    call.angle = tokens.number(places.angle);
    // A field value replaces the stored data even when it is empty.
    call.data = fieldValue ? *fieldValue : std::string(tokens[places.data]);
    return call;
}

}  // namespace ox
