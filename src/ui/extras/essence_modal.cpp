#include "ui/extras/essence_modal.h"

#include <algorithm>

#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/player_actions.h"
#include "ui/board/slot_view.h"
#include "ui/detail/info_parts.h"
#include "ui/extras/paid_card.h"
#include "ui/hud/essence_picker.h"
#include "ui/hud/essence_row.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float FRAME = 6;  // width of the panel's frame
constexpr float PHONE_ACTIONS = 92, BESIDE_ACTIONS = 26;

// A route as one line: its name, and its price in stones and words. The button's own text has all of it, but isn't
// drawn.
class RouteButton : public Button {
 public:
  RouteButton(const EvolutionOption& option, std::function<void()> pressed) : Button("", std::move(pressed)) {
    const Route& route = *option.route;
    const std::string route_name = I18n::card_name(route.name), price = EffectText::price_text(route.cost);
    std::string whole = route_name + "  ·  " + price;
    UITheme::style_button(*this, UITheme::BUTTON_SECONDARY);
    name = "Route_" + route.id;
    set_toggle(true);
    set_minimum({0, 48});
    set_clip_text(true);
    for (const char* state : {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                              "font_focus_color", "font_disabled_color"})
      override_color(state, {0, 0, 0, 0});

    Row& line = add<Row>(6);
    line.cover({20, 0, 20, 0});
    Column& words = line.add<Column>(0);
    words.set_align(Align::center);
    _name = &words.adopt(UITheme::text_label(route_name, 19, UITheme::TEXT, 700));
    if (!option.affordable) {
      const std::string missing = tr("essence.missing_short_n", option.plan.total_missing);
      whole += "  ·  " + missing;
      InfoParts::line(words, missing, 14, UITheme::ENEMY);
      set_minimum({0, TouchKit::scaled(58)});
    }
    line.add<Spacer>(Vec2{}, true);
    _add_price(line, route.cost, price);
    line.set_pointer_below(Pointer::ignore);
    set_text(whole);
  }
  void show_pressed(bool on) {
    set_pressed(on);
    _name->override_color("font_color", on ? UITheme::ACCENT : UITheme::TEXT);
  }

 private:
  // A stone before each part of the price.
  static void _add_price(Row& line, const Price& price, const std::string& text) {
    std::vector<EssenceKind> stones;
    for (EssenceKind color : ESSENCE_COLORS)
      if (at(price.fixed, color) > 0) stones.push_back(color);
    for (const HybridPrice& either : price.hybrids) stones.push_back(either.first);
    if (price.any > 0) stones.push_back(EssenceKind::any);
    const std::vector<std::string> parts = split(text, " + ");
    for (size_t i = 0; i < parts.size(); ++i) {
      if (i > 0) InfoParts::line(line, "+", 17, UITheme::TEXT);
      const EssenceRow::Gemstone& look = EssenceRow::look_of(i < stones.size() ? stones[i] : EssenceKind::any);
      line.add<EssenceRow::Gem>(look.shape, look.color);
      InfoParts::line(line, parts[i], 17, UITheme::TEXT);
    }
  }
  Label* _name;
};

std::string colored(Color color, const std::string& text) { return TextColors::span(color.to_hex(), text); }

}  // namespace

// ----- Building

EssenceModal::EssenceModal(Battle& battle)
    : Modal({.margin = 0, .gap = 0, .dark = 0.6f, .beside = false, .cancel = Cancel::first}), _battle(battle) {
  name = "EssenceModal";
  panel->override_style("panel", PanelArt::style("modal", "gold", "normal", Sides(FRAME)));
  backdrop->on_input.connect([this](InputEvent& event) {
    if (event.left_press()) close_view();
  });
  _body = &content->add<Box>(false, 0.0f);
  _body->expand();
  _beside = &_body->add<Margin>();
  _card = &_body->add<PaidCard>();
  _build_choices();

  Margin& corner = panel->add<Margin>(Sides(0, 12, 12, 0));
  corner.pointer = Pointer::ignore;
  close_button = &corner.adopt(UITheme::close_button([this] { close_view(); }, tr("battle.pile_close")));
  close_button->name = "Close";
  close_button->focus_mode = FocusMode::none;  // keys have escape and the button below
  close_button->fit(Fit::end, Fit::begin);
}

