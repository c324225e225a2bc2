#include "ui/extras/extras.h"

#include "ui/battle/game_over.h"
#include "ui/battle/table.h"
#include "ui/battle/turn_playback.h"

namespace qm {
namespace {

// A history that a room above the match screen brings along: a page over the board that hears keys first.
class Chronicle : public HistoryPart {
 public:
  using HistoryPart::HistoryPart;

  void build() override {
    _page = &_battle.screen.add<Page>();
    _page->hide();
    themed = _battle.ui.history_button && _battle.screen.theme();
  }
  void open() override { _page->show(); }
  bool is_open() const override { return _page->visible(); }

  static inline bool themed = false;

 private:
  struct Page : Control {
    Page() { listen(late); }
    void late_input(InputEvent& event) override {
      if (!visible() || !Actions::pressed(event, "ui_cancel")) return;
      event.take();
      hide();
    }
  };
  Page* _page = nullptr;
};

class ExtrasTest : public Table {
 protected:
  ~ExtrasTest() override { BattleView::fill_extras = nullptr; }
};

TEST_F(ExtrasTest, APartFromOutsideServesTheMatch) {
  BattleView::fill_extras = [](BattleExtras& extras) {
    fill_extras(extras);
    extras.history = std::make_unique<Chronicle>(extras.battle);
  };
  open_played();
  EXPECT_TRUE(Chronicle::themed) << "it is built when the screen has its widgets and theme";
  EXPECT_FALSE(screen().is_modal_open());
  stage.click(*ui().history_button);
  EXPECT_TRUE(screen().is_modal_open());
  press(Key::escape);
  EXPECT_FALSE(screen().is_modal_open());
  EXPECT_FALSE(ui().result->is_open()) << "the screen never heard of the key";
}

}  // namespace
}  // namespace qm
