/*
 * Turns the input fields of a document into XML text and reads such text back into them. On the
 * way out, writeXmlFields walks pages and labels and lets Writer collect lines; characters are
 * escaped per value, and those Shift_JIS lacks are replaced at the end over the whole text. On the
 * way in, xmlTextOf makes UTF-16 of a plain or stored file. Reader splits text into tokens,
 * gathers what an element says and applies it to the fields, collecting faults instead of
 * stopping. Both directions share one element table.
 */
#include "controls/viewer/xml_fields.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <map>

#include "engine/api/field_setters.h"
#include "engine/recording/byte_coders.h"
#include "engine/recording/byte_cursor.h"
#include "engine/recording/report_format.h"
#include "platform/codepage.h"

namespace ox::controls {

namespace {

using Text = std::u16string_view;

// Characters. Small files can say more than anybody could read, and fields take ten times as much.
constexpr std::size_t kLongestText = 32'000'000;

struct Entity {
    char16_t character;
    Text name;
};
// escaped searches this by character and unescaped by name, so an entry added here works both
// ways.
constexpr Entity kEntities[] = {
    {u'&', u"&amp;"}, {u'<', u"&lt;"}, {u'>', u"&gt;"}, {u'\'', u"&apos;"}, {u'"', u"&quot;"}};

std::u16string joined(std::initializer_list<Text> parts) {
    std::u16string text;
    for (const Text part : parts) text += part;
    return text;
}

std::u16string numberText(std::int64_t number) {
    return platform::utf16From932(std::to_string(number));
}

std::u16string referenceTo(char32_t character) {
    return joined({u"&#", numberText(character), u";"});
}

// Surrogates and control characters other than TAB, line feed and carriage return are out. So is
// 0, which lets takeReference use it for none.
constexpr bool isXmlCharacter(char32_t c) {
    return c >= u' ' ? (c < 0xD800 || c > 0xDFFF) && c != 0xFFFE && c != 0xFFFF
                     : c == u'\t' || c == u'\n' || c == u'\r';
}

// What XML cannot hold has no shape either.
std::u16string withoutOthers(Text text) {
    std::u16string result;
    for (; !text.empty(); text.remove_prefix(platform::firstCharLength(text)))
        if (const char32_t c = platform::firstCodePoint(text); isXmlCharacter(c))
            result += platform::textOf(c);
    return result;
}

// Line ends and TAB are references: readers take plain ones for the end of a value.
std::u16string escaped(Text text) {
    std::u16string result;
    for (; !text.empty(); text.remove_prefix(platform::firstCharLength(text))) {
        const char32_t c = platform::firstCodePoint(text);
        // The text a<b with a TAB behind it becomes a&lt;b&#9; by way of this table and the
        // reference below.
        const auto* const entity =
            std::find_if(std::begin(kEntities), std::end(kEntities),
                         [=](const Entity& each) { return each.character == c; });
        if (entity != std::end(kEntities))
            result += entity->name;
        else
            result += c < u' ' ? referenceTo(c) : platform::textOf(c);
    }
    return result;
}

// A value in lines of its own. Readers pass over empty lines and the blanks before a line.
std::u16string escapedLines(Text text) {
    constexpr Text kLineEnd = u"\r\n";
    std::u16string result;
    // Two line ends between a and b both become references, a&#13;&#10;&#13;&#10;b, because a
    // plain empty line would be lost. A single one between filled lines stays plain, and one at
    // the very end is a reference.
    for (bool beginsLine = true;;) {
        const std::size_t end = std::min(text.find(kLineEnd), text.size());
        const bool beginsBlank = beginsLine && text.starts_with(u' ');
        if (beginsBlank) result += referenceTo(u' ');
        result += escaped(text.substr(0, end).substr(beginsBlank));
        if (end == text.size()) return result;
        text.remove_prefix(end + kLineEnd.size());
        beginsLine = end > 0 && !text.empty() && !text.starts_with(kLineEnd);
        result += beginsLine ? std::u16string(kLineEnd) : escaped(kLineEnd);
    }
}

// Takes a numeric reference off the front of a text; 0 when none is there.
char32_t takeReference(Text& text) {
    constexpr std::size_t kLongest = 12;
    // Up to its semicolon a valid reference is ASCII, so bytes and UTF-16 units count alike, and
    // the place where the digits stop also serves as a length in the text.
    const std::string start = platform::cp932FromUtf16(text.substr(0, kLongest));
    if (!start.starts_with("&#")) return 0;
    const bool isHex = start.substr(2, 1) == "x";
    const char* const last = start.data() + start.size();
    std::uint32_t number = 0;
    const auto [stop, error] =
        std::from_chars(start.data() + (isHex ? 3 : 2), last, number, isHex ? 16 : 10);
    constexpr std::uint32_t kHighest = 0x10FFFF;
    // The end is checked before the character at stop is read, as the digits may run to the end.
    if (error != std::errc() || stop == last || *stop != ';' || number > kHighest ||
        !isXmlCharacter(number))
        return 0;
    // In &#x41;B the digits stop at 5, so 6 units go and B is left.
    text.remove_prefix(static_cast<std::size_t>(stop - start.data()) + 1);
    return number;
}

// An ampersand that begins neither an entity nor a reference stays.
std::u16string unescaped(Text text) {
    std::u16string result;
    while (!text.empty()) {
        // What was decoded is not scanned again, so &amp;lt; becomes &lt; and not the sign itself.
        const std::size_t plain = std::min(text.find(u'&'), text.size());
        result += text.substr(0, plain);
        text.remove_prefix(plain);
        if (const char32_t character = takeReference(text)) {
            result += platform::textOf(character);
            continue;
        }
        const auto* const entity =
            std::find_if(std::begin(kEntities), std::end(kEntities),
                         [=](const Entity& each) { return text.starts_with(each.name); });
        if (entity != std::end(kEntities)) {
            result += entity->character;
            text.remove_prefix(entity->name.size());
        } else if (!text.empty()) {
            result += u'&';
            text.remove_prefix(1);
        }
    }
    return result;
}

// Characters that Shift_JIS lacks become references.
std::u16string inShiftJis(Text text) {
    std::u16string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const std::size_t length = platform::firstCharLength(text);
        // A character of more than one unit gets no code here. The way back is checked too, since
        // a code page may map a character to a mere lookalike.
        const std::uint16_t code = length == 1 ? platform::code932FromChar(text[0]) : 0;
        if (code && platform::charFrom932(code) == text[0])
            result += text[0];
        else
            result += referenceTo(platform::firstCodePoint(text));
        text.remove_prefix(length);
    }
    return result;
}

// kEmpty elements close with /> and carry their value in an attribute, kWithContent ones have text
// up to an end tag, and kGroup ones enclose others and only set a number.
enum class Shape { kSkipped, kEmpty, kWithContent, kGroup };

struct Element {
    Text name;
    Shape shape;
    FieldItemKind kind;
    // Places left over are empty. They match nothing, because readAttributes leaves at the end of
    // the text, the one case where nextMark gives an empty name.
    std::array<Text, 9> attributes;
};
constexpr Element kElements[] = {
    {u"?xml", Shape::kSkipped, {}, {}},
    {u"page", Shape::kGroup, {}, {u"no"}},
    {u"label", Shape::kGroup, {}, {u"no"}},
    {u"text",
     Shape::kWithContent,
     FieldItemKind::kText,
     {u"fieldname", u"enabled", u"maxvalue", u"minvalue"}},
    {u"radiobutton",
     Shape::kEmpty,
     FieldItemKind::kRadioButton,
     {u"fieldname", u"value", u"enabled", u"multiselect"}},
    {u"check", Shape::kEmpty, FieldItemKind::kCheckBox, {u"fieldname", u"value", u"enabled"}},
    {u"grid",
     Shape::kWithContent,
     FieldItemKind::kGridCell,
     {u"fieldname", u"row", u"col", u"enabled", u"maxvalue", u"minvalue"}},
    {u"combo",
     Shape::kWithContent,
     FieldItemKind::kComboBox,
     {u"fieldname", u"value", u"enabled", u"maxvalue", u"minvalue", u"refname", u"refcol",
      u"refrow"}},
    {u"list",
     Shape::kWithContent,
     FieldItemKind::kList,
     {u"fieldname", u"value", u"enabled", u"refname", u"refcol", u"refrow"}},
};

// Names are compared exactly. Null when no entry matches; Writer::add does not check for that, so
// a kind it is given needs an entry.
const Element* elementOf(auto matches) {
    const auto* const found = std::find_if(std::begin(kElements), std::end(kElements), matches);
    return found == std::end(kElements) ? nullptr : found;
}

// Collects lines in UTF-16 only. A first line that names Shift_JIS is a promise, which
// writeXmlFields keeps afterwards by converting the text.
class Writer {
  public:
    explicit Writer(bool isUnicode) {
        line(isUnicode ? u"<?xml version = \"1.0\" encoding = \"UNICODE\"?>"
                       : u"<?xml version = \"1.0\" encoding = \"Shift_JIS\"?>");
    }

