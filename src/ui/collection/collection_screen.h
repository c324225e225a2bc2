// The collection screen: every item there is, in color if the player owns it, else in ink. Each item opens in the card
// detail, where the player crafts and spends copies and chooses looks.
#pragma once

#include <string>
#include <vector>

#include "base/listeners.h"
#include "core/player/economy.h"
#include "ui/collection/item_filter.h"
#include "ui/detail/server_request.h"
#include "ui/toolkit/screen.h"

namespace qm {

class Button;
class CardDetail;
class Column;
class FilterDrawer;
class Flow;
class Label;
class LazyGrid;
class Scroll;
class ScreenHeader;
class TextField;

class CollectionScreen : public Screen {
 public:
  static constexpr std::string_view SCENE = "scenes/collection_screen";
  static inline std::string return_scene = "scenes/main_menu";

  CollectionScreen();
  void pick(const std::string& item);  // as if the player had pressed its tile
  void show_selected();                // scrolls to the tile picked last
  void ask_convert();
  void filters_changed();  // after a change of `filter` from outside the drawer
  void refresh();          // after each change of what the player owns

  ItemFilter filter;
  const std::string& selected() const { return _selected; }

  // Its parts
  LazyGrid* grid;
  CardDetail* detail;
  FilterDrawer* drawer;
  Label *status, *nothing;
  Button *filters, *owned_only, *news_only;
  TextField* search;

  bool cancelled() override;
  void early_input(InputEvent& event) override;
  void entered() override;

 private:
  Flow& _build_bar(Column& in);
  void _build_drawer();
  void _add_choices(Flow& row, const std::vector<std::pair<std::string, std::string>>& choices,
                    std::function<void(const std::string&)> choose);
  void _show_items();
  std::unique_ptr<Control> _tile(const std::string& item);
  void _select(const std::string& item);
  void _say(std::string text);
  Task<> _load();
  Task<> _convert();
  ServerRequest _request{[this](const std::string& refusal) { _say(refusal); }};

  ScreenHeader* _header;
  Scroll* _scroll;
  std::string _selected;
  bool _picked = false;     // the player has picked a tile: its ring shows
  int _entrances = 0;       // tiles that came in so far; the first ones fade in
  Ref<Control> _had_focus;  // in the list, to return there
  Listening _collection_changes;
};

}  // namespace qm
