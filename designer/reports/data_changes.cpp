/*
 * Compares the records of a report with what was read and with the lines that the source has now,
 * and sorts each difference into cells to write, lines to remove or a refusal with its reason.
 * ChangeFinder does this without changing the data; its DataChanges then goes to takeSaved, which
 * brings the records and their origins up to date after the write, and to unsavedText, which words
 * the refusals. Line numbers in DataChanges count the lines as they were before removals, so
 * takeSaved has to shift them.
 */
#include "designer/reports/data_changes.h"

#include <QSet>
#include <algorithm>
#include <limits>

#include "designer/document/questions.h"

namespace designer {
namespace {

QString shown(const QString& text) {
    constexpr int kLongest = 30;
    // Line breaks become spaces because messages give one line to each entry.
    return text.isEmpty() ? QStringLiteral("（空欄）")
                          : u'「' + text.left(kLongest).replace(u'\n', u' ') + u'」';
}

bool isBlank(const QString& text) {
    return text.trimmed().isEmpty();
}

// As it was read: once the data are read anew, its number may be another one.
QString wholeRecord(const RecordOrigin& origin) {
    QStringList texts(origin.texts.begin(), origin.texts.end());
    texts.removeIf(isBlank);
    return texts.join(u' ');
}

// Looks for the lines of records that were read, then for those of new ones.
class ChangeFinder {
  public:
    ChangeFinder(const ReportData& data, const SourceLines& source)
        : data_(data), source_(source), count_(static_cast<int>(source.lines.size())) {
        // Records that end up without a line, being empty and new or refused, keep this -1.
        changes_.lines.assign(static_cast<std::size_t>(data.recordCount()), -1);
        free_ = source.isList ? count_ : endOfValues();
    }

    DataChanges find() {
        // Records that were read come first: writing to their lines moves free_ on, so that no new
        // record is given a line that one of them fills in the same save.
        for (const bool isNew : {false, true})
            for (int record = 0; record < data_.recordCount(); ++record)
                if ((data_.origin(record).line < 0) == isNew) findRecord(record);
        for (const RecordOrigin& origin : data_.removed()) remove(origin);
        // takeSaved searches this list by halves and needs it in order.
        std::sort(changes_.removed.begin(), changes_.removed.end());
        return std::move(changes_);
    }

  private:
    int endOfValues() const {
        // Lines with nothing but formulas count as free, so new records go into rows that were
        // prepared with formulas.
        for (int line = count_; line > 0; --line)
            for (int column = 0; column < data_.columnCount(); ++column)
                if (source_.hasColumn[column] && !source_.isFormula(line - 1, column) &&
                    !isBlank(textOf(source_.lines[line - 1], column)))
                    return line;
        return 0;
    }

    // changed: columns whose formulas count as well.
    bool stands(int line, const RecordOrigin& origin, const std::vector<int>& changed = {}) const {
        // Behind the last line only a new record of a list has a place; a record whose line is
        // gone is refused.
        if (line >= count_) return source_.isList && origin.line < 0;
        const auto isSame = [&](int column) {
            return textOf(source_.lines[line], column) == textOf(origin.texts, column);
        };
        for (int column = 0; column < data_.columnCount(); ++column)
            if (source_.hasColumn[column] && !isSame(column) && !source_.isFormula(line, column))
                return false;
        return std::all_of(changed.begin(), changed.end(), isSame);
    }

    // None: the columns of the record can be written there.
    QStringList* reasonAgainst(int record, int line, const std::vector<int>& changed) {
        const RecordOrigin& origin = data_.origin(record);
        // Must come before stands(), which would refuse such a line as well and give the wrong
        // reason.
        if (origin.line < 0 && !source_.isList && line >= count_) return &changes_.homeless;
        if (!stands(line, origin, changed)) return &changes_.overtaken;
        const bool isHidden = std::any_of(changed.begin(), changed.end(), [&](int column) {
            // Emptying a hidden cell is no loss, so only a value that is not blank is refused.
            return source_.isHidden(line, column) && !isBlank(data_.text(record, column));
        });
        return isHidden ? &changes_.hidden : nullptr;
    }

    // Takes or refuses the changed columns of a record together; columns that the source lacks are
    // reported apart and hold up nothing.
    void findRecord(int record) {
        const RecordOrigin& origin = data_.origin(record);
        std::vector<int> changed;
        for (int column = 0; column < data_.columnCount(); ++column) {
            if (data_.text(record, column) == textOf(origin.texts, column)) continue;
            if (source_.hasColumn[column])
                changed.push_back(column);
            else
                changes_.foreign += nameOf(data_, record, column);
        }
        const bool isNew = origin.line < 0;
        if (isNew && changed.empty()) return;
        const int line = isNew ? free_ : origin.line;
        QStringList* const refused = reasonAgainst(record, line, changed);
        for (const int column : changed) {
            if (refused)
                *refused += nameOf(data_, record, column);
            else
                changes_.cells.push_back({record, line, column, data_.text(record, column)});
        }
        if (refused) return;
        changes_.lines[record] = line;
        // Only lines that get cells are used up: with free_ at 4, a new record written there moves
        // it to 5, while a refused one leaves it at 4.
        if (!changed.empty()) free_ = std::max(free_, line + 1);
    }

