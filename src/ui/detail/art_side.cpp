/*
 * Stands one large card on a rail in front of a landscape and lets the player turn it, switch its
 * view or open it immersively. `show_card` compares two keys with those of the last call: one
 * tells whether the card must be built again, the other whether it is a different picture that has
 * to arrive. The card is a turning flip if shaders are on and a flat poster otherwise, so after a
 * build just one of `_flip` and `_poster` is set, and `_card` points to the same object. `update`
 * then makes ring, rail, shadow and landscape follow the flip and the pointer.
 */
#include "ui/detail/art_side.h"

#include "base/json.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "scene/particles.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_immersive.h"
#include "ui/cards/card_ink.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/cards/rail.h"
#include "ui/detail/card_gleam.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/turn_ring.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float SIDE_WIDTH = 490, COUNTRY_WIDTH = 590;  // beside the texts
constexpr float ABOVE_HEIGHT = 740;                     // above them
constexpr float PHONE_HEIGHT = 512, PHONE_SCALE = 0.96f, PHONE_RISE = 30;
constexpr float RAIL_WIDTH = 384, RAIL_Y = 552;
constexpr float ROOM_BELOW = 21;  // for the ring
constexpr float RING_BELOW = 34;  // from the rail down to the ring's middle
constexpr float DROP = 24;        // a card comes down this far onto its rail
constexpr double DROP_TIME = 0.28, FLASH_TIME = 0.35, COLOUR_TIME = 0.7;
constexpr const char* INKED = "/inked";  // ends the key of a card that is missing

// The light that runs over the rail.
void draw_flash(Canvas& canvas, float light) {
  // `light` falls from 1 to 0: at 1 the middle has an alpha of 0.8, at 0 nothing is seen.
  const Color bright(1, 0.95f, 0.8f, 0.8f * light), gone = bright.with_alpha(0);
  const float left = (ArtSide::ART_SIZE.x - RAIL_WIDTH) / 2, middle = ArtSide::ART_SIZE.x / 2, top = RAIL_Y - 2;
  // Two halves that meet in the middle, each fading out towards its own end of the rail.
  for (const float end : {left, left + RAIL_WIDTH})
    canvas.polygon({{end, top}, {middle, top}, {middle, top + 9}, {end, top + 9}}, {gone, bright, bright, gone});
}

void draw_card_rail(Canvas& canvas) {
  draw_rail(canvas, {(ArtSide::ART_SIZE.x - RAIL_WIDTH) / 2, RAIL_Y}, RAIL_WIDTH,
            {.fade = RAIL_WIDTH / 2, .shadow = 0.5f});
}

// The card's own shadow, on the background
void draw_shadow(Canvas& canvas) {
  constexpr Vec2 OFFSET{16, 26};
  constexpr float SOFT = 18;
  constexpr int LAYERS = 14;
  const Vec2 face = CardView::SIZE * ArtSide::poster_factor();
  Polygon outline = CardFrame::pentagon(face);
  // From the face's own coordinates to the middle of the art, then aside by the offset.
  for (Vec2& point : outline) point = point + (ArtSide::ART_SIZE - face) / 2 + OFFSET;
  // The outline goes from 18 outside its edge (i = 0) to 18 inside (i = 13). Where all 14 thin
  // layers overlap they add up to an alpha of about 0.55, and the edge fades out softly.
  for (int i = 0; i < LAYERS; ++i)
    for (const Polygon& layer : shapes::grown(outline, SOFT * (1 - 2 * static_cast<float>(i) / (LAYERS - 1))))
      canvas.polygon(layer, Color(0, 0, 0, 0.055f));
}

}  // namespace

