// The screen on which players build their decks: first all decks, then one of them with the catalogue above and its
// cards below. Every change is saved at once; there is nothing to confirm when the screen is left.
#pragma once

#include <array>
#include <string>

#include "base/listeners.h"
#include "core/player/deck_editor_model.h"
#include "scene/widgets.h"
#include "ui/decks/catalogue_filter.h"
#include "ui/toolkit/screen.h"

namespace qm {

class CardDetail;
class CatalogueGrid;
class DeckList;
class DeckTray;
class FilterDrawer;
class FilterRows;
class LoadoutPicker;
class ScreenHeader;

class DeckEditor : public Screen {
 public:
  static constexpr std::string_view SCENE = "scenes/deck_editor";

  DeckEditor();
  ~DeckEditor() override;
  void show_list();
  void show_deck(const std::string& name);
  void open_detail(CardRef card, bool from_deck = false);  // steps through the catalogue, or through the deck

  DeckEditorModel model;
  CatalogueFilter filter{model};

  // Its parts
  DeckList* list;
  CatalogueGrid* catalogue;
  LoadoutPicker* loadout;  // in place of the catalogue
  DeckTray* tray;
  CardDetail* detail;
  FilterDrawer* drawer;
  Label* status;
  DropDown* picker;
  Button *all_decks, *rename, *duplicate, *in_deck, *owned_only, *filters, *use;
  TextField* new_name;

  void entered() override;
  bool cancelled() override;
  void early_input(InputEvent& event) override;
  void resized() override;

 private:
  void _build_bar(Column& in);
  void _build_drawer();
  void _ask_name();
  void _filters_changed();
  void _show();  // all that depends on the deck
  void _show_bar();
  void _show_picker();
  void _fit_bar();
  bool _lists_decks() const;
  std::string _after_loadout() const;

  ScreenHeader* _header;
  Column* _deck_view;
  Flow* _bar;
  std::unique_ptr<FilterRows> _rows;
  std::string _renamed;                    // the deck whose new name is being typed
  std::array<Ref<Control>, 3> _had_focus;  // in bar, catalogue and tray, to return there
  Listening _model_changes, _collection_changes;
};

}  // namespace qm
