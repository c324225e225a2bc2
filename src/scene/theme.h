// Looks by (kind of control, item): "Button" "hover" is a style, "Label" "font_color" a color. The nearest ancestor
// with a theme counts. A variation ("ButtonPrimary") derives from a kind: styles, colors, numbers and icons fall back
// from it to its kind and to the general kind. Font sizes do not, they fall back to the theme's default size; nor do
// fonts when the theme has a default one.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "scene/font.h"
#include "scene/style.h"

namespace qm {

class Theme {
 public:
  void set_style(std::string_view kind, std::string_view item, StyleRef style);
  void set_color(std::string_view kind, std::string_view item, Color color);
  void set_number(std::string_view kind, std::string_view item, float number);
  void set_icon(std::string_view kind, std::string_view item, TextureRef icon);
  void set_font(std::string_view kind, std::string_view item, FontRef font);
  void set_font_size(std::string_view kind, std::string_view item, float size);
  void derive(std::string_view variation, std::string_view kind);

  // Null or nothing when neither the kind nor one that it falls back to has the item. Without a declared base a
  // variation still falls back to the kind of its control.
  StyleRef style(std::string_view kind, std::string_view item) const;
  std::optional<Color> color(std::string_view kind, std::string_view item) const;
  std::optional<float> number(std::string_view kind, std::string_view item) const;
  TextureRef icon(std::string_view kind, std::string_view item) const;
  FontRef font(std::string_view kind, std::string_view item) const;
  std::optional<float> font_size(std::string_view kind, std::string_view item) const;

  FontRef default_font;
  float default_font_size = 16;

 private:
  template <class T>
  using Table = std::map<std::string, std::map<std::string, T, std::less<>>, std::less<>>;  // by kind, then by item
  template <class T>
  void _set(Table<T>& table, std::string_view kind, std::string_view item, T value);
  template <class T>
  const T* _find(const Table<T>& table, std::string_view kind, std::string_view item) const;

  Table<StyleRef> _styles;
  Table<Color> _colors;
  Table<float> _numbers, _font_sizes;
  Table<TextureRef> _icons;
  Table<FontRef> _fonts;
  std::map<std::string, std::string, std::less<>> _bases;
};
using ThemeRef = std::shared_ptr<Theme>;

}  // namespace qm