ArtSide::ArtSide() {
  set_minimum({SIDE_WIDTH, 0});
  pointer = Pointer::pass;
  country = &add<Country>();
  Column& column = add<Column>(InfoParts::GAP);
  column.cover({0, 0, 0, 36});
  column.set_align(Align::center);

  _box = &column.add<Control>();
  _box->name = "Art";
  _box->set_minimum(ART_SIZE + Vec2{0, ROOM_BELOW});
  _box->fit(Fit::center, Fit::begin);
  _box->pointer = Pointer::pass;
  const auto behind_card = [this](void (*draw)(Canvas&)) {
    Control& part = _box->add<Control>();
    part.pointer = Pointer::ignore;
    part.cover();
    // The middle of the art, not of the box, which is ROOM_BELOW higher. The shadow is scaled
    // about this point as the card turns, so it stays under the card.
    part.set_pivot(ART_SIZE / 2);
    part.on_draw.connect(draw);
    return &part;
  };
  _shadow = behind_card(draw_shadow), _rail = behind_card(draw_card_rail);
  // A second handler on the same part, so redrawing the rail also redraws the flash.
  _rail->on_draw.connect([this](Canvas& canvas) { draw_flash(canvas, _flash); });
  _ring = &_box->add<TurnRing>();
  _ring->set_position(Vec2{ART_SIZE.x / 2, RAIL_Y + RING_BELOW} - TurnRing::RADII);

  _hint = &InfoParts::wrapped(column, "", 15, InfoParts::NOTE);
  // The text names the keys for turning, so it is given as a function that can be asked again, not
  // as a fixed string.
  InputHub::write(*_hint, [] {
    return tr("card_detail.drag_to_turn", InputHub::sign(GameInput::LOOK_LEFT), InputHub::sign(GameInput::LOOK_RIGHT));
  });
  _hint->set_align(Align::center);
  _hint->override_number("outline_size", 4);
  _hint->override_color("outline_color", Livery::NIGHT);
  Row& buttons = column.add<Row>(10);
  buttons.set_align(Align::center);
  view_button = &InfoParts::button(buttons, "", [this] { toggle_view(); });
  view_button->name = "View";
  immersive_button = &InfoParts::button(buttons, tr("card_detail.immersive"), [this] { open_immersive(); });
  immersive_button->name = "Immersive";
  immersive_button->tooltip = tr("card_detail.immersive_tip");
  _name_button();
  // Sets sizes and anchors of the country and the box, so both must exist.
  set_tall(false);
  updates(true);
}

void ArtSide::set_tall(bool on) {
  const bool phone = TouchKit::is_upright_phone();  // the texts need the space
  // An upright phone has its own height whatever `on` says.
  set_minimum({SIDE_WIDTH, phone ? PHONE_HEIGHT : on ? ABOVE_HEIGHT : 0});
  _box->ancestor<Column>()->cover({0, phone ? -PHONE_RISE : 0, 0, 36});
  _box->set_pivot(phone ? Vec2{ART_SIZE.x / 2, 0} : Vec2());
  // Shrinks about the top middle, so the card stays centered and the space is gained below it.
  _box->set_scale(phone ? Vec2{PHONE_SCALE, PHONE_SCALE} : Vec2{1, 1});
  country->fades_to = on ? Edge::bottom : Edge::right;
  // Beside the texts the country is 590 wide while this side is 490, so it fades out behind them.
  // Above the texts it takes the full width and reaches 40 further down.
  country->set_anchors(0, 0, on ? 1 : 0, 1);
  country->set_offsets(0, 0, on ? 0 : COUNTRY_WIDTH, on ? 40 : 0);
  // The card's middle as a share of the country's width: 245 / 590, about 0.42, when the texts are
  // beside it.
  country->middle = {on ? 0.5f : SIDE_WIDTH / 2 / COUNTRY_WIDTH, 0.43f};
  country->redraw();
}

// ---- The card ----

