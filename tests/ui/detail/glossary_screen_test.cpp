#include "ui/detail/glossary_screen.h"

#include "core/i18n.h"
#include "ui/detail/glossary_row.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class GlossaryScreenTest : public PlayTest {
 protected:
  GlossaryScreenTest() {
    auto made = std::make_unique<GlossaryScreen>();
    screen = made.get();
    screen->scene_changer = [this](std::string_view scene) { left_to = scene; };
    ScreenNav::show(std::move(made));
    stage.run_for(0.1);
  }
  void type(const std::string& text) {
    screen->search->set_text(text);
    screen->search->on_changed(text);
    stage.settle();
  }
  std::vector<std::string> rows() {
    std::vector<std::string> shown;
    for (GlossaryRow* row : screen->all<GlossaryRow>())
      if (row->shown()) shown.push_back(row->name);
    return shown;
  }
  bool reads(const std::string& text) {
    for (Label* label : screen->all<Label>())
      if (label->shown() && label->text() == text) return true;
    return false;
  }

  GlossaryScreen* screen;
  std::string left_to;
};

TEST_F(GlossaryScreenTest, ASearchLooksInTheChosenSection) {
  const std::vector<std::string> keywords = rows();
  EXPECT_EQ(keywords.size(), Glossary::entries("keywords").size());
  type("   ");
  EXPECT_EQ(rows(), keywords);

  type(" FROSTBITE ");
  EXPECT_TRUE(rows().empty());
  EXPECT_TRUE(reads(tr("glossary.nothing_in_section"))) << "which tells where else to look";
  EXPECT_EQ(screen->count->text(), tr("glossary.n_entries", 0));
  EXPECT_FALSE(reads(tr("glossary.statuses")));

  stage.click(*screen->section_buttons.at(""));
  stage.settle();
  EXPECT_TRUE(contains(rows(), std::string("statuses:frostbite")));
  EXPECT_FALSE(reads(tr("glossary.nothing_in_section")));
  EXPECT_TRUE(reads(tr("glossary.statuses"))) << "its heading";
  type("");
  EXPECT_EQ(rows().size(), Glossary::all_entries().size());
}

TEST_F(GlossaryScreenTest, KeysReachEverythingAndCancelEmptiesTheSearchFirst) {
  EXPECT_EQ(focused(), "Search");
  press(Key::down);
  press(Key::down);
  press(Key::down);
  press(Key::down);
  press(Key::enter);
  EXPECT_EQ(screen->section, "statuses");
  press(Key::right);
  EXPECT_EQ(focused(), "Entries");
  press(Key::down);
  EXPECT_GT(screen->scroll->scroll().y, 0);
  press(Key::left);
  EXPECT_EQ(focused(), "Section_statuses");

  type("poison");
  push(PadButton::b);
  EXPECT_EQ(screen->search->text(), "");
  EXPECT_EQ(rows().size(), Glossary::entries("statuses").size());
  EXPECT_EQ(left_to, "");
  push(PadButton::b);
  EXPECT_EQ(left_to, ScreenNav::MAIN_MENU);
}

}  // namespace
}  // namespace qm
