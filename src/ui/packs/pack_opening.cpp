/*
 * Drives the ceremony as a one-way course through sealed, pile, summary and finished. The cards
 * stay in one sorted list, and `_front` divides it: in the pile phase, cards below it lie in the
 * tray and the others still wait. Places, layers, stands and focus are worked out anew from the
 * phase, `_front` and the window's size, so a step first changes that state and then calls
 * _place_cards() and _show_phase(). Presses, keys and the reveal-all task share the same steps,
 * each of which checks the phase first and tolerates being called at the wrong time. Waiting tasks
 * live in `_steps`, so a skip can end them before it jumps to the grid.
 */
#include "ui/packs/pack_opening.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/pack_finishes.h"
#include "scene/stage.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_view.h"
#include "ui/detail/card_detail.h"
#include "ui/effects/impact_art.h"
#include "ui/packs/pack_light.h"
#include "ui/packs/sealed_pack.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 PULLED = CardView::SIZE;
// Cards take layers from 0 up to their count, so the controls stay above pile and tray. Only a
// flung card passes over the controls and sparks.
constexpr int CONTROLS_LAYER = 120, SPARKS_LAYER = 150, FLUNG_LAYER = 200, GRADE_LAYER = 240, DETAIL_LAYER = 300;
constexpr float ABOVE_MIDDLE = 24;  // of the front card
constexpr float SUMMARY_SIZE =
    0.92f;  // share of its grid cell; any larger, a card's stones cover its neighbour's numbers

// Darkens the foot of the picture, so that text and buttons can be read.
class Night : public Control {
 public:
  Night() { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    constexpr Color INK = Color::hex("05030c");
    constexpr float FULL = 0.5f;  // of its height
    const Vec2 end = size();
    const Color none = INK.with_alpha(0), dark = INK.with_alpha(0.86f);
    // The upper half fades from clear to dark and the lower half is evenly dark. In a window 1000
    // high the shade begins at 700, is full at 850 and stays so down to the edge.
    canvas.polygon({{0, 0}, {end.x, 0}, {end.x, FULL * end.y}, {0, FULL * end.y}}, {none, none, dark, dark});
    canvas.rect({0, FULL * end.y, end.x, (1 - FULL) * end.y}, dark);
  }
};

// The line that the cards of the grid stand on.
class Rail : public Control {
 public:
  Rail() { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    constexpr Color INK = Color::hex("07050f");
    canvas.rect({{}, size()}, INK.with_alpha(0.8f));
    canvas.rect({0, 0, size().x, 2}, Palette::PALE_GOLD);
    canvas.rect({0, 2, size().x, 3}, Palette::PALE_GOLD.darkened(0.6f));
  }
};

}  // namespace

bool PackOpening::animated() { return Fx::flights_on(); }

PackOpening::PackOpening() {
  name = "PackOpening";
  cover();
  set_layer(LAYER);
  listen(late);
}

// To be called once per ceremony, since it appends to `_cards` without clearing them. Anything but
// an array counts as a pack without cards.
void PackOpening::open(const Json& pulls, const std::string& kind, const std::string& finish) {
  Json sorted = pulls.is_array() ? pulls : Json::array();
  // Ascending by rank, so the best card comes last. Being stable, the sort keeps equal ranks in
  // the order they were given: ranks 2, 0, 2, 1 become 0, 1, 2, 2 with the first 2 still ahead of
  // the second.
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const Json& a, const Json& b) { return PulledCard::rank_of(a) < PulledCard::rank_of(b); });
  _best = UITheme::ACCENT;
  for (const Json& pull : sorted) {
    auto card = std::make_unique<PulledCard>(pull);
    // Overwritten by each card, so after the loop it holds the color of the highest rank; a pack
    // without cards keeps the accent color.
    _best = card->color;
    _cards.push_back(card.get());
    adopt(std::move(card));
  }
  _build(kind, finish.empty() ? PackFinishes::kind_default(kind) : PackFinishes::sanitize(finish, kind));
  _lay_out();
  _show_phase();
  _screen.hide(*this);
  if (animated()) {
    _steps.start(_make_ready());
    return _idle();
  }
  // Without animations the whole course is passed within this call: the pack opens, every card is
  // settled, `_front` moves past the end and the grid is laid out at once.
  _open_pack(false);
  for (PulledCard* card : _cards) Sfx::play(card->rank >= PulledCard::epic ? "rare" : "reveal"), card->settle();
  _front = static_cast<int>(_cards.size());
  _summarize(false);
}

