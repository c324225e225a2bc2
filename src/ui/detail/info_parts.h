// Building blocks for the texts beside a large card. Each function adds its part to the given control.
#pragma once

#include <functional>
#include <string>

#include "scene/widgets.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

class InfoParts {
 public:
  static constexpr float GAP = 14;
  static constexpr Color NOTE = Color::hex("c3bdd6");  // of explanations

  // Texts
  static Label& line(Node& in, std::string text, float size, Color color);
  static Label& wrapped(Node& in, std::string text, float size, Color color);
  static Label& note(Node& in, std::string text, float size = 17) { return wrapped(in, std::move(text), size, NOTE); }
  static RichText& rich(Node& in, std::string markup, float size = 19);

  // Boxes. Each function returns the column for the content, with the title already in it.
  static Column& section(Node& in, std::string title, Color color);
  static Column& ground(Node& in, std::string title, std::string_view faction);  // looks like the text area of a card
  static Panel& tag(Node& in, std::string text, Color color);

  static Button& button(Node& in, std::string text, std::function<void()> pressed, Vec2 least = {0, 44},
                        std::string_view variant = UITheme::BUTTON_SECONDARY);
};

}  // namespace qm
