/*
 * Merges a newly written text with the one that was read, part by part, so that only parts whose
 * value changed get new bytes.
 */
#include "designer/document/stored_text.h"

#include <string>

#include "engine/form/token_list.h"

namespace designer {

QByteArray keepStored(const StoredText& stored, const QByteArray& written) {
    if (written == stored.asWritten) return stored.text;
    const ox::TokenList kept(stored.tokens.toStdString());
    const ox::TokenList before(stored.asWritten.toStdString());
    const ox::TokenList now(written.toStdString());
    // Another number of columns, series or the like: the parts stand elsewhere.
    if (before.size() != now.size()) return written;
    std::string result;
    for (std::size_t i = 0; i < std::max(now.size(), kept.size()); ++i) {
        if (i > 0) result += '\t';
        // If "01" was read and is written as "1" today, an unchanged "1" stays "01".
        result += i < kept.size() && now[i] == before[i] ? kept[i] : now[i];
    }
    return QByteArray::fromStdString(result);
}

}  // namespace designer