// ----- Building. The cards are there already; everything else goes behind or before them.

void PackOpening::_build(const std::string& kind, const std::string& finish) {
  // Each part is inserted at the next index, 0, 1, 2 and so on, which pushes the cards towards the
  // end of the children. The order of the put() calls is therefore the order from back to front.
  int behind = 0;
  const auto put = [&](auto made) {
    // Taken before the move: ownership passes to the parent while the object stays where it is, so
    // the returned pointer remains valid.
    auto& part = *made;
    adopt(std::unique_ptr<Node>(std::move(made)), behind++);
    return &part;
  };
  ColorBox* ground = put(std::make_unique<ColorBox>(UITheme::BG));
  ground->cover();
  PanelArt::dress_backdrop(ground);
  put(std::make_unique<ColorBox>(Color(0.012f, 0.01f, 0.045f, 0.78f)))->cover();
  _rays = put(std::make_unique<LightRays>(_best));
  _glow = put(_made_glow(PackFinishes::entry(finish, kind).accent));
  for (Control* light : {static_cast<Control*>(_rays), _glow}) light->set_alpha(0);
  _night = put(std::make_unique<Night>());
  _rail = put(std::make_unique<Rail>());
  _beams = put(std::make_unique<MouthLight>());
  _beside = put(std::make_unique<Control>());
  _pack = put(SealedPack::make(kind, finish));
  for (Control* part : {_beside, static_cast<Control*>(_pack)})
    part->on_input.connect([this](InputEvent& event) { _pack_input(event); });
  FocusKit::make_pressable(*_pack, [this] { reveal_next(); });
  _blasts = put(std::make_unique<Control>());
  _trail = put(std::make_unique<TearTrail>(_best.mixed({0.55f, 0.82f, 1}, 0.62f)));
  _trail->cover();
  for (int i = 0; i < static_cast<int>(_cards.size()); ++i) {
    PulledCard& card = *_cards[i];
    // Asked for when needed, so the answer follows `_front`, the phase and the window's size. The
    // index is copied into these callbacks, so `_cards` must not be reordered afterwards.
    card.target = [this, i] { return _place_of(i); };
    card.hide();
    card.on_input.connect([this, i](InputEvent& event) { _card_input(i, event); });
    card.released.connect(*this, [this] { _place_cards(true); });
    // Outside the summary the index doesn't matter, because _show_phase() lets only the front card
    // take input.
    FocusKit::make_pressable(card, [this, i] { _phase == Phase::summary ? open_detail(i) : reveal_next(); });
  }
  _build_controls();
}

// The wrapper's own glow, with the best card's color in its upper part
std::unique_ptr<Control> PackOpening::_made_glow(Color wrapper) const {
  auto glow = ImpactArt::radial_glow(wrapper, {900, 900});
  Control& gold = glow->adopt(ImpactArt::radial_glow(_best, {900, 900}));
  gold.cover();
  // Shifts the best card's light upwards: on a glow of 900 by 900 it covers 72 to 828 across and
  // -162 to 594 down, so its middle lies at 216 instead of 450.
  gold.set_anchors(0.08f, -0.18f, 0.92f, 0.66f);
  for (Control* light : {glow.get(), &gold}) light->blend = Blend::add;
  return glow;
}

