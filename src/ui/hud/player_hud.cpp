/*
 * Builds and updates one seat's panel in a battle. The constructor makes the ring, the status
 * column and the badge, and add_piles brings in the deck and the graveyard afterwards. render
 * copies a state into these parts and remembers the seat, the base health and the lives taken, so
 * that the next render or take_blow can tell a gain from a loss and animate it. Taps and drops
 * that land on the parts are led back to the panel, which emits its own signals or asks
 * drop_board.
 */
#include "ui/hud/player_hud.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/cards/avatar_motion.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/character_avatar.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/mana_crystals.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color DROP_GLOW{0.3f, 0.9f, 0.5f};

// Without a display font for the weight the override is left out and the inherited font stays. The
// text is clipped at first; callers whose short text must stay whole, such as the mana number and
// the badge, turn that off again.
Label& add_text(Control& parent, float size, Color color, int weight = GlyphFonts::BUTTON_WEIGHT) {
  Label& label = parent.add<Label>();
  label.pointer = Pointer::ignore;
  label.set_clip_text(true);
  if (const FontRef font = GlyphFonts::display_font(weight)) label.override_font("font", font);
  label.override_font_size("font_size", size);
  label.override_color("font_color", color);
  return label;
}

}  // namespace

// refresh_presentation has to follow _build, since it writes to the mana parts and the essence
// row, which are null until then.
PlayerHud::PlayerHud(Color accent, bool mirrored_) : mirrored(mirrored_), _accent(accent) {
  set_minimum({WIDTH, 0});
  _build();
  refresh_presentation();
}

// Building

void PlayerHud::_build() {
  _columns = &add<Row>(6);
  _columns->pointer = Pointer::ignore;
  _build_ring();
  _build_status();
  _build_piles();

  // In the wide form the handler leaves the event alone. On a phone a left release that is still
  // inside the part is taken and becomes lives_pressed.
  for (Control* part :
       {static_cast<Control*>(life_ring), static_cast<Control*>(life_ring->value_label), static_cast<Control*>(_title)})
    part->on_input.connect([this, part](InputEvent& event) {
      if (_form == Form::wide || !event.left_release() || !part->hit(event.position)) return;
      event.take();
      lives_pressed();
    });
  ExplainPopup::attach(*life_ring, "battle:lives");
  ExplainPopup::attach(*life_ring->value_label, "battle:base");
  ExplainPopup::attach(*_title, "battle:lives");
  ExplainPopup::attach(*mana_crystals, "battle:mana");
  ExplainPopup::attach(*mana_value, "battle:mana");
  ExplainPopup::attach(*priority_chip, "battle:priority");
}

// The rival's panel is the player's seen in a mirror: every row runs the other way.
void PlayerHud::_mirror(Control& part) const { part.move_to(mirrored ? 0 : -1); }

// The ring is the first column, so it needs no _mirror call: on the rival's side the later columns
// are put in front of it and push it to the far end.
void PlayerHud::_build_ring() {
  life_ring = &_columns->add<LifeRing>(_accent, mirrored);
  life_ring->reprisal_pressed.connect([this](CardRef card) { reprisal_pressed(card); });
  life_ring->icon_added.connect([this](ReprisalIcon& icon) { _forward_drops(icon); });
  Label& value = *life_ring->value_label;
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT)) value.override_font("font", font);
  value.override_font_size("font_size", 22);
  value.override_color("outline_color", {0.03f, 0.02f, 0.06f});
  value.override_number("outline_size", 6);
}

