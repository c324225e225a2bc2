#include "ui/packs/pulled_card.h"

#include "base/text.h"
#include "cardkit/face_cache.h"
#include "cardkit/kit_card_view.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "core/player/reward_texts.h"
#include "scene/stage.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_view.h"
#include "ui/detail/face_card.h"
#include "ui/detail/item_texts.h"
#include "ui/effects/impact_art.h"
#include "ui/packs/card_pictures.h"
#include "ui/packs/leaning_figure.h"
#include "ui/packs/pack_light.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr std::string_view REPEATED = "repeat:";
constexpr Vec2 SIZE = CardView::SIZE;
constexpr int SPARKS[] = {0, 22, 48, 96};
constexpr int VIBRATION[] = {0, 18, 30, 45};  // milliseconds

bool has_face(std::string_view rarity) {
  return std::any_of(ItemTexts::RARITY_KEYS.begin(), ItemTexts::RARITY_KEYS.end(),
                     [&](const ItemTexts::Keyed& entry) { return entry.first == rarity; });
}

std::unique_ptr<Control> face_of(const Json& pull, CardRef card, const std::optional<Look>& look, Color color) {
  if (card->empty()) {
    auto name = UITheme::title_label(ItemTexts::display_name(get_text(pull, "item")), 18, color);
    name->set_wrap(Wrap::words);
    name->set_align(Align::center, Align::center);
    return name;
  }
  return CardView::ghost_of(card, {.place = CardPlace::list, .art_only = true, .face_sway = 0, .look = look});
}

std::unique_ptr<Panel> pill(const PulledCard::Badge& badge) {
  constexpr Color GROUNDS[] = {Color::hex("cf2036"), Color::hex("1b2c5c"), Color::hex("a45cf0")};
  constexpr Color LETTERS[] = {{1, 1, 1}, Color::hex("a9c4ff"), {1, 1, 1}};
  const Color ground = GROUNDS[badge.kind];
  const auto box = UITheme::flat_box(ground, ground.lightened(0.3f), 0.6f, 4.5f);
  box->content = {7, 1.5f, 7, 1.5f};
  auto made = std::make_unique<Panel>(box);
  made->adopt(UITheme::text_label(badge.text, 8.5f, LETTERS[badge.kind], 800)).set_align(Align::center, Align::center);
  made->fit(Fit::center, Fit::center);
  return made;
}

}  // namespace

// ----- What the server says

int PulledCard::rank_of(const Json& pull) { return ItemTexts::rarity_rank(get_text(pull, "rarity")); }

CardRef PulledCard::card_of(const Json& pull) { return face_card(get_text(pull, "item")); }

std::optional<Look> PulledCard::look_of(const Json& pull) {
  const std::string preset = get_text(pull, "preset");
  return preset.empty() || starts_with(preset, REPEATED) ? std::nullopt : std::optional(Look{preset});
}

std::vector<PulledCard::Badge> PulledCard::badges_of(const Json& pull) {
  std::vector<Badge> badges;
  if (get_bool(pull, "isNew")) badges.push_back({Badge::fresh, tr("pack_opening.new")});
  const std::string preset = get_text(pull, "preset");
  if (starts_with(preset, REPEATED))
    badges.push_back(
        {Badge::dust, tr("pack_opening.dust_n", get_int(ProgressionData::config(), "repeated_preset_dust"))});
  else if (!preset.empty())
    badges.push_back({Badge::preset, preset_name(preset)});
  return badges;
}

// ----- Building

