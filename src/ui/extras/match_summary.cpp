#include "ui/extras/match_summary.h"

#include <algorithm>
#include <set>

#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "scene/tween.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_view.h"
#include "ui/extras/damage_bar.h"
#include "ui/hud/mana_crystals.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float UNPLAYED = 0.4f;    // opacity
constexpr float SUMMARY_FRAME = 2;  // width of a row's border
constexpr float LINE = 60;          // distance that one key press scrolls
constexpr float TAG_ROOM = 4;       // above a card, for the tag of the best one

Color border_of(const MatchStats::Row& row) {
  constexpr float SHADE = 0.35f;
  if (row.mvp) return MatchSummary::MVP_COLOR;
  const Color color = row.card->empty() ? UITheme::MUTED : UITheme::faction_color(text_of(row.card->faction));
  return color.darkened(SHADE);
}

// The statistics identify reprisals and prizes only by name.
CardRef card_called(const std::string& name) {
  for (CardRef reprisal : Characters::reprisal_cards())
    if (reprisal->name == name) return reprisal;
  return Characters::given_card(name);
}

std::unique_ptr<Control> mvp_tag() {
  constexpr Color INK{0.15f, 0.1f, 0};
  auto box = UITheme::flat_box(MatchSummary::MVP_COLOR, MatchSummary::MVP_COLOR, 1, 4);
  box->content = {8, 0, 8, 1};
  auto tag = std::make_unique<Panel>(box);
  tag->name = "MvpTag";
  tag->fit(Fit::begin, Fit::center);
  tag->adopt(UITheme::text_label(tr("result.mvp"), 13, INK, 800));
  return tag;
}

DamageBar& damage_bar(Node& parent, const MatchStats::Row& row, int side_total) {
  const float share = side_total > 0 ? static_cast<float>(row.total) / static_cast<float>(side_total) : 0;
  return parent.add<DamageBar>().set_values(row.units, row.base, share);
}

// Cards stand on golden rails, one under each line of them.
class Rails : public Flow {
 public:
  explicit Rails(float below) : Flow(8, 14), _below(below) { name = "SummaryCards"; }
  void draw(Canvas& canvas) override {
    constexpr float THICK = 2;
    std::set<float> heights;
    for (const Control* cell : shown_children()) heights.insert(cell->position().y + _below);
    for (const float y : heights) {
      canvas.rect({{0, y - 1}, {size().x, THICK + 2}}, {0, 0, 0, 0.6f});
      canvas.rect({{0, y}, {size().x, THICK}}, UITheme::ACCENT);
    }
  }

 private:
  const float _below;
};

}  // namespace

// ----- The frame

MatchSummary::MatchSummary() : Column(6), _mode(MatchConfig::saved_summary_mode()) {
  name = "MatchSummary";
  pointer = Pointer::ignore;
  _build_toolbar();
  scroll = &add<Scroll>();
  scroll->expand();
  FocusKit::make_pressable(*scroll, [this] { _scroll_by(scroll->size().y); });
  scroll->on_input.connect([this](InputEvent& event) {
    for (const auto& [action, step] : {std::pair("ui_up", -LINE), std::pair("ui_down", LINE)})
      if (Actions::pressed(event, action, true) && _scroll_by(step)) event.take();
  });
}

// For keys and gamepad. False at the end of the list, where the focus moves on.
bool MatchSummary::_scroll_by(float distance) {
  const float now = scroll->scroll().y, to = std::clamp(now + distance, 0.0f, scroll->scroll_range().y);
  scroll->set_scroll({0, to});
  return to != now;
}

void MatchSummary::_build_toolbar() {
  auto& bar = add<Row>(10);
  bar.name = "SummaryToolbar";
  bar.set_minimum({0, 54});  // the tabs share its line
  bar.pointer = Pointer::ignore;
  bar.set_align(Align::end);
  _note = &_add_legend(bar);
  toggle = &bar.adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [this] { toggle_mode(); }));
  toggle->name = "SummaryToggle";
  toggle->override_font_size("font_size", 16);
  toggle->set_minimum(TouchKit::scaled_size({96, 34}));
  toggle->fit(Fit::end, Fit::center);
  _show_mode();
}