// _mirror must directly follow the add, because it sends a part to the front or the end of what
// its parent holds at that moment. For the rival the header therefore runs title, avatar, and the
// mana line runs number, crystals.
void PlayerHud::_build_status() {
  Column& status = *(_status = &_columns->add<Column>(3));
  _mirror(status);
  status.pointer = Pointer::ignore;
  status.set_minimum({STATUS_WIDTH, 0});
  status.set_align(Align::center);
  status.expand(true, false);

  header_line = &status.add<Row>(8);
  header_line->pointer = Pointer::ignore;
  avatar = &header_line->add<AvatarView>(AVATAR);
  avatar->fit(Fit::begin, Fit::center);
  avatar->setup(std::string(Cosmetics::DEFAULT_ID), _accent);
  _title = &add_text(*header_line, 13, _accent, 600);
  _mirror(*_title);
  _title->set_wrap(Wrap::words);
  _title->set_max_lines(3);
  _title->set_minimum({0, 52});
  _title->set_align(_to_ring(), Align::center);
  _title->expand(true, false);

  mana_line = &status.add<Row>(8);
  mana_line->pointer = Pointer::ignore;
  mana_crystals = &mana_line->add<ManaCrystals>();
  mana_crystals->set_row(mirrored);
  mana_crystals->fit(Fit::begin, Fit::center);
  mana_line->set_align(_to_ring());
  mana_value = &add_text(*mana_line, 17, UITheme::PLAYER);
  _mirror(*mana_value);
  mana_value->set_clip_text(false);
  mana_value->set_minimum({44, 0});

  essence_row = &status.add<EssenceRow>();
  essence_row->set_align(_to_ring());
}

// The slot has a minimum size of its own, so the column keeps the badge's place while the chip
// inside is hidden and the piles don't jump when priority changes. Half of the badge's height of
// 40 gives corners of 20, which round its ends fully.
void PlayerHud::_build_piles() {
  _pile_column = &_columns->add<Column>(2);
  _mirror(*_pile_column);
  _pile_column->pointer = Pointer::ignore;
  _pile_column->set_align(Align::center);
  auto& slot = _pile_column->add<Center>();
  slot.pointer = Pointer::ignore;
  slot.set_minimum(BADGE_MIN);
  priority_slot = &slot;
  auto badge = UITheme::flat_box({0.32f, 0.24f, 0.05f, 0.97f}, UITheme::ACCENT, 2, BADGE_MIN.y / 2);
  badge->content = {12, 2, 12, 2};
  badge->shadow_color = UITheme::ACCENT.with_alpha(0.5f);
  badge->shadow_size = 6;
  priority_chip = &slot.add<Panel>(badge);
  priority_chip->set_minimum(BADGE_MIN);
  priority_chip->hide();
  Row& words = priority_chip->add<Row>(6);
  words.pointer = Pointer::ignore;
  words.set_align(Align::center);
  Label& star = *(_badge_star = &add_text(words, 22, UITheme::ACCENT));
  star.set_clip_text(false);
  star.set_text("★");
  star.set_align(Align::center, Align::center);
  _badge_text = &add_text(words, 20, UITheme::ACCENT);
  _badge_text->set_clip_text(false);
  _badge_text->set_align(Align::center, Align::center);
}

// The row takes over both piles; deck_pile and grave_pile are plain pointers to what it owns. The
// row comes after the badge slot for the player and, moved to index 0, before it for the rival.
Row& PlayerHud::add_piles(std::unique_ptr<CardPile> deck, std::unique_ptr<CardPile> grave) {
  Row& row = *(pile_row = &_pile_column->add<Row>(2));
  row.pointer = Pointer::ignore;
  row.fit(Fit::center, Fit::fill);
  deck_pile = &row.adopt(std::move(deck));
  grave_pile = &row.adopt(std::move(grave));
  _forward_drops(*deck_pile);
  _forward_drops(*grave_pile);
  if (mirrored) row.move_to(0);
  return row;
}

// On a phone

