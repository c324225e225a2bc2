#include "ui/progress/rival_panel.h"

#include <algorithm>
#include <cmath>

#include "base/json.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/opponent_texts.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/card_figure.h"
#include "ui/detail/face_card.h"
#include "ui/detail/item_texts.h"
#include "ui/detail/picker_parts.h"
#include "ui/progress/conquest_node.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float COIN = 150, CLAIMED = 0.45f, COUNTRY = 330;
constexpr Vec2 FAN{204, 168};

std::string star_text(const ConquestPath::Objective& objective) {
  if (objective.id == ConquestPath::STAR_FAST) return tr("path.star_fast_n", objective.turns);
  return tr(objective.id == ConquestPath::STAR_FLAWLESS ? "path.star_flawless" : "path.star_win");
}

}  // namespace

RivalPanel::RivalPanel(const WonMap& won)
    : Panel(PanelArt::style("panel", "gold", "normal", {10, 10, 10, 12})), _won(won) {
  name = "RivalPanel";
  auto& sky = add<Control>();  // above the rival's country, below it ink
  sky.pointer = Pointer::ignore;
  sky.set_alpha(0.62f);
  _country = &sky.add<Country>();
  _country->fades_to = Edge::bottom;
  _country->set_anchors(0, 0, 1, 0);
  _country->set_offsets(0, 0, 0, COUNTRY);
  auto& all = add<Margin>(Sides(10, 6, 10, 6)).add<Column>(10.0f);
  _scroll = &all.add<Scroll>();
  _scroll->expand();
  auto& lines = _scroll->add<Margin>(Sides(2, 2, 8, 2)).add<Column>(12.0f);
  _build_head(lines);
  _parts = &lines.add<Column>(14.0f);
  _build_stars(_parts->add<Column>(7.0f));
  _build_reward(_parts->add<Column>(9.0f));
  for (const auto& part : _parts->children()) part->as_control()->expand(true, false);
  _build_foot(all);
}

// ---- Building ----

void RivalPanel::_build_head(Column& in) {
  auto& top = in.add<Row>(10.0f);
  _region = &add_line(top, "", TouchKit::scaled(16), UITheme::ACCENT, {.weight = 800, .wrap = true});
  _region->expand(true, false);
  _state_label = &top.adopt(UITheme::text_label("", TouchKit::scaled(16), UITheme::TEXT, 700));
  auto& row = in.add<Row>(16.0f);
  _coin = &row.add<Control>();
  _coin->set_minimum({COIN, COIN + 22});
  _coin->pointer = Pointer::ignore;
  _coin->on_draw.connect([this](Canvas& canvas) {
    if (_node) draw_rival_coin(canvas, *_node, _state, _portrait, {COIN / 2, COIN / 2 + 20}, COIN / 2 - 4);
  });
  auto& about = row.add<Column>(4.0f);
  about.expand();
  about.set_align(Align::center);
  _name = &about.adopt(UITheme::title_label("", 31));
  _name->set_wrap(Wrap::words);
  _title = &add_line(about, "", TouchKit::scaled(17), UITheme::TEXT, {.wrap = true});
  _opponent = &add_line(in, "", TouchKit::scaled(16), UITheme::MUTED.lightened(0.25f), {.weight = 600, .wrap = true});
  auto& quote = in.add<Row>(14.0f);
  quote.add<ColorBox>(UITheme::ACCENT).set_minimum({4, 0});
  _intro = &add_line(quote, "", TouchKit::scaled(19), UITheme::TEXT, {.wrap = true});
  _intro->expand(true, false);
}

void RivalPanel::_build_stars(Column& in) {
  if (!TouchKit::is_touch()) in.adopt(part_title(tr("path.stars")));
  _objectives = &in.add<Column>(4.0f);
}

void RivalPanel::_build_reward(Column& in) {
  in.adopt(part_title(tr("path.reward")));
  auto& row = in.add<Row>(14.0f);
  _fan = &row.add<Control>();
  _fan->set_minimum(FAN);
  _chips = &row.add<Flow>(8.0f, 8.0f);
  _chips->name = "Rewards";
  _chips->expand(true, false);
  _chips->fit(Fit::fill, Fit::center);
  _claimed = &add_line(in, "", TouchKit::scaled(16), UITheme::GOOD, {.wrap = true});
  _claimed->set_text(tr("path.reward_claimed"));
}

