#include "ui/toolkit/text_line.h"

#include "ui/toolkit/ui_theme.h"

namespace qm {

std::unique_ptr<Label> text_line(std::string text, float size, Color color, const LineLook& look) {
  auto line = UITheme::text_label(std::move(text), size, color, look.weight);
  line->name = look.name;
  line->set_align(look.align, look.across);
  if (look.wrap) line->set_wrap(Wrap::words);
  if (look.clip) line->set_clip_text(true);
  if (look.outline > 0) {
    line->override_number("outline_size", look.outline);
    line->override_color("outline_color", look.outline_color);
  }
  return line;
}

Label& add_line(Node& parent, std::string text, float size, Color color, const LineLook& look) {
  return parent.adopt(text_line(std::move(text), size, color, look));
}

}  // namespace qm