void PlayerHud::set_form(Form form) {
  // The exchange stores the new form before comparing, so the helpers called further down already
  // read it from _form. An unchanged form ends here. Beyond this line pile_row and both piles are
  // used without a check, so add_piles must have run before the form changes.
  if (std::exchange(_form, form) == form) return;
  constexpr Vec2 PHONE_BADGE{100, 33};
  constexpr float RING = 0.6f, PILE = 0.74f, SMALL_PILE = 0.58f;
  const bool phone = form != Form::wide, column = form == Form::column;
  set_minimum({phone ? 0 : WIDTH, 0});
  _columns->set_vertical(column);
  _columns->set_gap(phone ? (column ? 3 : 12) : 6);
  life_ring->set_large(phone ? RING : 0);
  life_ring->fit(column ? Fit::center : Fit::begin, Fit::center);

  _status->set_minimum({phone ? 0 : STATUS_WIDTH, 0});
  _status->set_gap(phone ? 1 : 3);
  avatar->set_visible(!phone);
  _title->override_font_size("font_size", phone ? 20 : 13);
  _title->set_minimum({0, phone ? 24.0f : 52.0f});
  _title->set_max_lines(phone && !column ? 1 : 3);
  essence_row->set_large(phone);
  // In a strip ten crystals leave room for the badge; the rival's hand needs some too.
  constexpr float LARGE_CRYSTAL = 24.6f;
  // The second value limits the length of the row: in a strip 96 for the rival and 160 for the
  // player, in a column 192 for the player. The rival's column and the wide form share
  // LONGEST_ROW.
  mana_crystals->set_sizes(phone && !mirrored ? LARGE_CRYSTAL : ManaCrystals::ROW_CRYSTAL,
                           form == Form::strip  ? (mirrored ? 96.0f : 160.0f)
                           : phone && !mirrored ? 192.0f
                                                : ManaCrystals::LONGEST_ROW);
  mana_line->set_align(column ? Align::center : _to_ring());
  essence_row->set_align(column ? Align::center : _to_ring());
  _title->set_align(column ? Align::center : _to_ring(), Align::center);

  _pile_column->set_vertical(!phone || column);
  _pile_column->set_gap(phone ? 8 : 2);
  pile_row->set_gap(column ? 1 : phone ? 3 : 2);
  pile_row->fit(Fit::center, phone ? Fit::center : Fit::fill);
  for (CardPile* pile : {deck_pile, grave_pile}) pile->set_large(column ? SMALL_PILE : phone ? PILE : 0);
  const Vec2 badge = phone ? PHONE_BADGE : BADGE_MIN;
  priority_slot->set_minimum(badge);
  priority_chip->set_minimum(badge);
  _badge_star->override_font_size("font_size", phone ? 18 : 22);
  _badge_text->override_font_size("font_size", phone ? 18 : 20);
  // The title is written again because its wording depends on the form, but not before a render
  // has supplied a name. refresh_presentation follows because the size and the width of the mana
  // number depend on the form too.
  _order_parts();
  if (!_name.empty()) _show_title();
  refresh_presentation();
}

// Hiding the word is not enough: the slot and the chip hold a fixed minimum, which must go before
// the badge can shrink to its star. set_form writes the full minimum again when the form changes,
// so ask for the short badge after it.
void PlayerHud::set_badge_short(bool on) {
  _badge_text->set_visible(!on);
  if (!on) return;
  priority_slot->set_minimum({});
  priority_chip->set_minimum({});
}

// From the ring outward. The rival's panel is mirrored; in a column the player's has its ring at the bottom.
void PlayerHud::_order_parts() {
  // Sending the parts to index 0 one after another reverses them, so ring, status, piles becomes
  // piles, status, ring. Sending them to the end one after another gives the plain order. Either
  // way the result does not depend on the order that the previous form left.
  const bool backward = _form == Form::column ? !mirrored : mirrored;
  for (Control* part :
       {static_cast<Control*>(life_ring), static_cast<Control*>(_status), static_cast<Control*>(_pile_column)})
    part->move_to(backward ? 0 : -1);
  // The lines are turned over just for the player's column: essence comes first and the header
  // last, next to the ring below.
  for (Control* part :
       {static_cast<Control*>(header_line), static_cast<Control*>(mana_line), static_cast<Control*>(essence_row)})
    part->move_to(_form == Form::column && !mirrored ? 0 : -1);
}

// Showing

