/*
 * Finds which of a set of texts with placeholders a sentence was made from, and cuts out the
 * values that fill the placeholders. Each text is split into literals and slots by add; finish
 * sorts them, most specific first, and indexes them by first byte; match tries the candidates for
 * the sentence's first byte until one fits. Attempt does a single trial by recursion, slot by
 * slot, with a step budget shared by the whole sentence. Make all calls to add first, then finish
 * once, then match.
 */
#include "core/english_matcher.h"

#include <algorithm>

#include "base/text.h"

namespace qm {

namespace {
constexpr size_t LEAST_LITERAL = 4;
// No sentence of ours needs a hundredth of this; a hostile one must not hold up the frame.
constexpr int MOST_STEPS = 20000;
constexpr size_t LONGEST_SENTENCE = 2000;

bool is_digit(char c) { return c >= '0' && c <= '9'; }

// Steps back over UTF-8 continuation bytes (10xxxxxx) to the start of the last character, so that
// a letter of several bytes is judged whole.
bool ends_in_letter(std::string_view text) {
  if (text.empty()) return false;
  size_t at = text.size() - 1;
  while (at > 0 && (static_cast<unsigned char>(text[at]) & 0xC0) == 0x80) --at;
  return is_letter(next_point(text, at));
}
}  // namespace

void EnglishMatcher::add(int id, std::string_view text) {
  if (text.find("%%") != std::string_view::npos) return;
  Template made;
  made.id = id;
  size_t at = 0;
  for (Placeholder place = find_placeholder(text, 0); place.kind; place = find_placeholder(text, at)) {
    if (place.kind == 'f') return;
    Slot slot;
    slot.before = text.substr(at, place.start - at);
    slot.whole_number = place.kind == 'd';
    slot.plus = place.plus;
    // After a letter the placeholder may be an ending: "card" followed by an empty text still
    // matches. After a space at least one character is required.
    slot.may_be_empty = ends_in_letter(slot.before);
    made.literal += length(slot.before);
    made.texts += !slot.whole_number;
    made.slots.push_back(std::move(slot));
    at = place.end;
  }
  made.end = text.substr(at);
  made.literal += length(made.end);
  // Drops texts that would match almost anything: "%d/%d" has one literal character and goes,
  // "Deal %d" has five and stays.
  if (!made.slots.empty() && made.literal >= LEAST_LITERAL) _templates.push_back(std::move(made));
}

void EnglishMatcher::finish() {
  std::sort(_templates.begin(), _templates.end(), [](const Template& a, const Template& b) {
    if (a.literal != b.literal) return a.literal > b.literal;
    if (a.texts != b.texts) return a.texts < b.texts;  // a number is more specific than a text
    return a.id < b.id;
  });
  // The buckets store positions in the sorted list, so sorting must come first. Positions are
  // added in rising order, which keeps each bucket most specific first. A text that starts with a
  // placeholder goes into all 256.
  for (int byte = 0; byte < 256; ++byte) {
    for (size_t i = 0; i < _templates.size(); ++i) {
      const std::string_view start = _templates[i].start();
      if (start.empty() || static_cast<unsigned char>(start[0]) == byte)
        _by_first_byte[byte].push_back(static_cast<uint16_t>(i));
    }
  }
}

// Matches one sentence against one text. A text placeholder takes as few characters as possible, a number as many; when
// the rest does not fit, the next length is tried.
class EnglishMatcher::Attempt {
 public:
  Attempt(const Template& wanted, std::string_view sentence, std::vector<Capture>& captures, int& steps)
      : _wanted(wanted), _sentence(sentence), _captures(captures), _steps(steps) {}

  bool fits() {
    _captures.clear();
    return starts_with(_sentence, _wanted.start()) && ends_with(_sentence, _wanted.end) && _fits_from(0, 0);
  }

 private:
  bool _fits_from(size_t slot, size_t at) {
    if (slot == _wanted.slots.size()) return _sentence.substr(at) == _wanted.end;
    const Slot& now = _wanted.slots[slot];
    if (!starts_with(_sentence.substr(at), now.before)) return false;
    at += now.before.size();
    return now.whole_number ? _takes_number(slot, at) : _takes_text(slot, at);
  }

  bool _takes_number(size_t slot, size_t at) {
    size_t first = at;
    if (first < _sentence.size() && (_sentence[first] == '-' || (_wanted.slots[slot].plus && _sentence[first] == '+')))
      ++first;
    // Takes at most 18 digits, which fit a signed 64-bit integer, then gives them back one by one:
    // for "25" it tries "25", then "2".
    size_t end = first;
    while (end < _sentence.size() && is_digit(_sentence[end]) && end - first < 18) ++end;
    for (; end > first; --end)
      if (_rest_fits(slot, at, end)) return true;
    return false;
  }

  bool _takes_text(size_t slot, size_t at) {
    const bool last = slot + 1 == _wanted.slots.size();
    const std::string_view next = last ? std::string_view(_wanted.end) : _wanted.slots[slot + 1].before;
    size_t end = at;
    if (!_wanted.slots[slot].may_be_empty) {
      if (at >= _sentence.size()) return false;
      next_point(_sentence, end);
    }
    if (last) {  // all that is left before the end
      // For a short sentence this subtraction wraps around; the size test in the return comes
      // first, so the wrapped value is not used.
      const size_t stop = _sentence.size() - next.size();
      return _sentence.size() >= next.size() && stop >= end && _rest_fits(slot, at, stop);
    }
    while (end <= _sentence.size()) {
      end = _sentence.find(next, end);
      if (end == std::string_view::npos) return false;
      if (_rest_fits(slot, at, end)) return true;
      // Stops at the end of the sentence before next_point could read past it; an empty literal is
      // found even there.
      if (end >= _sentence.size() || _steps > MOST_STEPS) return false;
      next_point(_sentence, end);
    }
    return false;
  }

  bool _rest_fits(size_t slot, size_t from, size_t to) {
    // Once the budget is spent every further try fails, also for the remaining texts, and the
    // sentence counts as unmatched.
    if (++_steps > MOST_STEPS) return false;
    _captures.push_back({_sentence.substr(from, to - from), _wanted.slots[slot].whole_number});
    if (_fits_from(slot + 1, to)) return true;
    // Takes back the capture of the failed length, so the list holds just the slots on the current
    // path.
    _captures.pop_back();
    return false;
  }

  const Template& _wanted;
  std::string_view _sentence;
  std::vector<Capture>& _captures;
  int& _steps;  // of all attempts on this sentence
};

EnglishMatcher::Match EnglishMatcher::match(std::string_view sentence) const {
  Match found;
  if (sentence.empty() || sentence.size() > LONGEST_SENTENCE) return found;
  int steps = 0;
  for (uint16_t i : _by_first_byte[static_cast<unsigned char>(sentence[0])]) {
    if (!Attempt(_templates[i], sentence, found.captures, steps).fits()) continue;
    found.id = _templates[i].id;
    return found;
  }
  found.captures.clear();
  return found;
}

}  // namespace qm