void EssenceModal::_build_choices() {
  Column& column = _beside->add<Column>(12);
  title = &column.adopt(UITheme::title_label("", 28));
  title->set_clip_text(true);
  _routes = &column.add<Column>(6);
  _preview_line = &InfoParts::rich(column, "", 18);
  _pay_title = &InfoParts::wrapped(column, "", 18, UITheme::ACCENT);
  picker = &column.add<EssencePicker>();
  _gain_title = &InfoParts::wrapped(column, "", 18, UITheme::ACCENT);
  if (const FontRef strong = GlyphFonts::display_font(600)) {
    _preview_line->override_font("normal_font", strong);
    for (Label* head : {_pay_title, _gain_title}) head->override_font("font", strong);
  }
  gain_picker = &column.add<EssencePicker>();
  for (EssencePicker* each : {picker, gain_picker}) each->changed.connect([this] { _update(); });
  _credit = &InfoParts::wrapped(column, "", 15, UITheme::ACCENT);
  _status = &InfoParts::wrapped(column, "", 16, UITheme::ENEMY);
  _status->name = "Status";
  _note = &InfoParts::wrapped(column, "", 15, InfoParts::NOTE);

  column.add<Spacer>(Vec2{}, true);
  _actions = &column.add<Row>(12);
  _actions->set_align(Align::end);
  cancel_button = &InfoParts::button(
      *_actions, "", [this] { close_view(); }, {130, 46}, UITheme::BUTTON_GHOST);
  cancel_button->name = "Cancel";
  confirm_button = &InfoParts::button(
      *_actions, tr("essence.confirm"), [this] { _confirm(); }, {180, 46}, UITheme::BUTTON_PRIMARY);
  confirm_button->name = "Confirm";
  Row& below = add_buttons(12);
  below.set_align(Align::end);
  below.set_minimum({0, PHONE_ACTIONS});
  below.add<Spacer>(Vec2(BESIDE_ACTIONS, 0));  // clear of the frame's corner
}

// On a phone the choices scroll above the buttons.
void EssenceModal::_place_actions() {
  const bool phone = TouchKit::is_phone();
  Row &below = add_buttons(), &home = phone ? below : *_actions;
  below.set_visible(phone), _actions->set_visible(!phone);
  if (confirm_button->parent() == &home) return;
  for (Button* button : {confirm_button, cancel_button}) {
    home.adopt(button->detach(), 0);
    button->fit(Fit::fill, phone ? Fit::center : Fit::fill);
  }
}

// In a tall window the card stands above the choices. A phone held across is too low for that.
void EssenceModal::resized() {
  _place_actions();
  Modal::resized();
  const bool alone = _mode == Mode::assign;
  const bool tall = TouchKit::is_phone() ? TouchKit::is_upright_phone() : room().x < WHOLE.x;
  const float width = std::min(alone ? WIDTH + 60 : tall ? PaidCard::WIDTH : WHOLE.x - 2 * FRAME, room().x - 20);
  const float below = TouchKit::is_phone() ? PHONE_ACTIONS + 2 * FRAME + 28 : 20;  // and around it
  _body->set_vertical(tall);
  _body->set_minimum({width, alone || tall ? 0 : std::min(WHOLE.y - 2 * FRAME, room().y - below)});
  _card->move_to(tall ? 0 : 1);
  _card->set_visible(!alone);
  _card->set_tall(tall, width < WHOLE.x - 2 * FRAME ? width - WIDTH : PaidCard::WIDTH);
  _beside->set_margin(tall || alone ? Sides(30, 26, 30, 30) : Sides(24, 22, 0, 20));
  _beside->set_minimum({tall || alone ? 0 : WIDTH, 0});
  _beside->expand(tall || alone, true);
}

// ----- Opening and closing

void EssenceModal::_open(Mode mode, const std::string& text) {
  _mode = mode;
  title->set_text(text);
  cancel_button->set_text(tr(mode == Mode::assign ? "essence.assign_later" : "essence.cancel"));
  _update();
  open_view();
  resized();
}

void EssenceModal::close_view() {
  Modal::close_view();
  hide();
}

bool EssenceModal::cancelled() {
  close_view();
  return true;
}

Control* EssenceModal::first_focus() { return confirm_button->disabled() ? cancel_button : confirm_button; }

bool EssenceModal::is_outdated() const {
  if (!is_open() || _mode != Mode::play) return false;
  return !_battle.state() || _battle.hand_card(_hand_index) != _card_to_pay;
}

// ----- Evolving

