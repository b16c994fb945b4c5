#include "engine/form/formula.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/form/decimal.h"
#include "engine/form/number_text.h"
#include "engine/form/token_list.h"
#include "platform/codepage.h"

namespace ox {
namespace {

constexpr std::size_t kMaxValue = 299;
constexpr std::size_t kMaxArithmetic = 4095;
constexpr std::size_t kMaxResult = 255;
constexpr std::size_t kMaxCellNumber = 5;
constexpr std::int32_t kFractionDigits = 13;
// One integer position more than a number has digits, for the sign.
constexpr std::string_view kPicture = "zzzzzzzzzzzzzz9.9zzzzzzzzzzzz";

// An operand is a text until an operator needs its number: minus signs of the expression, then a
// value. Neighbours without an operator between them join, which is how texts are put together.
struct Token {
    char op = 0;  // 0 for an operand
    std::size_t minuses = 0;
    std::u16string text;
};
using Tokens = std::vector<Token>;

Token& operandAtEnd(Tokens& tokens) {
    if (tokens.empty() || tokens.back().op) tokens.emplace_back();
    return tokens.back();
}

constexpr std::string_view kEndsOfNames = " ,\r\n()*+-/[";

using IsName = std::function<bool(std::string_view name)>;

// The digits that a text begins with, or the name that begins with them.
struct Digits {
    std::size_t length = 0;
    bool isName = false;
};
Digits digitsAt(std::string_view text, const IsName& isName) {
    const std::size_t digits = std::min(text.find_first_not_of("0123456789."), text.size());
    std::size_t end = digits;
    while (digits > 0 && end < text.size() &&
           kEndsOfNames.find(text[end]) == std::string_view::npos)
        end += platform::firstCharLength(text.substr(end));
    if (end > digits && (isName(text.substr(0, end)) || !isName(text.substr(digits, end - digits))))
        return {end, true};
    return {digits, false};
}

// The operand's number as digits with a sign.
std::optional<std::string> numberOf(const Token& operand) {
    const auto number = readNumber(operand.text);
    if (!number) return std::nullopt;
    if (operand.minuses % 2 == 0) return number->digits;
    return number->digits.starts_with('-') ? number->digits.substr(1) : '-' + number->digits;
}

// A blank one counts as 0. Whether 8% is 8 or 0.08 is for the form to say, by a field of numbers.
std::optional<Decimal> toDecimal(const Token& operand) {
    if (operand.text.find_first_of(u"%％") != std::u16string::npos) return std::nullopt;
    const auto number = numberOf(operand);
    return number ? parseDecimal(*number) : std::nullopt;
}

std::optional<Decimal> apply(char op, Decimal a, Decimal b) {
    switch (op) {
        case '+':
            return decimalAdd(a, b);
        case '-':
            return decimalSubtract(a, b);
        case '*':
            return decimalMultiply(a, b);
        default:
            return decimalDivide(a, b);
    }
}

class Tokenizer {
  public:
    // What is read is noted for a formula that fails.
    Tokenizer(std::string_view expression, const FormulaValues& values, FormulaResult& failure)
        : expression_(expression), values_(values), failure_(failure) {}

    // Nothing when a value was refused, or when it or the whole is too long.
    std::optional<Tokens> run() {
        for (std::size_t i = 0; i < expression_.size();) i = step(i);
        substitute();
        if (failed_ || length_ > kMaxArithmetic) return std::nullopt;
        return std::move(tokens_);
    }

  private:
    std::size_t step(std::size_t at) {
        const char c = expression_[at];
        const std::size_t width = platform::firstCharLength(expression_.substr(at));
        if (width == 2) {
            name_ += expression_.substr(at, 2);
            operandExpected_ = false;
        } else if (c == ' ' || c == ',' || c == '\r' || c == '\n') {
            substitute();
            operandExpected_ = false;
        } else if (c == '-' && operandExpected_) {
            ++operandAtEnd(tokens_).minuses;
            ++length_;
        } else if (std::string_view("()*+-/").find(c) != std::string_view::npos) {
            operandExpected_ = c != ')';
            substitute();
            tokens_.push_back({c, 0, {}});
            ++length_;
        } else if (c == '[') {
            return cell(at);
        } else {
            operandExpected_ = false;
            return operand(at);
        }
        return at + width;
    }