    void line(Text text) { (text_ += text) += u"\r\n"; }
    void open(Text group, std::int32_t number) {
        line(joined({u"<", group, u" no=\"", numberText(number), u"\">"}));
    }
    void close(Text name) { line(joined({u"</", name, u">"})); }
    void add(const InputField& field) {
        const Element* const element =
            elementOf([&](const Element& each) { return each.kind == field.kind; });
        std::u16string tag = joined({u"<", element->name});
        const auto say = [&](Text name, Text value) {
            tag += joined({u" ", name, u"=\"", value, u"\""});
        };
        if (!field.name.empty()) say(u"fieldname", escaped(field.name));
        if (field.isCell()) {
            say(u"row", numberText(field.row));
            say(u"col", numberText(field.column));
        }
        const bool isChoice =
            field.kind == FieldItemKind::kComboBox || field.kind == FieldItemKind::kList;
        if (field.isButton()) say(u"value", field.isSelected() ? u"1" : u"0");
        const std::u16string value = withoutOthers(field.value);
        // Of a combo box or list only the value goes out, as an attribute; its options are not
        // written.
        if (isChoice) say(u"value", escaped(value));
        // Left out when the field is enabled, which is what Said begins with.
        if (!field.enabled) say(u"enabled", u"0");
        tag += field.isButton() ? u" />" : u" >";
        line(tag);
        if (field.isButton()) return;
        // A blank is also what stands in a cell that its row lacks.
        const bool isMissing =
            field.isCell() && !field.hasOwnValue() && field.value == kMissingCell;
        // An emptied cell goes out as &#32;. The reader passes over a plain blank but not over a
        // reference, and setField then empties the cell; without content it would keep its value.
        const bool isEmptied = field.isCell() && field.hasOwnValue() && value.empty();
        if (isMissing)
            line(field.value);
        else if (isEmptied)
            line(referenceTo(u' '));
        else if (!isChoice && !value.empty())
            line(escapedLines(value));
        close(element->name);
    }