void PackOpening::_build_controls() {
  _sparks = &add<Control>();
  _sparks->set_layer(SPARKS_LAYER);
  _hint = &adopt(UITheme::text_label("", 34, UITheme::TEXT, 600));
  _hint->name = "Hint";
  _hint->set_align(Align::center, Align::center);
  _hint->override_color("outline_color", DisplayName::OUTLINE_COLOR);
  _hint->override_number("outline_size", 6);
  // `opened` is copied while the ceremony is built. With animations a press after 0.5 s is dropped
  // and one after 0.9 s counts; without them it counts at once. Escape reaches reveal_all()
  // through late_input() and isn't delayed.
  _action = &adopt(UITheme::button("", UITheme::BUTTON_PRIMARY, [this, opened = Stage::get().time()] {
    constexpr double READ = 0.8;  // the button that opened the pack was here, and players press it again and again
    if (!animated() || Stage::get().time() - opened > READ) reveal_all();
  }));
  _action->name = "Action";
  _skip = &adopt(UITheme::button(tr("pack_opening.skip"), UITheme::BUTTON_SECONDARY, [this] { skip(); }));
  _skip->name = "Skip";
  _grade = &add<InkedWord>();
  _grade->name = "TearGrade";
  _grade->hide();
  for (Control* part : {static_cast<Control*>(_hint), static_cast<Control*>(_action), static_cast<Control*>(_skip)})
    part->set_layer(CONTROLS_LAYER);
  _grade->set_layer(GRADE_LAYER);
  for (Control* part : {static_cast<Control*>(_hint), static_cast<Control*>(_grade), _blasts, _sparks})
    part->pointer = Pointer::ignore;
  _action->set_neighbour(Edge::top, "");
  FocusKit::attach_modal(*this, [this] { return _first_focus(); });
  InputHub::ask_hints(*this, [this] {
    InputHub::Hints hints = InputHub::default_hints();
    hints.back().second = _action->text();  // what escape and the pad's B do, too
    return hints;
  });
}

// The country that a card comes from; null when its art has no layers.
TextureRef PackOpening::_country_of(const PulledCard& card) {
  return ArtVariant::load_texture(ArtVariant::part_path(card.card, ArtVariant::PART_BACKGROUND));
}

// While the pack is still sealed, the pictures of its cards are read and composed a little in each frame.
Task<> PackOpening::_make_ready() {
  co_await next_frame();  // the cards have no places yet
  for (int i = 0; i < static_cast<int>(_cards.size()); ++i) {
    PulledCard& card = *_cards[i];
    // Each card is needed in two sizes, that of the pile and that of the grid. Once the pack is
    // open, the loop no longer waits for a picture to be complete: each remaining size gets one
    // more call, a frame apart.
    for (const float scale : {_card_scale, _grid_place(i).scale}) {
      do co_await next_frame();
      while (!card.prepare(scale) && _phase == Phase::sealed);
    }
    // Only a legendary opens the rays onto its country, so the others need no such picture.
    if (card.rank != PulledCard::legendary) continue;
    if (const TextureRef country = _country_of(card))
      while (!country->prepare(Texture::Pace::in_steps) && _phase == Phase::sealed) co_await next_frame();
  }
}

// ----- Places

