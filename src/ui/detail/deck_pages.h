// The card detail's pages for the deck that is being edited: the copies of a card, the module that a unit wears, the
// unit that wears a module. Every change goes to the deck's model, which checks it, saves it and reports the result.
#pragma once

#include <optional>
#include <string>

#include "core/catalogue/card_db.h"
#include "scene/widgets.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class CardDetail;
class DeckEditorModel;
class LazyGrid;

class DeckPages {
 public:
  static constexpr float MODULE_CARD_SCALE = 1.7f;
  static constexpr double OLD_FADE_TIME = 0.5;  // a module that leaves its unit burns away

  explicit DeckPages(CardDetail& detail);  // `detail` owns this object
  void open(DeckEditorModel& deck) { _deck = &deck; }

  // A unit's module in the deck, and the unit's numbers with it
  CardRef module_of(CardRef unit) const;
  ShownStats stats_of(CardRef unit) const;

  // Blocks
  void add_copies(Column& in, CardRef card);
  void add_module_page(Column& in, CardRef unit);
  bool refresh_modules(CardRef unit);  // false: the page with modules is not shown
  void add_equipment_head(Column& head, Column& in, CardRef module);
  void add_equipment_holder(Column& in, CardRef module);

  // Changes, animated where possible. While a module is moving, further changes do nothing.
  void assign(const std::string& unit, const std::string& module, bool move);
  void unassign(const std::string& unit);

 private:
  std::unique_ptr<Control> _module_cell(CardRef unit, CardRef module);
  void _preview(CardRef unit, CardRef module);
  void _land();
  Task<> _fly(std::string unit, std::string module, Rect from);
  Task<> _take_off(std::string unit);
  Task<> _burn(CardRef module);
  Control* _card_of(const std::string& module) const;  // on the page of a unit; null until it is made

  struct Assignment {
    std::string unit, module;
    bool move;
  };
  CardDetail& _detail;
  DeckEditorModel* _deck = nullptr;
  std::optional<Assignment> _on_its_way;
  bool _equipping = false;
  Ref<RichText> _preview_label;
  Ref<LazyGrid> _modules;
};

}  // namespace qm
