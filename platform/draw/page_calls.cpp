/*
 * Answers which calls touch a part of the page by filing their numbers under bands of rows. New
 * calls of the drawing are run against CallNotes when somebody asks, and the box found there
 * decides the bands. The lookups for dependence and for keys build on in(), and walk its list
 * backwards, from the topmost call down.
 */
#include "platform/draw/page_calls.h"

#include <algorithm>
#include <ranges>

namespace platform::inline oxlayer {

void PageCalls::resize(int width, int height) {
    page_ = {0, 0, width, height};
    // Rounded up: 300 rows make 5 bands, the last of 44 rows.
    bands_.assign(static_cast<std::size_t>((height + kBandHeight - 1) / kBandHeight), {});
    for (Number number = 0; number < calls_.size(); ++number) addToBands(number);
}

void PageCalls::clear() {
    drawing_.clear();
    keys_.clear();
    calls_.clear();
    for (Numbers& band : bands_) band.clear();
}

// The end is exclusive: rows 60 up to 130 give first 0 and end 3.
PageCalls::Bands PageCalls::bandsOf(const RECT& part) const {
    const RECT seen = intersection(part, page_);
    if (isEmpty(seen)) return {};
    return {seen.top / kBandHeight, (seen.bottom - 1) / kBandHeight + 1};
}

void PageCalls::takeNew() {
    CallNotes notes(false);
    // calls_ is as long as the part of the drawing that was looked at, so its size is the next
    // number.
    for (std::size_t number = calls_.size(); number < drawing_.calls(); ++number) {
        drawing_.drawCall(number, notes);
        calls_.push_back({notes.facts()});
        addToBands(static_cast<Number>(number));
    }
}

void PageCalls::addToBands(Number number) {
    const Bands bands = bandsOf(calls_[number].box);
    for (int band = bands.first; band < bands.end; ++band) bands_[band].push_back(number);
}

const PageCalls::Numbers& PageCalls::inBand(int band) {
    takeNew();
    return bands_[band];
}

PageCalls::Numbers PageCalls::in(const RECT& part) {
    takeNew();
    Numbers numbers;
    const Bands bands = bandsOf(part);
    for (int band = bands.first; band < bands.end; ++band)
        numbers.insert(numbers.end(), bands_[band].begin(), bands_[band].end());
    // A call is listed in each band it touches; sorting restores the order of drawing and brings
    // duplicates together.
    std::ranges::sort(numbers);
    numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
    std::erase_if(numbers,
                  [&](Number number) { return isEmpty(intersection(calls_[number].box, part)); });
    return numbers;
}

PageCalls::Numbers PageCalls::neededFor(const RECT& part, Which which) {
    // A wider ground can meet more calls, which may widen it again, so this repeats until nothing
    // is added. It ends because the ground grows only within the page.
    for (RECT around = part;;) {
        Numbers numbers = in(around);
        if (which == Which::repeated)
            std::erase_if(numbers, [&](Number number) { return !calls_[number].repeated; });
        const RECT ground = united(around, groundOf(part, numbers));
        if (ground == around) return numbers;
        around = ground;
    }
}

RECT PageCalls::groundOf(RECT part, const Numbers& calls) const {
    // Last call first, since what a change reads was drawn before it. For rows 100 to 120 a reach
    // of 10 asks for 90 to 130, as far as the call's box goes, and earlier calls are then tested
    // against that larger part.
    for (const Number number : std::views::reverse(calls))
        if (const Call& call = calls_[number]; !isEmpty(intersection(call.box, part)))
            part = united(part, intersection(grown(part, call.reach), call.box));
    return intersection(part, page_);
}

ContentKey PageCalls::keyOf(const RECT& part, Which which) {
    ContentHash hash;
    hash.add(part);
    RECT covered{};  // by one of the calls above
    for (const Number number : std::views::reverse(in(part))) {
        Call& call = calls_[number];
        const RECT seen = intersection(call.box, part);
        // A call whose visible box lies wholly under a later covering one cannot show, so it must
        // not alter the key.
        if ((which == Which::repeated && !call.repeated) || intersection(seen, covered) == seen)
            continue;
        if (!call.key) {
            draw(number, keys_);
            call.key = keys_.key();
        }
        hash.add(call.key.high, call.key.low);
        // One rectangle is kept, the largest, as two together need not form a rectangle.
        if (!isEmpty(call.covered) && areaOf(call.covered) > areaOf(covered))
            covered = call.covered;
    }
    return hash.key();
}

}  // namespace platform::inline oxlayer