void PackOpening::_lay_out() {
  const Vec2 area = size();
  // A resize can arrive before _build() has made the parts or while the window has no area; there
  // is nothing to place then.
  if (!_pack || area.x <= 0 || area.y <= 0) return;
  const float beside = TouchKit::scaled(60);  // a finger's width: a tear may begin there
  constexpr float PACK_HEIGHT = 1.12f, RAISED = 0.02f, RAYS = 1.08f, ABOVE = 60, BADGE = 44;
  // With large text, as on a phone held sideways, the pack is higher and smaller, so that nothing covers it.
  const float foot = size().y - 5 * _base() - BADGE;
  // The tightest of three limits wins: height, width and the room above the texts. On a phone 400
  // high the base is 35, so `foot` is 400 - 175 - 44 = 181 and the last limit gives 121, far less
  // than the 248 of the first.
  const float height = std::min({0.62f * area.y, 0.8f * area.x * PULLED.y / PULLED.x, foot - ABOVE});
  _card_scale = std::clamp(height / PULLED.y, 1.0f, 10.0f);
  _middle = area / 2;
  // The front card's middle lies ABOVE_MIDDLE higher than `_middle`, so this keeps the lower edge
  // of a card of `height` at or above `foot`. With foot 181 and height 121 the middle becomes
  // 144.5, and the edge lies at 144.5 - 24 + 60.5 = 181.
  _middle.y = std::min(_middle.y, foot + ABOVE_MIDDLE - height / 2);
  const Vec2 pack = Vec2(PULLED.x, PULLED.y * PACK_HEIGHT) * _card_scale;
  const Rect place{_middle - pack / 2 - Vec2(0, RAISED * area.y), pack};
  _pack->lay_out(place, area);
  _beside->set_rect({place.position - Vec2(beside, 0), place.size + Vec2(2 * beside, 0)});
  const auto square = [&](Control& light, float side) {
    light.set_rect({_middle - Vec2(side, side) / 2, {side, side}});
    light.set_pivot(Vec2(side, side) / 2);
  };
  square(*_glow, 1.8f * PULLED.y * _card_scale);
  // In the summary the rays stand behind the best card instead; _light_summary() places them
  // below.
  if (_phase != Phase::summary) square(*_rays, RAYS * std::max(area.x, area.y));
  _night->set_rect({0, 0.7f * area.y, area.x, 0.3f * area.y});
  for (PulledCard* card : _cards) card->fit_back(_card_scale);
  _beams->set_position(_pack->mouth());
  _lay_out_texts();
  // Sealed cards are hidden and get their places when the pack opens.
  if (_phase == Phase::sealed) return;
  _place_cards(false);
  if (_phase == Phase::summary) _light_summary();
}

// The unit that all texts and buttons are measured in
float PackOpening::_base() const {
  constexpr float PHONE = 35;
  // A shorter side of 1080 gives 34.56, and from 2375 on the upper limit of 76 holds. The lower
  // limit must not exceed 76, as std::clamp requires.
  return std::clamp(0.032f * std::min(size().x, size().y), TouchKit::is_phone() ? PHONE : TouchKit::scaled(22), 76.0f);
}
// The hint is 1.6 bases high and the action button's top lies 3 bases above the window's foot, so
// away from phones 0.4 of a base remains between them.
float PackOpening::_hint_top() const { return size().y - (TouchKit::is_phone() ? 4.4f : 5) * _base(); }

void PackOpening::_lay_out_texts() {
  const Vec2 area = size();
  constexpr float PHONE_HINT = 23;
  const float least = std::min(area.x, area.y), base = _base();
  const auto place = [&](Button& button, Vec2 box, Vec2 at, float letters) {
    button.override_font_size("font_size", letters * base);
    button.set_minimum({});
    button.set_rect({at, box});
  };
  const Vec2 action = Vec2(8.8f, 1.9f) * base, corner = Vec2(4.1f * base, TouchKit::pressable(1.56f * base));
  place(*_action, action, {(area.x - action.x) / 2, area.y - action.y - 1.1f * base}, 0.77f);
  place(*_skip, corner, {area.x - corner.x - 0.8f * base, 0.7f * base}, 0.62f);
  _hint->override_font_size("font_size", TouchKit::is_phone() ? PHONE_HINT : base);
  _hint->set_rect({0, _hint_top(), area.x, 1.6f * base});
  const float grade = std::clamp(0.072f * least, TouchKit::scaled(42), 132.0f);
  _grade->set_letters(grade);
  _grade->set_position({(area.x - _grade->size().x) / 2, 0.13f * area.y - 0.3f * grade});
}

PulledCard::Place PackOpening::_place_of(int index) const {
  if (_phase == Phase::summary) return _grid_place(index);
  if (index < _front) return _tray_place(index);
  constexpr float LEAN = 0.035f, SMALLER = 0.05f;
  // Depth 0 is the front card. Each step back moves a card right and up, shrinks it and tilts it
  // to alternating sides: depth 2 gives an offset of (32, -48), 0.9 of the size and a lean of
  // -0.07. From depth 3 on the cards share one offset, so a large pack doesn't spread out.
  const int depth = index - _front;
  const auto step = static_cast<float>(std::min(depth, 3));
  return {_middle + Vec2(16 * step, -12 * step - ABOVE_MIDDLE), _card_scale * (1 - SMALLER * step),
          depth == 0 ? 0 : LEAN * step * (depth % 2 ? 1.0f : -1.0f)};
}