    std::size_t length() const { return text_.size(); }
    std::u16string take() { return std::move(text_); }

  private:
    std::u16string text_;
};

// Reads without building a tree: take is a small state machine for tags, and startElement pulls
// the attributes and content of an element from left_ itself. The text is only viewed, so the
// caller's string must outlive the reader.
class Reader {
  public:
    Reader(Text text, InputFields& fields) : left_(text), fields_(fields) {}

    std::u16string read() {
        for (;;) {
            const Token token = next(Mode::kMarkup);
            // The end gives an empty token or one stray character, which is ignored. A longer rest
            // is still taken, and the next round ends the loop.
            if (token.end == End::kText && token.text.size() <= 1) break;
            if (!token.text.empty()) take(token.text);
        }
        return std::move(faults_);
    }

  private:
    // Marks and blanks split only markup. A quoted value ends at its own quote, content at the
    // next tag.
    enum class Mode { kMarkup, kDoubleQuoted, kSingleQuoted, kContent };
    // Why a token ended. After kTag the < is still in the text.
    enum class End { kToken, kLine, kText, kTag };
    struct Token {
        Text text;
        End end = End::kToken;
    };
    enum class State { kTag, kStartName, kEndName, kEndClose };

    // What an element says.
    struct Said {
        std::u16string name;
        std::u16string value;
        std::u16string referenceName;
        std::int32_t enabled = 1;
        std::int32_t row = 0;
        std::int32_t column = 0;
        std::int32_t referenceRow = 0;
        std::int32_t referenceColumn = 0;
        std::optional<double> minimum;
        std::optional<double> maximum;
    };

