// Shows a card or unit of the match large, explains terms, and opens the glossary.

#include "ui/battle/battle_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/glossary_screen.h"
#include "ui/extras/extras.h"

namespace qm {

namespace {

class MatchDetail : public DetailPart {
 public:
  using DetailPart::DetailPart;

  void build() override {
    _detail = &_battle.screen.add<CardDetail>();
    _detail->in_match = true;
    // All explanations in the match use this popup.
    auto& popup = _battle.screen.add<ExplainPopup>();
    popup.glossary_requested.connect([this, &popup](const std::string& section) {
      open_glossary(section);
      if (_glossary.alive()) _glossary->show_term(popup.current);
    });
  }
  void open_card(CardRef card, const ShownStats& stats, CardRef module, bool own) override {
    _detail->show_mastery = own;
    _detail->open_card(card, stats, module);
  }
  void open_unit(const Unit& unit, bool own) override {
    _detail->show_mastery = own;
    _detail->open_unit(unit);
  }
  bool open_term(const std::string& term) override {
    if (!Explain::exists(term)) return false;
    ExplainPopup::open(term, &_battle.screen);
    return true;
  }
  void open_glossary(const std::string& section) override {
    if (_glossary.alive()) return;
    auto& glossary = _battle.screen.add<GlossaryScreen>(GlossaryScreen::Place::over_another);
    glossary.select_section(section);
    _glossary = glossary;
  }
  bool is_open() const override { return _detail->is_open() || _glossary.alive(); }
  Control* modal() override { return _detail; }

 private:
  CardDetail* _detail = nullptr;
  Ref<GlossaryScreen> _glossary;
};

}  // namespace

std::unique_ptr<DetailPart> make_detail(Battle& battle) { return std::make_unique<MatchDetail>(battle); }

}  // namespace qm