PulledCard::Stand PackOpening::_stand_of(int index) const {
  using Stand = PulledCard::Stand;
  if (_phase != Phase::summary) return index < _front ? Stand::tray : Stand::pile;
  // The last card is in the lowest row, whose cards stand on the rail. Cards of one row get their
  // height from the same sum, so the comparison can be exact; with a single row all of them stand
  // on the floor.
  const float lowest = _grid_place(static_cast<int>(_cards.size()) - 1).middle.y;
  return _grid_place(index).middle.y < lowest ? Stand::grid : Stand::floor;
}

PulledCard::Place PackOpening::_tray_place(int index) const {
  constexpr float SMALL = 0.22f, EDGE = 24;
  const auto i = static_cast<float>(index);
  // Half a card's width would just touch the margin; 0.7 leaves room for the tilt.
  const float scale = SMALL * _card_scale, least = EDGE + PULLED.x * scale * 0.7f;
  // Upright the hint is nearly as wide as the window: the tray stands above it.
  const bool above = TouchKit::is_phone() && size().y > size().x;
  const float middle = above ? _hint_top() - 0.46f * PULLED.y * scale : 0.86f * size().y;
  // Each card lies 3 further right and 2 higher than the one before, and the tilt repeats every
  // five cards from -0.16 to 0.16.
  return {{std::max(0.1f * size().x, least) + 3 * i, middle - 2 * i}, scale, static_cast<float>(index % 5 - 2) * 0.08f};
}

// As many columns as make the cards largest; each row stands in the middle.
PulledCard::Place PackOpening::_grid_place(int index) const {
  // At least 1, so that the divisions below hold for a pack without cards.
  const int count = std::max<int>(1, static_cast<int>(_cards.size()));
  int columns = 1;
  float best = 0;
  for (int tried = 1; tried <= count; ++tried) {
    const auto c = static_cast<float>(tried), r = static_cast<float>((count + tried - 1) / tried);
    // Solves for the scale at which the cards and the gaps between them fill 94% of the width or
    // 60% of the height; the smaller result fits both.
    const float fit = std::min((0.94f * size().x - GRID_GAP * (c - 1)) / (PULLED.x * c),
                               (0.6f * size().y - GRID_GAP * (r - 1)) / (PULLED.y * r));
    // Strictly larger, so on a tie the smaller number of columns stays.
    if (fit > best) best = fit, columns = tried;
  }
  const float scale = std::min(best, _card_scale);
  const Vec2 cell = PULLED * scale + Vec2(GRID_GAP, GRID_GAP);
  const int rows = (count + columns - 1) / columns, row = index / columns;
  // The last row may be shorter: 5 cards in 3 columns leave 2 for row 1, which is centered by its
  // own width.
  const int in_row = std::min(columns, count - row * columns);
  const float left = size().x / 2 - (static_cast<float>(in_row) * cell.x - GRID_GAP) / 2;
  const float top = 0.42f * size().y - (static_cast<float>(rows) * cell.y - GRID_GAP) / 2;
  // The middle comes from the full cell, and only the scale is reduced by SUMMARY_SIZE, so the
  // cards shrink in place and the gaps grow.
  return {Vec2(left + static_cast<float>(index % columns) * cell.x, top + static_cast<float>(row) * cell.y) +
              PULLED * scale / 2,
          scale * SUMMARY_SIZE, 0};
}

void PackOpening::_place_cards(bool animated) {
  const int count = static_cast<int>(_cards.size());
  for (int i = 0; i < count; ++i) {
    PulledCard& card = *_cards[i];
    // A held card is moved by something else, such as its flight after a fling, and must not be
    // pulled back.
    if (card.held) continue;
    // In the tray later cards cover earlier ones, in the pile the front card covers the rest. With
    // 5 cards and `_front` at 2, the layers are 0, 1, 3, 2, 1.
    card.set_layer(_phase == Phase::summary ? 0 : i < _front ? i : count - i);
    card.stand(_stand_of(i));
    if (animated)
      card.move(_place_of(i), 0.32);
    else
      card.put(_place_of(i));
  }
}