Label& MatchSummary::_add_legend(Node& parent) {
  constexpr float SWATCH = 14;
  auto& legend = parent.add<Row>(6);
  legend.name = "SummaryLegend";
  legend.pointer = Pointer::ignore;
  legend.expand(true, false);
  for (const auto& [color, key] : {std::pair(DamageBar::UNITS_COLOR, "result.units_short"),
                                   std::pair(DamageBar::BASE_COLOR, "result.base_short")}) {
    auto& swatch = legend.add<ColorBox>(color);
    swatch.pointer = Pointer::ignore;
    swatch.set_minimum({SWATCH, SWATCH});
    swatch.fit(Fit::begin, Fit::center);
    add_line(legend, tr(key), 14, UITheme::MUTED).fit(Fit::begin, Fit::center);
  }
  legend.add<Spacer>(Vec2(2, 0));
  Label& note = add_line(legend, tr("result.legend_note"), 14, UITheme::MUTED);
  note.set_wrap(Wrap::words);
  note.set_max_lines(2);
  note.set_minimum({272, 0});  // the tabs begin right of it
  note.fit(Fit::begin, Fit::center);
  return note;
}

// On phones, large enough for the cards' names to be read
float MatchSummary::_card_scale() const {
  constexpr float UPRIGHT = 0.74f, ACROSS = 0.88f;
  if (TouchKit::is_phone()) return TouchKit::is_upright_phone() ? UPRIGHT : ACROSS;
  return CARD_SCALE * TouchKit::card_boost();
}

void MatchSummary::_show_mode() {
  const bool listed = _mode == "rows";
  toggle->set_text(tr(listed ? "result.view_cards" : "result.view_rows"));
  toggle->tooltip = tr(listed ? "result.view_tip_cards" : "result.view_tip_rows");
}

void MatchSummary::set_mode(std::string_view mode) {
  if (!contains(MatchConfig::SUMMARY_MODES, mode)) return;
  _mode = mode;
  MatchConfig::save_summary_mode(mode);
  _show_mode();
  scroll->set_scroll({});  // where the new rows enter first
  if (!_sides.empty()) _rebuild();
}

void MatchSummary::toggle_mode() { set_mode(_mode == "rows" ? "cards" : "rows"); }

// ----- Both sides

void MatchSummary::show_sides(std::vector<Side> sides) {
  _sides = std::move(sides);
  for (Side& side : _sides)
    for (MatchStats::Row& row : side.summary.rows)
      if (row.card->empty()) row.card = card_called(row.name);
  if (size().x > 0) _rebuild();
}

void MatchSummary::resized() {
  const bool as_built = !lists.empty() && wide == (size().x >= WIDE_FROM) && _built_for == TouchKit::form();
  if (!_sides.empty() && !as_built) _rebuild();
}

void MatchSummary::_rebuild() {
  constexpr float GAP = 18;
  wide = size().x >= WIDE_FROM;
  _built_for = TouchKit::form();
  scroll->clear();
  lists.clear();
  rows.clear();
  auto& lines = scroll->add<Column>(GAP / 2);
  lines.expand(true, false);
  const bool phone = TouchKit::is_phone();  // there the tabs need the legend's room
  if (phone) _add_legend(lines).set_visible(wide);
  _note->set_visible(wide);
  _note->parent()->as_control()->set_visible(!phone);
  auto& holder = lines.add<Box>(!wide, GAP);
  for (const Side& side : _sides) {
    if (wide && !lists.empty()) holder.add<Separator>(true);
    _add_side(holder, side, lists.empty());
  }
}