    // Takes a token off the text. Carriage returns are passed over; line feeds and TAB end one.
    Token next(Mode mode) {
        // Blanks at the front of a quoted value belong to it and stay.
        if (mode == Mode::kMarkup || mode == Mode::kContent)
            left_.remove_prefix(std::min(left_.find_first_not_of(u" \r"), left_.size()));
        std::size_t length = 0;
        std::size_t skipped = 1;  // the character that ends the token
        End end = End::kText;
        for (; length < left_.size(); ++length) {
            const char16_t unit = left_[length];
            if (unit == u'\n') {
                end = End::kLine;
            } else if (unit == u'\t') {
                end = End::kToken;
            } else if (mode == Mode::kContent) {
                if (unit == u'<') end = End::kTag, skipped = 0;
            } else if (mode != Mode::kMarkup) {
                if (unit == (mode == Mode::kDoubleQuoted ? u'"' : u'\'')) end = End::kToken;
            } else if (const std::size_t mark = markAt(length)) {
                end = End::kToken;
                skipped = 0;
                // A mark at the front is a token itself; further on it ends the one before and
                // waits for the next call. So no="1" gives no, then =, then the quote.
                if (length == 0) length = mark;
            } else if (unit == u' ') {
                end = End::kToken;
            }
            if (end != End::kText) break;
        }
        if (end == End::kText) skipped = 0;
        Token token{left_.substr(0, length), end};
        left_.remove_prefix(length + skipped);
        if (end == End::kLine) ++line_;
        while (token.text.ends_with(u'\r')) token.text.remove_suffix(1);
        return token;
    }
    // Characters of the mark that begins there, 0 for none.
    std::size_t markAt(std::size_t at) const {
        // The pairs are tried first, or </ would be taken for <.
        const Text text = left_.substr(at, 2);
        if (text == u"</" || text == u"/>") return 2;
        return Text(u"<>=\"'").find(text[0]) == Text::npos ? 0 : 1;
    }
    // The next one that is not empty.
    Token nextMark() {
        Token token = next(Mode::kMarkup);
        while (token.text.empty() && token.end != End::kText) token = next(Mode::kMarkup);
        return token;
    }

    // Nobody reads more, and a small compressed file may have millions.
    void report(Text message, Text token) {
        constexpr std::size_t kLongestReport = 1'000'000;
        // Reading goes on without further messages, so the fields after that still get their
        // values.
        if (faults_.size() > kLongestReport) return;
        faults_ += joined({u"error line=", numberText(line_), u" msg=", message, u" ",
                           token.substr(0, 100), u"\r\n"});
    }

    void take(Text token) {
        switch (state_) {
            case State::kTag:
                if (token == u"<")
                    state_ = State::kStartName;
                else if (token == u"</")
                    state_ = State::kEndName;
                else
                    report(u"tagname 1", token);
                break;
            case State::kStartName:
                // Set before the call, since startElement takes the whole tag off left_ and the
                // next token is outside it again.
                state_ = State::kTag;
                startElement(token);
                break;
            case State::kEndName:
                state_ = State::kEndClose;
                endElement(token);
                break;
            // The state stays until > comes; a token before it is reported.
            case State::kEndClose:
                if (token == u">")
                    state_ = State::kTag;
                else
                    report(u"tag array", lastStart_);
                break;
        }
    }

    void startElement(Text name) {
        const Element* const element =
            elementOf([=](const Element& each) { return each.name == name; });
        // The state is kTag by now, so the rest of an unknown tag is reported piece by piece as
        // tagname 1, up to the next tag.
        if (!element) return report(u"tagname 3", name);
        lastStart_ = element->name;
        said_ = {};
        // The fields are looked up at the first change, when the name is known, and once per
        // element, as findFields counts its calls.
        isFound_ = false;
        switch (element->shape) {
            case Shape::kSkipped:
                left_.remove_prefix(std::min(left_.find(u'>'), left_.size()));
                left_.remove_prefix(std::min<std::size_t>(1, left_.size()));
                break;
            case Shape::kGroup:
                // A group opened again without an end is reported but still read.
                if (std::exchange(isOpen_[element->name], true)) report(u"tag array", name);
                readAttributes(*element, u">", u"tagname 4");
                break;
            case Shape::kEmpty:
                // A button with no value skips setField, so enabled given alone has no effect.
                if (readAttributes(*element, u"/>", u"tagname 5") && !said_.value.empty())
                    setField(said_.value);
                break;
            case Shape::kWithContent:
                if (readAttributes(*element, u">", u"tagname 6")) readContent(*element);
                break;
        }
        // One that says nothing or is faulty counts all the same.
        if (!said_.name.empty() && !isFound_) findFields();
    }