    // A number, or more of a name.
    std::size_t operand(std::size_t at) {
        const std::string_view rest = expression_.substr(at);
        const Digits digits = name_.empty() ? digitsAt(rest, values_.isName) : Digits{};
        const std::string_view part = rest.substr(0, std::max<std::size_t>(digits.length, 1));
        if (digits.length > 0 && !digits.isName)
            append(platform::utf16From932(part));
        else
            name_ += part;
        return at + part.size();
    }

    // [column:row] behind a name. A bracket that is never closed holds the rest, which is then read
    // once more as part of the expression.
    std::size_t cell(std::size_t at) {
        if (name_.empty()) return at + 1;
        const std::size_t end = expression_.find(']', at);
        const std::string_view inside =
            expression_.substr(at + 1, end == std::string_view::npos ? end : end - at - 1);
        const std::size_t colon = std::min(inside.find(':'), inside.size());
        const std::int32_t column = toNumber(inside.substr(0, std::min(colon, kMaxCellNumber)));
        const std::int32_t row =
            colon < inside.size() ? toNumber(inside.substr(colon + 1, kMaxCellNumber)) : 0;
        appendValue(values_.cell(name_, column, row));
        name_.clear();
        return end == std::string_view::npos ? at + 1 : end + 1;
    }

    void substitute() {
        if (name_.empty()) return;
        if (isMiswrittenNumber(platform::utf16From932(name_)) && !values_.isName(name_))
            failed_ = true;
        else
            appendValue(values_.field(name_));
        name_.clear();
    }

    void appendValue(const FormulaValues::Value& value) {
        std::u16string_view text = value ? *value : std::u16string_view();
        text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
        const bool isBlank = value && text.find_first_not_of(u" 0.,") == text.npos;
        failure_.isBlank = failure_.isBlank.value_or(true) && isBlank;
        failure_.isRefused = failure_.isRefused || !value;
        failed_ = failed_ || !value || text.size() > kMaxValue;
        append(text);
    }

    void append(std::u16string_view text) {
        operandAtEnd(tokens_).text += text;
        length_ += text.size();
    }

