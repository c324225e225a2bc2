#include "ui/extras/objective_panel.h"

#include <algorithm>
#include <cmath>

#include "base/json.h"
#include "core/catalogue/objectives.h"
#include "core/i18n.h"
#include "core/presentation/presentation_tokens.h"
#include "scene/tween.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_view.h"
#include "ui/extras/extras.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {

namespace {

// Goals have no pictures of their own: each kind borrows a card's.
constexpr std::pair<std::string_view, std::string_view> STAND_INS[] = {{"combat", "Impact Ram"},
                                                                       {"resources", "Overload Core"},
                                                                       {"spells", "Ember Spark"},
                                                                       {"deployment", "Rally Banner"},
                                                                       {"special", "Ancient Tree"}};

std::string stand_in(std::string_view category) {
  for (const auto& [name, card] : STAND_INS)
    if (name == category) return std::string(card);
  return std::string(std::end(STAND_INS)[-1].second);
}

std::string state_line(const ObjectiveView& objective, int local_seat) {
  if (objective.state == ObjectiveState::cancelled) return tr("objective.cancelled_line");
  if (objective.state == ObjectiveState::open) return tr("objective.reward_hidden");
  const std::string& winner = tr(objective.winner == local_seat ? "objective.you" : "objective.rival");
  return tr("objective.won_line", winner, I18n::reward_text(reward_record(objective.reward)));
}

float gap_token() { return std::floor(static_cast<float>(PresentationTokens::num("objectives.gap"))); }

}  // namespace

float ObjectivePanel::card_scale() { return static_cast<float>(PresentationTokens::num("objectives.card.scale")); }
Vec2 ObjectivePanel::card_size() { return CardView::SIZE * card_scale(); }

ObjectivePanel::ObjectivePanel() : Row(gap_token()) {
  name = "ObjectivePanel";
  pointer = Pointer::ignore;
  hide();
}

Color ObjectivePanel::_color_of(int seat) const { return seat == _local_seat ? UITheme::PLAYER : UITheme::ENEMY; }

// ----- What it shows

void ObjectivePanel::set_objectives(const std::vector<ObjectiveView>& objectives, int local_seat) {
  ++_round;
  const auto same_goal = [](const Card& card, const ObjectiveView& view) { return card.view.id == view.id; };
  const bool known = local_seat == _local_seat &&
                     std::equal(_cards.begin(), _cards.end(), objectives.begin(), objectives.end(), same_goal);
  _local_seat = local_seat;
  if (!known) {
    clear();
    _cards.assign(objectives.size(), {});
  }
  for (size_t i = 0; i < objectives.size(); ++i) {
    _cards[i].view = objectives[i];
    if (!known) _build(_cards[i]);
    _redraw(static_cast<int>(i));
  }
  set_visible(!objectives.empty());
}

// A goal's picture, name and both bars. Its touch area reaches a little beyond it.
class Plaque : public Panel {
 public:
  Plaque() : Panel(frame()) {}
  bool hit(Vec2 at) const override {
    const float spare = std::max(0.0f, (TouchKit::PHONE_TARGET - size().y) / 2 + 1);
    return Rect(0, -spare, size().x, size().y + 2 * spare).contains(at);
  }

 private:
  static StyleRef frame() {
    constexpr Color NIGHT = Color::hex("15122c"), EDGE = Color::hex("3b3a5c");
    auto box = UITheme::flat_box(NIGHT, EDGE, 1, 4);
    box->content = {2, 2, 5, 2};
    return box;
  }
};

void ObjectivePanel::_build_plaque(Card& card) {
  constexpr float BAR = 6;
  constexpr Vec2 PICTURE{40, 38}, TALL_PICTURE{38, 60};
  auto& plaque = add<Plaque>();
  plaque.expand();
  card.root = &plaque;
  const int index = static_cast<int>(&card - _cards.data());
  plaque.on_input.connect([this, index, &plaque](InputEvent& event) {
    if (!event.left_release() || !plaque.hit(event.position)) return;
    event.take();
    card_tapped.emit(_cards[index].view.id);
  });
  auto& row = plaque.add<Row>(5.0f);
  row.pointer = Pointer::ignore;
  auto& art = row.add<CardArt>();
  art.pointer = Pointer::ignore;
  art.set_minimum(_form == Form::row ? PICTURE : TALL_PICTURE);
  card.holder = &art;
  auto& lines = row.add<Column>(2.0f);
  lines.pointer = Pointer::ignore;
  lines.expand();
  lines.set_align(Align::center);
  card.name = &lines.adopt(UITheme::text_label("", TouchKit::PHONE_TEXT, UITheme::TEXT, 600));
  card.name->pointer = Pointer::ignore;
  card.name->set_wrap(_form == Form::row ? Wrap::none : Wrap::words);
  card.name->set_line_spacing(-5);
  for (const int side : {0, 1}) {
    auto& bar = lines.add<ProgressBar>();
    bar.pointer = Pointer::ignore;
    bar.set_minimum({0, BAR});
    UIWidgets::style_bar(bar, _color_of(side == 0 ? _local_seat : 1 - _local_seat));
    card.bars[side] = &bar;
  }
}