bool EssenceModal::open_evolve(int slot, EssenceKind color) {
  std::vector<EvolutionOption> options = _battle.session->evolution_options(_battle.local, slot);
  if (options.empty()) return false;
  _options = std::move(options);
  _slot = slot;
  _color = color;
  _unit = _battle.state()->living_at(_battle.local, slot);
  for (const Order& order : _battle.me().orders)
    if (!_unit && order.kind == OrderKind::unit && order.slot == slot)
      _unit = _battle.state()->preview_unit_of(order.card, _battle.local, slot, _battle.own_module(order.card));

  _routes->clear();
  route_buttons.clear();
  _mode = Mode::evolve;
  for (const EvolutionOption& option : _options) _add_route(option);
  _gain_title->hide();
  gain_picker->hide();
  _route_id.clear();
  select_route(_first_route());
  _open(Mode::evolve, tr("evolve.title_s", _unit->name_text()));
  return true;
}

void EssenceModal::_add_route(const EvolutionOption& option) {
  const std::string id = option.route->id;
  route_buttons[id] = &_routes->add<RouteButton>(option, [this, id] { select_route(id); });
}

// The first route that takes the color and can be paid, else the first that takes the color.
std::string EssenceModal::_first_route() const {
  const EvolutionOption* first = nullptr;
  for (const EvolutionOption& option : _options) {
    const Price& cost = option.route->cost;
    const auto in_hybrid = [this](const HybridPrice& either) {
      return either.first == _color || either.second == _color;
    };
    const bool takes = !is_color(_color) || cost.any > 0 || at(cost.fixed, _color) > 0 ||
                       std::any_of(cost.hybrids.begin(), cost.hybrids.end(), in_hybrid);
    if (takes && (!first || (option.affordable && !first->affordable))) first = &option;
  }
  return (first ? *first : _options.front()).route->id;
}

const EvolutionOption* EssenceModal::_route() const {
  if (_mode != Mode::evolve) return nullptr;
  for (const EvolutionOption& option : _options)
    if (option.route->id == _route_id) return &option;
  return nullptr;
}

void EssenceModal::select_route(std::string_view id) {
  const bool another = !_route_id.empty() && _route_id != id;
  _route_id = id;
  const EvolutionOption* route = _route();
  if (!route) return;
  for (const auto& [each, button] : route_buttons) static_cast<RouteButton*>(button)->show_pressed(each == id);
  _price = route->route->cost;
  _preview_line->set_text(_preview(*route));
  _preview_line->show();
  _offer_payment(route->affordable && _price.any > 0 && _price.hybrids.empty());
  _note->set_text(_notes(*route));
  _note->show();
  _card->show_evolution(*_unit, *route);
  if (another) _card->turn();
  _update();
}

std::string EssenceModal::_preview(const EvolutionOption& option) const {
  const EvolutionPreview& after = option.preview;
  const auto change = [](const char* key, int before, int now) {
    const std::string text = tr(key, before, now);
    return now > before ? colored(UITheme::GOOD, text) : text;
  };
  const int atk = _unit->atk();
  std::string numbers =
      change("evolve.attack_n_n", atk, after.atk) + "   " + change("evolve.health_n_n", _unit->hp, after.hp);
  if (after.shield != _unit->shield) numbers += "   " + change("evolve.shield_n_n", _unit->shield, after.shield);

  std::vector<std::string> lines = {EffectText::route_effects_text(*option.route), numbers}, keywords;
  const KeywordList known = _unit->keyword_list();
  for (Keyword keyword : after.keywords)
    if (!known.has(keyword)) keywords.push_back(EffectText::keyword_name(keyword));
  if (!keywords.empty()) lines.push_back(tr("evolve.gains_s", colored(UITheme::ACCENT, join(keywords, ", "))));
  for (const TextLine& line : EffectText::lines_for(after.abilities))
    lines.push_back(tr("evolve.gains_s", colored(UITheme::ACCENT, line.text)));
  return join(lines, "\n");
}

std::string EssenceModal::_notes(const EvolutionOption& option) const {
  std::vector<std::string> lines = {tr("evolve.permanent_note"), tr("evolve.refund_note")};
  if (option.pending) lines.push_back(tr("evolve.pending_note"));
  if (_unit->silence > 0) lines.push_back(tr("evolve.silence_note"));
  return join(lines, "\n");
}

// ----- Playing a card