    std::string_view expression_;
    const FormulaValues& values_;
    FormulaResult& failure_;
    Tokens tokens_;
    std::string name_;
    std::size_t length_ = 0;
    bool operandExpected_ = true;
    bool failed_ = false;
};

// Multiplication and division first, then addition and subtraction, each from left to right.
std::optional<Token> evaluateFlat(const Tokens& tokens) {
    if (tokens.size() == 1 && !tokens[0].op) return tokens[0];
    if (tokens.size() % 2 == 0 || tokens[0].op) return std::nullopt;
    auto term = toDecimal(tokens[0]);
    std::optional<Decimal> sum = Decimal{};
    char pending = '+';
    for (std::size_t i = 1; i < tokens.size() && term; i += 2) {
        const char op = tokens[i].op;
        if (!op || tokens[i + 1].op) return std::nullopt;
        const auto operand = toDecimal(tokens[i + 1]);
        if (!operand) return std::nullopt;
        if (op == '*' || op == '/') {
            term = apply(op, *term, *operand);
        } else {
            sum = apply(pending, *sum, *term);
            if (!sum) return std::nullopt;
            pending = op;
            term = operand;
        }
    }
    if (!term) return std::nullopt;
    sum = apply(pending, *sum, *term);
    if (!sum) return std::nullopt;
    return Token{0, 0, platform::utf16From932(formatDecimalPicture(*sum, kPicture))};
}

std::optional<Token> evaluate(const Tokens& tokens) {
    std::vector<Tokens> open(1);  // one per parenthesis not yet closed, the whole first
    const auto append = [&](const Token& operand) {
        Token& token = operandAtEnd(open.back());
        token.minuses += operand.minuses;
        token.text += operand.text;
    };
    for (const Token& token : tokens) {
        if (token.op == '(') {
            open.emplace_back();
        } else if (token.op == ')') {
            const auto inner = evaluateFlat(open.back());
            open.pop_back();
            if (!inner || open.empty()) return std::nullopt;
            append(*inner);
        } else if (token.op) {
            open.back().push_back(token);
        } else {
            append(token);
        }
    }
    return open.size() == 1 ? evaluateFlat(open[0]) : std::nullopt;
}

bool hasPlaces(std::string_view mask) {
    return mask.find_first_of("#0") != std::string_view::npos;
}

// Where the mask takes texts, a value that is copied may be a code: (12) and △5 stay as they are.
bool isToBeRead(const Token& result, std::string_view mask) {
    return hasPlaces(mask) || result.minuses > 0 ||
           result.text.find_first_not_of(u"-0123456789., ") == std::u16string::npos;
}

// Cuts, never rounds and never adds digits. A mask without places for digits shows what there is.
std::string cutDecimals(std::string number, std::string_view mask) {
    const std::size_t point = number.find('.');
    if (point == std::string::npos) return number;
    if (!hasPlaces(mask)) {
        number.erase(number.find_last_not_of('0') + 1);
        if (number.ends_with('.')) number.pop_back();
        return number;
    }
    const std::size_t maskPoint = mask.find('.');
    const std::size_t places =
        maskPoint == std::string_view::npos
            ? 0
            : std::min<std::size_t>(mask.size() - maskPoint - 1, kFractionDigits);
    number.resize(places ? std::min(number.size(), point + 1 + places) : point);
    return number;
}

// Zero has no sign, whatever was cut off.
std::string withoutSignOfZero(std::string number) {
    if (number.find_first_not_of("-0.") == std::string::npos) std::erase(number, '-');
    return number;
}

// The names of fields and grids in an expression, as parts of it. They end where the tokenizer ends
// them.
struct Operand {
    std::string_view name;
    bool isCell = false;  // of a grid
};
std::vector<Operand> operandsOf(std::string_view expression, const IsName& isName) {
    std::vector<Operand> operands;
    std::size_t name = 0;  // where it begins; it ends at the current character
    for (std::size_t at = 0, width = 0; at <= expression.size(); at += width) {
        width = at < expression.size() ? platform::firstCharLength(expression.substr(at)) : 1;
        const char c = at < expression.size() ? expression[at] : ' ';
        if (name == at && at < expression.size()) {
            if (const Digits digits = digitsAt(expression.substr(at), isName); digits.length > 0) {
                width = digits.length;
                if (!digits.isName) name = at + width;
                continue;
            }
        }
        if (width == 2 || kEndsOfNames.find(c) == std::string_view::npos) continue;
        const bool isCell = c == '[' && name < at;
        if (name < at) operands.push_back({expression.substr(name, at - name), isCell});
        const std::size_t end = isCell ? expression.find(']', at) : std::string_view::npos;
        if (end != std::string_view::npos) width = end + 1 - at;
        name = at + width;
    }
    return operands;
}

// Of 2024 a formula makes a number, and of a-b two fields.
bool isOperand(std::string_view name) {
    const auto read = operandsOf(name, [](std::string_view) { return true; });
    return read.size() == 1 && read[0].name == name;
}

}  // namespace

std::unordered_set<std::string> operandNames(std::string_view expression, const IsName& isName) {
    std::unordered_set<std::string> names;
    for (const Operand& operand : operandsOf(expression, isName)) names.emplace(operand.name);
    return names;
}

std::string renameOperands(std::string_view expression, const FieldRenames& renames) {
    std::string result;
    const char* rest = expression.data();
    const auto isName = [&](std::string_view name) { return renames.contains(std::string(name)); };
    for (const auto& [name, isCell] : operandsOf(expression, isName)) {
        const auto found = renames.find(std::string(name));
        // Else the formula would count with the digits of the name.
        if (found == renames.end() || !isOperand(found->second)) continue;
        result.append(rest, name.data()) += found->second;
        rest = name.data() + name.size();
    }
    return result.append(rest, expression.data() + expression.size());
}

FormulaResult evaluateFormula(std::string_view expression, std::string_view mask,
                              const FormulaValues& values) {
    if (mask.empty()) return {};
    FormulaResult failure;
    const auto tokens = Tokenizer(expression, values, failure).run();
    const auto result = tokens ? evaluate(*tokens) : std::nullopt;
    if (!result || result->text.size() > kMaxResult) return failure;
    const auto number = isToBeRead(*result, mask) ? numberOf(*result) : std::nullopt;
    if (!number) return {std::u16string(result->minuses, u'-') + result->text};
    return {platform::utf16From932(withoutSignOfZero(cutDecimals(*number, mask))), true};
}

}  // namespace ox