void RivalPanel::_build_foot(Column& in) {
  _foot = &in;
  _hint = &add_line(in, "", TouchKit::scaled(16), UITheme::ACCENT.lightened(0.4f), {.wrap = true});
  _hint->set_align(Align::center);
  play = &in.adopt(UITheme::button("", UITheme::BUTTON_PRIMARY));
  play->name = "Play";
  play->set_minimum({0, 76});
  play->override_font_size("font_size", 30);
  const bool member = Economy::signed_member();  // guests should know before they fight
  Label& note = add_line(in, tr(member ? "path.account_note" : "path.guest_note"), TouchKit::scaled(member ? 14 : 16),
                         member ? UITheme::MUTED : UITheme::ACCENT.lightened(0.4f), {.wrap = true});
  note.set_align(Align::center);
}

void RivalPanel::set_tall(bool on) {
  _parts->set_vertical(!on);
  _fan->set_visible(!on);
  _scroll->set_bars(Scroll::Bar::off, on ? Scroll::Bar::off : Scroll::Bar::automatic);
}

// ---- Showing ----

void RivalPanel::show_rival(const ConquestNode& node) {
  _node = ConquestPath::node(node.challenge);
  _state = ConquestPath::state_of(node.challenge, _won);
  const CardRef card = ConquestPath::portrait_card(node);
  if (_country_of != card) {
    _country->show_card(card);
    _country->arrive();
    _show_head(card);
  }
  _country_of = card;
  _portrait = ArtVariant::load_texture(ArtVariant::art_path(card));
  if (!_portrait && ArtVariant::art_pending(card))
    ArtVariant::when_ready(card, *this, [this, shown = _node](const std::string&) {
      if (shown == _node) show_rival(*shown);
    });
  _coin->redraw();

  const Color faction = UITheme::faction_color(node.region).lightened(0.25f);
  const std::string boss = node.boss ? "  ·  " + upper(tr("path.boss")) : "";
  _region->set_text(upper(tr(ConquestPath::region_key(node.region))) + boss);
  _region->override_color("font_color", faction);
  _state_label->set_text(tr("path." + std::string(_state)));
  _state_label->override_color("font_color", _state == ConquestPath::WON       ? ProgressUI::GOLD
                                             : _state == ConquestPath::CURRENT ? faction
                                                                               : UITheme::MUTED);
  _name->set_text(tr(ConquestPath::text_key(node, "name")));
  _title->set_text(tr(ConquestPath::text_key(node, "title")));
  _opponent->set_text(
      tr("path.opponent_s_s", level_text(ConquestPath::level(node)), style_text(ConquestPath::personality(node))));
  _intro->set_text("“" + tr(ConquestPath::text_key(node, "intro")) + "”");
  _show_stars(node);
  _show_reward(node);
  _show_foot(node, _state);
}

// The figure stands once inside the coin, which shows the whole picture, and once more above the rim's upper half.
void RivalPanel::_show_head(CardRef card) {
  constexpr float INSIDE = 2 * (COIN / 2 - 12), CUT = 0.7f, SOFT = 0.05f;  // as wide as the portrait; left out below
  _coin->clear();
  if (_state == ConquestPath::LOCKED) return;
  auto& head = _coin->add<CardFigure>(card);
  head.set_width(INSIDE);
  head.cut_foot(CUT);
  head.fade({SOFT, 0, SOFT, SOFT});
  const float above = 0.2f * (CardFigure::RATIO - 1) * INSIDE;  // of the picture, cut off by the portrait
  head.set_position({(COIN - INSIDE) / 2, COIN / 2 + 20 - INSIDE / 2 - above});
}

