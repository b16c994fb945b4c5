#include "designer/reports/data_changes.h"

#include <algorithm>

#include "designer/reports/record_match.h"

namespace designer {
namespace {

const QString& textOf(const ReportRecord& record, std::size_t column) {
    static const QString kEmpty;
    return column < record.size() ? record[column] : kEmpty;
}

// Changes of the user that meet those of somebody else, and what the user is told of them.
class Conflicts {
  public:
    void add(int record, const QString& what, const QString& theirs, const QString& mine) {
        lines_ += QStringLiteral("%1件目 %2 他での変更: %3 あなたの変更: %4")
                      .arg(record + 1)
                      .arg(what, shown(theirs), shown(mine));
    }

    // Yes: what somebody else has changed stays.
    Questions::Answer ask(Questions& questions) const {
        if (lines_.isEmpty()) return Questions::Answer::kYes;
        return questions.ask(
            QStringLiteral("データを取得した後に、同じところが他で変更されています。\n\n%1\n\n"
                           "他での変更を残しますか？「いいえ」ではあなたの変更で上書きします。")
                .arg(firstLines(lines_)),
            QStringLiteral("データ保存"));
    }

  private:
    static QString shown(const QString& text) {
        constexpr int kLongest = 30;
        return text.isEmpty() ? QStringLiteral("（空欄）") : u'「' + text.left(kLongest) + u'」';
    }

    QStringList lines_;
};

}  // namespace

std::vector<QStringList> valuesOf(const std::vector<ReportRecord>& records,
                                  const std::vector<ColumnUse>& columns) {
    const bool hasValues =
        std::find(columns.begin(), columns.end(), ColumnUse::kValues) != columns.end();
    const ColumnUse taken = hasValues ? ColumnUse::kValues : ColumnUse::kResults;
    std::vector<QStringList> values(records.size());
    for (std::size_t i = 0; i < records.size(); ++i)
        for (std::size_t column = 0; column < columns.size(); ++column)
            if (columns[column] == taken) values[i] += textOf(records[i], column);
    return values;
}

std::optional<DataChanges> findChanges(const ReportData& data, const std::vector<ReportRecord>& now,
                                       const std::vector<ColumnUse>& columns,
                                       Questions& questions) {
    const std::vector<ReportRecord>& source = data.source();
    const std::vector<QStringList> values = valuesOf(source, columns);
    const std::vector<int> places = matchRecords(values, valuesOf(now, columns));
    const QString kRemoved = QStringLiteral("削除");

    DataChanges changes;
    Conflicts conflicts;
    // Done only if the user wants it so.
    std::vector<CellChange> cells;
    std::vector<int> added, removed;
    std::vector<bool> isKept(source.size());
    for (int record = 0; record < data.recordCount(); ++record) {
        const int origin = data.sourceRecord(record);
        if (origin >= 0) isKept[origin] = true;
        const int place = origin >= 0 ? places[origin] : -1;
        changes.places.push_back(place);
        const bool isNew = origin < 0 || (place < 0 && isBlank(values[origin]));
        bool isChanged = false;
        QString mine;
        for (std::size_t i = 0; i < columns.size(); ++i) {
            const int column = static_cast<int>(i);
            if (columns[i] == ColumnUse::kNone) continue;
            const QString& text = data.text(record, column);
            const QString& before = data.sourceText(record, column);
            if (text == before) continue;
            isChanged = true;
            mine = text;
            if (place < 0 || text == textOf(now[place], i)) continue;
            if (textOf(now[place], i) == before) {
                changes.cells.push_back({place, column, text});
            } else {
                conflicts.add(record, data.columns()[i].header, textOf(now[place], i), text);
                cells.push_back({place, column, text});
            }
        }
        if (!isChanged || place >= 0) continue;
        if (isNew) {
            changes.added.push_back(record);
        } else {
            conflicts.add(record, {}, kRemoved, mine);
            added.push_back(record);
        }
    }
    for (std::size_t i = 0; i < source.size(); ++i) {
        if (isKept[i] || places[i] < 0) continue;
        const ReportRecord& record = now[places[i]];
        std::size_t other = 0;  // column that somebody has changed
        while (other < columns.size() && (columns[other] != ColumnUse::kValues ||
                                          textOf(record, other) == textOf(source[i], other)))
            ++other;
        if (other == columns.size()) {
            changes.removed.push_back(places[i]);
        } else {
            conflicts.add(static_cast<int>(i), data.columns()[other].header, textOf(record, other),
                          kRemoved);
            removed.push_back(places[i]);
        }
    }
    switch (conflicts.ask(questions)) {
        case Questions::Answer::kCancel:
            return std::nullopt;
        case Questions::Answer::kNo:
            changes.cells.insert(changes.cells.end(), cells.begin(), cells.end());
            changes.added.insert(changes.added.end(), added.begin(), added.end());
            changes.removed.insert(changes.removed.end(), removed.begin(), removed.end());
            break;
        case Questions::Answer::kYes:
            break;
    }
    std::sort(changes.removed.begin(), changes.removed.end());
    return changes;
}

void takeSaved(ReportData& data, const std::vector<int>& places,
               const std::vector<ReportRecord>& now, const std::vector<ColumnUse>& columns) {
    std::vector<ReportRecord> saved = data.records();
    for (std::size_t record = 0; record < saved.size(); ++record) {
        if (places[record] < 0) continue;
        saved[record].resize(columns.size());
        for (std::size_t column = 0; column < columns.size(); ++column)
            if (columns[column] != ColumnUse::kNone)
                saved[record][column] = textOf(now[places[record]], column);
    }
    data.takeSource(std::move(saved));
}

}  // namespace designer