PulledCard* PackOpening::_front_card() const {
  return _phase == Phase::pile && _front < static_cast<int>(_cards.size()) ? _cards[_front] : nullptr;
}

// Relies on the focus modes that _show_phase() sets, so it gives the right part only after that
// has updated them.
Control* PackOpening::_first_focus() const {
  if (_pack->focus_mode != FocusMode::none) return _pack;
  if (PulledCard* card = _front_card()) return card;
  return _action;
}

bool PackOpening::all_revealed() const {
  // Also true for a pack without cards, which is why callers check the phase as well.
  return std::all_of(_cards.begin(), _cards.end(), [](const PulledCard* card) { return card->revealed; });
}

void PackOpening::_show_phase() {
  const bool summary = _phase == Phase::summary;
  const PulledCard* front = _front_card();
  // The order of the cases matters: all_revealed() may only decide once the front card itself is
  // known to be face up. The view points at literals, so the callback below can keep it.
  const std::string_view hint = _phase == Phase::sealed      ? "pack_opening.swipe_open"
                                : summary                    ? ""
                                : !front || !front->revealed ? "pack_opening.drag_reveal"
                                : all_revealed()             ? "pack_opening.swipe_last"
                                                             : "pack_opening.swipe_next";
  InputHub::write(*_hint, [hint] { return hint.empty() ? "" : tr(hint, InputHub::sign(GameInput::CONFIRM)); });
  _action->set_text(
      tr(_phase != Phase::sealed && all_revealed() ? "pack_opening.continue" : "pack_opening.reveal_all"));
  _skip->set_visible(!summary);
  _rail->set_visible(summary);
  for (PulledCard* card : _cards) {
    const bool takes = summary || card == front;
    card->pointer = takes ? Pointer::stop : Pointer::ignore;
    card->cursor = takes ? Cursor::hand : Cursor::arrow;
    card->focus_mode = takes ? FocusMode::all : FocusMode::none;
  }
  for (Control* part : {_beside, static_cast<Control*>(_pack)})
    part->pointer = _phase == Phase::sealed ? Pointer::stop : Pointer::ignore;
  // The pack keeps the key focus until its first card is out.
  _pack->focus_mode = _phase == Phase::sealed || (front && !front->visible()) ? FocusMode::all : FocusMode::none;
  // Comes after the changes above, which may have taken the focus mode from the focused part. A
  // focus that still works is left where the player put it.
  const Control* focused = Stage::get().focused();
  if (!focused || focused->focus_mode == FocusMode::none || !focused->visible()) FocusKit::grab(_first_focus());
}

// ----- Its course

void PackOpening::reveal_next() {
  if (_phase == Phase::sealed) return _open_pack(animated());
  PulledCard* card = _front_card();
  if (!card) return;
  if (card->revealed)
    _dismiss();
  else
    _reveal(*card, false);
}

void PackOpening::reveal_all() {
  if (_phase == Phase::finished) return;
  // While the last card still lies face up in the pile there is a front card, so the press leads
  // to the grid first and only the next one closes the ceremony.
  if (_phase != Phase::sealed && all_revealed() && !_front_card()) return finish();
  if (_phase == Phase::sealed) _open_pack(animated());
  // One task is enough; a second would dismiss cards alongside it.
  if (_revealing_all) return;
  _revealing_all = true;
  _steps.start(_reveal_rest());
}

Task<> PackOpening::_reveal_rest() {
  constexpr double TO_SEE = 0.35;
  while (PulledCard* card = _front_card()) {
    if (!card->revealed) _reveal(*card, false);
    const Completion<Done> over = card->reveal_over();
    co_await over;
    if (animated()) co_await seconds(TO_SEE);
    // If `_front` has moved on during the wait, another dismissal would hit the next card.
    if (card == _front_card()) _dismiss();  // the player may have done it meanwhile
  }
  _revealing_all = false;
}

