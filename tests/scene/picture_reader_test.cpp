/*
 * Compares a large picture loaded at once with the same file read in steps over several frames,
 * and with one that is drawn before its steps are through. The screenshots have to be equal byte
 * by byte.
 */
#include <gtest/gtest.h>
#include <webp/encode.h>

#include "base/files.h"
#include "base/platform.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

// Many colors, clear in one corner, as a file
std::string write_picture(int width, int height) {
  Image image(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      image.set_pixel(x, y, {float(x) / width, float(y) / height, float(x * y % 97) / 97, x + y < 40 ? 0.0f : 1.0f});
  uint8_t* bytes = nullptr;
  // The encoder allocates bytes, which has to go back through WebPFree. Quality 80 loses detail,
  // so the test compares two loads of the file and not the source.
  const size_t length = WebPEncodeRGBA(image.rgba.data(), width, height, width * 4, 80, &bytes);
  const std::string path = user_path("picture.webp");
  write_file(path, std::string(reinterpret_cast<char*>(bytes), length));
  WebPFree(bytes);
  return path;
}

Image shown(Stage& stage, const TextureRef& picture) {
  auto& box = stage.root().add<PictureBox>(picture, PictureBox::Mode::stretch);
  box.cover();
  stage.frame();
  Image image = stage.screenshot();
  // The extra frame removes the box, so that it does not cover the stage in the next call.
  box.free_later();
  stage.frame();
  return image;
}

class PictureReaderTest : public Fixture {};

TEST_F(PictureReaderTest, ALargePictureTakesSomeFramesAndIsTheSame) {
  use_system_clocks();  // a frame reads for a few milliseconds
  Stage stage{{.pixels = {300, 400}, .hidden = true}};
  if (no_display()) GTEST_SKIP() << "nothing here can draw";
  const std::string path = write_picture(900, 1200);
  TextureRef picture = Texture::load(path);
  const Image at_once = shown(stage, picture);
  picture = nullptr;  // the next one is read into its memory
  stage.frame();

  picture = Texture::load(path);
  // Starts at 1 for the call that returns true, so more than 1 means that at least one call came
  // back unfinished.
  int frames = 1;
  for (; !picture->prepare(Texture::Pace::in_steps); ++frames) stage.frame();
  EXPECT_GT(frames, 1);
  EXPECT_EQ(shown(stage, picture).rgba, at_once.rgba);
  picture = nullptr;
  stage.frame();

  picture = Texture::load(path);
  EXPECT_FALSE(picture->prepare(Texture::Pace::in_steps));
  EXPECT_EQ(shown(stage, picture).rgba, at_once.rgba) << "whoever draws it earlier reads the rest at once";
}

}  // namespace
}  // namespace qm
