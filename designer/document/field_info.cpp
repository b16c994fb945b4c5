/*
 * Converts the stored token text of text fields, select buttons and images to FieldInfo and
 * ImageInfo and back. Each reader takes its tokens in the order in which its writer adds them, so
 * the two must be changed together. Next to the text it was given, a reader returns the text
 * written anew from what it has just read.
 */
#include "designer/document/field_info.h"

#include "designer/document/info_tokens.h"
#include "designer/document/text_bytes.h"

namespace designer {

StoredText readFieldText(const QByteArray& text, FieldInfo& field) {
    TokenReader reader(text);
    field.fieldName = reader.text();
    field.mask = reader.text();
    field.expression = reader.text();
    field.query = reader.text();
    field.keyword = reader.text();
    return {text, text, fieldText(field)};
}

QByteArray fieldText(const FieldInfo& field) {
    return TokenWriter()
        .add(trimBlanks(field.fieldName))
        .add(field.mask)
        .add(field.expression)
        .add(field.query)
        .add(field.keyword)
        .withoutLastTab();
}

QByteArray selectButtonText(const FieldInfo& field) {
    return TokenWriter().add(trimBlanks(field.fieldName)).add(QByteArray("&\t\t")).text();
}

StoredText readImageText(const QByteArray& text, ImageInfo& image, FieldInfo& field) {
    TokenReader reader(text);
    field.fieldName = reader.text();
    // The name token is taken even when it is dropped, since the tokens behind it are found by
    // position.
    if (field.fixed) field.fieldName.clear();
    image.backMode = reader.number();
    image.dpi = reader.number();
    image.fileName.clear();
    field.query.clear();
    (field.fixed ? image.fileName : field.query) = reader.text();
    return {text, text, imageText(image, field)};
}

QByteArray imageText(const ImageInfo& image, const FieldInfo& field) {
    return TokenWriter()
        .add(field.fieldName)
        .add(image.backMode)
        .add(image.dpi)
        .add(trimBlanks(field.fixed ? image.fileName : field.query))
        .withoutLastTab();
}

}  // namespace designer