void ArtSide::show_card(Shown shown) {
  // The flag holds for one call and is used up even if the card turns out to be unchanged.
  const bool opens = std::exchange(opening, false);
  const CardRef card = shown.card->equipment ? CardView::equipment_card(shown.card) : shown.card;
  const bool inked = shown.missing && !shown.look;  // a previewed look is shown in color
  // `key` stands for the picture: card, look and whether it is inked. `face` adds the module and
  // the content with its stats, so new stats rebuild the card without a new arrival.
  const std::string key = card->name + "/" + CardSkins::variant_for(card, shown.look) + (inked ? INKED : "");
  const std::string face = key + "/" + (shown.module ? shown.module->name : "") +
                           write_json(CardSkins::content_for({card, shown.stats, -1, true, shown.look}));
  _shown = std::move(shown);
  if (_card && face == _face_key) return;
  _face_key = face;

  Control* before = _card;
  // Both are cleared first, because the maker called below sets just its own; a stale pointer
  // would lead to the card that is about to be freed.
  _flip = nullptr, _poster = nullptr;
  _card = &_box->adopt(Fx::shaders_on() ? _make_flip(card, inked) : _make_poster(card, inked));
  // The old card is held through a Ref and checked again, since it may be gone by the time the new
  // one is ready. When the view has just opened, the old card goes at once.
  if (_flip && before && !opens)  // the old card stays until the new one can be seen
    _flip->ready_to_show.connect(*this, [old = Ref<Control>(before)] {
      if (old) old->free_later();
    });
  else if (before)
    before->free_later();
  const bool phone = TouchKit::is_phone();  // phones have touch, drag and hold instead of the buttons
  _hint->set_visible(_flip && !phone);
  view_button->set_visible(!phone);
  immersive_button->set_visible(!phone);
  immersive_button->set_disabled(inked);
  // After the new card is in place, because the crest takes its position from it.
  _show_crest(inked ? no_card() : card);

  const std::string last = std::exchange(_motion_key, key);
  if (!inked) _play_art(last != key);
  // The same picture with other stats or another module: country, sparks and arrival stay as they
  // are.
  if (last == key) return;
  country->set_inked(inked);
  country->show_card(card);
  _show_sparks(inked ? no_card() : card);
  // From "card/look/inked" to "card/look" the player has gained the card that was on show, so it
  // takes color where it stands. Other changes let it drop in, also the first one, when `last` is
  // empty.
  last == key + INKED ? _take_colour() : _arrive();
}

std::unique_ptr<Control> ArtSide::_make_flip(CardRef card, bool inked) {
  auto flip = std::make_unique<CardArtFlip>(
      ART_SIZE, CardArtFlip::Shown{card, !details_view, _shown.stats, _shown.module, _shown.look},
      MatchConfig::saved_card_back(), CardView::SIZE * poster_factor());
  flip->name = "LargeCard";
  // The flip has a margin around the art, so it starts that far up and to the left.
  flip->set_position(ART_SIZE * -CardArtFlip::MARGIN);
  flip->hover_tilt = Fx::motion_on();
  flip->tilt_area = ancestor<Modal>();
  flip->clicked.connect(*this, [this] { toggle_view(); });
  // The same condition as for the immersive button, which is disabled for an inked card.
  if (TouchKit::is_phone() && !inked) flip->held.connect(*this, [this] { open_immersive(); });
  if (inked) flip->each_face([](CardFaceLab& face) { ink_face(face, InkedPart::all, InkedSize::large); });
  _flip = flip.get();
  return flip;
}

std::unique_ptr<Control> ArtSide::_make_poster(CardRef card, bool inked) {
  auto poster = CardView::ghost_of(card, {.art_face = true, .look = _shown.look}, _shown.stats, _shown.module);
  poster->name = "LargeCard";
  poster->set_detail(details_view);
  if (inked) ink_card(*poster, InkedPart::all, InkedSize::large);
  // Placed by its unscaled size and then scaled about its middle, which keeps it centered.
  poster->set_position((ART_SIZE - CardView::SIZE) / 2);
  poster->set_pivot(CardView::SIZE / 2);
  poster->set_scale({poster_factor(), poster_factor()});
  _poster = poster.get();
  return poster;
}

// Ring, rail and shadow show how the card is turned.
void ArtSide::update(double dt) {
  // Comes before the check for a flip, as the country moves behind a poster too.
  _move_country(dt);
  if (!_flip) return;
  _turn_by_keys(dt);
  constexpr float NARROWEST = 0.12f;
  const float yaw = _flip->turn().x;
  // The ring goes first, so that the rail fades by its present tint: a ring at 0.3 leaves the rail
  // at 0.7.
  _ring->follow(yaw, !_flip->is_resting(), dt);
  _rail->set_alpha(1 - _ring->tint.a);
  // The shadow narrows with the card: half as wide at 60 degrees, and never below 0.12, so it does
  // not vanish when the card is edge on.
  _shadow->set_scale({std::max(std::abs(std::cos(yaw)), NARROWEST), 1});
  constexpr float STRAIGHT = 0.95f;
  // The gleam does not turn with the card, so it shows only while the card faces the player almost
  // straight.
  if (_gleam) _gleam->set_visible(_flip->front_facing() > STRAIGHT);
}

