#include "scene/widgets.h"

#include "scene/clipboard.h"
#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class WidgetsTest : public Fixture {
 protected:
  template <class T, class... A>
  T& add(const Rect& rect, A&&... args) {
    T& made = screen.add<T>(std::forward<A>(args)...);
    made.set_rect(rect);
    return made;
  }
  Stage stage{{.display = false}};
  Control& screen = stage.root().add<Control>();
  std::string said;
};

std::shared_ptr<FlatStyle> flat(float margin) {
  auto style = std::make_shared<FlatStyle>();
  style->content = margin;
  return style;
}

TEST_F(WidgetsTest, ThemesFallBackFromVariationToKind) {
  auto theme = std::make_shared<Theme>();
  const auto plain = flat(1), primary = flat(2), focus = flat(3);
  theme->set_style("Button", "normal", plain);
  theme->set_style("Button", "focus", focus);
  theme->set_style("ButtonPrimary", "normal", primary);
  theme->set_font_size("Button", "font_size", 20);
  theme->derive("ButtonPrimary", "Button");
  theme->derive("DropDown", "Button");
  screen.set_theme(theme);
  auto& row = screen.add<Row>();
  auto& button = row.add<Button>("OK");
  EXPECT_EQ(button.theme_style("normal"), plain);
  EXPECT_EQ(button.theme_font_size(), 20);
  button.set_variation("ButtonPrimary");
  EXPECT_EQ(button.theme_style("normal"), primary);
  EXPECT_EQ(button.theme_style("focus"), focus);
  EXPECT_EQ(button.theme_font_size(), 16) << "sizes do not fall back to the kind";
  EXPECT_EQ(row.add<DropDown>().theme_style("focus"), focus);

  const auto own = flat(30);
  button.override_style("normal", own);
  stage.settle();
  const float width = button.size().x;
  own->content = 40;
  own->changed();
  stage.settle();
  EXPECT_EQ(button.size().x, width + 20) << "a style changed in place reaches its users";
  button.remove_override("normal");
  EXPECT_EQ(button.theme_style("normal"), primary);

  auto inner = std::make_shared<Theme>();
  row.set_theme(inner);
  EXPECT_FALSE(inner->style("Button", "normal"));
  EXPECT_TRUE(button.theme_style("normal")) << "never null";
  EXPECT_NE(button.theme_style("normal"), primary) << "the nearest theme counts";
}

TEST_F(WidgetsTest, LabelsMeasureTheirText) {
  auto& label = add<Label>({}, "Gate");
  stage.settle();
  const FontRef font = Font::default_font();
  EXPECT_NEAR(label.size().x, font->width("Gate", 16), 0.01f);
  label.set_uppercase(true);
  label.override_font_size("font_size", 32);
  stage.settle();
  EXPECT_NEAR(label.size().x, font->width("GATE", 32), 0.01f);
  label.set_clip_text(true);
  label.set_size({40, 0});
  EXPECT_EQ(label.size().x, 40);
  label.set_clip_text(false);
  label.set_text("one two three four five six");
  label.set_wrap(Wrap::words), label.set_max_lines(2);
  label.set_size({120, 0});
  EXPECT_EQ(label.line_count(), 2);

  auto& rich = add<RichText>({0, 0, 400, 0}, "[b]Guard[/b] [color=#ff0000]3[/color]");
  rich.append("\nstays");
  stage.settle();
  EXPECT_EQ(rich.plain_text(), "Guard 3\nstays");
  EXPECT_NEAR(rich.size().y, 2 * font->line_height(16), 0.1f);
}

TEST_F(WidgetsTest, ButtonsPress) {
  auto& button = add<Button>({0, 0, 100, 40}, "Go", [&] { said += "pressed "; });
  button.on_down.connect([&] { said += "down "; });
  button.on_up.connect([&] { said += "up "; });
  Button::any_down.connect(button, [&](Button& any) { said += any.text() + " "; });
  stage.click(button);
  EXPECT_EQ(said, "Go down up pressed ");
  said.clear();
  stage.drag({50, 20}, {50, 200});
  EXPECT_EQ(said, "Go down up ") << "let go outside";
  said.clear();
  button.press();
  EXPECT_EQ(said, "Go down up pressed ");
  said.clear();
  button.set_disabled(true);
  stage.click(button);
  EXPECT_EQ(said, "");
  EXPECT_EQ(button.state(), Button::State::disabled);
}

TEST_F(WidgetsTest, OneOfAGroupStaysPressed) {
  std::vector<Button*> tabs;
  for (int i = 0; i < 3; ++i) {
    tabs.push_back(&add<Button>({100.0f * i, 0, 90, 40}, std::to_string(i)));
    tabs.back()->set_exclusive("tabs");
    tabs.back()->on_pressed.connect([&, i] { said += std::to_string(i) + " "; });
    tabs.back()->on_toggled.connect([&](bool on) { said += on ? "on " : "off "; });
  }
  tabs[0]->set_pressed(true);
  EXPECT_EQ(said, "");
  stage.click(*tabs[2]);
  stage.click(*tabs[2]);
  EXPECT_EQ(said, "on 2 2 ") << "a press on the pressed one fires again";
  EXPECT_TRUE(tabs[2]->pressed() && !tabs[0]->pressed());
}