PulledCard::PulledCard(const Json& pull)
    : rank(rank_of(pull)),
      color(has_face(get_text(pull, "rarity")) ? ItemTexts::rarity_color(get_text(pull, "rarity")) : UITheme::TEXT),
      card(card_of(pull)),
      look(look_of(pull)) {
  constexpr float HALO_SIZE = 2.1f, BELOW = 2, WIDER = 20;
  name = "PulledCard";
  set_size(SIZE);
  set_pivot(SIZE / 2);
  _halo = &adopt(ImpactArt::radial_glow(color, SIZE * HALO_SIZE));
  _halo->name = "Halo";
  _halo->set_position(SIZE * (1 - HALO_SIZE) / 2);
  _halo->blend = Blend::add;
  _halo->set_alpha(0);
  _back = &add<FlyingBack>(MatchConfig::saved_card_back());
  _back->name = "Back";
  _back->set_size(SIZE);
  _face = &adopt(face_of(pull, card, look, color));
  _face->name = "Face";
  _face->set_size(SIZE);
  auto* view = dynamic_cast<CardView*>(_face);
  if (view) _figure = LeaningFigure::add_to(*view);
  _mirror = view ? &add<MirroredCard>(*this, *view) : &add<Control>();
  _mirror->hide();
  _badges = &add<Row>(3.0f);  // one row: a second one would cover the hint
  _badges->set_align(Align::center);
  _badges->name = "Badges";
  _badges->set_rect({-WIDER / 2, SIZE.y + BELOW, SIZE.x + WIDER, 0});
  _badges->set_pivot({(SIZE.x + WIDER) / 2, 0});
  for (const Badge& badge : badges_of(pull)) _badges->adopt(pill(badge));
  _sparks = &add<Control>();
  _sparks->set_position(SIZE / 2);
  for (const auto& child : children()) static_cast<Control&>(*child).set_pointer_below(Pointer::ignore);
  _face->hide(), _badges->hide();
  _reveal_over.finish();
}

Polygon PulledCard::card_polygon() const { return CardFrame::pentagon(size()); }

void PulledCard::fit_back(float scale) { _back->fit_scale(scale); }

bool PulledCard::prepare(float scale) {
  const Vec2 now = this->scale();
  set_scale({scale, scale});
  const bool ready = _prepare_more();
  set_scale(now);
  return ready;
}

// Composing a picture is enough for one call.
bool PulledCard::_prepare_more() {
  const size_t composed = FaceCache::composed();
  if (!_back->prepare() || FaceCache::composed() > composed) return false;
  for (KitCardView* view : _face->all<KitCardView>())
    if (!view->prepare_pictures(Texture::Pace::in_steps) || !view->prepare() || FaceCache::composed() > composed)
      return false;
  return !_figure || _figure->prepare();
}

// ----- Moving

void PulledCard::put(const Place& place) {
  stop_moving();
  set_position(place.middle - SIZE / 2);
  set_scale({place.scale, place.scale});
  set_rotation(place.turn);
}

TweenRef PulledCard::animate() {
  stop_moving();
  return _moving = make_tween(*this);
}

TweenRef PulledCard::move(const Place& place, double seconds, double delay) {
  const TweenRef moving = animate();
  moving->to(seconds, position_of(*this), place.middle - SIZE / 2).curve(Curve::cubic_out).delay(delay);
  moving->with().to(seconds, scale_of(*this), Vec2(place.scale, place.scale)).curve(Curve::back_out).delay(delay);
  moving->with().to(seconds, rotation_of(*this), place.turn).delay(delay);
  return moving;
}

void PulledCard::stop_moving() {
  if (const TweenRef before = std::exchange(_moving, nullptr)) before->stop();
}

// ----- The reveal

void PulledCard::show_face(bool on) {
  _face->set_visible(on);
  _back->set_visible(!on);
}

void PulledCard::reveal(bool dragged) {
  revealed = true;
  Sfx::play(rank >= epic ? "rare" : "reveal");
  _reveal_over = {};
  _steps.start(_reveal(dragged));
}

Task<> PulledCard::_reveal(bool dragged) {
  const bool suspense = rank >= epic && !dragged;
  if (!dragged)
    if (const TweenRef landing = _moving; landing && landing->running()) co_await landing->done;
  held = true;
  if (suspense) co_await _suspense();
  if (dragged) {
    show_face(true);
    const TweenRef back = move(target(), 0.22);
    co_await back->done;
  } else {
    co_await _flip(suspense ? 0.16 : 0.11);
  }
  held = false;
  _shine();
  released();
  const Completion<Done> over = _reveal_over;
  over.finish();
}

