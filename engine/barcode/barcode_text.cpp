// What a program gave for a barcode becomes its characters: a missing check digit is added, a wrong
// one stays.
#include <algorithm>
#include <initializer_list>

#include "engine/barcode/check_digits.h"
#include "engine/barcode/code128.h"
#include "engine/barcode/drawers.h"
#include "engine/barcode/postal_data.h"

namespace ox {

namespace {

constexpr std::string_view kDigits = "0123456789";
constexpr std::size_t kLongestLinearData = 50;

std::int32_t checkData(std::string_view data, std::string_view allowed,
                       std::initializer_list<std::size_t> lengths) {
    if (std::find(lengths.begin(), lengths.end(), data.size()) == lengths.end())
        return kBarcodeLength;
    return data.find_first_not_of(allowed) == data.npos ? 0 : kBarcodeCharacter;
}

std::int32_t checkData(std::string_view data, std::string_view allowed) {
    if (data.size() > kLongestLinearData) return kBarcodeLength;
    return data.find_first_not_of(allowed) == data.npos ? 0 : kBarcodeCharacter;
}

// A value of `digits` digits, its check digit added when it comes without. One that brings its
// check digit is taken as it is: labels in use carry digits that no rule gives.
std::int32_t completeJan(std::size_t digits, std::string_view data, std::string& text) {
    if (const std::int32_t error = checkData(data, kDigits, {digits - 1, digits})) return error;
    text = data;
    if (data.size() < digits) text += janCheckDigit(data);
    return 0;
}

}  // namespace

std::int32_t completeJan13(std::int32_t, std::string_view data, std::string& text) {
    return completeJan(13, data, text);
}

std::int32_t completeJan8(std::int32_t, std::string_view data, std::string& text) {
    return completeJan(8, data, text);
}

std::int32_t completeUpc(std::int32_t, std::string_view data, std::string& text) {
    if (const std::int32_t error = checkData(data, kDigits, {7, 8, 11, 12})) return error;
    text = data;
    if (data.size() == 11) text += janCheckDigit(data);
    if (data.size() == 7) text += janCheckDigit(expandUpcE(data));
    return 0;
}

// The asterisks around the data are its start and stop, whether they come with it or not.
std::int32_t completeCode39(std::int32_t checkDigit, std::string_view data, std::string& text) {
    if (data.size() >= 2 && data.starts_with('*') && data.ends_with('*'))
        data = data.substr(1, data.size() - 2);
    if (const std::int32_t error = checkData(data, kCode39Characters)) return error;
    text.assign(1, '*');
    text += data;
    if (checkDigit == 1) text += code39CheckCharacter(data);
    text += '*';
    return 0;
}

std::int32_t completeNw7(std::int32_t checkDigit, std::string_view given, std::string& text) {
    std::string data(given);
    for (char& c : data)
        if (c >= 'a' && c <= 'd') c = static_cast<char>(c - 'a' + 'A');
    if (const std::int32_t error = checkData(data, kNw7Characters)) return error;
    // Without its start and stop letters no reader would find it.
    const auto isLetter = [](char c) { return c >= 'A' && c <= 'D'; };
    text.clear();
    if (data.empty()) return 0;
    if (data.size() < 2 || !isLetter(data.front()) || !isLetter(data.back()))
        return kBarcodeCharacter;
    text = data;
    if (checkDigit == 1) text.insert(text.size() - 1, 1, nw7CheckCharacter(data));
    return 0;
}

std::int32_t completeItf(std::int32_t, std::string_view data, std::string& text) {
    if (const std::int32_t error = checkData(data, kDigits)) return error;
    text = data;
    if (data.size() % 2 == 1) text += janCheckDigit(data);
    return 0;
}

std::int32_t completeCode128(std::int32_t checkDigit, std::string_view data, std::string& text) {
    std::vector<std::int32_t> values;
    if (const std::int32_t error = readCode128Values(data, values)) return error;
    if (checkDigit == 1) text = std::to_string(code128CheckValue(values));
    return 0;
}

std::int32_t completeCustomer(std::int32_t, std::string_view data, std::string& text) {
    if (data.size() < 7) return kBarcodeLength;
    const auto barcode = makeCustomerBarcodeData(data);
    if (!barcode) return kBarcodeCharacter;
    text = barcode->text;
    return 0;
}

}  // namespace ox
