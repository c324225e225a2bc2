// Lets the player choose a pack's wrapper from a ring before the pack is opened. The picker covers its screen; with
// `hold_until_closed` it stays after the choice until its owner closes it.
//
//   auto& picker = add<PackFinishPicker>();
//   picker.chosen.connect([&](const std::string& finish) { picker.set_loading(true); ... picker.close_quietly(); });
//   if (!picker.open("standard")) picker.free_later();
#pragma once

#include <string>
#include <string_view>

#include "scene/widgets.h"
#include "ui/packs/hidden_below.h"

namespace qm {

class PackCarousel;

class PackFinishPicker : public Control {
 public:
  static constexpr int LAYER = 60;  // above the parts of its screen

  PackFinishPicker();
  bool open(const std::string& kind, std::string_view preselected = "", int64_t seed = -1);  // false: nothing to choose
  Signal<std::string> chosen;                                                                // the finish; at most once
  Signal<> cancelled;                                                                        // never after `chosen`
  bool hold_until_closed = false;

  const std::string& selected_id() const { return _selected; }
  PackCarousel& carousel() const { return *_carousel; }
  void set_loading(bool on);  // loading, it takes no input
  bool loading() const { return _loading; }
  void close_quietly();

  void early_input(InputEvent& event) override;
  void resized() override;

 private:
  void _accept();
  void _cancel();
  void _select(const std::string& finish);

  std::string _kind, _selected;
  bool _loading = false, _closing = false, _accepted = false;
  PackCarousel* _carousel;
  Label *_title, *_subtitle, *_hint, *_name;
  Button *_back, *_open;
  Control* _waiting;
  HiddenBelow _screen;
};

}  // namespace qm