    void endElement(Text name) {
        const Element* const element =
            elementOf([=](const Element& each) { return each.name == name; });
        if (!element) return report(u"tagname 2", name);
        if (element->shape == Shape::kGroup && !std::exchange(isOpen_[element->name], false))
            report(u"tag array", name);
    }

    // Up to the mark that closes the tag. False after a fault, or at the end of the text.
    bool readAttributes(const Element& element, Text close, Text fault) {
        for (;;) {
            const Token name = nextMark();
            if (name.text == close) return true;
            if (name.end == End::kText) return false;
            constexpr Text kMarks[] = {u">", u"/>", u"<", u"</", u"\"", u"'"};
            if (std::ranges::find(kMarks, name.text) != std::end(kMarks))
                return report(fault, name.text), false;
            if (std::ranges::find(element.attributes, name.text) == element.attributes.end())
                return report(u"PropertyName", name.text), false;
            const bool hasEquals = nextMark().text == u"=";
            const Text quote = hasEquals ? nextMark().text : Text();
            if (quote != u"\"" && quote != u"'") return report(u"Syntax", name.text), false;
            // The other kind of quote may stand inside. Entities are resolved after the end is
            // found, so &quot; does not end the value.
            const Token value = next(quote == u"'" ? Mode::kSingleQuoted : Mode::kDoubleQuoted);
            if (value.end == End::kText) return false;
            if (!store(element, name.text, unescaped(value.text)))
                return report(u"PropertyData", value.text), false;
        }
    }

    bool store(const Element& element, Text attribute, const std::u16string& value) {
        const bool isChoice =
            element.kind == FieldItemKind::kComboBox || element.kind == FieldItemKind::kList;
        if (attribute == u"fieldname") {
            said_.name = value;
        } else if (attribute == u"refname") {
            said_.referenceName = value;
        } else if (attribute == u"value") {
            said_.value = value;
            // A choice is applied at once, not after the tag like other values. The field is
            // looked up with what was said so far, so fieldname has to come before value and
            // enabled, as Writer::add writes them.
            if (isChoice && !value.empty())
                change([&](InputField& field) {
                    field.kind = element.kind;
                    field.value = value;
                    // The old limits go; readContent puts those of this element into a combo box.
                    field.minimum.reset();
                    field.maximum.reset();
                });
        } else if (attribute == u"minvalue") {
            said_.minimum = numberFromText(value);
        } else if (attribute == u"maxvalue") {
            said_.maximum = numberFromText(value);
        } else {
            constexpr long kHighest = 0x7FFF;
            // Text without digits counts as 0. What is out of range, say 40000, gives a
            // PropertyData fault and ends the reading of the tag.
            const long number = std::strtol(platform::cp932FromUtf16(value).c_str(), nullptr, 10);
            if (number < 0 || number > kHighest) return false;
            const std::pair<Text, std::int32_t*> places[] = {
                {u"no", element.name == u"page" ? &page_ : &label_},
                {u"enabled", &said_.enabled},
                {u"row", &said_.row},
                {u"col", &said_.column},
                {u"refrow", &said_.referenceRow},
                {u"refcol", &said_.referenceColumn}};
            for (const auto& [name, place] : places)
                if (name == attribute) *place = static_cast<std::int32_t>(number);
            if (attribute == u"enabled" && isChoice)
                change([&](InputField& field) {
                    field.kind = element.kind;
                    field.enabled = said_.enabled != 0;
                });
        }
        return true;
    }