void ArtSide::_turn_by_keys(double dt) {
  constexpr float SPEED = 230;  // pixels of a drag a second
  // With another modal on top the keys belong to that one, and the flip is steered by zero.
  const bool hears = FocusKit::open_modal() == ancestor<Modal>();
  _flip->steer(hears ? GameInput::held_look() * (SPEED * static_cast<float>(dt)) : Vec2());
}

// The country is far behind the card, so it moves against the pointer.
void ArtSide::_move_country(double dt) {
  constexpr float MOST = 8, FOLLOWS = 6, STEP = 0.25f;
  const auto* stage = ancestor<Modal>();
  if (!stage || !Fx::motion_on()) return;
  const Rect room = stage->global_rect();
  // From -1 to 1 between opposite edges of the modal. A pointer at the right edge wants a shift of
  // -8 in x, and the clamp keeps it there if the pointer goes further out.
  const Vec2 away = (Stage::get().pointer() - room.center()) / (room.size / 2);
  const Vec2 wanted = Vec2(std::clamp(away.x, -1.0f, 1.0f), std::clamp(away.y, -1.0f, 1.0f)) * -MOST;
  // Ends the approach once it is too small to see, which saves a redraw in each frame at rest.
  if ((wanted - country->shift).length() < STEP) return;
  // Covers a tenth of the way in a frame of 1/60 second. The limit of 1 keeps a long frame from
  // overshooting.
  country->shift = country->shift + (wanted - country->shift) * std::min(1.0f, FOLLOWS * static_cast<float>(dt));
  country->redraw();
}

void ArtSide::_show_crest(CardRef card) {
  if (_crest) _crest->free_later();
  // Holds this very flip, not the member, which later changes with the card. It is used only if
  // there is a flip.
  const auto quad = [flip = _flip] { return flip->element_quad(MasteryCrestFx::ELEMENT); };
  _crest = MasteryCrestFx::spawn(*_box, card, _flip ? quad : MasteryCrestFx::face_source(*_card),
                                 {.stays = true, .look = _shown.look});
  if (!_crest) return;
  _crest->set_layer(CardArtFlip::LAYER + 1);
  // The crest fades as the card turns away, since it is drawn over the card and not on its face.
  if (_flip) _crest->opacity_source = [flip = _flip] { return flip->front_facing(); };
}

void ArtSide::_play_art(bool intro) {
  if (CardFaceLab* face = _flip ? _flip->face : ArtMotionHost::shown_face(_card))
    ArtMotionHost::play_on_face(*face, ArtMotionHost::DETAIL, intro);
}

// The player has just got the card: color climbs from the rail to its top.
void ArtSide::_take_colour() {
  // Without these the card is simply in color already, as it was built that way.
  if (!Fx::flights_on() || !in_tree() || !_flip) return;
  // `left` is the part still inked: 1 at the start, 0 when the color has reached the top.
  tween(*_flip).each(COLOUR_TIME, 1, 0, [flip = _flip](float left) {
    flip->each_face([left](CardFaceLab& face) { ink_face(face, InkedPart::all, InkedSize::large, left); });
  });
}

void ArtSide::_arrive() {
  country->arrive();
  if (!Fx::flights_on() || !in_tree()) return;
  tween(*_card).from_to(DROP_TIME, shift_of(*_card), {0, -DROP}, {0, 0}).curve(Curve::cubic_out);
  // The flash starts at 0.14 seconds, halfway through the drop, and ends at 0.49.
  tween(*_box).wait(DROP_TIME / 2).each(FLASH_TIME, 1, 0, [this](float light) {  // the card lands on the rail
    _flash = light;
    _rail->redraw();
  });
}

void ArtSide::closes() {
  if (_immersive) _immersive->close();
  if (_crest) _crest->leave();
}