void MatchSummary::_add_side(Box& holder, const Side& side, bool own) {
  auto& list = holder.add<Column>(_mode == "rows" ? 6.0f : 4.0f);
  list.name = "SummarySide";
  list.expand(true, false);
  lists.push_back(&list);
  const MatchStats::Summary& summary = side.summary;

  // "You · 60 damage (42 to units, 18 to the base)": who in the side's color, the details quieter
  const std::string who = "[color=" + (own ? UITheme::PLAYER : UITheme::ENEMY).to_hex() + "]" +
                          replace_all(side.title, "[", "[lb]") + "[/color]";
  std::string words = tr("result.side_total", who, summary.total, summary.units, summary.base);
  if (const size_t details = words.rfind('('); details != std::string::npos)
    words = "[b]" + words.substr(0, details) + "[/b][color=" + UITheme::TEXT.to_hex() + "]" + words.substr(details) +
            "[/color]";
  auto& head = list.add<RichText>(words);
  head.name = "SummaryHead";
  head.pointer = Pointer::ignore;
  head.override_color("default_color", UITheme::ACCENT);
  head.override_font_size("normal_font_size", 16);
  head.override_font_size("bold_font_size", 20);

  if (summary.rows.empty()) {
    add_line(list, tr("result.no_cards"), 15, UITheme::MUTED);
    return;
  }
  const float face = CardView::SIZE.y * _card_scale();
  Node& into = _mode == "cards" ? static_cast<Node&>(list.add<Rails>(face + TAG_ROOM + 2)) : list;
  for (const MatchStats::Row& row : summary.rows) {
    Control& shown = _mode == "cards" ? _cell(into, row, summary.total) : _row(into, row, summary.total);
    shown.name = "SummaryRow";
    shown.set_mark("card", row.name);
    if (!row.played) shown.set_alpha(UNPLAYED);
    rows.push_back(&shown);
    _enter(shown);
  }
}

// ----- One card

Control& MatchSummary::_row(Node& list, const MatchStats::Row& row, int side_total) {
  constexpr float WINDOW = 104, HEIGHT = 44, COST = 32, TITLE_WIDTH = 110, TITLE_HEIGHT = 22;
  auto box = UITheme::flat_box(UITheme::PANEL.darkened(0.3f), border_of(row), SUMMARY_FRAME, 6);
  box->content = {SUMMARY_FRAME, SUMMARY_FRAME, 12, SUMMARY_FRAME};
  auto& panel = list.add<Panel>(box);
  auto& line = panel.add<Row>(8);
  auto& window = line.add<Control>();
  window.set_minimum({WINDOW, HEIGHT});
  if (!row.card->empty()) {
    auto& art = window.add<CardArt>();
    art.cover();
    art.show_card(row.card);
    if (row.card->id.empty()) {  // reprisals cost nothing
      const float side = TouchKit::scaled(COST);
      window.adopt(ManaCrystals::cost_icon(row.card->cost, side)).set_rect({{6, (HEIGHT - side) / 2}, {side, side}});
    }
  }
  auto& body = line.add<Column>(3);
  body.set_align(Align::center);
  body.expand(true, false);
  auto& head = body.add<Row>(8);
  std::string name = I18n::card_name(row.name);
  if (row.copies > 1) name += fill(" ×%d", {row.copies});
  Label& title = head.adopt(UITheme::text_label(name, 16, UITheme::TEXT, 700));
  title.set_align(Align::begin, Align::center);
  if (!row.mvp) {
    title.set_clip_text(true);
    title.set_minimum({TITLE_WIDTH, TITLE_HEIGHT});
    title.expand(true, false);
  } else {
    head.adopt(mvp_tag());
    head.add<Spacer>(Vec2{0, TITLE_HEIGHT}, true);
  }
  if (row.played) {
    Label& numbers = add_line(head, tr("result.numbers", row.units, row.base, row.total, row.pct), 14, UITheme::TEXT);
    numbers.name = "Numbers";
    numbers.set_align(Align::end, Align::center);
    damage_bar(body, row, side_total);
  } else {
    add_line(head, tr("result.not_played"), 14, UITheme::MUTED).set_align(Align::end, Align::center);
  }
  panel.set_pointer_below(Pointer::ignore);
  panel.pointer = Pointer::pass;
  return panel;
}

