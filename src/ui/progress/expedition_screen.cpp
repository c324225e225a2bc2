#include "ui/progress/expedition_screen.h"

#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/opponent_texts.h"
#include "net/local_session.h"
#include "net/next_match.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/hero_card.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/detail/card_detail.h"
#include "ui/progress/card_stand.h"
#include "ui/progress/run_track.h"
#include "ui/scenery/lamplight.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {

namespace {

constexpr int TITLE_WEIGHT = 800;
constexpr float LEDGE = 120;
constexpr Vec2 LEAVE{200, 50};

Cards cards_of(const std::vector<std::string>& names) { return CardDB::deck_from_names(CardDB::load_cards(), names); }

std::unique_ptr<HeroCard> hero_of(const std::vector<std::string>& names) {
  return std::make_unique<HeroCard>(names, CardDB::load_cards());
}

// Cards enter one after the other, since drawing a large card for the first time takes a moment. The screen shows at
// once.
void enter(CardStand& stand, size_t place) {
  UIMotion::enter(stand, UIMotion::cascade(static_cast<int>(place) + 1, 0.05));
}

std::unique_ptr<CardStand> stand_of(std::unique_ptr<HeroCard> hero) {
  const CardRef card = hero->view ? hero->view->def : no_card();
  return std::make_unique<CardStand>(card, std::move(hero));
}

}  // namespace

ExpeditionScreen::ExpeditionScreen()
    : RoadScreen("expedition.title", PORTRAIT_WIDTH, return_scene), run(Expedition::load_run()) {
  constexpr float TITLE_ENDS = 0.46f;
  add<InkAbove>(TITLE_ENDS).move_to(1);  // on the backdrop
  _detail = &add<CardDetail>();
  refresh();
}

void ExpeditionScreen::refresh() {
  Stage::get().end_double_press();
  body->clear();
  if (run.empty())
    _show_starters();
  else if (Expedition::is_over(run))
    _show_end();
  else if (run.phase == RunPhase::reward)
    _show_reward();
  else
    _show_fight();
  header->refresh();
  apply_layout(size());
}

// ---- The views ----

void ExpeditionScreen::_show_starters() {
  const auto seed = static_cast<int64_t>(unix_time());
  body->add<Spacer>(Vec2(0, 34));
  add_line(*body, tr("expedition.choose_starter"), 46, UITheme::ACCENT,
           {.weight = TITLE_WEIGHT, .align = Align::center, .wrap = true});
  add_line(*body, tr("expedition.about", Expedition::FIGHTS, Expedition::MAX_LOSSES), 22, UITheme::MUTED,
           {.align = Align::center, .wrap = true});
  auto& stage = body->add<Row>(0.0f);
  stage.name = "Stage";
  stage.expand();
  std::vector<Control*> buttons;
  const std::vector<std::string> starters = Expedition::starters(seed);
  for (const std::string& deck : starters) {
    CardStand& stand = _add_starter(stage, deck);
    stand.set_ends(deck == starters.front(), deck == starters.back());
    enter(stand, buttons.size());
    auto* button = stand.ancestor<Button>();
    button->on_pressed.connect([this, seed, deck] {
      if (!_is_current()) return;
      run = Expedition::new_run(seed, deck);
      Expedition::save(run);
      refresh();
    });
    buttons.push_back(button);
  }
  _give_focus(buttons.empty() ? header->back_button : buttons.front());
}

CardStand& ExpeditionScreen::_add_starter(Row& stage, const std::string& deck) {
  const std::vector<std::string> names = Expedition::deck_of(deck);
  auto& button = stage.add<Button>();
  button.name = "Starter_" + deck;
  button.expand();
  button.set_minimum({0, 360});
  const auto bare = std::make_shared<EmptyStyle>();
  for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "focus"}) button.override_style(state, bare);
  auto& lines = button.add<Column>(4.0f);
  lines.cover({0, 0, 0, 30});
  CardStand& stand = lines.adopt(stand_of(hero_of(names)));
  stand.expand();
  stand.follow(button);
  lines.add<Spacer>(Vec2(0, 14));
  Label& title = lines.adopt(UITheme::title_label(computer_deck_name(deck), 30));
  title.set_align(Align::center);
  title.set_wrap(Wrap::words);
  if (TouchKit::is_upright_phone())
    title.set_minimum({0, 2 * title.theme_font()->line_height(title.theme_font_size())});  // keeps rails at one height
  lines.adopt(UITheme::text_label(tr("expedition.deck_n", names.size()), 19, UITheme::MUTED)).set_align(Align::center);
  lines.set_pointer_below(Pointer::ignore);
  return stand;
}