// With both keys empty the next `show_card` builds the card again and lets it arrive, even if it
// is the same one.
void ArtSide::forget() {
  _motion_key.clear(), _face_key.clear();
  if (_crest) _crest->free_later();
}

// Sparks rise around the rarest cards, and a gleam runs over them.
void ArtSide::_show_sparks(CardRef card) {
  // The old effects go before the rarity is checked, so none are left over when a more common card
  // follows.
  if (_sparks) _sparks->free_later();
  if (_gleam) _gleam->free_later();
  const std::string item = card->equipment ? ProgressionData::module_item(card->name) : ProgressionData::item_of(card);
  if (ProgressionData::rarity_of(item) != "legendary" || !Fx::flights_on()) return;
  const Vec2 face = CardView::SIZE * poster_factor();
  auto& gleam = _box->add<CardGleam>();
  gleam.set_rect({(ART_SIZE - face) / 2, face});
  gleam.set_layer(CardArtFlip::LAYER + 1);
  _gleam = gleam;
  constexpr Color LIGHT = Color::hex("ffe2a0");
  // `run_ahead` equals the lifetime, so the air is full of sparks from the first frame instead of
  // filling slowly.
  Particles& sparks = add<Particles>(ParticleLook{.amount = 46,
                                                  .lifetime = 7,
                                                  .one_shot = false,
                                                  .run_ahead = 7,
                                                  .box = {210, 230},
                                                  .spread = 0.25f,
                                                  .speed_min = 12,
                                                  .speed_max = 26,
                                                  .size_min = 3,
                                                  .size_max = 8,
                                                  .color_over_life = {{0, LIGHT.with_alpha(0)},
                                                                      {0.3f, LIGHT},
                                                                      {0.7f, LIGHT.with_alpha(0.8f)},
                                                                      {1, LIGHT.with_alpha(0)}},
                                                  .texture = Fx::dot(),
                                                  .blend = Blend::add});
  // Just after the country among the children, which puts the sparks before the landscape and
  // behind the card.
  sparks.move_to(country->index() + 1);
  sparks.pin({0.5f, 0.5f}, {0, 40, 0, 0});
  _sparks = sparks;
}

Rect ArtSide::card_rect() const {
  const Vec2 face = CardView::SIZE * poster_factor();
  // The box's transform brings in the smaller scale on phones. The turn of the card is not
  // counted, and without a card the rect is empty.
  return _card ? _box->global_transform().bounds({(ART_SIZE - face) / 2, face}) : Rect();
}

// ---- Faces and picture ----

void ArtSide::toggle_view() {
  details_view = !details_view;
  // Both calls belong to the `if`. The art is started again on the flip's face, but without its
  // intro.
  if (_flip) _flip->set_full_art(!details_view), _play_art(false);
  if (_poster) _poster->set_detail(details_view);
  _name_button();
}

void ArtSide::open_immersive() {
  // One immersive view at a time; `closed` clears the pointer and so allows the next.
  if (!_card || _immersive) return;
  const CardRef card = _shown.card->equipment ? CardView::equipment_card(_shown.card) : _shown.card;
  Node& over = ancestor<Modal>() ? static_cast<Node&>(*ancestor<Modal>()) : *this;
  _immersive = CardImmersive::open(over, card, _shown.look);
  _immersive->closed.connect(*this, [this] { _immersive = nullptr, _hold_art(false); });
  // The art in this view rests while the immersive one is open, and `closed` lets it go on.
  _hold_art(true);
}

void ArtSide::_hold_art(bool on) {
  // A card may have no face that can move, and then there is nothing to hold.
  CardFaceLab* face = _flip ? _flip->face : ArtMotionHost::shown_face(_card);
  if (!face) return;
  face->set_paused(on);
  if (ArtMotionHost* host = ArtMotionHost::find_on(face)) host->hold(on);
}

void ArtSide::_name_button() {
  // Names the view that a press leads to, not the present one, so it is set again after each
  // switch.
  view_button->set_text(tr(details_view ? "card_detail.show_art" : "card_detail.show_details"));
}

}  // namespace qm