void EssenceModal::open_play(int hand_index, int slot, bool own) {
  const CardRef card = _battle.hand_card(hand_index);
  _mode = Mode::play;
  _hand_index = hand_index;
  _slot = slot;
  _own = own;
  _card_to_pay = card;
  _color = EssenceKind::none;
  _routes->clear();
  route_buttons.clear();
  _price = card->essence_cost;
  _preview_line->set_text(tr("essence.costs_s", EffectText::price_text(_price)));
  _preview_line->set_visible(_price.total() > 0);
  _offer_payment(has_choice(_price, _battle.session->essence_pool(_battle.local).total));
  _offer_gains(_battle.session->gain_points(_battle.local, hand_index, slot), "essence.choose_gain_n",
               CardSets::colors());
  _note->hide();
  _card->show_card(card, _battle.hand().hand_stats(card), _battle.own_module(card));
  _open(Mode::play, I18n::card_name(card->name));
}

// ----- Points without a color

bool EssenceModal::open_assign() {
  const int points = _battle.session->unassigned_essence(_battle.local);
  if (points == 0) return false;
  _mode = Mode::assign;
  _routes->clear();
  route_buttons.clear();
  _price = {};
  _preview_line->hide();
  _offer_payment(false);
  const Essence totals = _battle.session->essence_pool(_battle.local).total;
  std::array<std::string, 4> notes;
  for (EssenceKind color : ESSENCE_COLORS)
    notes[static_cast<size_t>(color)] = tr("essence.available_n", at(totals, color));
  _offer_gains(points, "essence.choose_assign_n", ColorSet::all(), notes);
  _note->set_text(tr("essence.assign_note"));
  _note->show();
  _open(Mode::assign, tr("essence.assign_title"));
  return true;
}

// ----- Paying

bool EssenceModal::has_choice(const Price& price, const Essence& totals) {
  if (price.any == 0 || !price.hybrids.empty()) return false;
  int spare = 0, colors = 0;
  for (EssenceKind color : ESSENCE_COLORS) {
    const int left = std::max(at(totals, color) - at(price.fixed, color), 0);
    spare += left;
    colors += left > 0;
  }
  return spare > price.any && colors > 1;
}

// The payment starts with the fixed points, then one point of the dropped color, then the session's own choice.
void EssenceModal::_offer_payment(bool offered) {
  _pay_title->set_visible(offered);
  picker->set_visible(offered);
  if (!offered) return;
  const EssencePool pool = _battle.session->essence_pool(_battle.local);
  const Essence planned = _battle.session->essence_plan(_battle.local, _price).spend;
  Essence start = _price.fixed;
  int left = _price.any;
  const auto place = [&](EssenceKind color, int most) {
    for (; left > 0 && at(start, color) < most; --left) ++at(start, color);
  };
  if (is_color(_color)) place(_color, std::min(at(start, _color) + 1, at(pool.total, _color)));
  for (const Essence& limits : {planned, pool.total})
    for (EssenceKind color : ESSENCE_COLORS) place(color, at(limits, color));

  std::array<std::string, 4> notes;
  for (EssenceKind color : ESSENCE_COLORS) {
    std::string& note = notes[static_cast<size_t>(color)];
    note = tr("essence.available_n", at(pool.total, color));
    if (at(pool.credit, color) > 0) note += " " + tr("essence.tooltip_credit", at(pool.credit, color));
  }
  _pay_title->set_text(tr("essence.choose_payment_s", EffectText::price_text(_price)));
  picker->configure(_price.fixed, pool.total, sum(_price.fixed) + _price.any, start, notes);
}

void EssenceModal::_offer_gains(int points, const char* text, ColorSet colors,
                                const std::array<std::string, 4>& notes) {
  _gain_title->set_visible(points > 0);
  gain_picker->set_visible(points > 0);
  _gain_title->set_text(tr(text, points));
  Essence most{};
  for (EssenceKind color : colors.list()) at(most, color) = points;
  gain_picker->configure({}, most, points, {}, notes);
}

Payment EssenceModal::_payment() const { return picker->visible() ? Payment::of(picker->value()) : Payment(); }
GainColors EssenceModal::_gains() const { return gain_picker->visible() ? gain_picker->colors() : GainColors(); }

