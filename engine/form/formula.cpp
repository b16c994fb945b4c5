#include "engine/form/formula.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "engine/form/decimal.h"
#include "engine/form/token_list.h"
#include "platform/codepage.h"

namespace ox {
namespace {

constexpr std::size_t kMaxName = 30;
constexpr std::size_t kMaxValue = 299;
constexpr std::size_t kMaxArithmetic = 4095;
constexpr std::size_t kMaxOperand = 21;
constexpr std::size_t kMaxResult = 255;
constexpr std::size_t kMaxCellNumber = 5;
constexpr std::int32_t kFractionDigits = 13;
// One integer position more than a number has digits, for the sign.
constexpr std::string_view kPicture = "zzzzzzzzzzzzzz9.9zzzzzzzzzzzz";

// An operand is a text until an operator needs its number: minus signs in front, then a value.
// Neighbours without an operator between them join, which is how texts are put together.
struct Token {
    char op = 0;  // 0 for an operand
    std::string operand;
};
using Tokens = std::vector<Token>;

void appendOperand(Tokens& tokens, std::string_view text) {
    if (tokens.empty() || tokens.back().op) tokens.emplace_back();
    tokens.back().operand += text;
}

// Digits with at most one sign in front, without separators; nothing when the text is no number.
std::optional<std::string> plainNumber(std::string_view operand) {
    std::string text;
    std::ranges::copy_if(operand, std::back_inserter(text),
                         [](char c) { return c != ' ' && c != ','; });
    const std::size_t signs = std::min(text.find_first_not_of('-'), text.size());
    text.erase(0, signs);
    if (text.find_first_not_of("0123456789.") != std::string::npos) return std::nullopt;
    if (signs + text.size() == 0 || signs + text.size() > kMaxOperand) return std::nullopt;
    if (signs % 2) text.insert(0, 1, '-');
    return text;
}

// An empty field or cell counts as 0.
std::optional<Decimal> toDecimal(const Token& token) {
    if (token.operand.find_first_not_of(' ') == std::string::npos) return Decimal{};
    const auto text = plainNumber(token.operand);
    return text ? parseDecimal(*text) : std::nullopt;
}

std::optional<Decimal> apply(char op, Decimal a, Decimal b) {
    switch (op) {
        case '+':
            return decimalAdd(a, b);
        case '-':
            return decimalSubtract(a, b);
        case '*':
            return decimalMultiply(a, b);
        default: {
            const auto divided = decimalDivide(a, b, kFractionDigits);
            return divided ? std::optional(divided->quotient) : std::nullopt;
        }
    }
}

class Tokenizer {
  public:
    Tokenizer(std::string_view expression, const FormulaValues& values)
        : expression_(expression), values_(values) {}

    // Nothing when a value or the whole is too long.
    std::optional<Tokens> run() {
        for (std::size_t i = 0; i < expression_.size();) i = step(i);
        substitute();
        if (tooLong_ || length_ > kMaxArithmetic) return std::nullopt;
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
            append("-");
        } else if (std::string_view("()*+-/").find(c) != std::string_view::npos) {
            operandExpected_ = c != ')';
            substitute();
            tokens_.push_back({c, {}});
            ++length_;
        } else if (c == '[') {
            return cell(at);
        } else {
            if (name_.empty() && ((c >= '0' && c <= '9') || c == '.'))
                append(expression_.substr(at, 1));
            else
                name_ += c;
            operandExpected_ = false;
        }
        return at + width;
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
        appendValue(name_.size() > kMaxName ? std::nullopt : values_.cell(name_, column, row));
        name_.clear();
        return end == std::string_view::npos ? at + 1 : end + 1;
    }

    void substitute() {
        if (name_.empty()) return;
        appendValue(name_.size() > kMaxName ? std::nullopt : values_.field(name_));
        name_.clear();
    }

    void appendValue(const std::optional<std::string>& value) {
        std::string_view text = value ? std::string_view(*value) : "0";
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        if (text.size() > kMaxValue) tooLong_ = true;
        append(text);
    }

    void append(std::string_view text) {
        appendOperand(tokens_, text);
        length_ += text.size();
    }

    std::string_view expression_;
    const FormulaValues& values_;
    Tokens tokens_;
    std::string name_;
    std::size_t length_ = 0;
    bool operandExpected_ = true;
    bool tooLong_ = false;
};

// Multiplication and division first, then addition and subtraction, each from left to right.
std::optional<std::string> evaluateFlat(const Tokens& tokens) {
    if (tokens.size() == 1 && !tokens[0].op) return tokens[0].operand;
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
    return sum ? std::optional(formatDecimalPicture(*sum, kPicture)) : std::nullopt;
}

std::optional<std::string> evaluate(const Tokens& tokens) {
    std::vector<Tokens> open(1);  // one per parenthesis not yet closed, the whole first
    for (const Token& token : tokens) {
        if (token.op == '(') {
            open.emplace_back();
        } else if (token.op == ')') {
            const auto inner = evaluateFlat(open.back());
            open.pop_back();
            if (!inner || open.empty()) return std::nullopt;
            appendOperand(open.back(), *inner);
        } else if (token.op) {
            open.back().push_back(token);
        } else {
            appendOperand(open.back(), token.operand);
        }
    }
    return open.size() == 1 ? evaluateFlat(open[0]) : std::nullopt;
}

// Cuts, never rounds and never adds digits. A mask without places for digits shows what there is.
std::string cutDecimals(std::string number, std::string_view mask) {
    const std::size_t point = number.find('.');
    if (point == std::string::npos) return number;
    if (mask.find_first_of("#0") == std::string_view::npos) {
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

}  // namespace

std::optional<std::string> evaluateFormula(std::string_view expression, std::string_view mask,
                                           const FormulaValues& values) {
    if (mask.empty()) return std::nullopt;
    const auto tokens = Tokenizer(expression, values).run();
    const auto result = tokens ? evaluate(*tokens) : std::nullopt;
    if (!result || result->size() > kMaxResult) return std::nullopt;
    const auto number = plainNumber(*result);
    const bool isNumber = number && number->find_first_of("0123456789") != std::string::npos &&
                          std::ranges::count(*number, '.') < 2;
    return isNumber ? withoutSignOfZero(cutDecimals(*number, mask)) : *result;
}

}  // namespace ox
