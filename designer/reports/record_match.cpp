/*
 * Finds for each record of an older list its place in a newer one, or -1. Blank records are left
 * out at first; Matcher pairs the others, first those that are equal, then those that are alike.
 * Blank records then get the blank places left between the matched ones. The places found rise
 * with the records: no two records get the same place, and none cross.
 */
#include "designer/reports/record_match.h"

#include <QHash>
#include <algorithm>

namespace designer {
namespace {

using Records = std::vector<const QStringList*>;

struct Pair {
    int before = 0;
    int now = 0;
};

// The constructor does all the work. It keeps references to both lists, and these hold pointers to
// the records, so all of them must outlive it.
class Matcher {
  public:
    Matcher(const Records& before, const Records& now)
        : before_(before), now_(now), places_(before.size(), -1) {
        match(0, static_cast<int>(before.size()), 0, static_cast<int>(now.size()));
    }

    const std::vector<int>& places() const { return places_; }

  private:
    bool same(int before, int now) const { return *before_[before] == *now_[now]; }

    // Ends are exclusive. Equal records at the beginning and the end are paired first, which
    // leaves little to do when few have changed. Records of a side whose partner range is empty
    // stay at -1.
    void match(int before, int beforeEnd, int now, int nowEnd) {
        while (before < beforeEnd && now < nowEnd && same(before, now)) places_[before++] = now++;
        while (before < beforeEnd && now < nowEnd && same(beforeEnd - 1, nowEnd - 1))
            places_[--beforeEnd] = --nowEnd;
        if (before == beforeEnd || now == nowEnd) return;
        const std::vector<Pair> pairs = unchanged(before, beforeEnd, now, nowEnd);
        if (pairs.empty()) {
            matchAlike(before, beforeEnd, now, nowEnd);
            return;
        }
        // Each pair divides the range, and what lies between two pairs is matched by itself. The
        // ranges get smaller with every call, so this ends.
        for (const Pair& pair : pairs) {
            match(before, pair.before, now, pair.now);
            places_[pair.before] = pair.now;
            before = pair.before + 1;
            now = pair.now + 1;
        }
        match(before, beforeEnd, now, nowEnd);
    }

    // Records that are there once on both sides, as many as stand in the same order.
    std::vector<Pair> unchanged(int before, int beforeEnd, int now, int nowEnd) const {
        struct Seen {
            int before = 0, now = 0;
            int place = 0;  // now
        };
        QHash<QStringList, Seen> seen;
        // Counts first, as a record that occurs twice on a side cannot say which of the two it is.
        for (int i = before; i < beforeEnd; ++i) ++seen[*before_[i]].before;
        for (int i = now; i < nowEnd; ++i)
            if (const auto found = seen.find(*now_[i]); found != seen.end()) {
                ++found->now;
                // Overwritten by later ones, but used only if the record was found once.
                found->place = i;
            }
        // The longest rising sequence: for each length the pair that ends it earliest.
        std::vector<Pair> pairs;
        // ends[k] is the pair with the smallest place that ends a rising sequence of k + 1 pairs;
        // previous is the pair before each in its sequence. Places 2, 0, 1: the 0 replaces the 2
        // in ends[0], the 1 is added behind it, and the pairs with 0 and 1 remain.
        std::vector<int> ends, previous;
        for (int i = before; i < beforeEnd; ++i) {
            const Seen& record = seen[*before_[i]];
            if (record.before != 1 || record.now != 1) continue;
            const auto end =
                std::lower_bound(ends.begin(), ends.end(), record.place,
                                 [&](int pair, int place) { return pairs[pair].now < place; });
            previous.push_back(end == ends.begin() ? -1 : *(end - 1));
            const int number = static_cast<int>(pairs.size());
            if (end == ends.end())
                ends.push_back(number);
            else
                *end = number;
            pairs.push_back({i, record.place});
        }
        std::vector<Pair> rising;
        // Goes from the end of the longest sequence back to its beginning, hence the reversal.
        for (int i = ends.empty() ? -1 : ends.back(); i >= 0; i = previous[i])
            rising.push_back(pairs[i]);
        std::reverse(rising.begin(), rising.end());
        return rising;
    }