void PackOpening::_open_pack(bool animated) {
  if (_phase != Phase::sealed) return;
  // Must be read before the swipe is reset. -1 means that there was no swipe, as when a key opened
  // the pack.
  const float precision = _swipe ? TearSwipe::precision(_swipe->path, _swipe->seam) : -1;
  _swipe.reset();
  // Set before the calls below, which work out places, hint and input from it. It also makes a
  // second call return at the top.
  _phase = Phase::pile;
  Sfx::play("tear");
  Sfx::play_moment("pack_open");
  _stop_idle();
  _place_cards(false);
  _show_phase();
  if (animated) return _burst(precision);
  // The cards have been hidden since _build(); without the burst they are simply shown.
  for (PulledCard* card : _cards) card->show();
  _pack->end();
  for (Control* gone : {_glow, static_cast<Control*>(_rays)}) gone->hide();
  _trail->show_path({});
}

void PackOpening::_reveal(PulledCard& card, bool dragged) {
  if (card.revealed) return;
  _drag.reset();
  card.reveal(dragged);
  if (card.rank == PulledCard::legendary) {
    // The rays open onto the card's country.
    _rays->set_window(_country_of(card));
    const Completion<Done> over = card.reveal_over();
    _steps.start([this, over]() -> Task<> {
      co_await over;
      // The player may have reached the summary during the wait, and there _light_summary()
      // decides about the rays.
      if (_phase != Phase::pile) co_return;
      _shining.on(*_rays).to(0.35, alpha_of(*_rays), 1.0f).with().each(0.35, [this](float now) {
        _rays->open_window(now);
      });
    });
  }
  _show_phase();
}

void PackOpening::_dismiss(Vec2 fling) {
  PulledCard* card = _front_card();
  if (!card || !card->revealed) return;
  _drag.reset();
  // A card that is dismissed while still turning over is brought to its end at once.
  if (card->revealing()) card->settle();
  card->stop_breathing();
  card->held = false;
  // From here on the card counts as part of the tray, and _front_card() is the next one, or null
  // after the last.
  ++_front;
  if (!_front_card()) return _summarize(animated());
  if (card->rank == PulledCard::legendary)
    _shining.on(*_rays).each(0.12, 1, 0, [this](float now) { _rays->open_window(now); });
  if (animated() && fling.length() > 0) {
    // The index of the card just dismissed, copied because `_front` may have moved on by the time
    // the flight ends.
    const int tray = _front - 1;
    // Half the window's diagonal in the direction of the fling, about 1101 in a window of 1920 by
    // 1080.
    const Vec2 far = card->position() + fling.normalized() * (size().length() / 2);
    // Makes the _place_cards() below pass over this card. When the flight ends, the callback does
    // for it what was left out: layer, stand and the move to the tray.
    card->held = true;
    card->set_layer(FLUNG_LAYER);
    card->animate()->to(0.22, position_of(*card), far).curve(Curve::cubic_in).call([this, card, tray] {
      card->held = false;
      card->set_layer(tray);
      card->stand(PulledCard::Stand::tray);
      card->move(_place_of(tray), 0.35);
    });
  }
  _place_cards(animated());
  _show_phase();
}

void PackOpening::_summarize(bool animated) {
  _phase = Phase::summary;
  Stage::get().end_double_press();
  // A skip stops _reveal_rest() before it can reset this itself.
  _revealing_all = false;
  _rays->spin(false);
  _shining.stop();
  for (int i = 0; i < static_cast<int>(_cards.size()); ++i) {
    PulledCard& card = *_cards[i];
    // A card may still be in flight from a fling; it takes its place in the grid like the others.
    card.held = false;
    card.set_layer(0);
    card.stand(_stand_of(i));
    if (animated)
      card.move(_place_of(i), 0.45, 0.04 * std::min(i, 8));
    else
      card.put(_place_of(i));
  }
  // Must run before the fade below, which reads the rays' alpha as its final value.
  _light_summary();
  if (animated) {
    _shining.on(*_rays).from_to(0.45, alpha_of(*_rays), 0.0f, _rays->tint.a);
    _tweens.on(*_rail).from_to(0.45, alpha_of(*_rail), 0.0f, 1.0f);
    if (TouchKit::is_touch()) Stage::get().vibrate(20);
  }
  _show_phase();
  FocusKit::grab(_action);
}

