// Shows spells and modules on their targets.

#include "ui/battle/battle_view.h"
#include "ui/shows/shows.h"
#include "ui/shows/spell_card_corner.h"
#include "ui/shows/spell_scene.h"
#include "ui/shows/spell_vfx.h"

namespace qm {

namespace {

// Hands the calls on to SpellVfx, with the battle's screen as host and the pace as it is at the
// moment of the call.
class SpellShows : public SpellPart {
 public:
  using SpellPart::SpellPart;

  void play(std::string_view effect, Control& target, Color color) override {
    SpellVfx::play(_battle.screen, effect, target, color, _battle.pace());
  }
  void play_card(CardRef card, Control& target) override {
    // Both children are looked up by name and may be null; that skips the scene, while the effects
    // below still play.
    const auto* played = _battle.screen.child_as<SpellCardCorner>(SpellCardCorner::NAME);
    auto* scene = _battle.screen.child_as<SpellScene>(SpellScene::NAME);
    // The flight starts where the played card rests, so it needs an anchor, which exists only
    // while a card is shown.
    if (played && scene && played->anchor()) scene->aim(card, played->anchor()->global_rect(), target, _battle.pace());
    SpellVfx::play_card(_battle.screen, card, target, _battle.pace());
  }
  void projectile(Vec2 from, Vec2 to, Color color) override {
    SpellVfx::projectile(_battle.screen, from, to, color, _battle.pace());
  }
  void plug(Control& target, Color color) override { SpellVfx::plug(_battle.screen, target, color, _battle.pace()); }
};

}  // namespace

std::unique_ptr<SpellPart> make_spells(Battle& battle) { return std::make_unique<SpellShows>(battle); }

}  // namespace qm
