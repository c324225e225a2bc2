#include "scene/picture_reader.h"

#include <gtest/gtest.h>
#include <webp/encode.h>

#include "base/files.h"
#include "base/platform.h"
#include "scene/stage.h"
#include "scene/widgets.h"

namespace qm {
namespace {

// Many colours, clear in one corner, as a file
std::string write_picture(int width, int height) {
  Image image(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      image.set_pixel(x, y, {float(x) / width, float(y) / height, float(x * y % 97) / 97, x + y < 40 ? 0.0f : 1.0f});
  uint8_t* bytes = nullptr;
  const size_t length = WebPEncodeRGBA(image.rgba.data(), width, height, width * 4, 80, &bytes);
  const std::string path = testing::TempDir() + "qm_large_picture.webp";
  write_file(path, std::string(reinterpret_cast<char*>(bytes), length));
  WebPFree(bytes);
  return path;
}

Image shown(Stage& stage, const TextureRef& picture) {
  auto& box = stage.root().add<PictureBox>(picture, PictureBox::Mode::stretch);
  box.cover();
  stage.frame();
  Image image = stage.screenshot();
  box.free_later();
  stage.frame();
  return image;
}

TEST(PictureReader, InStepsItIsTheSamePicture) {
  Stage stage{{.pixels = {300, 400}, .hidden = true}};
  if (no_display()) GTEST_SKIP() << "nothing here can draw";
  const std::string path = write_picture(300, 400);
  TextureRef picture = Texture::load(path);
  int steps = 1;
  {
    PictureReader reader(picture);
    while (reader.read_on(0)) ++steps;
  }
  EXPECT_GT(steps, 5);
  const Image in_steps = shown(stage, picture);
  picture = nullptr;  // the next one is read into its memory
  stage.frame();

  picture = Texture::load(path);
  {
    PictureReader given_up(picture);
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(given_up.read_on(0));
  }
  EXPECT_EQ(shown(stage, picture).rgba, in_steps.rgba) << "whoever draws it first reads it whole";
  delete_file(path);
}

}  // namespace
}  // namespace qm
