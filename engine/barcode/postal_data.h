// From a postal code and a Japanese address to the characters of the customer barcode.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ox {

struct CustomerBarcodeData {
    std::string barcode;  // "<", postal code, 13 address characters, check character, ">"
    std::string text;     // the address display number, not cut
};

// `input` is a postal code followed by the address, in the system code page. None when a character
// other than a digit or a hyphen stands before the seventh digit.
std::optional<CustomerBarcodeData> makeCustomerBarcodeData(std::string_view input);

// The characters in the order of the values that they add to the check sum; the control characters
// CC1 to CC8 stand from 11 on.
constexpr std::string_view kCustomerBarcodeCharacters = "0123456789-!#$%&+*@";

}  // namespace ox