std::string EssenceModal::_error() const {
  const MatchSession& session = *_battle.session;
  if (picker->visible() && !picker->complete()) return tr("essence.assign_all");
  if (const EvolutionOption* route = _route())
    return route->affordable ? session.validate_evolution(_battle.local, _slot, _route_id, _payment())
                             : tr("essence.missing_n", route->plan.total_missing);
  if (gain_picker->visible() && !gain_picker->complete()) return tr("essence.assign_all");
  if (_mode == Mode::assign) return session.validate_assignment(_battle.local, _gains());
  return session.validate_order(_battle.local, _hand_index, _slot, _battle.seat_of(_own), _payment(), _gains());
}

// Lists the points that only this turn's orders will bring.
std::string EssenceModal::_promises() const {
  if (_price.total() == 0) return {};
  std::vector<std::string> lines;
  for (const CreditUse& use : _battle.session->essence_plan(_battle.local, _price, _payment()).from) {
    std::string promised_by;
    for (const Order& order : _battle.me().orders)
      if (order.id == use.order) promised_by = I18n::card_name(order.card->name);
    lines.push_back(
        tr("essence.uses_n_s_credit_s", use.amount, EffectText::essence_name(use.color, use.amount), promised_by));
  }
  return join(lines, "\n");
}

void EssenceModal::_update() {
  const auto show = [](Label& label, const std::string& text) {
    label.set_text(text);
    label.set_visible(!text.empty());
  };
  const std::string error = _error();
  confirm_button->set_disabled(!error.empty());
  show(*_status, error);
  if (_mode == Mode::assign) _status->show();  // keeps its line, or all buttons would jump with the last point
  show(*_credit, _promises());
  _show_points();
  _guide_focus();
}

// Focus for keys and gamepad, line by line. After the last point it moves on to the confirm button.
void EssenceModal::_guide_focus() {
  std::vector<FocusGrid::Items> lines;
  for (Button* route : _routes->all<Button>()) lines.push_back({route});
  auto* focused = dynamic_cast<Button*>(Stage::get().focused());
  Control* instead = nullptr;
  for (const EssencePicker* each : {picker, gain_picker})
    for (EssenceKind color : ESSENCE_COLORS) {
      Button *minus = each->minus_button(color), *plus = each->plus_button(color);
      if (!each->visible() || !minus->parent()->as_control()->visible()) continue;
      lines.push_back({minus, plus});
      if (focused == minus || focused == plus) instead = focused == minus ? plus : minus;
    }
  lines.push_back({cancel_button, confirm_button});
  FocusGrid::grid(lines);
  if (instead && focused->disabled()) FocusKit::grab(confirm_button->disabled() ? instead : confirm_button);
}

// Shows the points on the rail below the card: as chosen, or as the session would pay.
void EssenceModal::_show_points() {
  if (_mode == Mode::assign) return;
  const Essence paid = picker->visible() ? picker->value() : _battle.session->essence_plan(_battle.local, _price).spend;
  GainColors points;
  for (EssenceKind color : ESSENCE_COLORS)
    for (int i = 0; i < at(paid, color); ++i) points.push_back(color);
  _card->show_points(points, _price.total());
}

void EssenceModal::_confirm() {
  constexpr double FLIGHT = 0.4;
  const Payment payment = _payment();
  const GainColors gains = _gains();
  const Rect large = _card->card_rect();
  close_view();
  PlayerActions& actions = _battle.actions();
  switch (_mode) {
    case Mode::assign: return actions.assign_essence(gains);
    case Mode::play: return actions.try_program(_hand_index, _slot, _own, payment, gains);
    case Mode::evolve:
      if (CardView* copy = _battle.flights().fly_card(_unit->def, large.center(),
                                                      Fx::rect_of(*_battle.slot_view(_battle.local, _slot)), FLIGHT))
        copy->set_scale(large.size / CardView::SIZE);
      return actions.program_evolution(_slot, _route_id, payment);
  }
}

// ----- Its texts

std::string EssenceModal::plain_text() const {
  std::vector<std::string> texts;
  const std::function<void(const Node&)> read = [&](const Node& node) {
    const Control* control = node.as_control();
    if (control && !control->visible()) return;
    if (const auto* button = dynamic_cast<const Button*>(control)) {
      if (!button->text().empty()) texts.push_back(button->text());
      return;  // a route button's text has everything it shows
    }
    if (const auto* rich = dynamic_cast<const RichText*>(control)) texts.push_back(rich->plain_text());
    if (const auto* label = dynamic_cast<const Label*>(control)) texts.push_back(label->text());
    for (const auto& child : node.children()) read(*child);
  };
  read(*_beside);
  return join(texts, "\n");
}

}  // namespace qm
