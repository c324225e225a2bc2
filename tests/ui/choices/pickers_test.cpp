/*
 * Tries the dialog in which a board and its style are picked, from the small drawings of the
 * boards to pictures of the player's own. A click on a board saves it, is announced by a signal
 * and closes the dialog; a click on a style saves it and leaves the dialog open. Pictures pass
 * through checks before they are worn, and come either from the desktop's file dialog or from a
 * list of the game's own. The tests write into the user folder and read the result back from the
 * saved settings.
 */
#include <sys/stat.h>

#include "core/battle/board_layout.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/player/match_config.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/board_schematic.h"
#include "ui/choices/board_skin_picker.h"
#include "ui/choices/picture_list.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/screen.h"

namespace qm {
namespace {

class PickersTest : public PlayTest {
 protected:
  PickersTest() {
    auto made = std::make_unique<Screen>();
    made->dress();
    // Taken before the move, after which made is empty; the screen lives on in ScreenNav.
    hall = made.get();
    ScreenNav::show(std::move(made));
    modal = &hall->add<BoardModal>(100);
  }
  std::string picture(const char* name, size_t bytes = 0) {
    Image image(4, 4);
    const std::string file = user_path(name);
    make_folders(user_path(""));
    EXPECT_TRUE(image.save_png(file));
    // Spaces behind the picture make the file large while its beginning remains a proper PNG, so
    // only the size can be the reason to refuse it.
    if (bytes) write_file(file, read_file(file) + std::string(bytes, ' '));
    return file;
  }
  Screen* hall;
  BoardModal* modal;
};

// Cells stand 15 apart, and 22 where a new group begins. The first and last column add up to 138
// on each board (2 + 136, 24 + 114, -20.5 + 158.5), so all share one middle, and a wide board may
// begin left of zero.
TEST_F(PickersTest, BoardsAreDrawnInTheMiddleOfTheirRoom) {
  const struct {
    LayoutRef layout;
    std::vector<float> columns;
  } cases[] = {{BoardLayout::get_layout("classic"), {2, 17, 32, 54, 69, 84, 106, 121, 136}},
               {BoardLayout::get_layout("line7"), {24, 39, 54, 69, 84, 99, 114}},
               {BoardLayout::layout_of("wide", {4, 4, 4}),
                {-20.5, -5.5, 9.5, 24.5, 46.5, 61.5, 76.5, 91.5, 113.5, 128.5, 143.5, 158.5}}};
  for (const auto& [layout, columns] : cases) {
    std::vector<float> own, rival;
    for (const BoardSchematic::Cell& cell : BoardSchematic(layout).cells()) {
      (cell.own ? own : rival).push_back(cell.rect.left());
      // The rival's row is on top, the player's own 18 below it.
      EXPECT_EQ(cell.rect.top(), cell.own ? 18 : 0);
    }
    EXPECT_EQ(own, columns) << layout->id;
    EXPECT_EQ(rival, columns) << layout->id;
  }
}

TEST_F(PickersTest, ABoardIsChosenAndClosesTheDialogAStyleDoesNot) {
  std::string heard;
  modal->chosen.connect([&](const std::string& id) { heard += id; });
  // The second round picks what is already saved; the board must still be announced and the dialog
  // closed.
  for (int i = 0; i < 2; ++i) {
    modal->open();
    stage.settle();
    stage.click(*modal->skin_picker->swatch("frost_hex"));
    EXPECT_TRUE(modal->is_open());
    stage.click(*modal->picker->entry_button("duo"));
    stage.settle();
    EXPECT_FALSE(modal->is_open());
  }
  EXPECT_EQ(heard, "duoduo") << "also when it was chosen already";
  EXPECT_EQ(MatchConfig::saved_board(), "duo");
  EXPECT_EQ(BoardSkins::saved(), "frost_hex");
  EXPECT_EQ(BoardSkins::worn(0), "frost_hex");
  modal->picker->choose("moon");
  // An id that names no board leaves the saved one alone.
  EXPECT_EQ(MatchConfig::saved_board(), "duo");
}

// In every window the whole dialog is on the screen, and its close button can be pressed.
TEST_F(PickersTest, ItFitsIntoEveryWindow) {
  for (const bool touch : {false, true})
    for (const Vec2 pixels : {Vec2(1920, 1080), Vec2(1280, 720), Vec2(1080, 1920), Vec2(1000, 1000), Vec2(1024, 768)}) {
      SCOPED_TRACE(std::to_string(pixels.x) + (touch ? " touch" : ""));
      force_touch_device(touch);
      stage.set_pixels(pixels);
      // A new dialog for each window, so that it is laid out for this size and kind of device.
      auto& dialog = hall->add<BoardModal>(100);
      dialog.open();
      stage.run_for(0.5);
      const Rect panel = dialog.panel->global_rect();
      EXPECT_GE(panel.top(), 0);
      EXPECT_LE(panel.bottom(), stage.size().y);
      EXPECT_GE(panel.left(), 0);
      EXPECT_LE(panel.right(), stage.size().x);
      stage.click(*dialog.close_button);
      EXPECT_FALSE(dialog.is_open());
      dialog.free_later();
    }
}

TEST_F(PickersTest, PicturesOfOnesOwnAreCheckedAndWorn) {
  BoardSkinPicker& skins = *modal->skin_picker;
  write_user_file("notes.png", "no picture");
  write_user_file("moving.gif", "GIF89a");
  const struct {
    std::string file;
    const char* problem;
  } cases[] = {{user_path("moving.gif"), "format"},
               {user_path("gone.png"), "missing"},
               {picture("huge.png", BoardSkins::MAX_IMAGE_BYTES), "size"},
               {user_path("notes.png"), "unreadable"}};
  for (const auto& [file, problem] : cases) {
    // The returned word is also the end of the text's key. A refused picture leaves the selection
    // at none.
    EXPECT_EQ(skins.add_picture(file), problem);
    EXPECT_EQ(skins.message->text(), tr("board_skin.problem_" + std::string(problem)));
    EXPECT_EQ(skins.selected(), "none");
  }
  EXPECT_EQ(skins.add_picture(picture("My Keep.png")), "");
  EXPECT_EQ(skins.message->text(), tr("board_skin.picture_added"));
  // The id is made from the file's name: small letters, an underscore for the space, no ending.
  EXPECT_EQ(BoardSkins::saved(), "image:my_keep");
  ASSERT_NE(skins.swatch("image:my_keep"), nullptr);
  EXPECT_TRUE(skins.swatch("image:my_keep")->pressed());
  EXPECT_FALSE(skins.swatch("none")->pressed());
}

TEST_F(PickersTest, TheDesktopIsAskedForAPictureElseAListOfOurOwn) {
  const std::string file = picture("Night; Keep.png");
  // As the real one, it refuses the accents of our texts without a UTF-8 locale.
  write_user_file("bin/zenity", "#!/bin/sh\n[ \"$LC_ALL\" = C.UTF-8 ] && echo '" + file + "'\n");
  chmod(user_path("bin/zenity").c_str(), 0755);
  // Some systems forbid running programs from this folder; then the test has nothing to try.
  if (access(user_path("bin/zenity").c_str(), X_OK) != 0) GTEST_SKIP() << "No program may run from " << user_path("");
  set_environment("PATH", user_path("bin"));
  set_environment("DISPLAY", ":none");
  // The script answers only under C.UTF-8, so the picker itself has to set that for the program it
  // starts.
  set_environment("LC_ALL", "C");
  modal->open();
  stage.settle();
  BoardSkinPicker& skins = *modal->skin_picker;
  stage.click(*skins.find_as<Button>("AddPicture"));
  // The program runs in real time, not in that of the stage, so each round draws a frame and
  // sleeps a millisecond, up to 2000 times.
  for (int i = 0; i < 2000 && skins.selected() == "none"; ++i) {
    stage.frame();
    usleep(1000);
  }
  EXPECT_EQ(skins.selected(), "image:night_keep");

  // With the program gone the picker must fall back to its own list, which finds the picture
  // because HOME now points to its folder.
  delete_file(user_path("bin/zenity"));
  set_environment("HOME", user_path(""));
  // Back to none, or the last check would pass on the earlier choice.
  skins.choose("none");
  stage.click(*skins.find_as<Button>("AddPicture"));
  stage.settle();
  auto* list = modal->find_as<PictureList>("PictureList");
  ASSERT_TRUE(list && list->is_open());
  for (Button* line : list->all<Button>())
    if (line->text() == "Night; Keep.png") {
      stage.click(*line);
      // The click closes the list whose buttons are being walked through, so the loop ends here.
      break;
    }
  EXPECT_FALSE(list->is_open());
  EXPECT_EQ(skins.selected(), "image:night_keep");
}

}  // namespace
}  // namespace qm