void PlayerHud::render(const PlayerState& player, const std::string& title) {
  // Another seat in this panel is a fresh start. Setting _shown_hp to -1 prevents a comparison
  // with the previous player's health, so nothing flashes.
  const bool same_seat = player.index == _seat;
  if (!same_seat) _seat = player.index, _shown_hp = -1;
  // life_max has an entry for each life, so 3 entries with 1 life taken leave 2.
  const int left = static_cast<int>(player.life_max.size()) - player.lives_taken();
  _name = title, _lives_left = left;
  _show_title();
  life_ring->render(player, !mirrored, same_seat);
  // A seat that has lost is shown with 0, whatever base_hp() gives.
  _flash_base(player.lost ? 0 : player.base_hp(), player.lives_taken(), same_seat);
  mana_crystals->set_mana(player.mana, player.max_mana);
  mana_value->set_text(fill("%d/%d", {player.mana, player.max_mana}));
}

void PlayerHud::_show_title() {
  // The singular is used for exactly 1, so 0 lives gets the plural.
  const std::string& lives = tr(_lives_left == 1 ? "battle.life" : "battle.lives");
  _title->set_text(_form == Form::wide ? tr("battle.s_n_s_left", _name, _lives_left, lives)
                                       : fill("%s · %d %s", {_name, _lives_left, lives}));
}

// Shows a blow ahead of the state that confirms it. With 10 shown and 3 damage the number drops to
// 7 and flashes; when render then brings 7 with the same lives, _flash_base sees no change and
// lets the flash run on. Damage beyond the remaining health stops at 0, and the count of lives is
// left to render. Before the first render there is no number to reduce, so nothing happens.
void PlayerHud::take_blow(int damage) {
  if (_shown_hp < 0) return;
  life_ring->take_blow(damage);
  _flash_base(std::max(_shown_hp - damage, 0), _shown_lives, true);
}

// A changed base health lights up, and a loss shakes the panel.
void PlayerHud::_flash_base(int hp, int lives_taken, bool same_seat) {
  Label& value = *life_ring->value_label;
  // Lives weigh more than health: going from 2 health with no life taken to 10 health with one
  // taken is a loss. More health with the same lives is a gain.
  const bool changed = same_seat && _shown_hp >= 0 && (hp != _shown_hp || lives_taken != _shown_lives);
  const bool loss = lives_taken > _shown_lives || (lives_taken == _shown_lives && hp < _shown_hp);
  _shown_hp = hp;
  _shown_lives = lives_taken;
  // A render that leaves the base unchanged must not cut off a flash that is still running. For
  // another seat the flash is stopped and the usual colour returns.
  if (!changed && same_seat && _flash && _flash->running()) return;
  if (_flash) _flash->stop();
  if (!changed || !Fx::tweens_on()) return value.override_color("font_color", UITheme::TEXT);

  const Color start = loss ? UITheme::ENEMY : UITheme::GOOD;
  value.override_color("font_color", start);
  _flash = make_tween(*this);
  _flash->each(0.8, [&value, start](float t) { value.override_color("font_color", start.mixed(UITheme::TEXT, t)); });
  if (!loss || !Fx::motion_on()) return;
  if (_shake) _shake->stop();
  display().pixels = {};  // a new shake never starts where an interrupted one left the panel
  _shake = make_tween(*this);
  // Five steps of 0.04 seconds swing the panel from side to side, weaker the second time. The last
  // one ends at 0, so after 0.2 seconds the panel rests where the layout put it.
  for (const float x : {-9.0f, 9.0f, -6.0f, 6.0f, 0.0f}) _shake->to(0.04, shift_of(*this), {x, 0});
}

void PlayerHud::refresh_presentation() {
  const auto token = [this](const char* part) {
    return PresentationTokens::text(std::string(mirrored ? "hud.rival." : "hud.own.") + part);
  };
  const std::string mana = token("mana");
  // The token decides what shows the mana: "counter" means the number alone, "crystals" the
  // crystals alone, and another value both.
  const bool alone = mana == "counter";
  mana_crystals->set_visible(!alone);
  mana_value->set_visible(mana != "crystals");
  const bool phone = _form != Form::wide;
  mana_value->override_font_size("font_size", phone ? 27 : alone ? 26 : 17);
  mana_value->expand(alone && !phone, false);
  mana_value->set_align(_to_ring(), Align::center);
  essence_row->set_style(token("essence"));

  constexpr Sides CONTENT{6, 3, 6, 3};
  if (token("frame") == "hide")
    override_style("panel", std::make_shared<EmptyStyle>());
  else
    override_style("panel", PanelArt::style("panel", PanelArt::look_for(_accent), "normal", CONTENT));
}