// Only the number of stars is known, not which goals were met, so the first ones are lit.
void RivalPanel::_show_stars(const ConquestNode& node) {
  const auto best = _won.find(node.challenge);
  const int lit = best == _won.end() ? 0 : best->second;
  _objectives->clear();
  int index = 0;
  for (const ConquestPath::Objective& objective : ConquestPath::objectives(node)) {
    auto& row = _objectives->add<Row>(10.0f);
    const Color star = index++ < lit ? ProgressUI::STAR_ON : Color::hex("4a4780");
    row.adopt(UITheme::text_label("★", TouchKit::scaled(22), star));
    Label& text = add_line(row, "", TouchKit::scaled(17), UITheme::TEXT, {.wrap = true});
    text.set_text(star_text(objective));
    text.expand(true, false);
    text.fit(Fit::fill, Fit::center);
  }
}

void RivalPanel::_show_reward(const ConquestNode& node) {
  const Json& reward = ConquestPath::reward();
  _chips->clear();
  if (get_int(reward, "gold") > 0) _chips->adopt(ProgressUI::reward_chip({{"gold", get_int(reward, "gold")}}, 17));
  if (const std::string pack = get_text(reward, "pack"); !pack.empty())
    _chips->adopt(ProgressUI::reward_chip({{"pack", pack}}, 17));
  const std::vector<std::string> cards = ConquestPath::reward_items(node.challenge);
  _show_fan(cards);
  if (get_int(reward, "copies_of_deck") > 0 && !cards.empty()) {
    Button& all = _chips->adopt(
        UITheme::button(tr("path.reward_cards_n", cards.size()), UITheme::BUTTON_GHOST, [this] { cards_asked(); }));
    all.name = "RewardCards";
    all.tooltip = tr("path.reward_deck_n", get_int(reward, "copies_of_deck"));
  }
  for (const std::string& item : ConquestPath::fixed_items(node.challenge))
    _chips->adopt(ProgressUI::chip("★ " + ItemTexts::display_name(item), ProgressUI::STAR_ON, true, 17)).name =
        "FixedReward";
  const bool claimed = _state == ConquestPath::WON;
  for (const auto& chip : _chips->children()) {
    chip->as_control()->fit(Fit::fill, Fit::center);
    chip->as_control()->set_alpha(claimed ? CLAIMED : 1);
  }
  _fan->set_alpha(claimed ? CLAIMED : 1);
  _claimed->set_visible(claimed);
}

// The most expensive ones, held like a hand of cards.
void RivalPanel::_show_fan(const std::vector<std::string>& items) {
  constexpr float SIZE = 0.66f, LEAN = 0.17f;
  constexpr std::pair<size_t, float> PLACES[] = {{1, -1.0f}, {2, 1.0f}, {0, 0.0f}};  // which card, on which side
  Cards cards;
  for (const std::string& item : items) cards.push_back(face_card(item));
  std::stable_sort(cards.begin(), cards.end(), [](CardRef a, CardRef b) { return a->cost > b->cost; });
  _fan->clear();
  for (const auto& [index, side] : PLACES) {
    if (index >= cards.size()) continue;
    auto& cell = _fan->add<CardCell>(SIZE);
    cell.show_card(cards[index], {.interactive = false, .art_only = true});
    cell.focus_mode = FocusMode::none;
    const Vec2 card = CardView::SIZE * SIZE, middle(FAN.x / 2 + 28 * side, FAN.y / 2 + 6 * std::abs(side));
    cell.set_rect({middle - card / 2, card});
    cell.set_pivot({card.x / 2, card.y});
    cell.set_rotation(LEAN * side);
  }
  _fan->set_pointer_below(Pointer::ignore);
}

void RivalPanel::_show_foot(const ConquestNode& node, std::string_view state) {
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  const bool last = node.index + 1 == static_cast<int>(path.size()), locked = state == ConquestPath::LOCKED;
  std::string hint;
  if (ConquestPath::current(_won).empty())
    hint = tr("path.complete");
  else if (locked)
    hint = tr("path.locked_s", tr(ConquestPath::text_key(path[node.index - 1], "name")));
  else if (node.boss && !last && state != ConquestPath::WON)
    hint = tr("path.boss_hint");
  _hint->set_text(hint);
  _hint->set_visible(!hint.empty());
  play->set_text(tr(locked ? "path.locked" : state == ConquestPath::WON ? "path.replay" : "path.play"));
  play->set_disabled(locked);
  play->focus_mode = locked ? FocusMode::none : FocusMode::all;
}

}  // namespace qm
