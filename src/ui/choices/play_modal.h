// The dialog with all ways to play: campaign, computer, online, two on one device and others, with the options of the
// next match. It starts nothing itself: each choice hides it and is sent as a signal, which its owner handles
// (match_starts.h does for matches on this device). The tavern's list of modes sends the same signals.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "ui/toolkit/modal.h"

namespace qm {

class AISetup;
class BoardModal;
class CardScene;
class MatchOptions;
class ModeTile;
class OnlineModes;

class PlayModal : public Modal {
 public:
  PlayModal();
  void open();  // on its first page, with the current choices
  void resized() override;

  // The player's choice. `closed` is only sent when the dialog is left without one.
  Signal<> conquest_requested, ai_started, local_started, ranked_requested, daily_requested, expedition_requested;
  Signal<std::string, std::string> online_requested;  // a mode of `Protocol`, and the code of a room or nothing

  // Pages
  enum class Page { main, ai, online };
  void show_page(Page page, bool move_focus = true);
  Page page() const { return _page; }

  // Their controls
  ModeTile *campaign_button, *ai_button, *online_button, *local_button, *tutorial_tile, *daily_tile, *expedition_tile;
  MatchOptions* options;
  BoardModal* board_modal;
  AISetup* chooser;
  Button* ai_start_button;
  OnlineModes* online;

 protected:
  Control* first_focus() override;
  bool cancelled() override;

 private:
  ModeTile* _add_tile(const char* name, std::string_view title, std::string_view about, Color accent,
                      std::function<void()> chosen);
  Column& _add_page(Page page);
  void _add_back(Column& page);
  void _build_main();
  void _build_ai();
  void _build_online();
  void _show_rival(double seconds);

  std::array<Column*, 3> _pages{};
  Page _page = Page::main;
  Flow* _tiles;
  CardScene* _rival;                          // behind the page for choosing the rival
  Control *_above_choices, *_beside_choices;  // space for the rival, in narrow and in wide windows
};

}  // namespace qm