void ObjectivePanel::_build(Card& card) {
  if (_form != Form::cards) return _build_plaque(card);
  constexpr float GAP = 3;
  card.root = &add<Column>(GAP);
  card.root->pointer = Pointer::ignore;
  card.holder = &card.root->add<Control>();
  card.holder->pointer = Pointer::ignore;
  card.holder->set_minimum(card_size());
  for (const int side : {0, 1}) {
    auto& bar = card.root->add<ProgressBar>();
    bar.pointer = Pointer::ignore;
    bar.set_minimum({card_size().x, BAR_HEIGHT});
    UIWidgets::style_bar(bar, _color_of(side == 0 ? _local_seat : 1 - _local_seat));
    card.bars[side] = &bar;
  }
}

// Rebuilds the face only when its text changes, since a new face would flicker with every step.
void ObjectivePanel::_show_face(int index) {
  Card& card = _cards[index];
  const CardRef shown = card_for(index);
  if (card.name) {
    static_cast<CardArt*>(card.holder)->show_card(shown);
    return card.name->set_text(shown->name);
  }
  const auto words = [](CardRef each) { return get_text(*each->raw, "rules_text"); };
  if (!card.face || words(card.face->def) != words(shown)) {
    card.holder->clear();
    auto& scaler = card.holder->add<Control>();
    scaler.name = "Scaler";
    scaler.pointer = Pointer::ignore;
    scaler.set_scale({card_scale(), card_scale()});
    card.face = &scaler.add<CardView>();
    card.face->setup(shown, {.hand_index = index, .art_only = true, .defer_faces = true});
    card.face->draggable = false;
    card.face->tooltip = card.view.id;  // any text: the card builds its own tooltip
    card.face->clicked_card.connect([this](int tapped) { card_tapped.emit(_cards[tapped].view.id); });
  }
}

void ObjectivePanel::_redraw(int index) {
  Card& card = _cards[index];
  _show_face(index);
  const float target = static_cast<float>(std::max(card.view.target, 1));
  for (const int side : {0, 1})
    card.bars[side]->set_value(card.view.progress[side == 0 ? _local_seat : 1 - _local_seat] / target);
  const Color won = _color_of(card.view.winner).mixed({1, 1, 1}, 0.5f);
  card.root->tint = card.view.state == ObjectiveState::open  ? Color(1, 1, 1)
                    : card.view.state == ObjectiveState::won ? won.with_alpha(0.55f)
                                                             : Color(1, 1, 1, 0.55f);
}

void ObjectivePanel::apply_progress(std::string_view id, const std::array<int, 2>& progress) {
  const int index = index_of(id);
  if (index < 0) return;
  _cards[index].view.progress = progress;
  _redraw(index);
}

void ObjectivePanel::resolve_objective(std::string_view id, int winner, const std::string& reward) {
  const int index = index_of(id);
  if (index < 0) return;
  ObjectiveView& view = _cards[index].view;
  view.state = winner >= 0 ? ObjectiveState::won : ObjectiveState::cancelled;
  view.winner = winner;
  if (winner >= 0) view.reward = reward;
  _redraw(index);
}

void ObjectivePanel::fly_chip(const std::string& id, int seat, Vec2 from, double speed,
                              const std::array<int, 2>& progress) {
  constexpr double LEAST_SPEED = 0.1;
  constexpr float GROWN = 1.5f;
  const int index = index_of(id);
  if (index < 0 || !Fx::flights_on() || !in_tree()) return apply_progress(id, progress);
  const auto look = UITheme::flat_box(_color_of(seat), {1, 1, 1, 0.8f}, 1, 3);
  look->content = {};  // else it is wider than CHIP_SIZE
  auto& chip = static_cast<Control*>(parent())->add<Panel>(look);
  chip.name = "ObjectiveChip";
  chip.pointer = Pointer::ignore;
  chip.set_screen_placed(true);
  chip.set_layer(Fx::OVER_CHROME_Z);
  chip.set_rect({from - CHIP_SIZE / 2, CHIP_SIZE});
  const double seconds = FLIGHT_TIME / std::max(speed, LEAST_SPEED);
  const auto land = [this, &chip, id, progress, round = _round] {
    if (round == _round) apply_progress(id, progress);
    chip.free_later();
  };
  tween(chip)
      .to(seconds, position_of(chip), card_place(index).center() - CHIP_SIZE / 2)
      .curve(Curve::cubic_in_out)
      .with()
      .to(seconds, zoom_of(chip), Vec2(GROWN, GROWN))
      .call(land);
}

