// The tavern's list of modes. It opens beside the menu's plaques, remembers the last choice and shows a mode's options.
// It starts the chosen mode through the signals of the menu's PlayModal, which stays closed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "scene/widgets.h"

namespace qm {

class AISetup;
class BoardModal;
class MatchOptions;
class OnlineModes;
class PlayModal;

class TavernModes : public Box {
 public:
  static constexpr std::string_view KEY = "tavern_mode";  // in the settings file
  static constexpr Vec2 ROW{400, 68};
  static constexpr float OPTIONS_WIDTH = 500;

  // `toggle`: the menu's Play entry, which opens and closes the list. `screen` gets the list's dialogs.
  TavernModes(PlayModal& chooser, Button& toggle, Control& screen);

  // The choice. A mode is named after its tile in the chooser, such as "ai_button".
  static std::string saved_mode();
  static std::string title_of(std::string_view mode);  // empty when there is no such mode
  const std::string& selected() const { return _selected; }
  void choose(std::string_view mode);
  Signal<std::string> mode_chosen;  // also when the same one is chosen again

  void toggle();              // opens or closes
  void fit_phone(Vec2 room);  // the options replace the list and scroll; upright, both fill the width
  void close();
  void launch();  // closes the list and starts the chosen mode, for the Battle button

  Panel *list_panel, *options_panel;
  Button* row(std::string_view mode) const;  // null when there is no such mode
  void early_input(InputEvent& event) override;

 private:
  struct Line {
    std::string_view mode;
    Button* button;
    Label *title, *about;
  };
  void _build_list();
  void _build_options();
  void _mark();
  void _turn();
  void _fit_options();

  PlayModal& _chooser;
  Button& _toggle;
  std::string _selected;
  bool _expanded = false;  // the options may show
  std::vector<Line> _lines;
  AISetup* _opponent;
  OnlineModes* _online;
  MatchOptions* _match_options;
  Column* _options;
  Scroll* _scroll = nullptr;  // around the options, on phones
  Vec2 _room;                 // that fit_phone gave
  Ref<BoardModal> _boards;    // a child of the screen
};

}  // namespace qm