void ExpeditionScreen::_show_fight() {
  _add_track();
  const std::string rival = Expedition::rival(run);
  Column& side = _add_table(Expedition::deck_of(rival));
  Panel& panel = side.adopt(ProgressUI::card_panel(UITheme::ACCENT));
  auto& lines = panel.add<Margin>(Sides(16, 12)).add<Column>(8.0f);
  lines.adopt(UITheme::text_label(tr("expedition.fight_n", run.fight + 1, Expedition::FIGHTS), 21, UITheme::MUTED));
  Label& name = lines.adopt(UITheme::title_label(computer_deck_name(rival), 46));
  name.set_wrap(Wrap::words);
  lines.adopt(UITheme::text_label(tr("expedition.level_s", level_text(Expedition::level(run))), 22, UITheme::TEXT));
  lines.add<Separator>();
  const int left = Expedition::losses_left(run);
  auto& losses = lines.add<Row>(16.0f);
  losses.adopt(UITheme::text_label(tr("expedition.losses_left_n", left), 22, UITheme::ENEMY, 700));
  Row& pips = losses.adopt(UIWidgets::pip_row(8));
  pips.name = "Losses";
  pips.fit(Fit::fill, Fit::center);
  UIWidgets::fill_pips(pips, Expedition::MAX_LOSSES, left, UITheme::ENEMY, 18);
  lines.adopt(UITheme::text_label(tr("expedition.deck_n", run.deck.size()), 22, UITheme::TEXT));

  side.add<Spacer>(Vec2(0, 6));
  Button& play = side.adopt(UITheme::button(tr("expedition.play"), UITheme::BUTTON_PRIMARY, [this] { start_fight(); }));
  play.name = "PlayFight";
  play.set_minimum({0, 84});
  play.override_font_size("font_size", 32);
  // One press ends the run, so the button is far from all others.
  Button& leave =
      _add_ledge().adopt(UITheme::button(tr("expedition.abandon"), UITheme::BUTTON_GHOST, [this] { abandon(); }));
  leave.name = "Abandon";
  leave.set_minimum(LEAVE);
  leave.pin({1, 0.5f}, {-LEAVE.x - 34, -LEAVE.y / 2, LEAVE.x, LEAVE.y});
  _give_focus(&play);
}

void ExpeditionScreen::_show_reward() {
  const bool phone = TouchKit::is_phone();  // cards are too small there to read their rules
  _add_track();
  auto& head = body->add<Row>(0.0f);
  auto& lines = head.add<Column>(0.0f);
  lines.expand(true, false);
  add_line(lines, tr("expedition.win_fight_n", run.fight), phone ? 36 : 46, UITheme::GOOD,
           {.weight = TITLE_WEIGHT, .align = Align::center, .wrap = true});
  add_line(lines, tr("expedition.pick_reward"), phone ? 20 : 24, UITheme::TEXT, {.align = Align::center, .wrap = true});
  if (phone) {
    Label& reading = add_line(lines, "", 18, UITheme::MUTED.lightened(0.25f), {.align = Align::center, .wrap = true});
    InputHub::write(reading, [] { return tr("expedition.hold_to_read", InputHub::sign(GameInput::DETAIL)); });
    _add_take(head);
  }
  auto& stage = body->add<Row>(0.0f);
  stage.name = "Rewards";
  stage.expand();
  std::vector<Control*> cells;
  for (const std::string& name : run.options) {
    const CardRef card = CardDB::card_named(name);
    auto cell = std::make_unique<CardCell>();
    CardCell& shown = *cell;
    cell->name = "Reward_" + slug(name);
    cell->show_card(card, {.art_only = phone});
    cell->pressed.connect([this, name, phone] { phone ? choose_reward(name) : take_reward(name); });
    cell->detail_asked.connect([this, card] { _detail->open_card(card); });
    auto& stand = stage.add<CardStand>(card, std::move(cell));
    stand.expand();
    stand.set_ends(name == run.options.front(), name == run.options.back());
    if (!phone) stand.follow(shown);
    enter(stand, cells.size());
    cells.push_back(&shown);
  }
  if (!phone) _add_ledge();
  _give_focus(cells.size() > 1 ? cells[1] : cells.front());
}

// On phones a tap only chooses a card; the golden button takes it.
void ExpeditionScreen::_add_take(Row& in) {
  auto& place = in.add<Row>(20.0f);
  place.fit(Fit::fill, Fit::center);
  _take =
      &place.adopt(UITheme::button(tr("loadout.choose"), UITheme::BUTTON_PRIMARY, [this] { take_reward(_chosen); }));
  _take->name = "TakeReward";
  _take->set_minimum({300, 77});
  _take->set_disabled(true);
  _chosen.clear();
  if (!TouchKit::is_upright_phone()) place.add<Spacer>();
  header->claim_for_foot(place);
}

void ExpeditionScreen::choose_reward(const std::string& card) {
  _chosen = card;
  for (const std::string& name : run.options)
    if (auto* cell = find_as<CardCell>("Reward_" + slug(name))) cell->ancestor<CardStand>()->set_lit(name == card);
  _take->set_value(I18n::card_name(card));
  _take->set_disabled(false);
}