    // Records of one value are the same wherever they may be.
    int likeness(int before, int now) const {
        // The record of now must have at least as many values as the older one, whose size bounds
        // the loop.
        const QStringList &old = *before_[before], &values = *now_[now];
        // A single value counts 1 even if it has changed, and 3 if it is equal. Records of several
        // values with nothing in common get 0 and are not paired; empty values do not count.
        int equal = old.size() == 1 ? 1 : 0;
        for (qsizetype i = 0; i < old.size(); ++i)
            if (!old[i].isEmpty() && old[i] == values[i]) equal += 2;
        return equal;
    }

    // In their order, so that they have as many values in common as possible.
    void matchAlike(int before, int beforeEnd, int now, int nowEnd) {
        const int rows = beforeEnd - before, columns = nowEnd - now;
        constexpr std::int64_t kMost = 4'000'000;
        // Multiplied in 64 bits, as the product may exceed an int. Beyond the limit the table
        // would be too large, so records are paired by position; 2000 by 2000 is still compared.
        if (std::int64_t{rows} * columns > kMost) {  // somebody has changed them all
            for (int i = 0; i < std::min(rows, columns); ++i) places_[before + i] = now + i;
            return;
        }
        // Holds the best sum that the records from this row and column on can reach. The
        // additional last row and column stay 0, so the formula needs no special case at the edge.
        std::vector<int> best(static_cast<std::size_t>(rows + 1) * (columns + 1));  // from here on
        const auto at = [&](int row, int column) -> int& {
            return best[static_cast<std::size_t>(row) * (columns + 1) + column];
        };
        // Backwards, as each cell needs those behind it.
        for (int row = rows - 1; row >= 0; --row)
            for (int column = columns - 1; column >= 0; --column)
                at(row, column) =
                    std::max({at(row + 1, column), at(row, column + 1),
                              at(row + 1, column + 1) + likeness(before + row, now + column)});
        // Follows the best sum forwards. For (a,b), (c,d) before and (x,y), (c,e) now the sum is
        // 2: the first row and the first column are passed over, and the second records are paired
        // for their c.
        for (int row = 0, column = 0; row < rows && column < columns;) {
            const int alike = likeness(before + row, now + column);
            if (alike > 0 && at(row, column) == at(row + 1, column + 1) + alike)
                places_[before + row++] = now + column++;
            else if (at(row, column) == at(row + 1, column))
                ++row;
            else
                ++column;
        }
    }

    const Records& before_;
    const Records& now_;
    std::vector<int> places_;
};

}  // namespace

// A record without values is blank too.
bool isBlank(const QStringList& values) {
    return std::all_of(values.begin(), values.end(),
                       [](const QString& value) { return value.trimmed().isEmpty(); });
}

std::vector<int> matchRecords(const std::vector<QStringList>& before,
                              const std::vector<QStringList>& now) {
    // numbers leads from a place among the filled records back to the one in the full list. The
    // pointers are into records, which must not change meanwhile.
    const auto filled = [](const std::vector<QStringList>& records, std::vector<int>& numbers) {
        Records found;
        for (std::size_t i = 0; i < records.size(); ++i)
            if (!isBlank(records[i])) {
                found.push_back(&records[i]);
                numbers.push_back(static_cast<int>(i));
            }
        return found;
    };
    std::vector<int> beforeNumbers, nowNumbers;
    const Records beforeFilled = filled(before, beforeNumbers), nowFilled = filled(now, nowNumbers);
    const Matcher matcher(beforeFilled, nowFilled);
    std::vector<int> places(before.size(), -1);
    for (std::size_t i = 0; i < beforeNumbers.size(); ++i)
        if (const int place = matcher.places()[i]; place >= 0)
            places[beforeNumbers[i]] = nowNumbers[place];
    // Room between two records is still between them, as far as nobody has filled it.
    std::vector<int> ends(before.size());  // where the next record follows
    int end = static_cast<int>(now.size());
    // From the back, so that end is the place of the next matched record, or the size of now if
    // there is none.
    for (std::size_t i = before.size(); i-- > 0;) {
        ends[i] = end;
        if (places[i] >= 0) end = places[i];
    }
    int next = 0;
    for (std::size_t i = 0; i < before.size(); ++i) {
        // Filled places are passed over. With A, blank, B before and A, X, blank, B now, the blank
        // one goes to place 2; without a blank in between it stays at -1.
        if (places[i] < 0 && isBlank(before[i])) {
            while (next < ends[i] && !isBlank(now[next])) ++next;
            if (next < ends[i]) places[i] = next;
        }
        if (places[i] >= 0) next = places[i] + 1;
    }
    return places;
}

}  // namespace designer