TEST_F(WidgetsTest, TextIsTyped) {
  auto& field = add<TextField>({0, 0, 200, 30}, "", "Name");
  field.on_changed.connect([&](const std::string& text) { said += text + "|"; });
  field.on_submitted.connect([&](const std::string& text) { said += "=" + text; });
  field.set_max_length(6);
  stage.click(field);
  ASSERT_TRUE(field.has_focus());
  stage.type("ábc");
  stage.press_key(Key::left);
  stage.press_key(Key::backspace);
  stage.type("XYZ1234");
  stage.press_key(Key::enter);
  EXPECT_EQ(said, "á|áb|ábc|ác|áXc|áXYc|áXYZc|áXYZ1c|=áXYZ1c");

  stage.press_key(Key::home, true);
  EXPECT_EQ(field.selected_text(), "áXYZ1");
  field.set_text("áX");
  EXPECT_EQ(field.caret(), 0) << "it stays where it can";
  stage.press_key(Key::end);
  field.set_text("áXYZ");
  stage.press_key(Key::backspace);
  EXPECT_EQ(field.text(), "áXY") << "or at the end";
  stage.press_key(Key('a'), false, true);
  stage.type("n");
  EXPECT_EQ(field.text(), "n");
  field.set_read_only(true);
  stage.type("o");
  stage.press_key(Key::backspace);
  EXPECT_EQ(field.text(), "n");
}

TEST_F(WidgetsTest, TheCaretFollowsTheWayOfTheText) {
  auto& field = add<TextField>({0, 0, 200, 30});
  stage.click(field);
  stage.type("אבג");
  stage.press_key(Key::right);
  EXPECT_EQ(field.caret(), 2);
  stage.press_key(Key::left);
  EXPECT_EQ(field.caret(), 3);
  stage.press_key(Key::backspace);
  EXPECT_EQ(field.text(), "אב");
  stage.click(Vec2{190, 15});
  EXPECT_EQ(field.caret(), 0) << "it begins on the right";

  field.set_text("नि");  // a letter and its vowel
  stage.press_key(Key::right);
  EXPECT_EQ(field.caret(), 2);
}

TEST_F(WidgetsTest, TextIsCopiedCutAndPasted) {
  auto& field = add<TextField>({0, 0, 200, 30}, "Ink");
  stage.click(field);
  const auto with_control = [&](char key) { stage.press_key(Key(key), false, true); };
  with_control('a'), with_control('c'), with_control('v'), with_control('v');
  EXPECT_EQ(field.text(), "InkInk");
  with_control('a'), with_control('x');
  EXPECT_EQ(field.text(), "");
  with_control('v');
  EXPECT_EQ(field.text(), "InkInk");
  with_control('a'), stage.press_key(Key::del, true);
  EXPECT_EQ(field.text(), "");
  stage.press_key(Key::insert, true);
  EXPECT_EQ(field.text(), "InkInk");
  field.set_masked(true);
  field.set_text("secret");
  with_control('a'), with_control('c');
  EXPECT_EQ(clipboard_text(), "InkInk") << "a password stays where it is";
}

TEST_F(WidgetsTest, ADropDownOffersItsEntries) {
  auto& drop = add<DropDown>({100, 100, 200, 30});
  drop.on_selected.connect([&](int index) { said += std::to_string(index) + drop.value() + " "; });
  for (const char* entry : {"one", "two", "three"}) drop.add_entry(entry, std::string(entry) + "!");
  EXPECT_EQ(drop.value(), "one!");
  drop.select_value("two!");
  EXPECT_EQ(drop.text(), "two");
  EXPECT_EQ(said, "");

  stage.click(drop);
  stage.frame();
  ASSERT_TRUE(drop.is_open());
  EXPECT_EQ(dynamic_cast<Button*>(stage.focused())->text(), "two");
  stage.press_key(Key::down);
  stage.press_key(Key::enter);
  EXPECT_EQ(said, "2three! ");
  EXPECT_FALSE(drop.is_open());
  EXPECT_TRUE(drop.has_focus());

  drop.open();
  stage.frame();
  stage.press_key(Key::escape);
  EXPECT_FALSE(drop.is_open());
  drop.open();
  stage.frame();
  stage.click(Vec2{1500, 900});
  EXPECT_FALSE(drop.is_open()) << "a press beside it closes it";
}

TEST_F(WidgetsTest, KeysStayInTheListOfADropDown) {
  auto& drop = add<DropDown>({400, 100, 200, 30});
  for (const Vec2 at : {Vec2{400, 20}, Vec2{100, 130}, Vec2{700, 130}, Vec2{400, 500}})
    add<Button>({at, {200, 30}}, "Covered");
  for (const char* entry : {"one", "two"}) drop.add_entry(entry);
  drop.select(-1);
  drop.open();
  stage.frame();
  for (const Key key : {Key::up, Key::left, Key::right, Key::down, Key::down, Key::tab, Key::tab, Key::tab}) {
    stage.press_key(key);
    ASSERT_EQ(stage.focused()->kind, "PopupEntry");
  }
  EXPECT_EQ(dynamic_cast<Button*>(stage.focused())->text(), "one");
}

TEST_F(WidgetsTest, AButtonWrapsItsText) {
  auto& button = add<Button>({0, 0, 0, 0}, "Waiting for your rival");
  const Vec2 line = button.minimum_size();
  button.set_wrap(Wrap::words);
  EXPECT_LT(button.minimum_width(), line.x / 4);
  EXPECT_EQ(button.minimum_height(line.x + 1), line.y);
  const float two_lines = button.minimum_height(line.x * 0.6f);
  EXPECT_GT(two_lines, line.y);
  EXPECT_GT(button.minimum_height(line.x * 0.4f), two_lines);
}

}  // namespace
}  // namespace qm