    void remove(const RecordOrigin& origin) {
        const QString texts = wholeRecord(origin);
        if (!source_.isList) {
            if (!texts.isEmpty()) changes_.left += shown(texts);
        } else if (stands(origin.line, origin)) {
            changes_.removed.push_back(origin.line);
        } else {
            changes_.overtaken += shown(texts) + QStringLiteral("の削除");
            // takeSaved gives these records back to the data.
            changes_.kept.push_back(origin);
        }
    }

    const ReportData& data_;
    const SourceLines& source_;
    const int count_;
    int free_ = 0;  // the next line for a new record
    DataChanges changes_;
};

}  // namespace

DataChanges findChanges(const ReportData& data, const SourceLines& source) {
    return ChangeFinder(data, source).find();
}

void takeSaved(ReportData& data, const DataChanges& changes, const SourceLines& source) {
    const auto moved = [&](int line) {
        const auto& removed = changes.removed;
        if (!source.isList || line < 0) return line;
        return line - static_cast<int>(std::lower_bound(removed.begin(), removed.end(), line) -
                                       removed.begin());
    };
    QSet<int> given;  // to new records
    for (int record = 0; record < data.recordCount(); ++record)
        if (data.origin(record).line < 0) given += changes.lines[record];
    std::vector<ReportRecord> records = data.records();
    std::vector<RecordOrigin> origins;
    for (int record = 0; record < data.recordCount(); ++record) {
        RecordOrigin& origin = origins.emplace_back(data.origin(record));
        const int line = changes.lines[record];
        // The line that this record was read from now belongs to a new record, and two records
        // must not share it. The largest number lies behind any last line, so stands() refuses it
        // from then on.
        if (origin.line >= 0 && given.contains(origin.line)) {
            // An empty record is a new one then, and another stays without a line.
            origin.line = line < 0 ? std::numeric_limits<int>::max() : -1;
            continue;
        }
        // A refused record keeps its old line, only shifted, so that the next save checks it there
        // again.
        origin.line = moved(line < 0 ? origin.line : line);
        if (line < 0) continue;
        records[record].resize(source.hasColumn.size());
        origin.texts.resize(source.hasColumn.size());
        // Text and origin get the same value, so the record counts as unchanged, and new results
        // of formulas appear. The lines are indexed by their numbers before the shift.
        for (std::size_t column = 0; column < source.hasColumn.size(); ++column)
            if (source.hasColumn[column])
                records[record][column] = origin.texts[column] =
                    textOf(source.lines[line], static_cast<int>(column));
    }
    std::vector<RecordOrigin> kept = changes.kept;
    for (RecordOrigin& origin : kept) origin.line = moved(origin.line);
    data.takeSaved(std::move(records), std::move(origins), kept);
}

QString unsavedText(const DataChanges& changes) {
    const std::pair<const QStringList&, QString> reasons[] = {
        {changes.overtaken, QStringLiteral("ファイルのその行が、読み込んだときから変わっています。"
                                           "入力した内容を控えてから「ﾃﾞｰﾀ読込」で読み直し、"
                                           "入力し直して下さい。")},
        {changes.homeless, QStringLiteral("登録した範囲に空いた行がありません。"
                                          "帳票登録ウィンドウで範囲を広げて、「この設定で登録する」"
                                          "を押してから、もう一度保存して下さい。")},
        {changes.hidden, QStringLiteral("結合されたセルに隠れて、見えないところがあります。")},
        {changes.foreign, QStringLiteral("ファイルにない列です。")},
        {changes.left, QStringLiteral("削除した件の行は、シートに残っています。"
                                      "表計算ソフトで削除して下さい。")},
    };
    QStringList parts;
    const bool isAnySaved = !changes.cells.empty() || !changes.removed.empty();
    // Lines that were left do not count here, so their reason can stand alone without this
    // heading.
    if (!changes.areAllSaved())
        parts += QStringLiteral("保存できなかった変更があります。") +
                 (isAnySaved ? QStringLiteral("ほかの変更は保存しました。") : QString());
    for (const auto& [lines, reason] : reasons)
        if (!lines.isEmpty()) parts += reason + u'\n' + firstLines(lines);
    return parts.join("\n\n");
}

// The last three texts go in with one call of arg, so that a "%1" typed into a value is not taken
// for a place to fill.
QString nameOf(const ReportData& data, int record, int column) {
    const QString texts = wholeRecord(data.origin(record));
    return QStringLiteral("%1件目%2 %3%4")
        .arg(record + 1)
        .arg(texts.isEmpty() ? texts : shown(texts), data.columns()[column].header,
             shown(data.text(record, column)));
}

}  // namespace designer