// A legendary keeps its rays, at rest and weaker; the rail runs under the lowest row.
void PackOpening::_light_summary() {
  constexpr float TO_FOOT = PulledCard::FOOT - PULLED.y / 2, RAYS = 0.4f;
  // The cards are sorted, so the last is the best and also stands in the lowest row, from which
  // the rail's height is taken.
  const PulledCard* best = _cards.empty() ? nullptr : _cards.back();
  _rays->set_visible(best && best->rank == PulledCard::legendary);
  // Without cards the rail shrinks to nothing at the lower edge.
  if (!best) return _rail->set_rect({0, size().y, size().x, 0});
  const PulledCard::Place place = _place_of(static_cast<int>(_cards.size()) - 1);
  const float side = 1.1f * std::max(size().x, size().y), foot = place.middle.y + TO_FOOT * place.scale;
  _rays->set_rect({place.middle - Vec2(side, side) / 2, {side, side}});
  _rays->set_scale({1, 1});
  _rays->set_alpha(RAYS);
  _rays->set_window(_country_of(*best));
  _rays->open_window(1);
  _rail->set_rect({0, foot, size().x, std::max(0.0f, size().y - foot)});
}

void PackOpening::skip() {
  if (_phase == Phase::summary || _phase == Phase::finished) return;
  // Comes first, so that no running task or animation moves cards or `_front` after they have been
  // set here.
  _end_motion();
  // A skip may come while the pack is sealed, when the cards are still face down and hidden.
  for (PulledCard* card : _cards) card->settle(), card->show();
  _front = static_cast<int>(_cards.size());
  _summarize(false);
}

// Ends all animations and removes short-lived effects.
void PackOpening::_end_motion() {
  _steps.stop_all();
  _tweens.stop();
  _shining.stop();
  _stop_idle();
  _swipe.reset(), _drag.reset();
  if (_detail) _detail->free_later();
  _blasts->clear(), _sparks->clear();
  _pack->end();
  for (Control* gone : {_glow, static_cast<Control*>(_grade), static_cast<Control*>(_beams)}) gone->hide();
  _trail->show_path({});
  _trail->set_alpha(1);
}

void PackOpening::finish() {
  // Sets the phase and tests the old one in a single step, so a repeated call, even from a
  // listener of `finished`, returns here and the signal is sent once.
  if (std::exchange(_phase, Phase::finished) == Phase::finished) return;
  _screen.show();
  finished();
  // Deferred, because the call may come from a button that belongs to this ceremony.
  free_later();
}

void PackOpening::open_detail(int index) {
  // One detail view at a time; an index outside the list is ignored.
  if (_detail || index < 0 || index >= static_cast<int>(_cards.size())) return;
  const PulledCard& card = *_cards[index];
  if (!card.revealed || card.card->empty()) return;
  auto& detail = add<CardDetail>();
  _detail = detail;
  detail.set_layer(DETAIL_LAYER);
  detail.closed.connect([&detail] { detail.free_later(); });
  detail.open_card_with_look(card.card, card.look);
}

void PackOpening::late_input(InputEvent& event) {
  // While a detail view is open, its keys must not move the ceremony on.
  if (_detail || _phase == Phase::finished) return;
  const bool cancel = GameInput::is_cancel(event);
  if (!cancel && !Actions::pressed(event, "ui_accept")) return;
  // Taken only once it is known to be cancel or accept; other events pass on. Cancel doesn't leave
  // at once but runs through the remaining steps and closes from the summary, where accept does
  // nothing because there is no front card.
  event.take();
  if (cancel)
    reveal_all();
  else
    reveal_next();
}

}  // namespace qm