void ExpeditionScreen::_show_end() {
  _add_track();
  const bool won = run.result == RunResult::won;
  Column& side = _add_table(run.deck);
  Panel& panel = side.adopt(ProgressUI::card_panel(won ? UITheme::GOOD : UITheme::ENEMY));
  auto& lines = panel.add<Margin>(Sides(16, 12)).add<Column>(10.0f);
  Label& result = lines.adopt(UITheme::title_label(tr(won ? "expedition.complete" : "expedition.failed"), 46,
                                                   won ? UITheme::GOOD : UITheme::ENEMY));
  result.set_wrap(Wrap::words);
  lines.adopt(UITheme::text_label(tr("expedition.summary_n", run.wins, Expedition::FIGHTS), 24, UITheme::TEXT));
  lines.adopt(UITheme::text_label(tr("expedition.deck_n", run.deck.size()), 22, UITheme::MUTED));
  side.add<Spacer>(Vec2(0, 6));
  Button& again =
      side.adopt(UITheme::button(tr("expedition.new"), UITheme::BUTTON_PRIMARY, [this] { new_expedition(); }));
  again.name = "NewExpedition";
  again.set_minimum({0, 84});
  again.override_font_size("font_size", 30);
  _add_ledge();
  _give_focus(&again);
}

// ---- Their parts ----

void ExpeditionScreen::_add_track() {
  body->add<Spacer>(Vec2(0, 6));
  body->add<RunTrack>(Expedition::FIGHTS, run.fight, Expedition::is_over(run));
}

// The engraved wall below the rail on which everything stands.
Control& ExpeditionScreen::_add_ledge() {
  auto& ledge = body->add<Control>();
  ledge.pointer = Pointer::ignore;
  ledge.set_minimum({0, LEDGE});
  ledge.on_draw.connect([&ledge](Canvas& canvas) {
    constexpr int WAVES = 9;
    const Vec2 area = ledge.size();
    const Color top = Color::hex("1a1430"), foot = Livery::NIGHT;
    canvas.polygon({{}, {area.x, 0}, area, {0, area.y}}, {top, top, foot, foot});
    for (int k = 0; k < WAVES; ++k) {
      Polygon wave;
      for (float x = 0; x <= area.x + 24; x += 24)
        wave.push_back({x, area.y * (static_cast<float>(k) + 0.6f) / WAVES +
                               5 * std::sin(x * 0.012f + 0.52f * static_cast<float>(k)) *
                                   std::cos(x * 0.0031f + 0.2f * static_cast<float>(k))});
      canvas.polyline(wave, Livery::HAIRLINE.with_alpha(0.07f), 1.2f, false, true);
    }
  });
  return ledge;
}

Column& ExpeditionScreen::_add_table(const std::vector<std::string>& hero_names) {
  auto& stage = body->add<Row>(0.0f);
  stage.name = "Stage";
  stage.expand();
  CardStand& stand = stage.adopt(stand_of(hero_of(hero_names)));
  stand.expand();
  stand.set_ends(true, false);
  stand.set_lit(true);
  enter(stand, 0);
  auto& room = stage.add<Margin>(Sides(24, 16, 34, 24));
  room.expand().set_stretch(1.4f);
  room.on_draw.connect([&room](Canvas& canvas) {
    draw_rail(canvas, {0, room.size().y - CardStand::FOOT}, room.size().x);
  });
  auto& side = room.add<Column>(12.0f);
  side.set_align(Align::center);
  return side;
}

void ExpeditionScreen::_give_focus(Control* control) {
  at_end_of_step([wanted = Ref<Control>(*control)] {
    if (wanted) FocusKit::grab(&*wanted);
  });
}

// ---- What the player does ----

// False when the run has changed in another window. This one then shows the new state and changes nothing.
bool ExpeditionScreen::_is_current() {
  const ExpeditionRun saved = Expedition::load_run();
  if (run == saved) return true;
  run = saved;
  refresh();
  return false;
}

void ExpeditionScreen::start_fight() {
  if (!_is_current()) return;
  NextMatch::set({.kind = NextMatch::Kind::expedition,
                  .session = LocalSession::prepared(Expedition::prepare(run)),
                  .names = {"", computer_deck_name(Expedition::rival(run))},
                  .deck = cards_of(run.deck),
                  .return_scene = std::string(SCENE),
                  .return_label = tr("expedition.back_to"),
                  .on_finished = [begun = run](bool won, int, int) {
                    ExpeditionRun saved = Expedition::load_run();
                    if (saved != begun) return;
                    Expedition::record(saved, won);
                    Expedition::save(saved);
                  }});
  go(NextMatch::SCENE);
}

void ExpeditionScreen::take_reward(std::string card) {  // a copy: the options are cleared
  constexpr double SINKS = 0.35;
  if (!_is_current() || !Expedition::pick_reward(run, card)) return;
  Expedition::save(run);
  Sfx::play_moment("reward");
  auto* taken = find_as<CardCell>("Reward_" + slug(card));
  if (!taken || !UIMotion::enabled()) return refresh();
  tween(*taken)  // behind the rail, on its way to the deck
      .to(SINKS, shift_of(*taken), {0, taken->size().y * 1.2f})
      .curve(Curve::quad_in)
      .call([this] { refresh(); });
}

void ExpeditionScreen::new_expedition() {
  if (!_is_current()) return;
  Expedition::clear();
  run = {};
  refresh();
}

}  // namespace qm
