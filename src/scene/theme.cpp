/*
 * Keeps theme entries in two-level maps, by kind and then by item, and answers lookups on them.
 * The setters share one writer. The getters either follow the bases recorded by derive or, as for
 * font sizes, ask the exact kind alone. A miss comes back as null or nothing, so the substitute is
 * left to the caller, except for fonts, where default_font steps in.
 */
#include "scene/theme.h"

namespace qm {

namespace {

// Hands out a pointer into the map, which lets a caller tell a missing entry from one stored as
// null or 0. The typed none gives both returns the same type for auto to deduce.
template <class Table>
auto* entry_of(const Table& table, std::string_view kind, std::string_view item) {
  const auto of_kind = table.find(kind);
  const typename Table::mapped_type::mapped_type* none = nullptr;
  if (of_kind == table.end()) return none;
  const auto found = of_kind->second.find(item);
  return found == of_kind->second.end() ? none : &found->second;
}

}  // namespace

void Theme::set_style(std::string_view kind, std::string_view item, StyleRef style) {
  _set(_styles, kind, item, style);
}
void Theme::set_color(std::string_view kind, std::string_view item, Color color) { _set(_colors, kind, item, color); }
void Theme::set_number(std::string_view kind, std::string_view item, float number) {
  _set(_numbers, kind, item, number);
}
void Theme::set_icon(std::string_view kind, std::string_view item, TextureRef icon) { _set(_icons, kind, item, icon); }
void Theme::set_font(std::string_view kind, std::string_view item, FontRef font) { _set(_fonts, kind, item, font); }
void Theme::set_font_size(std::string_view kind, std::string_view item, float size) {
  _set(_font_sizes, kind, item, size);
}

void Theme::derive(std::string_view variation, std::string_view kind) { _bases[std::string(variation)] = kind; }

template <class T>
void Theme::_set(Table<T>& table, std::string_view kind, std::string_view item, T value) {
  table[std::string(kind)][std::string(item)] = std::move(value);
}

template <class T>
const T* Theme::_find(const Table<T>& table, std::string_view kind, std::string_view item) const {
  for (int steps = 0; !kind.empty() && steps < 8; ++steps) {  // a chain of kinds is short; a ring of them ends too
    if (const T* value = entry_of(table, kind, item)) return value;
    const auto base = _bases.find(kind);
    // The view now points into _bases, which the search leaves unchanged. With ButtonPrimary
    // derived from Button, an item missing from the first is sought in Button next; a kind without
    // a base empties the view and ends the loop.
    kind = base == _bases.end() ? std::string_view() : base->second;
  }
  return nullptr;
}

// A null style stored for a variation still counts as found, so it hides the style of its base.
StyleRef Theme::style(std::string_view kind, std::string_view item) const {
  const StyleRef* found = _find(_styles, kind, item);
  return found ? *found : nullptr;
}

std::optional<Color> Theme::color(std::string_view kind, std::string_view item) const {
  const Color* found = _find(_colors, kind, item);
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<float> Theme::number(std::string_view kind, std::string_view item) const {
  const float* found = _find(_numbers, kind, item);
  return found ? std::optional(*found) : std::nullopt;
}

TextureRef Theme::icon(std::string_view kind, std::string_view item) const {
  const TextureRef* found = _find(_icons, kind, item);
  return found ? *found : nullptr;
}

FontRef Theme::font(std::string_view kind, std::string_view item) const {
  const FontRef* found = default_font ? entry_of(_fonts, kind, item) : _find(_fonts, kind, item);
  return found ? *found : default_font;
}

std::optional<float> Theme::font_size(std::string_view kind, std::string_view item) const {
  const float* found = entry_of(_font_sizes, kind, item);
  return found ? std::optional(*found) : std::nullopt;
}

}  // namespace qm
