#include "ui/decks/deck_essence.h"

#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "ui/hud/essence_row.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float FONT = 14, PIP = 14;
constexpr float GEM = 28, COUNT = 24;
constexpr float MANY = 0.75f;                    // size of both when a deck uses all four colors
constexpr Color MISSING = Color::hex("ff8a94");  // a color that is spent and never gained

EssenceRow::Gem& add_gem(Node& in, EssenceKind color, float side) {
  const EssenceRow::Gemstone& look = EssenceRow::look_of(color);
  auto& gem = in.add<EssenceRow::Gem>(look.shape, look.color);
  gem.set_minimum({side, side});
  gem.fit(Fit::center, Fit::center);
  gem.pointer = Pointer::ignore;
  return gem;
}

bool names(const Price& price, EssenceKind color) {
  return color == EssenceKind::any ? price.any > 0 : at(price.fixed, color) > 0;
}
int points(const Price& price, EssenceKind color) {
  return color == EssenceKind::any ? price.any : at(price.fixed, color);
}
constexpr EssenceKind GEM_ORDER[] = {EssenceKind::green, EssenceKind::red, EssenceKind::yellow, EssenceKind::blue,
                                     EssenceKind::any};

Row& add_part(Row& in, const char* name) {
  Row& part = in.add<Row>(2.0f);
  part.name = name;
  part.pointer = Pointer::ignore;
  return part;
}

}  // namespace

DeckEssence::DeckEssence() {
  name = "DeckEssence";
  set_minimum({WIDTH, 0});
  _lines = &add<Column>(4.0f);
  _lines->set_align(Align::center);
  _lines->expand();
  hide();
}

Label& DeckEssence::_wrapped(std::string text, Color color) {
  Label& line = _lines->adopt(text_line(std::move(text), FONT, color, {.wrap = true}));
  line.set_minimum({WIDTH - 16, 0});
  return line;
}

void DeckEssence::show_balance(const EssenceBalance& balance) {
  _lines->clear();
  set_visible(!balance.colors.empty() || !balance.bars.empty());
  if (!balance.colors.empty()) _add_colors(balance);
  if (!balance.bars.empty()) _add_bars(balance);
}

// Both rows share their columns, so that one color is read downwards.
void DeckEssence::_add_colors(const EssenceBalance& balance) {
  _lines->adopt(UITheme::text_label(tr("deck_editor.essence_colors"), 16, UITheme::TEXT, 700));
  const std::vector<EssenceKind> colors = balance.colors.list();
  const float share = colors.size() > 3 ? MANY : 1;
  auto& table = _lines->add<Grid>(static_cast<int>(colors.size()) + 1, 18 * share, 6.0f);
  const auto add_row = [&](const char* row_name, const char* tip, const Essence& cards) {
    Label& label = table.adopt(UITheme::text_label(tr(std::string("deck_editor.") + row_name), FONT, UITheme::MUTED));
    label.name = row_name;
    label.set_align(Align::begin, Align::center);
    for (EssenceKind color : colors) {
      Row& chip = table.add<Row>(8.0f);
      chip.name = std::string(row_name) + " " + std::string(text_of(color));
      chip.tooltip = tr(tip, EffectText::essence_name(text_of(color)), at(cards, color));
      chip.pointer = Pointer::stop;
      add_gem(chip, color, GEM * share);
      const bool missing = at(balance.consumers, color) > 0 && at(balance.sources, color) == 0 && at(cards, color) == 0;
      Label& number = chip.adopt(
          UITheme::text_label(std::to_string(at(cards, color)), COUNT * share, missing ? MISSING : UITheme::TEXT, 700));
      number.set_align(Align::begin, Align::center);
      number.pointer = Pointer::ignore;
    }
  };
  add_row("sources", "deck_editor.source_tooltip", balance.sources);
  add_row("consumers", "deck_editor.consumer_tooltip", balance.consumers);
  _wrapped(tr("deck_editor.essence_totals", balance.generator_cards, balance.consumer_cards), UITheme::MUTED);
  for (const std::string& warning : balance.warnings()) _wrapped(warning, UITheme::ACCENT).name = "Warning";
}

void DeckEssence::_add_bars(const EssenceBalance& balance) {
  _lines->adopt(UITheme::text_label(tr("deck_editor.charge_bars"), 16, UITheme::TEXT, 700));
  for (const EssenceBalance::Bar& bar : balance.bars) {
    std::vector<std::string> thresholds;
    for (int threshold : bar.thresholds) thresholds.push_back(std::to_string(threshold));
    _wrapped(tr("deck_editor.charge_summary", EffectText::counter_name(bar.counter), bar.cards, join(thresholds, ", "),
                bar.sources, bar.discharges),
             UITheme::TEXT)
        .name = "Charge";
  }
}

std::unique_ptr<Control> DeckEssence::card_info(CardRef card, CardRef module) {
  std::vector<AbilityRef> gains;
  for (CardRef source : {card, module})
    if (source)
      for (AbilityRef gain : EssenceBalance::generators(source)) gains.push_back(gain);
  const Price price = card ? card->essence_cost : Price();
  const std::vector<Route> routes = card ? card->evolutions : std::vector<Route>();
  if (!price.present && gains.empty() && routes.empty()) return nullptr;

  auto info = std::make_unique<Row>(8.0f);
  info->name = "EssenceInfo";
  info->set_align(Align::center);
  std::vector<std::string> tips;
  if (price.present) {
    Row& part = add_part(*info, "Price");
    for (EssenceKind color : GEM_ORDER)
      if (names(price, color)) {
        part.adopt(text_line(std::to_string(points(price, color)), FONT, UITheme::TEXT, {.across = Align::center}));
        add_gem(part, color, PIP);
      }
    tips.push_back(tr("essence.costs_s", EffectText::price_text(price)));
  }
  if (!gains.empty()) {
    Row& part = add_part(*info, "Gain");
    for (AbilityRef gain : gains) {
      part.adopt(text_line(fill("+%d", {gain->amount}), FONT, UITheme::GOOD, {.across = Align::center}));
      add_gem(part, gain->essence, PIP);
      if (const TextLines lines = EffectText::lines_for({gain}); !lines.empty()) tips.push_back(lines.front().text);
    }
  }
  if (!routes.empty()) {
    Row& part = add_part(*info, "Evolve");
    part.adopt(text_line(tr("deck_editor.evo_tag"), FONT, UITheme::MUTED, {.across = Align::center}));
    for (EssenceKind color : GEM_ORDER)
      if (std::any_of(routes.begin(), routes.end(), [&](const Route& route) { return names(route.cost, color); }))
        add_gem(part, color, PIP);
    for (const Route& route : routes) tips.push_back(EffectText::route_text(route));
  }
  info->tooltip = join(tips, "\n");
  return info;
}

Column& DeckEssence::add_line(Column& in, CardRef card, CardRef module) {
  auto& room = in.add<Column>(0.0f);
  room.name = "EssenceRoom";
  room.set_minimum({0, LINE});
  if (auto info = card_info(card, module)) room.adopt(std::move(info));
  return room;
}

}  // namespace qm