void PlayerHud::set_essence(const Essence& counts, const std::vector<EssenceKind>& shown, const Essence& credit,
                            int unassigned) {
  essence_row->set_essence(counts, shown, credit, unassigned);
}

void PlayerHud::set_avatar(std::string_view id) {
  // The id is sanitized first, so the comparison is with the value that setup would get, and an
  // avatar already shown is not set up again. The portrait in the ring is not touched here.
  const std::string valid = Cosmetics::sanitize_avatar(std::string(id));
  if (avatar->avatar_id != valid) avatar->setup(valid, _accent);
}

bool PlayerHud::react_avatar(std::string_view reaction) {
  // Both results are stored before they are combined, because || between the calls would skip the
  // portrait once the header avatar had reacted.
  const bool header = AvatarMotion::react(*avatar, reaction);
  const bool portrait = AvatarMotion::react(*life_ring->avatar, reaction);
  return header || portrait;
}

float PlayerHud::life_fill(int life) const { return life_ring->fill(life); }

// Priority

void PlayerHud::set_priority(bool first) {
  // _priority starts at -1, so a badge that is there from the first call appears without a pulse.
  // The pulse needs an earlier call with false; repeating true does not start it again.
  const bool gained = first && _priority == 0;
  _priority = first;
  Panel& chip = *priority_chip;
  // A stopped pulse can leave the chip enlarged and brightened, so scale and tint are put back
  // before anything else.
  if (_pulse) _pulse->stop();
  chip.set_scale({1, 1});
  chip.tint = {1, 1, 1};
  chip.set_visible(first);
  if (!first) return;
  _badge_text->set_text(tr("battle.priority_badge"));
  chip.set_pivot(chip.minimum_size() / 2);
  if (!gained || !Fx::tweens_on()) return;
  _pulse = make_tween(chip);
  // The chip swells for 0.18 seconds and settles for 0.35. with() lets the tint run beside the
  // scale instead of after it.
  _pulse->to(0.18, scale_of(chip), {1.3f, 1.3f}).curve(Curve::back_out);
  _pulse->with().to(0.18, tint_of(chip), {1.6f, 1.5f, 1});
  _pulse->to(0.35, scale_of(chip), {1, 1}).curve(Curve::sine_in_out);
  _pulse->with().to(0.35, tint_of(chip), {1, 1, 1});
}

// Measured on the slot and not on the chip, which is hidden while the seat has no priority.
Vec2 PlayerHud::priority_point() const { return priority_slot->to_global(priority_slot->size() / 2); }

// Drops on the base

bool PlayerHud::accepts_drop(Vec2, const std::any& data) {
  // Data that is no DragData, or a panel without a drop_board, refuses the drop. The position is
  // ignored, so the whole panel is one target.
  const DragData* dragged = drag_of(data);
  return dragged && drop_board && ask(drop_board->can_drop_on_base, drop_own, *dragged);
}

void PlayerHud::dropped(Vec2, const std::any& data) {
  if (const DragData* dragged = drag_of(data); dragged && drop_board) ask(drop_board->drop_on_base, drop_own, *dragged);
}

// Gives a part that covers some of the panel the panel's own handlers. The position is passed on
// as it comes, which makes no difference while both handlers ignore it.
void PlayerHud::_forward_drops(Control& part) {
  part.drag.accepts = [this](Vec2 at, const std::any& data) { return accepts_drop(at, data); };
  part.drag.drop = [this](Vec2 at, const std::any& data) { dropped(at, data); };
}

void PlayerHud::set_drop_glow(bool on) {
  if (on == _drop_glow) return;
  _drop_glow = on;
  redraw();
}

void PlayerHud::draw(Canvas& canvas) {
  Panel::draw(canvas);
  if (!_drop_glow) return;
  canvas.rect({{}, size()}, DROP_GLOW.with_alpha(0.18f));
  canvas.rect_outline({{}, size()}, DROP_GLOW.with_alpha(0.95f), 3);
}

}  // namespace qm