void ObjectivePanel::refresh_presentation() {
  set_gap(gap_token());
  if (_cards.empty() || _form != Form::cards) return;
  if (std::abs(_cards.front().holder->custom_minimum().x - card_size().x) >= 0.01f) _build_anew();
}

void ObjectivePanel::set_form(Form form) {
  if (std::exchange(_form, form) == form) return;
  set_vertical(form == Form::column);
  set_gap(form == Form::cards ? gap_token() : 4);
  _build_anew();
}

void ObjectivePanel::_build_anew() {
  std::vector<ObjectiveView> views;
  for (const Card& card : _cards) views.push_back(card.view);
  _cards.clear();  // forces a full rebuild
  set_objectives(views, _local_seat);
}

// ----- Its cards

int ObjectivePanel::index_of(std::string_view id) const {
  for (int i = 0; i < card_count(); ++i)
    if (_cards[i].view.id == id) return i;
  return -1;
}

CardRef ObjectivePanel::card_for(int index) const {
  const ObjectiveView& view = _cards[index].view;
  const ObjectiveDef* goal = Objectives::definition(view.id);
  const std::string art = stand_in(view.category);
  return intern_card({{"name", I18n::objective_name(view.id)},
                      {"art_name", goal ? goal->name : ""},
                      {"cost", 0},
                      {"faction", "neutral"},
                      {"type", "spell"},
                      {"attack", 0},
                      {"health", 0},
                      {"keywords", Json::array()},
                      {"abilities", Json::array()},
                      {"integrated_module", ""},
                      {"objective", true},
                      {"progress", {view.progress[_local_seat], view.progress[1 - _local_seat]}},
                      {"target", view.target},
                      {"rules_text", I18n::objective_text(view.id) + "\n" + state_line(view, _local_seat)},
                      {"icon_color", "#9fb4d6"},
                      {"icon_text", "OB"},
                      {"art", "art/cards/" + replace_all(lower(art), " ", "_") + ".jpg"},
                      {"stand_in", art}});
}

std::vector<Control*> ObjectivePanel::card_roots() const {
  std::vector<Control*> roots;
  for (const Card& card : _cards) roots.push_back(card.root);
  return roots;
}

Rect ObjectivePanel::card_place(int index) const {
  return index >= 0 && index < card_count() ? _cards[index].holder->global_rect() : Rect();
}

float ObjectivePanel::bar(int index, bool local) const { return _cards[index].bars[local ? 0 : 1]->value(); }

// ----- In the match

namespace {

class ObjectivesInMatch : public ObjectivesPart {
 public:
  using ObjectivesPart::ObjectivesPart;

  void build() override {
    constexpr int LAYER = 8;
    _panel = &_battle.screen.add<ObjectivePanel>();
    _panel->set_layer(LAYER);
    _panel->card_tapped.connect(
        [this](const std::string& id) { _battle.extras().detail->open_card(_panel->card_for(_panel->index_of(id))); });
  }
  Control* panel() override { return _panel; }
  std::vector<Control*> cards() override { return _panel->card_roots(); }
  Cards pictured() const override {
    Cards cards;
    for (const ObjectiveView& view : _battle.state()->objective_view())
      cards.push_back(CardDB::card_named(stand_in(view.category)));
    return cards;
  }
  void set_objectives(const std::vector<ObjectiveView>& objectives, int local_seat) override {
    _panel->set_objectives(objectives, local_seat);
  }
  void fly_chip(const Event& event, Vec2 from, double speed) override {
    const Json& progress = event.fields["progress"];
    _panel->fly_chip(event.word("objective"), event.player, from, speed, {progress[0], progress[1]});
  }
  void resolve(const std::string& id, int winner, const Json& reward) override {
    _panel->resolve_objective(id, winner, get_text(reward, "card"));
  }
  void refresh_presentation() override { _panel->refresh_presentation(); }
  void set_form(Form form) override { _panel->set_form(form); }

 private:
  ObjectivePanel* _panel = nullptr;
};

}  // namespace

std::unique_ptr<ObjectivesPart> make_objectives(Battle& battle) { return std::make_unique<ObjectivesInMatch>(battle); }

}  // namespace qm
