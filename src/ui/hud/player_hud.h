// The panel of one seat: its character inside the ring of lives, name, mana, essence, the priority badge, and the piles
// of its deck and graveyard. Cards and attacks aimed at the seat's base are dropped on it. The battle screen makes two
// and renders them after every change.
#pragma once

#include <string>

#include "core/battle/order.h"
#include "core/battle/player_state.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/hud/battle_host.h"

namespace qm {

class AvatarView;
class CardPile;
class EssenceRow;
class LifeRing;
class ManaCrystals;

class PlayerHud : public Panel {
 public:
  static constexpr float WIDTH = 484, STATUS_WIDTH = 148, AVATAR = 26;
  static constexpr Vec2 BADGE_MIN{120, 40};

  PlayerHud(Color accent, bool mirrored = false);  // mirrored: the rival's
  const bool mirrored;
  // Phones show the same parts larger, in a strip across the window or in a column beside the board.
  enum class Form { wide, strip, column };
  void set_form(Form form);
  void set_badge_short(bool on);  // the priority badge without its word

  // Showing
  void render(const PlayerState& player, const std::string& title);
  void take_blow(int damage);   // a strike lands now, before the resulting state is rendered
  void refresh_presentation();  // after the presentation tokens changed
  void set_essence(const Essence& counts, const std::vector<EssenceKind>& shown, const Essence& credit = {},
                   int unassigned = 0);
  void set_avatar(std::string_view id);
  bool react_avatar(std::string_view reaction);  // "hit", "base_hit", "base_damage", "death", "deploy"
  float life_fill(int life) const;

  // Priority: who reveals first
  void set_priority(bool first);
  bool has_priority() const { return _priority == 1; }
  Vec2 priority_point() const;  // on the stage

  // Drops on the seat's base
  const BattleHost* drop_board = nullptr;
  bool drop_own = true;
  void set_drop_glow(bool on);
  bool has_drop_glow() const { return _drop_glow; }
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;

  // Parts. The layout document places each of them separately.
  Row& add_piles(std::unique_ptr<CardPile> deck, std::unique_ptr<CardPile> grave);  // call once; returns their row
  Row *header_line = nullptr, *pile_row = nullptr;
  Control* priority_slot = nullptr;
  Panel* priority_chip = nullptr;
  Row* mana_line = nullptr;
  Label* mana_value = nullptr;
  ManaCrystals* mana_crystals = nullptr;
  EssenceRow* essence_row = nullptr;
  LifeRing* life_ring = nullptr;
  AvatarView* avatar = nullptr;
  CardPile *deck_pile = nullptr, *grave_pile = nullptr;

  Signal<CardRef> reprisal_pressed;  // a known one, on its ring
  Signal<> lives_pressed;            // the ring was tapped on a phone, where it has no room for reprisals

  void draw(Canvas& canvas) override;

 private:
  void _build();
  void _build_ring();
  void _build_status();
  void _build_piles();
  void _order_parts();
  void _show_title();
  void _mirror(Control& part) const;
  Align _to_ring() const { return mirrored ? Align::end : Align::begin; }
  void _flash_base(int hp, int lives_taken, bool same_seat);
  void _forward_drops(Control& part);

  Color _accent;
  Form _form = Form::wide;
  std::string _name;
  int _lives_left = 0;
  Row* _columns = nullptr;  // ring, status, piles
  Column* _status = nullptr;
  Label* _title = nullptr;
  Label *_badge_star = nullptr, *_badge_text = nullptr;
  Column* _pile_column = nullptr;
  int _seat = -1, _shown_hp = -1, _shown_lives = 0;
  int _priority = -1;  // -1: not shown yet
  bool _drop_glow = false;
  TweenRef _flash, _shake, _pulse;
};

}  // namespace qm