Task<> PulledCard::_suspense() {
  constexpr double SHAKE = 0.05;
  constexpr float ANGLE = 0.06f, GLOW = 0.8f;
  const TweenRef shake = animate();
  shake->to(SHAKE, rotation_of(*this), ANGLE).to(SHAKE, rotation_of(*this), -ANGLE).loops(rank == legendary ? 5 : 3);
  _tweens.on(*_halo).to(0.5, alpha_of(*_halo), GLOW);
  co_await shake->done;
  set_rotation(0);
}

Task<> PulledCard::_flip(double seconds) {
  const float whole = target().scale;
  const TweenRef away = animate();
  away->to(seconds, part_of(scale_of(*this), &Vec2::x), 0.0f);
  co_await away->done;
  show_face(true);
  const TweenRef back = animate();
  back->to(0.22, part_of(scale_of(*this), &Vec2::x), whole).curve(Curve::back_out);
  co_await back->done;
}

void PulledCard::_shine() {
  _tweens.on(*this).from_to(0.45, tint_of(*this), Color(2.2f, 2.2f, 2.2f), Color(1, 1, 1));
  if (rank >= rare) _tweens.on(*_halo).to(0.4, alpha_of(*_halo), HALO[rank]);
  if (rank >= epic)
    _breath.on(*_halo)
        .to(0.9, scale_of(*_halo), Vec2(1.08f, 1.08f))
        .curve(Curve::sine_in_out)
        .to(0.9, scale_of(*_halo), Vec2(1, 1))
        .curve(Curve::sine_in_out)
        .loops();
  _burst();
  if (TouchKit::is_touch() && Fx::motion_on() && VIBRATION[rank]) Stage::get().vibrate(VIBRATION[rank]);
  if (_figure) _figure->lean_out();
  if (rank == legendary) {
    const float card = SIZE.y * target().scale;
    ImpactArt::splinters(*_sparks, to_global(SIZE / 2), color, 70, 1.9f * card, 1.4);
    ImpactArt::splinters(*_sparks, to_global(SIZE / 2), Palette::CANDLE, 50, 1.5f * card, 3);
    constexpr float ZOOM = 1.12f;
    const float whole = target().scale;
    Fx::screen_flash(*_sparks, 0.7f);
    const TweenRef zoom = animate();
    zoom->to(0.18, scale_of(*this), Vec2(whole, whole) * ZOOM).curve(Curve::back_out);
    zoom->to(0.3, scale_of(*this), Vec2(whole, whole));
  }
  _badges->show();
  _badges->set_scale({0, 0});
  _tweens.on(*_badges).to(0.25, scale_of(*_badges), Vec2(1, 1)).curve(Curve::back_out).delay(0.1);
}

void PulledCard::_burst() {
  ParticleLook look = spark_look(color, SPARKS[rank]);
  look.speed_min = 120, look.speed_max = 320;
  _sparks->add<Particles>(look).free_when_done = true;
}

void PulledCard::settle() {
  _steps.stop_all();
  _tweens.stop();
  stop_breathing();
  if (_figure) _figure->rest();
  stop_moving();
  _sparks->clear();
  revealed = true, held = false;
  tint = {1, 1, 1};
  show_face(true);
  _halo->set_alpha(HALO[rank]);
  _badges->show();
  _badges->set_scale({1, 1});
  const Completion<Done> over = _reveal_over;
  over.finish();
}

void PulledCard::stand(Stand where) {
  _halo->set_visible(where != Stand::tray);
  _badges->set_alpha(where == Stand::tray ? 0 : 1);
  if (where != Stand::floor) return _mirror->hide();
  if (_mirror->visible()) return _mirror->redraw();
  _mirror->show();
  constexpr double ARRIVES = 0.5;
  if (!Fx::flights_on()) return;
  _mirror->set_alpha(0);
  _tweens.on(*_mirror).to(0.3, alpha_of(*_mirror), 1.0f).delay(ARRIVES);
}

void PulledCard::stop_breathing() {
  _breath.stop();
  if (_figure) _figure->sink();
  _halo->set_scale({1, 1});
}

}  // namespace qm