Control& MatchSummary::_cell(Node& cards, const MatchStats::Row& row, int side_total) {
  constexpr float INSET = 0.9f;  // the stat gems reach beyond the card
  const Vec2 face = CardView::SIZE * _card_scale();
  auto& cell = cards.add<Column>(5);
  auto& holder = cell.add<Control>();
  holder.name = "CardFace";
  holder.set_minimum(face + Vec2(0, TAG_ROOM));
  if (!row.card->empty()) {
    auto& scaler = holder.add<Control>();
    scaler.set_scale(face / CardView::SIZE * INSET);
    scaler.set_position({face.x * (1 - INSET) / 2, TAG_ROOM + face.y * (1 - INSET)});
    scaler.adopt(CardView::ghost_of(
        row.card,
        {.place = CardPlace::hand, .art_only = true, .defer_faces = true, .face_sway = CardFaceLab::SWAY_CALM}));
  } else {
    Label& name = add_line(holder, I18n::card_name(row.name), 14, UITheme::TEXT);
    name.cover();
    name.set_wrap(Wrap::words);
    name.set_align(Align::center, Align::center);
  }
  if (row.mvp) {
    auto& over = holder.add<Center>();
    over.set_rect({{0, 0}, {face.x, TAG_ROOM + 20}});
    over.adopt(mvp_tag());
    holder.on_draw.connect(
        [light = radial_gradient(
             {{0, MVP_COLOR.with_alpha(0.7f)}, {0.6f, MVP_COLOR.with_alpha(0.4f)}, {1, MVP_COLOR.with_alpha(0)}}),
         face](Canvas& canvas) {
          canvas.picture(light, {{-0.05f * face.x, 0}, {1.1f * face.x, 1.1f * face.y}}, {1, 1, 1}, Blend::add);
        });
  }
  if (row.copies > 1) {
    Label& copies = holder.adopt(UITheme::text_label(fill("×%d", {row.copies}), 17, UITheme::TEXT, 800));
    copies.override_number("outline_size", 8);
    copies.override_color("outline_color", {0, 0, 0});
    copies.set_position({face.x - 34, TAG_ROOM + 22});
  }
  cell.add<Spacer>(Vec2{0, 6});  // the rail runs here
  if (row.played) {
    damage_bar(cell, row, side_total);
    auto& both = cell.add<Row>(8);
    both.set_align(Align::center);
    add_line(both, std::to_string(row.units), 16, DamageBar::UNITS_COLOR);
    add_line(both, std::to_string(row.base), 16, DamageBar::BASE_COLOR.lightened(0.2f));
    Label& numbers = add_line(cell, tr("result.card_total", row.total, row.pct), 15, UITheme::TEXT);
    numbers.name = "Numbers";
    numbers.set_align(Align::center);
  } else {
    add_line(cell, tr("result.not_played"), 13, UITheme::MUTED).set_align(Align::center);
  }
  cell.set_pointer_below(Pointer::ignore);
  return cell;
}

void MatchSummary::_enter(Control& row) {
  constexpr double STEP = 0.035, MOST = 0.7, AFTER = 0.15, GROW = 0.6;
  if (!UIMotion::enabled()) return;
  const double delay = UIMotion::cascade(static_cast<int>(rows.size()) - 1, STEP, MOST);
  UIMotion::enter(row, delay, 10);
  for (DamageBar* bar : row.all<DamageBar>()) {
    bar->set_grow(0);
    tween(*bar).each(GROW, [bar](float share) { bar->set_grow(share); }).curve(Curve::cubic_out).delay(delay + AFTER);
  }
}

}  // namespace qm
