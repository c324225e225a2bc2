#include "ui/effects/module_equip_fx.h"
#include "core/catalogue/card_db.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ModuleEquipFxTest : public PlayTest {
 protected:
  ModuleEquipFxTest() : PlayTest(true) { layer.cover(); }
  Control* play(const Rect& from = {}) {
    return ModuleEquipFx::play(
        layer, CardDB::load_equipment().front(),
        {.host = {800, 200, 200, 300}, .target = {979, 237}, .on_land = [this] { ++landed; }, .from = from});
  }
  Control& layer = stage.root().add<Control>();
  int landed = 0;
};

TEST_F(ModuleEquipFxTest, AModuleWaitsBesideTheCardAndFliesOntoIt) {
  const Ref<Control> card = play();
  stage.run_for(ModuleEquipFx::OUT_TIME + ModuleEquipFx::HOLD / 2);
  EXPECT_GT(card->global_rect().left(), 1000) << "right of the unit's card";
  EXPECT_EQ(landed, 0);
  stage.run_for(ModuleEquipFx::duration());
  EXPECT_EQ(landed, 1);
  EXPECT_FALSE(card);

  play({100, 100, 200, 300});
  stage.run_for(ModuleEquipFx::duration(false) + 0.05);
  EXPECT_EQ(landed, 2) << "from its place in a list it comes at once";
}

TEST_F(ModuleEquipFxTest, WithReducedEffectsItLandsAtOnce) {
  Fx::set_reduced(true, false);
  EXPECT_EQ(play(), nullptr);
  EXPECT_EQ(landed, 1);
  Fx::set_reduced(false, false);
}

}  // namespace
}  // namespace qm