    void readContent(const Element& element) {
        const bool isChoice =
            element.kind == FieldItemKind::kComboBox || element.kind == FieldItemKind::kList;
        std::u16string content;
        Token token;
        do {
            token = next(Mode::kContent);
            if (!token.text.empty()) {
                // Lines of a choice are its options and are joined by a line feed alone; lines of
                // a value get the full line end back.
                if (!content.empty()) content += isChoice ? u"\n" : u"\r\n";
                content += unescaped(token.text);
            }
            // Content cut off by the end of the text is dropped without a message.
            if (token.end == End::kText) return;
        } while (token.end != End::kTag);
        // The calls run from left to right and each takes one token, so their order is that of the
        // end tag.
        if (nextMark().text != u"</" || nextMark().text != element.name || nextMark().text != u">")
            return report(u"Syntax", element.name);
        if (!isChoice) return setField(content);

        ++order_;
        change([&](InputField& field) {
            field.kind = element.kind;
            // Elements for one field add up: options A and then content with the lines B and C
            // make A, B, C.
            if (!field.options.empty() && !content.empty()) field.options += u'\n';
            field.options += content;
            if (element.kind == FieldItemKind::kComboBox) {
                field.minimum = said_.minimum;
                field.maximum = said_.maximum;
            }
            // A missing name keeps the old one, while column and row are set anyway, to 0 when not
            // said.
            if (!said_.referenceName.empty()) field.referenceName = said_.referenceName;
            field.referenceColumn = said_.referenceColumn;
            field.referenceRow = said_.referenceRow;
            field.order = order_;
        });
    }

    void setField(std::u16string value) {
        ++order_;
        // Viewers once wrote the commas inside cells as they were recorded.
        value = withCommas(std::move(value));
        change([&](InputField& field) {
            // A cell keeps its value where none is given; a blank empties it.
            if (!field.isCell())
                field.value = value;
            else if (!value.empty())
                field.value = value == kMissingCell ? u"" : value;
            // An element without enabled switches its field on, as said_ starts with 1.
            field.enabled = said_.enabled != 0;
            field.minimum = said_.minimum;
            field.maximum = said_.maximum;
            field.order = order_;
        });
    }

    // Changes what the element is about. Where the page has several drawings of the label, the nth
    // element of a name belongs to the nth that has the field; a single one belongs to all.
    template <class Change>
    void change(Change change) {
        if (!isFound_) findFields();
        for (const InputFields::Index index : found_) change(fields_.edit(index));
        // What the document does not have is added, so that its value is kept.
        if (found_.empty())
            change(fields_.editOrAdd({page_, label_, said_.name, said_.column, said_.row}));
    }

    void findFields() {
        isFound_ = true;
        found_ = fields_.findAll({page_, label_, said_.name, said_.column, said_.row});
        if (found_.size() < 2) return;
        // With three fields, the first element changes all three, and copies from before are kept.
        // The second restores fields two and three and then changes only the second; the third
        // changes only the third, and a fourth the third again.
        Given& given = given_[{page_, label_, said_.name, said_.column, said_.row}];
        if (++given.count == 1) {
            for (const InputFields::Index index : found_) given.before.push_back(fields_[index]);
            return;
        }
        if (given.count == 2)  // the first one was not for all
            for (std::size_t i = 1; i < found_.size(); ++i)
                fields_.edit(found_[i]) = std::move(given.before[i]);
        found_ = {found_[std::min(given.count, found_.size()) - 1]};
    }

    // Elements of one name.
    struct Given {
        std::size_t count = 0;
        std::vector<InputField> before;  // as the fields were without them
    };
    using Name = std::tuple<std::int32_t, std::int32_t, std::u16string, std::int32_t, std::int32_t>;

    Text left_;
    InputFields& fields_;
    std::vector<InputFields::Index> found_;  // what the element is about
    bool isFound_ = false;
    std::map<Name, Given> given_;  // only where a page has several fields of the name
    State state_ = State::kTag;
    Text lastStart_;
    std::map<Text, bool> isOpen_;
    Said said_;
    // These numbers hold from one element to the next until another no comes; an end tag does not
    // reset them.
    std::int32_t page_ = 0;
    std::int32_t label_ = 0;
    std::int32_t order_ = 0;  // of the keyboard: that of the XML
    std::int32_t line_ = 1;
    std::u16string faults_;
};

}  // namespace

