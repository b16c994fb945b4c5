/*
 * Keeps one growing list of font faces, in which the row is the number of the font in the
 * document, and a map from face to number. read() appends the fonts behind the rows that are there
 * already; face() looks in the list, number() in the map.
 */
#include "designer/document/font_names.h"

#include <QStringList>

#include "designer-engine/call.h"
#include "designer-engine/font_list.h"
#include "designer/document/text_bytes.h"

namespace designer {

bool FontNames::read(std::int32_t form) {
    std::vector<ox::FontEntry> fonts;
    ox::withDocument(form, [&](ox::FormDocument& document) {
        ox::addSystemFonts(document, {});
        fonts = document.form.fontTable;
        return ox::kDone;
    });
    if (fonts.empty()) return false;
    QStringList faces = model_.stringList();
    const bool first = faces.isEmpty();
    for (std::size_t i = static_cast<std::size_t>(faces.size()); i < fonts.size(); ++i) {
        const QString face = fromBytes(fonts[i].faceName);
        // A face that comes twice keeps its first number, but still takes a second row, so that
        // rows and font numbers stay in step.
        if (!numbers_.contains(face)) numbers_.insert(face, static_cast<int>(i));
        faces += first ? face : "*" + face;
    }
    if (faces.size() != model_.rowCount()) model_.setStringList(faces);
    return true;
}

QString FontNames::face(int number) const {
    const QString name = model_.data(model_.index(number)).toString();
    return name.startsWith('*') ? name.mid(1) : name;
}

int FontNames::number(const QString& face) const {
    return numbers_.value(face, -1);
}

}  // namespace designer