std::u16string writeXmlFields(InputFields& fields, std::int32_t pageCount, bool isUnicode) {
    Writer xml(isUnicode);
    for (std::int32_t page = 1; page <= pageCount; ++page) {
        xml.open(u"page", page);
        // The map puts the labels in ascending order, whatever order ofPage gives.
        std::map<std::int32_t, std::vector<InputFields::Index>> labels;
        for (const InputFields::Index index : fields.ofPage(page))
            labels[fields[index].label].push_back(index);
        for (const auto& [label, indexes] : labels) {
            xml.open(u"label", label);
            // First the single fields of the label, then the cells. Bookmarks are passed over
            // below, as kElements has no entry for them.
            for (const bool cells : {false, true})
                for (const InputFields::Index index : indexes) {
                    const InputField& field = fields[index];
                    if (field.isCell() != cells || field.kind == FieldItemKind::kBookmark) continue;
                    // A name that XML cannot hold would come back as another one.
                    if (withoutOthers(field.name) != field.name) continue;
                    xml.add(field);
                    // An empty result means too much text; otherwise there is at least the
                    // declaration.
                    if (xml.length() > kLongestText) return {};
                }
            xml.close(u"label");
        }
        xml.close(u"page");
    }
    // Converted last, when all escaping is done, so the ampersand of a new reference is not
    // escaped again.
    return isUnicode ? xml.take() : inShiftJis(xml.take());
}

// Gives the list of faults, empty when there were none. Elements that could be read before and
// after a fault are applied to the fields.
std::u16string readXmlFields(std::u16string_view text, InputFields& fields) {
    return Reader(text, fields).read();
}

std::optional<std::u16string> xmlTextOf(ByteView file) {
    if (file.size() >= 2 && file[0] == '\r' && file[1] == '\n') file = file.subspan(2);
    ByteCursor head(file);
    const auto kind = head.take<std::int32_t>();
    const auto length = head.take<std::int32_t>();
    // Declared out here because file may view it until the text is made.
    std::vector<std::uint8_t> plain;
    const std::int32_t family = kind / 1000;
    // A plain file that begins with <?xml does not pass for a stored one: its first four bytes
    // make a number whose family is far above 42.
    if (head.whole() && kind % 1000 == kStoredForm && family >= 21 && family <= 42) {
        const ByteView stored = file.subspan(8);
        constexpr std::int64_t kMostBytes = kLongestText * sizeof(char16_t);
        // Checked before resize, so a false length cannot claim much memory: 100 stored bytes
        // allow at most 104,224, and no file more than 64,000,000.
        if (length < 8 || length > std::min(std::ssize(stored) * 1032 + 1024, kMostBytes))
            return std::nullopt;
        plain.resize(static_cast<std::size_t>(length));
        if (unscrambleInflate(stored, plain) != length) return std::nullopt;
        file = plain;
    }
    const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    constexpr std::size_t kLookedAt = 20;
    // Markup in UTF-16 has a zero byte beside each ASCII character, so one among the first 20
    // bytes gives it away even without a mark.
    if (text.size() >= kLookedAt &&
        (text.starts_with("\xFF\xFE") || text.substr(0, kLookedAt).find('\0') != text.npos)) {
        // An odd last byte is dropped. The units are taken in the byte order of the machine.
        std::u16string wide(text.size() / 2, u'\0');
        std::memcpy(wide.data(), text.data(), wide.size() * 2);
        if (wide.starts_with(u'\uFEFF')) wide.erase(0, 1);
        return wide;
    }
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    if (text.starts_with(kMark)) return platform::utf16FromUtf8(text.substr(kMark.size()));
    const std::string_view declaration = text.substr(0, text.find("?>"));
    const bool isUtf8 =
        declaration.starts_with("<?xml") && (declaration.find("UTF-8") != declaration.npos ||
                                             declaration.find("utf-8") != declaration.npos);
    // Without a mark or a declared UTF-8 the text counts as Shift_JIS.
    return isUtf8 ? platform::utf16FromUtf8(text) : platform::utf16From932(text);
}

}  // namespace ox::controls
